// Every trait and every charm of a trap must be worth its gold. Each is tried in a battle of its
// own, and fails if nothing comes out differently than without it.
//
//     TEST(Trap_Spike, HasNoIdleTraits)
//     {
//         TraitTable{.Type = TrapType::Spike, .Play = [](BattleFixture& battle, Trap& trap, int
//         second) {...}}.Try();
//     }
#pragma once

#include "../BattleFixture.h"
#include "../Halls.h"

#include "battle/units/Unit.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <gtest/gtest.h>

// Try() picks the pairs of fights, Fight() plays one battle and returns its sums, Measure()
// updates them after each tenth of a second, and Compare() fails if no sum has moved.
struct TraitTable
{
    TrapType Type;
    std::vector<std::string> Rows = Corridor;
    Cell At = {5, 1};
    Facing Looks = Facing::Down;
    float Duration = 12;                                         // seconds
    // Called at the start of each full second, from 0 on, as long as the trap exists. It has to be
    // given, for an empty std::function throws.
    std::function<void(BattleFixture&, Trap&, int second)> Play; // what happens around the trap
    // Entry 0 belongs to tier 1. The tier on trial takes its index from the caller, so two entries
    // suffice for three tiers; a fourth tier needs a third entry.
    std::vector<int> Below = {0, 0}; // what it has learnt before, tier by tier

    using Measures = std::map<std::string, double>;

    void Try() const
    {
        const TrapData& data = *DataManager::GetTrapData(Type);
        // Tiers count from 1 and indices from 0, and a missing entry ends either loop. For trait
        // 2.1 the plain fight has learnt 1.0 and the other 1.0 and 2.1, so the two differ in 2.1
        // alone.
        for (int tier = 1; data.GetTraitData(tier, 0); ++tier)
        {
            const Measures plain = Fight(tier - 1, -1, -1);
            for (int index = 0; data.GetTraitData(tier, index); ++index)
                Compare(plain, Fight(tier, index, -1), fmt::format("trait {}.{}", tier, index));
        }
        // Charms are tried on a trap that has learnt 1.0. One with a PriceChange below zero is
        // left out and need not change the fight.
        const Measures plain = Fight(1, 0, -1);
        for (int charm = 0; data.GetCharmData(charm); ++charm)
            if (data.GetCharmData(charm)->PriceChange >= 0)
                Compare(plain, Fight(1, 0, charm), fmt::format("charm {}", charm));
        UserProfile::InitForTitle(); // as others found it
    }

private:
    void Compare(const Measures& plain, const Measures& changed, const std::string& what) const
    {
        std::string differences;
        // A value has changed if it moves by more than a hundredth of the larger one: 100 to 102
        // counts, 100 to 100.5 does not. The 0.1 keeps that limit from sinking below 0.001 near
        // zero. The call of at() throws if the plain fight lacks a name.
        for (const auto& [name, value] : changed)
            if (const double before = plain.at(name);
                std::abs(value - before) >
                0.01 * std::max({std::abs(value), std::abs(before), 0.1}))
                differences += fmt::format(" {} {:.2f} -> {:.2f}", name, before, value);
        EXPECT_FALSE(differences.empty()) << NameOf(Type) << ", " << what << ": nothing changes";
        std::cout << NameOf(Type) << " " << what << ":" << differences << '\n';
    }

