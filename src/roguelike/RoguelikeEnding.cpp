/*
 * Reads the end of a run off its saved stages and books a victory. IsWon and Experience only look;
 * Win writes to the run, the conqueror's experience and the best score, then saves.
 */
#include "roguelike/RoguelikeEnding.h"

#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"

#include <algorithm>

bool RoguelikeEnding::IsWon(const UserProfile& profile)
{
    const RoguelikeRun& run = profile.Stage.Run;
    const RoguelikeStageInfo* last = run.CurrentStageInfo();
    // The cursor is tested before last is used, so a run that has no stage yet never gets as far
    // as the pointer.
    return !run.IsLost() && run.StageCursor() + 1 >= RoguelikeRun::StageCount && last->IsCleared();
}

bool RoguelikeEnding::IsOver()
{
    const UserProfile& profile = *UserProfile::Instance();
    return profile.Stage.Run.IsLost() || IsWon(profile);
}

std::int64_t RoguelikeEnding::Experience(const UserProfile& profile)
{
    std::int64_t sum = 0;
    for (const RoguelikeStageInfo& stage : profile.Stage.Run.StageInfos)
        sum += stage.IsCleared() ? stage.EXP : 0;
    return sum;
}

// The bonus for it is all of its experience once more.
void RoguelikeEnding::Win(UserProfile& profile)
{
    RoguelikeRun& run = profile.Stage.Run;
    // IsCleared is the mark of the booking: without it a second call would add the experience
    // again.
    if (!IsWon(profile) || run.IsCleared)
        return;
    run.IsCleared = true;
    profile.Game.RoguelikeConquerorEXP += Experience(profile);
    run.ProcessLastStageClear();
    profile.Stat.RoguelikeMaxScore =
        std::max(profile.Stat.RoguelikeMaxScore, RoguelikeScore(profile, true).Total);
    profile.Save();
}
