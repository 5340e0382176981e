/*
 * Turns each skill action into a blast: a routine sends out volleys of flames a tenth of a second
 * apart, and a second routine pushes or hurts those in reach if a trait or relic asks for it. The
 * flames of a blast share one record with the burn, its activation and the units already lit, so a
 * unit is set on fire once for each blast. The trap's own statistics for damage and activations
 * unlock its stronger forms, and uninterrupted blasts can add to its damage.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/lighting/FieldLightParticle.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/traps/beams/Breath.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

namespace
{
constexpr TraitID JourneymansFire{1, 1}, Bellows{1, 2}, Practice{2, 0}, SlowRoast{2, 1},
    WildfireLicence{2, 2}, GreenFlame{3, 0}, DryThroat{3, 1};
constexpr int QuickFuse = 0, SootLedger = 1, HouseBat = 2; // charms
} // namespace

// Blows flames over a wide arc. They lay a fire upon whoever they touch, one for each blast, which
// does the damage.
class Trap_Inferno : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("breath", &Trap_Inferno::_breath);
        field("volleys", &Trap_Inferno::_volleys);
        field("burnTime", &Trap_Inferno::_burnTime);
        field("flameSpeed", &Trap_Inferno::_flameSpeed);
    }

    float BurnTime() const // seconds
    {
        // The charm's second comes off last, after the factors: 1.2 * 1.5 * 2 - 1 = 2.6. Burn()
        // divides by this, so it must stay above zero; a plain 1.2 with the charm leaves 0.2.
        return _burnTime * (HasTrait(SlowRoast) ? 1.5f : 1) * (HasDamagedEnough() ? 2 : 1) -
               (HasCharm(QuickFuse) ? 1 : 0);
    }

    std::string GetTopPanelStat1String() const override
    {
        return Trap::GetTopPanelStat1String() +
               Format("\n{0}: {1}", TextManager::GetLocalizedText("@UI_Duration"),
                      SecondsText(BurnTime()));
    }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        const Vec2 mouth = Position() + Turned({0, -0.16f});
        _breath->Blow(HasTrait(GreenFlame) ? "InfernoFlame_Wildfire" : "InfernoFlame", mouth,
                      Forward().Angle() + 90);
        StartRoutine(Coroutine_Fire());
        if (HasTrait(Bellows) || RelicCount("Common_HotCoal") > 0)
            StartRoutine(Coroutine_DamageAndPush());
    }

    float DamageByAscension() const override { return 0.4f; }
    float DamageBonus() const override
    {
        constexpr float PerTrait = 0.1f, PerBlast = 0.01f;
        // Trait tier 3 with the charm and 20 learnt blasts give 0.3 + 0.2 = 0.5.
        return (HasCharm(SootLedger) ? PerTrait * static_cast<float>(TraitTier()) : 0) +
               PerBlast * static_cast<float>(_blasts);
    }
    // A journeyman's fire burns as hot as before, and twice as long.
    float DamageFactor(float own, float general) const override
    {
        return Trap::DamageFactor(own, general) * (HasDamagedEnough() ? 2 : 1) *
               Battle::Stats().Factor(StatType::FlameDamage);
    }
    void NoteHit(float damage, bool isKill, AttackType attack) override
    {
        // Asked before and after the base has noted the hit, so that the values are refreshed
        // once, when the mark is passed, and not with every hit.
        const bool hadLearnt = HasDamagedEnough();
        Trap::NoteHit(damage, isKill, attack);
        if (HasDamagedEnough() != hadLearnt)
            Refresh();
    }
    void OnRemoved() override
    {
        // The bat doesn't outlive the removal of its trap.
        if (_bat)
            _bat->Dead(UnitDeathReason::SpawnerRemoved);
    }

private:
    bool HasDamagedEnough() const
    {
        constexpr int Enough = 200, Tenths = 10; // hit points
        // The statistic is kept in tenths, so 200 hit points are 2000 there.
        return HasTrait(JourneymansFire) &&
               GetStat(TrapCommonStatKey::Damage) >= std::int64_t{Enough} * Tenths;
    }
    bool HasFiredEnough() const
    {
        constexpr int Enough = 3, Tenths = 10;
        // Also in tenths: the wide fire begins at 30.
        return HasTrait(WildfireLicence) &&
               GetStat(TrapCommonStatKey::Activation) >= std::int64_t{Enough} * Tenths;
    }

    int Volleys() const
    {
        constexpr int LongerFire = 5;
        return _volleys + (Battle::Stats().Has(StatType::InfernoLongerFireTime) ? LongerFire : 0);
    }

    // What all flames of a blast share. They set nobody on fire twice.
    struct Fire
    {
        BuffProfile Burn;
        int Activation;
        // Written by the flames as they hit, and read by the others before they set anybody on
        // fire.
        std::vector<Ref<Unit>> Lit = {};
    };

    Routine Coroutine_Fire()
    {
        constexpr float Interval = 0.1f, AfterGlow = 1; // seconds
        constexpr int BatComesBefore = 8;
        int volleys = Volleys();
        // Shared, since flames may still be in the air when this routine is over. The burn is
        // worked out once here, so what changes the trap's damage during the blast only affects
        // the next one.
        const auto fire = std::make_shared<Fire>(Burn(), Battle::NextActivation());
        // A share of the light for each flame, as they fly close together.
        const Color glow =
            HasTrait(GreenFlame) ? Color{0.7f, 1, 0.6f, 0.4f} : Color{1, 0.78f, 0.5f, 0.4f};
        const Ref<DynamicFieldLight> light = EffectManager::SpawnFieldLightParticle(
            Position(), 1,
            {.Additive = glow,
             .Intensity = 0.05f,
             .VisibleOnAbyss = true,
             .Layer = FieldLight::AdditiveLayerType::AboveObject});
        // Lasts as long as the volleys and a second more: 2 seconds for ten of them.
        if (light)
            light->Flash(static_cast<float>(volleys) * Interval + AfterGlow, 0, 0.3f);
        // A stun ends the blast for good and leaves the count above zero, which the check after
        // the loop relies on.
        for (; volleys > 0 && !IsStunned(); --volleys)
        {
            BlowFlames(fire, light.Get());
            // The count runs down, so the bat comes with eight volleys still to follow: in the
            // second of ten, or the seventh of fifteen. No new one is sent while the last is
            // alive.
            if (volleys == BatComesBefore + 1 && HasCharm(HouseBat) && (!_bat || _bat->IsDead()))
                SendBat();
            co_await GameSeconds(Interval);
        }
        // Only a blast that ran to its end teaches anything.
        if (volleys > 0 || !HasTrait(Practice))
            co_return;
        ++_blasts;
        Refresh();
    }

    void BlowFlames(const std::shared_ptr<Fire>& fire, const DynamicFieldLight* light)
    {
        constexpr Vec2 Mouths[] = {{-0.1f, -0.16f}, {0, -0.16f}, {-0.05f, -0.16f}};
        constexpr float Spread = 30, WideSpread = 60; // degrees, to either side
        const bool isWide = HasFiredEnough();
        // The third mouth is used by the wide fire only, which so has half as many flames again
        // for twice the angle.
        for (std::size_t i = 0; i < (isWide ? 3 : 2); ++i)
        {
            Projectile* flame = CreateProjectile(Mouths[i], isWide ? WideSpread : Spread);
            if (!flame)
                continue;
            if (HasTrait(GreenFlame))
                flame->MainSprite()->SetColor({0.4f, 1.6f, 0.6f, 1});
            // Uneven speeds pull the flames of a volley apart: 0.48 to 0.72 with the default of
            // 0.6.
            flame->SetSpeed(Battle::Random().Range(0.8f, 1.2f) * _flameSpeed);
            // The flame holds its own share of the record and a copy of the source, so neither
            // depends on the routine still running.
            flame->SetOnHit([fire, source = flame->Source()](HittableObject& target) {
                auto* unit = dynamic_cast<Unit*>(&target);
                if (!unit || Contains(fire->Lit, unit))
                    return;
                // Entered before the buff is laid on, so a further flame finds him in the list.
                fire->Lit.emplace_back(unit);
                unit->AddBuff(fire->Burn, source, fire->Activation);
            });
            if (auto* glow = flame->GetObject().GetComponent<FieldLightParticle>(); glow && light)
                glow->Init(light->GetFieldLight());
        }
    }

    // All of it together does the trap's damage once.
    BuffProfile Burn() const
    {
        // The value is for one tick: damage 30 over 1.2 seconds is 25 a second, and 30 in all. A
        // longer burn thus spreads the same damage more thinly, unless the damage grows as well.
        const float seconds = BurnTime();
        BuffProfile burn = {.Type = BuffType::Flame,
                            .Duration = seconds,
                            .Effect = BuffEffectType::DamageOverTime,
                            .Value = ModifiedDamage() * UnitBuffs::TickTime / seconds,
                            .Tint = {0.15f, 0.05f, 0, 0}};
        if (HasTrait(SlowRoast))
            burn.Subeffects.push_back(SubbuffType::InfernoSlow);
        if (HasTrait(DryThroat))
            burn.Subeffects.push_back(SubbuffType::Silence);
        if (RelicCount("Common_SearingAmplifier") > 0)
            burn.Subeffects.push_back(SubbuffType::InfernoDamageAmplify);
        return burn;
    }

    // The blast itself: bellows blow everybody away, coals hurt those who burn already.
    Routine Coroutine_DamageAndPush()
    {
        constexpr float Force = 80, TimePerVolley = 0.08f, Share = 0.3f; // seconds, of the damage
        const auto coals = static_cast<float>(RelicCount("Common_HotCoal"));
        const float pushTime = TimePerVolley * static_cast<float>(Volleys());
        // Bellows keep the loop going for many frames, but the damage belongs to the first pass
        // alone. The time can't tell which pass it is, as it stays at zero while the game's delta
        // is zero.
        bool hasHurt = false; // also when time stands still meanwhile
        for (float time = 0; time < pushTime; time += Time::Game.Delta)
        {
            for (HittableObject& target : FindTargets())
            {
                auto* unit = dynamic_cast<Unit*>(&target);
                if (!unit)
                    continue;
                // The vector points away from the trap, which makes the pull a push. It is
                // repeated each frame, for 0.8 seconds with ten volleys.
                if (HasTrait(Bellows))
                    unit->Pull((unit->Position() - Position()).Normalized() * Force, this);
                // Bellows and coals add up: with two coals a burning unit takes 0.3 + 0.6 = 0.9 of
                // the damage, one that doesn't burn 0.3.
                const float share = (HasTrait(Bellows) ? Share : 0) +
                                    (unit->HasBuff(BuffType::Flame) ? Share * coals : 0);
                if (!hasHurt && share > 0)
                    DamageUnit(*unit, ModifiedDamage() * share, AttackType::Fire);
            }
            // Coals alone need a single pass.
            if (!HasTrait(Bellows))
                co_return;
            hasHurt = true;
            co_await NextFrame();
        }
    }

    void SendBat()
    {
        constexpr float Beside = 0.02f, HealthPerLevel = 0.1f; // units, a share
        Random& random = Battle::Random();
        const Vec2 place = Position() + Forward() * TileSize +
                           Vec2{random.Range(-Beside, Beside), random.Range(-Beside, Beside)};
        _bat = SpawnMinion(UnitType::Firebat, place);
        // Mastery level 1 changes nothing; level 6 gives one and a half times the hit points.
        if (_bat)
            _bat->IncreaseMaxHP(1 + HealthPerLevel * static_cast<float>(MasteryLevel() - 1));
        EffectManager::SpawnDemonSummonEffect(place);
    }

    Ref<Breath> _breath;
    int _volleys = 10;
    float _burnTime = 1.2f, _flameSpeed = 0.6f; // seconds, units a second
    int _blasts = 0;                            // that it has learnt from
    Ref<Unit> _bat;
};
COMPONENT(Trap_Inferno);
