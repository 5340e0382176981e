/*
 * Reads and changes the levels of the runes chosen for one stage. They lie in the player's profile
 * under the stage's UniqueID, so a change is there at once for whoever asks the profile. Levels
 * are written through Set, which also tells whether anything changed. Raise and ChooseAll keep
 * Breeze apart from the other runes, except for Infinity on a custom map, where it has to stay.
 */
#include "meta/runes/RuneChoice.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageMissionData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Contains.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

using enum DifficultyType;

// Players' own maps never end. A level that the rune no longer has is lowered, and one that is not
// known any more is taken out, so that nothing is in force which nobody sees.
RuneChoice::RuneChoice(const StageData& stage) : _stage(stage)
{
    // A saved level 3 becomes 2 if the rune now has only 2 levels. Set may write during the loop,
    // because the rune already has its entry and none is added.
    for (const auto& [rune, level] : Profile().Game.GetDifficultyRuneLevels(_stage.UniqueID))
        Set(rune, IsKnown(rune) ? std::min(level, HighestLevelOf(rune)) : 0);
    if (_stage.IsCustomMap())
        Set(Infinity, 1);
    Profile().Game.ClearUsedDifficultyRunes(_stage.UniqueID);
}

int RuneChoice::LevelOf(DifficultyType rune) const
{
    return Profile().Game.GetDifficultyRuneLevel(_stage.UniqueID, rune);
}

int RuneChoice::HighestLevelOf(DifficultyType rune)
{
    const RuneItem* item = Profile().Game.GetDifficultyRuneItem(rune);
    // An item counts as having at least one level; 0 means that there is no item.
    return item ? std::max(item->MaxLevel(), 1) : 0;
}

bool RuneChoice::IsKnown(DifficultyType rune)
{
    return Profile().Game.IsDifficultyRuneUnlocked(rune) && HighestLevelOf(rune) > 0;
}

bool RuneChoice::MayChange(DifficultyType rune) const
{
    // Infinity has to be earned on each stage: it can't be changed before the stage is cleared.
    return IsKnown(rune) && (rune != Infinity || Profile().Game.IsStageCleared(_stage.UniqueID));
}

int RuneChoice::Count() const { return Profile().Game.GetActivatedRuneCount(_stage.UniqueID); }
// The flag counts as 0 or 1. On a custom map Infinity is already one of the active runes, so it
// takes a second one.
bool RuneChoice::CanClear() const { return Count() > _stage.IsCustomMap(); } // which never ends

bool RuneChoice::Set(DifficultyType rune, int level)
{
    if (LevelOf(rune) == level)
        return false;
    Profile().Game.GetDifficultyRuneLevels(_stage.UniqueID)[rune] = level;
    return true;
}

// The breeze makes the stage easier, and suffers none that doesn't.
bool RuneChoice::Raise(DifficultyType rune, bool fully)
{
    if (!MayChange(rune))
        return false;
    const int level = LevelOf(rune), highest = HighestLevelOf(rune);
    // With a highest level of 3 the steps go 0, 1, 2, 3 and back to 0; fully leads to 3 at once.
    const bool hasChanged = Set(rune, fully ? highest : level < highest ? level + 1 : 0);
    if (LevelOf(rune) == 0)
        return hasChanged;
    // Breeze takes out the others, while another rune takes out only Breeze.
    for (const DifficultyType other : GameConstants::AllRunes)
        if (other != rune && (rune == Breeze || other == Breeze) &&
            !(other == Infinity && _stage.IsCustomMap()))
            Set(other, 0);
    return hasChanged;
}

bool RuneChoice::Lower(DifficultyType rune)
{
    // Stops at 0 and doesn't go round as Raise does.
    return MayChange(rune) && Set(rune, std::max(LevelOf(rune) - 1, 0));
}

bool RuneChoice::ChooseAll()
{
    bool hasChanged = false;
    for (const DifficultyType rune : GameConstants::AllRunes)
        if (rune != Infinity && IsKnown(rune))
            hasChanged |= Set(rune, rune == Breeze ? 0 : HighestLevelOf(rune));
    return hasChanged;
}

bool RuneChoice::Clear(bool isInfinityKept)
{
    bool hasChanged = false;
    for (const DifficultyType rune : GameConstants::AllRunes)
        if (rune != Infinity || !(isInfinityKept || _stage.IsCustomMap()))
            hasChanged |= Set(rune, 0);
    return hasChanged;
}

// Without an end only Infinity pays, and on a map that the player made himself nothing does.
bool RuneChoice::IsNewHere(DifficultyType rune) const
{
    const StageClearInfo* record = Profile().Game.RecordOf(_stage);
    return rune != Breeze && !_stage.IsCreatedMap && (rune == Infinity || LevelOf(Infinity) == 0) &&
           (!record || ValueIn(record->ClearRunesHistory, rune) <= 0);
}

bool RuneChoice::IsWanted(DifficultyType rune) const
{
    const StageClearInfo* record = Profile().Game.GetStageClearInfo(_stage.UniqueID);
    const auto* missions = DataManager::GetStageMissionData(_stage.UniqueID);
    // The index joins a mission with its mark in the record. Without a record no rune is wanted.
    for (int i = 0; record && missions && i < std::ssize(missions->Datas); ++i)
        if (const StageMissionData& mission = missions->Datas[static_cast<std::size_t>(i)];
            mission.ObjectiveType == StageMissionObjectiveType::DifficultyRuneEquip &&
            Contains(mission.ObjectiveDifficultyTypes, rune) && !record->GetMissionClear(i))
            return true;
    return false;
}
