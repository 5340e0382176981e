/*
 * Shows level and experience and animates a gain from one value to another. Experience is turned
 * into a Standing, a level and the filled part of its bar, which Show draws; Coroutine_Run moves
 * such a standing frame by frame up to the goal. Levels beyond the last one go on counting here,
 * but the star stops at the last. A left click ends the run early, and in either case it finishes
 * with the exact numbers.
 */
#include "worldmap/bars/ExperienceBar.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/UserLevelData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/UIBase.h"
#include "ui/tooltips/texts/LandTexts.h"

COMPONENT(ExperienceBar, Component, _level, _sum, _star, _bar, _words);

namespace
{
constexpr int Last = GameConstants::MaxLevel;

// Before and Needed reckon in this sum, so experience has to pass through here before it is
// compared with them.
std::int64_t SumOf(std::int64_t exp) { return UserProfile::Instance()->Game.WithFormerLives(exp); }

std::int64_t Before(int level)
{
    // Splits a level into the ordinary part and what lies beyond: three levels past Last become
    // Last and 3, a level below it stays as it is with 0.
    return DataManager::CalcLevelRequiredEXP(std::min(level, Last), std::max(level - Last, 0));
}

std::int64_t Needed(int level)
{
    // At least 1, since At divides by it.
    return std::max<std::int64_t>(Before(level + 1) - Before(level), 1);
}

std::string TellProgress(std::int64_t within, int level)
{
    return Format("{0:#,0} / {1:#,0}", within, Needed(level));
}

// The star has room for one number: the levels of a conqueror stand in the bar that they fill.
std::string TellBar(std::int64_t within, int level)
{
    const std::string progress = TellProgress(within, level);
    return level > Last ? Format("^C8BE05AFF+{0}^R   {1}", level - Last, progress) : progress;
}

// Beside the experience, what all land does: that grows with the player as well.
std::string TellLevel()
{
    UserProfile& profile = *UserProfile::Instance();
    const std::int64_t exp = profile.Game.EXP();
    const int level = ExperienceBar::LevelAt(exp);
    std::string text;
    if (level > Last)
        text = Format("{0} ^C8BE05AFF{1}^R\n", TextManager::GetLocalizedText("@UI_ConquerorLevel"),
                      level - Last);
    text += TextManager::GetLocalizedText("@UI_Experience") + " " +
            TellProgress(SumOf(exp) - Before(level), level);
    return text + LandTexts::OfAllLand(profile);
}
} // namespace

void ExperienceBar::Start() { _words->DescriptionProvider = TellLevel; }

int ExperienceBar::LevelAt(std::int64_t exp)
{
    return DataManager::CalcContinuousLevel(exp, UserProfile::Instance()->Game.AscensionAccEXP);
}

ExperienceBar::Standing ExperienceBar::At(std::int64_t exp)
{
    const int level = LevelAt(exp);
    return {level, std::clamp(static_cast<float>(SumOf(exp) - Before(level)) /
                                  static_cast<float>(Needed(level)),
                              0.0f, 1.0f)};
}

void ExperienceBar::Show(std::int64_t exp)
{
    Show(At(exp));
    const int level = LevelAt(exp);
    // Overwrites the text just set from the standing; a float fraction multiplied back can be off
    // by some points, these integers aren't.
    _sum->SetText(TellBar(SumOf(exp) - Before(level), level));
}

void ExperienceBar::Show(Standing standing)
{
    const int level = std::min(standing.Level, Last);
    _level->SetText(std::to_string(level));
    _words->Title = TextManager::Format("@UI_LevelNumber", level);
    _bar->SetValue(standing.Progress, Notify::No);
    const auto needed = static_cast<float>(Needed(standing.Level));
    _sum->SetText(TellBar(static_cast<std::int64_t>(standing.Progress * needed), standing.Level));
}

Running ExperienceBar::Run(std::int64_t from, std::int64_t to)
{
    return StartRoutine(Coroutine_Run(from, to));
}

// One level fills gravely; of several, each is faster than the last one and sounds higher.
Routine ExperienceBar::Coroutine_Run(std::int64_t from, std::int64_t to)
{
    constexpr float OneLevel = 2, OfSeveral = 0.7f, Least = 0.08f; // seconds for a full bar
    constexpr float Faster = 0.92f, Higher = 1.0594f, Highest = 2; // a semitone
    Standing now = At(from);
    const Standing goal = At(to);
    // From level 4 to 5 counts as single and runs slowly, from 4 to 6 as several.
    const bool isSingle = goal.Level <= now.Level + 1;
    float seconds = isSingle ? OneLevel : OfSeveral, pitch = 1;
    bool isEnough = false;
    for (;;)
    {
        const float begin = now.Progress, end = now.Level < goal.Level ? 1 : goal.Progress;
        // The time is for a full bar, so a half-filled one takes half of it, and the speed stays
        // even.
        for (Passage way(Time::Real, seconds * (end - begin)); !isEnough && way.GoesOn();
             co_await NextFrame())
        {
            // A click ends this loop; the level then jumps to the goal, the next pass skips the
            // filling, and Show(to) draws the end.
            isEnough = Input::IsPressed(PointerButton::Left);
            now.Progress = Lerp(begin, end, EaseInOut(way));
            Show(now);
        }
        if (now.Level >= goal.Level)
            break;
        now = {isEnough ? goal.Level : now.Level + 1, 0};
        if (isSingle || isEnough)
            Sound::Play("UI_Levelup");
        else
            Sound::Play("anvil", 1, std::min(pitch, Highest));
        // Starting from 0.7 seconds the bars take 0.644, then 0.592, down to 0.08 at the least.
        // Twelve steps of pitch come to about 2, where it is capped.
        seconds = std::max(seconds * Faster, Least);
        pitch *= Higher;
        // Late levels fill faster than a pop lasts; two at once would both set the star's scale.
        StopRoutine(_popping);
        _popping = StartRoutine(Coroutine_Pop());
    }
    Show(to);
}

Routine ExperienceBar::Coroutine_Pop()
{
    constexpr float Larger = 0.35f, Seconds = 0.25f;
    // Starts at 1.35 times its size and shrinks back to 1.
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        _star->GetTransform().SetLocalScale(1 + Larger * (1 - EaseOut(way)));
}