    // With the usual traits up to the tier, the last of which may be another one.
    Measures Fight(int tier, int last, int charm) const
    {
        UserProfile::InitForTitle();
        UserProfile::UpgradeProfile()->SetActiveCharm(Type, charm);
        UserProfile::UpgradeProfile()->TraitSelections[Type] = {2, 0, 0};
        UserProfile::UpgradeProfile()->SetUpgradeLevel(Type, 11); // at which traits may be free
        BattleFixture battle(Rows);
        GameManager& manager = battle.Rule();
        manager.SetLife(1000000); // nobody has to care who gets through
        manager.StartBattle();
        Trap& trap = battle.Build(Type, At, Looks);
        for (int i = 1; i <= tier; ++i)
            trap.AddTrait(i, i == tier && last >= 0 ? last : Below[static_cast<std::size_t>(i - 1)],
                          0);
        trap.SetTier(0); // so that all begin at the same moment, whatever they have learnt
        // Goes null if the trap disappears during the fight, after which the plain reference must
        // not be used.
        const Ref<Trap> kept = &trap;

        Measures sums;
        // Counting whole tenths adds up no rounding errors: a Duration of 12 gives 120 steps and
        // calls Play for 0 to 11.
        for (int tenth = 0; static_cast<float>(tenth) < Duration * 10; ++tenth)
        {
            if (tenth % 10 == 0 && kept)
                Play(battle, trap, tenth / 10);
            battle.Wait(0.1f);
            Measure(sums, kept.Get());
        }
        sums["fragments"] = kept ? kept->EarnedShopGold() : 0;
        sums["friends"] = 0;
        for (const Ref<Unit>& unit : Units::All(SideType::Player))
            sums["friends"] += unit ? unit->HP() : 0;
        sums["learnt"] = kept ? kept->TraitTier() - tier : 0; // by itself
        return sums;
    }

    static void Measure(Measures& sums, const Trap* trap)
    {
        // Naming a value creates it as 0, so a fight without trap or enemies still has the entries
        // that Compare() looks up.
        for (const char* name :
             {"hits",    "kills", "uses",    "summons", "gold",   "damage",  "force",
              "speed",   "range", "health",  "place",   "armour", "stunned", "weakened",
              "burning", "pace",  "enemies", "combo",   "own",    "told"})
            sums[name];
        if (trap)
        {
            // The trap's values are overwritten by the newest reading and stay as they were if it
            // disappears. Those of the enemies below are added up over time, so that a passing
            // effect shows too.
            sums["hits"] = static_cast<double>(trap->GetStat(TrapCommonStatKey::Damage));
            sums["kills"] = static_cast<double>(trap->GetStat(TrapCommonStatKey::Kill));
            sums["uses"] = static_cast<double>(trap->GetStat(TrapCommonStatKey::Activation));
            sums["summons"] = static_cast<double>(trap->GetStat(TrapCommonStatKey::Summon));
            sums["damage"] = trap->ModifiedDamage();
            sums["force"] = trap->ModifiedForce();
            sums["speed"] = 1 / trap->AdjustedCooldown();
            sums["own"] = static_cast<double>(trap->GetStat(0));
            sums["told"] = static_cast<double>(
                std::hash<std::string>()(trap->GetTopPanelStat1String()) % 10007);
            const Rect& sight = trap->Range().Sight;
            sums["range"] = (sight.Max.X - sight.Min.X) * (sight.Max.Y - sight.Min.Y);
        }
        sums["gold"] = GameManager::Instance()->Gold();
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        {
            if (!unit || unit->IsDead())
                continue;
            sums["enemies"] += 1;
            sums["health"] += unit->HP();
            // The weight keeps the two directions apart: x 1 and y 2 give 7, x 2 and y 1 give 5.
            sums["place"] += unit->Position().X + 3 * unit->Position().Y;
            sums["armour"] += unit->ModifiedArmor();
            sums["pace"] += unit->MoveSpeed();
            sums["combo"] += unit->ComboSources.Count();
            sums["stunned"] += unit->IsStun();
            // The kind is part of the sum: kind 0 adds 1 and kind 3 adds 4. Without the + 1 the
            // first kind would not show.
            for (int type = 0; type < static_cast<int>(SubbuffType::Count); ++type)
                sums["weakened"] += unit->HasSubbuff(static_cast<SubbuffType>(type)) * (type + 1);
            for (int type = 0; type < static_cast<int>(BuffType::Count); ++type)
                sums["burning"] += unit->HasBuff(static_cast<BuffType>(type)) * (type + 1);
        }
    }
};
