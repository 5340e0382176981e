/*
 * Brings the open profile to where somebody stands just before a given stage, and sums it up in a
 * Player. Before empties that profile, so it has to come first. PrepareFor and Choose then change
 * the same global profile as well as the Player's own list: the one carries runes for a goal, the
 * other narrows the traps to a deck and upgrades them.
 */
#include "balance/Player.h"

#include "balance/Campaign.h"
#include "balance/Settings.h"
#include "battle/control/PrefabManager.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/DifficultyData.h"
#include "data/traps/TrapData.h"
#include "engine/math/Random.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/world/RunLand.h"

// Tries rising sums of experience, 1000, 1125, 1265 and so on, until the profile reports the
// level, so it may end a little above it. Whoever is there already keeps what he has. Most ends
// the search for a level out of reach.
static void ReachLevel(int level, UserGameProfile& game)
{
    constexpr std::int64_t Most = 1'000'000'000'000;
    for (std::int64_t experience = 1000; game.Level() < level && experience < Most;
         experience += experience / 8)
        game.SetEXP(experience);
}

// The first ones learn their next trait before anything else is bought.
static void SpendGems(const std::vector<TrapType>& traps, UserProfile& profile)
{
    constexpr int LevelsPerTrait = 5, MostTraits = 3;
    // The targets are levels 5, 10 and 15: each trap in turn climbs towards the first before any
    // goes on to the second.
    for (int trait = 1; trait <= MostTraits; ++trait)
        for (TrapType type : traps)
            while (profile.Upgrade.GetRealUpgradeLevel(type) < trait * LevelsPerTrait)
            {
                const int level = profile.Upgrade.GetRealUpgradeLevel(type);
                const int price = UserUpgradeProfile::GemsForUpgradeLevel(type, level + 1) -
                                  UserUpgradeProfile::GemsForUpgradeLevel(type, level);
                // This leaves only the inner loop, so a later trap may still buy a cheaper step. A
                // step that costs nothing ends the climb, too.
                if (price <= 0 || price > profile.Game.CalcRemainGemCount())
                    break;
                profile.Upgrade.SetUpgradeLevel(type, level + 1);
            }
}

// Every rune that he has by then was carried to each fifth of his victories, and has learned there.
static void TeachRunes(UserProfile& profile)
{
    constexpr int Rounds = 3, Fifth = 5; // some are found by what others have learned
    // Of 10'000 experience a fifth is 2000, times the rate. It is set below, not added, so the
    // rounds don't pile it up.
    const auto learned = static_cast<std::int64_t>(static_cast<double>(profile.Game.EXP()) / Fifth *
                                                   GameConstants::RuneExpGainRate);
    for (int round = 0; round < Rounds; ++round)
        for (DifficultyType type : GameConstants::AllRunes)
        {
            const DifficultyData* data = DataManager::GetDifficultyData(type);
            if (RuneItem* rune = profile.Game.GetDifficultyRuneItem(type);
                rune && data && data->UnlockCondition &&
                data->UnlockCondition->IsUnlocked(profile.Progress()))
                rune->EXP = learned;
        }
}

// Those that trouble most players least, until they pay enough; or, where these weigh too heavily,
// whichever he happens to try.
static void CarryRunes(float multiplier, int attempt, const StageData& stage,
                       const UserProfile& profile)
{
    std::array runes = {DifficultyType::Scythe, DifficultyType::Vine,   DifficultyType::Anchor,
                        DifficultyType::Blood,  DifficultyType::Helm,   DifficultyType::Swarm,
                        DifficultyType::Nil,    DifficultyType::Chase,  DifficultyType::Veil,
                        DifficultyType::Shell,  DifficultyType::Temper, DifficultyType::Fort};
    if (attempt > 0)
        Random(attempt).Shuffle(runes);
    // One rune rises level by level to its maximum before the next is touched, until the ratio
    // reaches the multiplier. Runes without experience are passed over, so TeachRunes has to run
    // first. If all together fall short, the ratio stays below what was asked.
    for (DifficultyType type : runes)
        if (const RuneItem* rune = profile.Game.GetDifficultyRuneItem(type); rune && rune->EXP > 0)
            for (int level = 1; level <= rune->MaxLevel(); ++level)
                if (profile.Stage.CalcExpRatio() < multiplier)
                    UserProfile::GameProfile()->GetDifficultyRuneLevels(stage.UniqueID)[type] =
                        level;
}

