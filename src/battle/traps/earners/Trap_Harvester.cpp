/*
 * Turns the deaths of marked enemies into gold. Update puts a short buff on the enemies in range
 * at intervals; a death under this trap's own buff sends a soul, and its arrival runs TakeSoul,
 * which pays, counts and perhaps heals. The souls and gold counted there feed back into the price
 * per soul, the shop gold and the progress to a free trait. Both souls and interest are paid
 * through Earn, which reports what was really added.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "profile/parts/UserStatProfile.h"

namespace
{
constexpr TraitID BetterPrices{1, 0}, TakesTheFallen{1, 1}, LongMarks{1, 2},
    StillBetterPrices{2, 0}, Heals{2, 1}, GrowsBySouls{2, 2}, Interest{3, 0}, BestPrices{3, 1};
constexpr int Fragments = 0, Reinvestment = 1, Monopoly = 2; // charms
constexpr int GoldPerTrait = 1000;
} // namespace

// Marks all enemies nearby. When one of them dies, his soul flies here and pays gold.
class Trap_Harvester : public Trap, public BattleScreen
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("goldPerSoul", &Trap_Harvester::_goldPerSoul);
    }

    float GoldPerSoul() const
    {
        constexpr float PerTrait = 3, ByAscension = 2;
        constexpr float PerStep = 0.01f, AsOnlyOne = 0.5f; // shares
        constexpr int SoulsPerStep = 5, MostSteps = 100;
        float factor = 1;
        // Growth comes in whole steps of five souls: 4 add nothing, 12 add 2 percent, and 500
        // reach the limit of 100 percent.
        if (HasTrait(GrowsBySouls))
            factor += PerStep * static_cast<float>(std::min(_souls / SoulsPerStep, MostSteps));
        // Bonuses add up before they multiply, so full growth and this one make 2.5, not 3. With 5
        // gold, two raises and just this bonus, a soul pays 11 * 1.5 = 16.5.
        if (HasCharm(Monopoly) && Traps::Count(TrapType::Harvester) == 1)
            factor += AsOnlyOne;
        return factor * (_goldPerSoul + PerTrait * static_cast<float>(Raises()) +
                         (IsAscensionUpgraded() ? ByAscension : 0));
    }

    int EarnedShopGold() const override
    {
        constexpr int ManySouls = 50, ForMany = 5;
        constexpr float PerRelic = 0.01f; // of all that it has earned
        const float byRelics = PerRelic * static_cast<float>(_earnedGold) *
                               static_cast<float>(RelicCount("Common_EssenceExtractor"));
        // The relics' share is cut to whole gold: 99 earned with one relic give 0, 260 with two
        // give 5.
        return (HasCharm(Fragments) && _souls >= ManySouls ? ForMany : 0) +
               static_cast<int>(byRelics);
    }
    bool IsFreeUpgradeAvailable() const override
    {
        // From tier 2 on nothing is free any more, and TakeSoul stops collecting towards it.
        return HasCharm(Reinvestment) && TraitTier() < 2;
    }
    std::string GetFreeUpgradeDescription() const override
    {
        return ProgressText("@UI_Charm_FreeUpgrade_Souls", _goldForTrait, GoldPerTrait);
    }

    float PlainReloadTime() const override { return Cooldown(); } // between two looks for victims
    std::string GetTopPanelStat1String() const override
    {
        return Format("{0}: {1:0.#}", TextManager::GetLocalizedText("@UI_GoldPerUnit"),
                      GoldPerSoul());
    }
    std::string GetTopPanelStat2String() const override
    {
        return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_EarnedGold"),
                      IntToFormattedString(_earnedGold));
    }
    std::string GetTopPanelCooldownString() const override { return {}; }
    float GetTopPanelCooldownProgress() const override { return 0; }

protected:
    void OnInstalled() override { Battle::Instance()->AddScreen(*this); }
    void OnSkillAction(const AnimationClip::Frame&) override {}

    void Update() override
    {
        Trap::Update();
        // The order matters: while stunned the second half isn't evaluated, so the countdown
        // stands still. It starts at 0, hence the first step without a stun marks at once.
        if (IsStunned() || (_untilMarking -= Time::Game.Delta) > 0)
            return;
        _untilMarking = ReloadTime();
        MarkAll();
    }

    // Who falls is neither dead nor among the living, and pays only who asks him to.
    void OnUnitDied(const UnitDeath& death) override
    {
        const Unit& unit = death.Who;
        const bool isFalling = death.Reason == UnitDeathReason::Fall;
        const UnitBuffs::Buff* mark = unit.Buffs().Find(BuffType::SoulHarvest);
        // Several of these traps may reach the same enemy, so the buff's source decides who is
        // paid. A fall counts just with the trait for it.
        if (!mark || mark->Source.RootTrap().Get() != this ||
            (isFalling && !HasTrait(TakesTheFallen)))
            return;
        // The gold comes when the soul arrives, not at the death. How he died is copied into the
        // callback for that moment.
        EffectManager::SpawnSoulParticle(unit.Position(), *this,
                                         [this, isFalling] { TakeSoul(isFalling); });
    }

    void OnWaveStarted(int wave) override
    {
        constexpr float Rate = 0.05f, Most = 1000;
        Trap::OnWaveStarted(wave);
        // Five percent of the gold at hand, so the limit of 1000 is reached at 20000. Interest
        // doesn't enter _earnedGold, which counts souls alone.
        if (GameManager* manager = GameManager::Instance();
            manager && HasTrait(Interest) && manager->Gold() > 0) // debts cost nothing
            Earn(std::min(manager->Gold() * Rate, Most), GoldChangeReason::SkillTreasury);
    }

    // Gold makes it reach farther.
    float RangeBonus() const override
    {
        constexpr float Half = 1.5f, More = 0.5f; // tiles that it reaches to each side
        // 1.5 tiles to each side make an area three tiles wide, 2 make four. The empower value
        // scales this, so at 0 there is no bonus.
        return EmpowerValue() * (HasTrait(TakesTheFallen) ? Half + More : Half);
    }
    void OnApplyStats() override
    {
        SetMaxStat(UserStatProfile::Key_Harvester_MaxGold, _earnedGold);
    }

private:
    int Raises() const // of its prices
    {
        return HasTrait(BetterPrices) + HasTrait(StillBetterPrices) + HasTrait(BestPrices);
    }

    void MarkAll()
    {
        constexpr float Duration = 1, More = 3; // seconds
        const BuffProfile mark = {.Type = BuffType::SoulHarvest,
                                  .Tier = Raises(), // he is his who pays best
                                  .Duration = HasTrait(LongMarks) ? Duration + More : Duration,
                                  .Effect = BuffEffectType::SoulHarvest};
        const Rect area = Range().Hit.Moved(Position());
        // Those who fall are on a layer of their own, which is searched just with the trait that
        // pays for them.
        const LayerMask layers = MaskOf(Layer::GroundUnit, Layer::FlyingUnit) |
                                 (HasTrait(TakesTheFallen) ? MaskOf(Layer::Fallen) : 0);
        for (Unit& unit : Hits<Unit>(Physics::InBox(area.Min, area.Max, layers)))
            if (!unit.IsDead() && unit.Side() != SideType::Player)
            {
                unit.AddBuff(mark, EffectSourceContext::FromTrap(this));
                unit.ComboSources.Add(DamageSourceIndex(), 0);
            }
    }

    void TakeSoul(bool isFalling)
    {
        ++_souls;
        // The soul is counted before it is paid, so the fifth one already gets the first step of
        // growth.
        const int gold = Earn(GoldPerSoul(), GoldChangeReason::SoulHarvester);
        _earnedGold += gold;
        // Gold is collected here just while a free trait can be had. If adding it fails, the sum
        // stays and the next soul tries again; if it works, the surplus is dropped: 990 + 15
        // starts again from 0, not from 5.
        if (IsFreeUpgradeAvailable() && (_goldForTrait += gold) >= GoldPerTrait && AddFreeTrait())
            _goldForTrait = 0;
        if (isFalling)
            AddStat(UserStatProfile::Key_Harvester_FallingUnit, 1);
        // Souls that arrive during the clip are paid without starting it anew.
        if (!IsAttacking())
            UseSkill(); // the drawer jumps out
        if (HasTrait(Heals))
            HealAll();
    }

    int Earn(float amount, GoldChangeReason reason)
    {
        GameManager* manager = GameManager::Instance();
        if (!manager)
            return 0;
        // The text, the statistics and the callers all use what AddGold returned, not what was
        // asked for, so they agree with each other. Fractions are dropped.
        const int gold = static_cast<int>(manager->AddGold(amount, reason));
        EffectManager::SpawnTextEffect(Format("${0}", gold), Position(), {}, 0.5f);
        AddStat(TrapCommonStatKey::Gold, gold);
        return gold;
    }

    void HealAll()
    {
        constexpr float Share = 0.05f; // of all hit points
        const Rect area = Range().Hit.Moved(Position());
        // It searches the same area as MarkAll, but for wounded units of the player. Each soul
        // gives them 5 percent of their full hit points: 10 of 200.
        for (Unit& unit : Hits<Unit>(
                 Physics::InBox(area.Min, area.Max, MaskOf(Layer::GroundUnit, Layer::FlyingUnit))))
            if (!unit.IsDead() && unit.Side() == SideType::Player && unit.HP() < unit.MaxHP())
            {
                unit.Heal(unit.MaxHP() * Share);
                EffectManager::AddEffectOnUnit(unit, "Heal");
            }
    }

    float _goldPerSoul = 5;
    float _untilMarking = 0; // seconds
    int _souls = 0, _earnedGold = 0, _goldForTrait = 0;
};
COMPONENT(Trap_Harvester);
