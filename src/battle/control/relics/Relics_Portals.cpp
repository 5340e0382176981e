// What happens at the portals, and to lives.
#include "battle/control/GameManager.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/relics/Relic.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

namespace
{
// Keeps no state and asks for the wave number each time: numbers below 2 enter free, and from 2 on
// lives are lost again. More copies do not lengthen it.
class Common_ThreeWaveWard : public Relic
{
    bool PaysForEntering(const Unit&) override
    {
        constexpr int Waves = 2;
        return SpawnManager::Instance()->CurrentWave() < Waves;
    }
};
RELIC(Common_ThreeWaveWard);

class Rare_HeartofGold : public Relic
{
    bool PaysForEntering(const Unit& enemy) override
    {
        GameManager& battle = *GameManager::Instance();
        // A tenth of the gold and 500 on top: 3000 gold gives a price of 800. With 400 gold it
        // would be 540, more than is there, so the relic declines and Relic::Any asks the next
        // one.
        const int price = static_cast<int>(battle.Gold() * 0.1f) + 500;
        if (battle.Gold() < static_cast<float>(price))
            return false;
        battle.AddGoldAt(enemy.Position(), static_cast<float>(-price),
                         GoldChangeReason::SkillBribe);
        EffectManager::SpawnCoinExplosion(enemy.Position(), 15);
        return true;
    }
};
RELIC(Rare_HeartofGold);

class Common_PanicButton : public Relic
{
    bool SavesFromDefeat() override
    {
        constexpr int Lives = 5;
        constexpr float Damage = 50;
        // Each rescue uses up one item, which is flagged for this battle, so several copies are
        // spent one at a time. With no item to pick the answer is false and the defeat may go on.
        RelicItem* item = UserProfile::RunProfile()->PickSingleRelicItem("Common_PanicButton");
        if (!item)
            return false;
        item->IsDisabledInBattle = true;
        GameManager::Instance()->SetLife(Lives);
        // Damage of kind Tick is not tripled by Uncommon_ShatteredMonocle, which looks at kind
        // Once.
        HurtAllEnemies(Damage, DamageType::Tick);
        Battle::Tell(&BattleScreen::OnRelicsChanged);
        return true;
    }
};
RELIC(Common_PanicButton);

// The share is taken from full hit points, not from what is left: with two copies an enemy of 500
// is dealt 100 for each one that enters.
class Uncommon_BloodPact : public Relic
{
    void OnEnemyEntered(Unit&) override
    {
        constexpr float Share = 0.1f; // of all hit points
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
            if (unit && !unit->IsFalling())
                unit->Damage({.Damage = unit->MaxHP() * Share * static_cast<float>(Count()),
                              .HitPosition = unit->Position()});
    }
};
RELIC(Uncommon_BloodPact);

class Common_WardingSigil : public Relic
{
    void OnNearPortal(Unit& enemy) override
    {
        enemy.Damage({.Damage = 4 * static_cast<float>(Count()),
                      .HitPosition = enemy.Position(),
                      .Type = AttackType::Magic,
                      .Kind = DamageType::Tick});
    }
};
RELIC(Common_WardingSigil);

// Each copy recharges for itself.
class Uncommon_ScrollofTownPortal : public Relic
{
    bool ClosesPortalTo(const Unit& enemy) override
    {
        constexpr float Recharge = 10; // seconds
        // Bosses are turned away before a copy is looked for, so they do not use up a charge.
        if (enemy.IsBossUnit())
            return false;
        // The first ready copy is spent and the loop ends there. Two copies can stop two enemies
        // in quick succession; a third gets through unless ten seconds have passed for one of
        // them.
        for (RelicItem* item : Items())
            if (item->StatusValue <= 0)
            {
                item->StatusValue = Recharge;
                Battle::Tell(&BattleScreen::OnRelicStatusChanged, *this);
                return true;
            }
        return false;
    }
    void Start() override
    {
        // The recharge time lives in the items of the run, which outlast a battle, so a rest from
        // the last one must be cleared.
        for (RelicItem* item : Items())
            item->StatusValue = 0;
    }
    void Update() override
    {
        for (RelicItem* item : Items())
            if (item->StatusValue > 0)
            {
                // The last step may end a little below zero, which is why readiness is tested with
                // <= 0 and not with equality.
                item->StatusValue -= static_cast<float>(Time::Game.Delta);
                Battle::Tell(&BattleScreen::OnRelicStatusChanged, *this);
            }
    }
    // The pointers lead into the list of the run itself. They are gathered anew for each use and
    // must not be kept, as a change to that list could leave them dangling.
    static std::vector<RelicItem*> Items()
    {
        std::vector<RelicItem*> items;
        for (RelicItem& item : UserProfile::RunProfile()->RelicItems)
            if (item.Is("Uncommon_ScrollofTownPortal") && !item.Disabled)
                items.push_back(&item);
        return items;
    }
};
RELIC(Uncommon_ScrollofTownPortal);

// With few lives left, each one that goes makes traps stronger for the rest of the battle.
class LastStand : public Relic
{
    void OnLifeLost(int lives) override
    {
        constexpr int FewLives = 10;
        constexpr float PerLife = 0.1f;
        if (GameManager::Instance()->Life() > FewLives)
            return;
        // Losing 3 lives at once with 2 copies adds 0.6. The bonus must grow before
        // Traps::Refresh, or the traps would take over the old value.
        _bonus += PerLife * static_cast<float>(lives * Count());
        Traps::Refresh();
    }

protected:
    // Grows and is not reset, so lives won back later do not weaken the traps. The two classes
    // below differ in whether they give it to damage or to speed.
    float _bonus = 0;
};

class Common_LastStandBanner : public LastStand
{
    float TrapDamageBonus(const Trap&) const override { return _bonus; }
};
RELIC(Common_LastStandBanner);

class Uncommon_CursedMetronome : public LastStand
{
    float TrapReloadBonus(const Trap&) const override { return _bonus; }
};
RELIC(Uncommon_CursedMetronome);
} // namespace