// Of a run that begins here. Its land follows from its seed.
static void BeginRun(const std::string& kit, const StageData& stage, int seed, UserProfile& profile)
{
    RoguelikeRun& run = profile.Stage.Run;
    run.Begin(kit, 0);
    run.StartSeed = run.Seed = seed;
    profile.Belongings().TileInfos = MakeRunLand(seed);
    run.SetNextStage({.StageUniqueID = stage.UniqueID}, seed);
}

Player Player::Before(const StageData& stage, const Settings& settings, int seed)
{
    UserProfile::MakeEmpty(-1);
    UserProfile& profile = *UserProfile::Instance();
    profile.Reset();
    const Campaign::Habits habits = {settings.UsesMap, settings.Runes};
    Campaign::Ascend(settings.Lives, habits, profile);
    Campaign::WinBefore(stage, settings.StagesMore, habits, profile);
    if (settings.Level > 0)
        ReachLevel(settings.Level, profile.Game);
    profile.UpdateLevel();
    // The run begins before the possessions are handed out, since relics are added to it.
    if (!settings.Kit.empty())
        BeginRun(settings.Kit, stage, seed, profile);
    Player player;
    for (const Possession& thing : settings.Possessions)
    {
        thing.GiveTo(profile, stage);
        if (thing.What == Possession::Kind::machine)
            player.Favourites.push_back(*FindValue<TrapType>(thing.Name));
    }

    // Read only now, because a machine among the possessions unlocks its trap.
    player.Level = profile.Game.Level();
    for (const TrapType type : GameConstants::OrderedTrapList)
        if (profile.Game.IsTrapUnlocked(type) || profile.Game.IsTrapUnlocked(type, &stage))
            player.Traps.push_back(type);
    player.BeltSize = static_cast<std::size_t>(profile.Stage.DeckSize());
    return player;
}

void Player::Choose(std::vector<TrapType> deck, int mastery)
{
    UserProfile& profile = *UserProfile::Instance();
    // A fixed mastery is set whatever it costs. Otherwise the order of the deck decides who gets
    // gems first.
    if (mastery > 0)
        for (TrapType type : deck)
            profile.Upgrade.SetUpgradeLevel(type, mastery);
    else
        SpendGems(deck, profile);
    Traps = std::move(deck);
}

void Player::PrepareFor(const StageMissionData& mission, const StageData& stage, int runes)
{
    // Choose replaces Traps as a whole, so a deck put together before this could bring the
    // forbidden trap back.
    if (mission.ObjectiveType == StageMissionObjectiveType::DoNotUseTrap)
        std::erase(Traps, mission.ObjectiveTrapType);
    for (DifficultyType rune : mission.ObjectiveDifficultyTypes)
        UserProfile::GameProfile()->GetDifficultyRuneLevels(stage.UniqueID)[rune] = 1;
    const float* asked = mission.ObjectiveValues.Find("EXPMultiplier");
    const float* sum = mission.ObjectiveValues.Find("TargetEXP");
    if (asked || sum)
    {
        TeachRunes(*UserProfile::Instance());
        // The dead pay, too, so fewer runes may do for a sum.
        const float most = asked ? *asked : *sum / static_cast<float>(stage.BaseEXP);
        // A sum of 3000 at a BaseEXP of 1000 asks for a ratio of 3. Choice 0 aims at just that,
        // the others somewhere between 2.1 and 3. A multiplier asked for outright is never
        // lowered.
        const float least = asked || runes == 0 ? most : 0.7f * most;
        CarryRunes(Random(runes).Range(least, most), runes, stage, *UserProfile::Instance());
    }
}
