/*
 * Decides whether a player's progress meets a condition made of level, cleared stage and rune
 * levels. IsUnlocked weighs all three, while the two CheckRuneLevelUpUnlock look at runes only.
 * All of them walk the runes through CheckRunes and differ in the test they hand it.
 */
#include "data/traps/TrapUnlockCondition.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "engine/core/Contains.h"
#include "engine/core/Fields.h"

#include <algorithm>

namespace
{
// A name that is no rune is never met; a rune that the catalog lacks asks nothing.
template <class Test> bool CheckRunes(const OrderedMap<std::string, int>& runes, Test isFarEnough)
{
    // No runes at all pass. A rune without catalog data passes before the test is called, so even
    // the list of risen runes doesn't matter to it.
    return std::ranges::all_of(runes, [&](const auto& entry) {
        const auto rune = FindValue<DifficultyType>(entry.Key);
        return rune && (!DataManager::GetDifficultyData(*rune) || isFarEnough(*rune, entry.Value));
    });
}

bool IsAtLeast(const PlayerProgress& progress, DifficultyType rune, int level)
{
    // A rune without a reached level fails, even if level 0 is asked for.
    const auto reached = progress.RuneMaxLevel(rune);
    return reached && *reached >= level;
}
} // namespace

void TrapUnlockCondition::Describe(Fields& field)
{
    field("level", &TrapUnlockCondition::Level);
    field("stage", &TrapUnlockCondition::Stage);
    field("runeMaxLevel", &TrapUnlockCondition::RuneMaxLevel);
}

bool TrapUnlockCondition::IsUnlocked(const PlayerProgress& progress) const
{
    // Outside a release build everything counts as unlocked; the rune checks below don't have this
    // shortcut.
    if (!GameConstants::IsReleaseVersion)
        return true;
    return progress.Level() >= Level && (Stage.empty() || progress.HasClearedStage(Stage)) &&
           CheckRunes(RuneMaxLevel, [&](DifficultyType rune, int level) {
               return IsAtLeast(progress, rune, level);
           });
}

bool TrapUnlockCondition::CheckRuneLevelUpUnlock(const PlayerProgress& progress) const
{
    // Without this size check, a condition that names no runes would pass.
    return RuneMaxLevel.Size() > 0 && CheckRunes(RuneMaxLevel, [&](DifficultyType rune, int level) {
               return IsAtLeast(progress, rune, level);
           });
}

bool TrapUnlockCondition::CheckRuneLevelUpUnlock(const PlayerProgress& progress,
                                                 std::span<const DifficultyType> levelUpRunes) const
{
    return !levelUpRunes.empty() && RuneMaxLevel.Size() > 0 &&
           CheckRunes(RuneMaxLevel, [&](DifficultyType rune, int level) {
               // If Blood and Fort are asked for and only Blood rose, this is false, however high
               // Fort already is.
               return Contains(levelUpRunes, rune) && IsAtLeast(progress, rune, level);
           });
}
