/*
 * Gives a hero skills that work through others: poisoned shots, stronger summons, poison from
 * burst corpses and a strengthening pulse. ApplyHeroSkillEffects loads the percentages and alters
 * his list of special skills; the On... and Modify... callbacks then apply them as things happen,
 * while Update counts down to the pulse. A percentage of zero leaves its effect out.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameUtilities.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/units/Units.h"
#include "battle/units/heroes/HeroSkills.h"
#include "battle/units/heroes/HeroicUnit.h"
#include "data/Creatures.h"
#include "engine/scene/Template.h"

// Mortimer: raises the fallen, and strengthens all who fight beside him.
class Unit_Heroic_Necromancer : public HeroicUnit
{
public:
    static void Describe(Fields& field)
    {
        HeroicUnit::Describe(field);
        field("unholyPresenceRadius", &Unit_Heroic_Necromancer::_unholyPresenceRadius);
        field("unholyPresencePulseInterval", &Unit_Heroic_Necromancer::_pulseInterval);
        field("unholyPresenceBuffDuration", &Unit_Heroic_Necromancer::_unholyPresenceBuffDuration);
    }

    void OnProjectileCreated(Projectile& shot, const UnitSkillInfo&) override
    {
        if (_venomBoltPct < 1)
            return;
        // Worked out now from the shot's damage and copied into the callback together with the
        // source, so that a later hit does not depend on him still being there. Targets that are
        // no units take no poison.
        const BuffProfile venom = Venom(shot.Damage(), _venomBoltPct);
        shot.SetOnHit([venom, source = shot.Source()](HittableObject& target) {
            if (auto* unit = dynamic_cast<Unit*>(&target))
                unit->AddBuff(venom, source);
        });
    }

    UnitType ModifySummonUnitType(UnitType type) const override
    {
        // With 30 percent, draws from 0 to 29 make a warrior. Other types pass unchanged and draw
        // no number.
        return type == UnitType::Skeleton && Battle::Random().Next(100) < _empoweredSkeletonsPct
                   ? UnitType::SkeletonWarrior
                   : type;
    }

    void OnUnitSummoned(Unit& unit) override
    {
        EffectManager::CreateHexLightning(Position(), unit.Position());
        // With 25 percent, health and damage both grow by 1.25; with none, the factor is 1.
        const float factor = 1 + Share(_skeletonMasteryPct);
        unit.IncreaseMaxHP(factor);
        unit.IncreaseDamage(factor);
    }

    void OnCorpseExploded(Vec2 place) override
    {
        constexpr int Bursts = 4, PerBurst = 8;
        // The poison builds on the greater of his two kinds of damage.
        if (_plagueburstPct > 0)
            GameUtilities::SpawnPoisonCloud(
                place,
                Venom(std::max(GetDamage(AttackType::Physical), GetDamage(AttackType::Magic)),
                      _plagueburstPct),
                EffectSourceContext::FromUnit(this), Bursts, PerBurst);
    }

protected:
    float Leash() const override { return Skills().LongestRange(); } // his spells need no steps

    void ApplyHeroSkillEffects() override
    {
        _venomBoltPct = HeroSkills::Value("Heroic_Necromancer_VenomBolt");
        _empoweredSkeletonsPct = HeroSkills::Value("Heroic_Necromancer_EmpoweredSkeletons");
        _unholyPresencePct = HeroSkills::Value("Heroic_Necromancer_UnholyPresence");
        _plagueburstPct = HeroSkills::Value("Heroic_Necromancer_Plagueburst");
        _skeletonMasteryPct = HeroSkills::Value("Heroic_Necromancer_SkeletonMastery");
        // Relies on the order of the list: the skill whose count grows stands first, the corpse
        // explosion last. It must run only once, since a second call would add to the count again
        // and drop another skill.
        Skills().Special.front().Count += HeroSkills::Value("Heroic_Necromancer_MassReanimation");
        if (_plagueburstPct < 1) // he wastes no corpse on a mere bang
            Skills().Special.pop_back();
    }

    void Update() override
    {
        HeroicUnit::Update();
        // The countdown runs only while he lives and has the skill, because the tests before it
        // end the condition early.
        if (_unholyPresencePct < 1 || IsDead() || (_untilPulse -= Time::Game.Delta) > 0)
            return;
        _untilPulse = _pulseInterval;
        // Lasts 1 second but is given out again after 0.5, so that it does not lapse for those who
        // stay near. Who leaves the circle keeps it for a second at most after the last pulse.
        const BuffProfile presence = {.Type = BuffType::UnholyPresence,
                                      .Duration = _unholyPresenceBuffDuration,
                                      .Effect = BuffEffectType::AttackDamageMultiplier,
                                      .Value = 1 + Share(_unholyPresencePct),
                                      .Tint = {0.12f, 0, 0.18f, 0},
                                      .IsDebuff = false};
        for (Unit& unit :
             Units::Within(Position(), _unholyPresenceRadius, MaskOf(Layer::GroundUnit)))
            if (unit.Side() == SideType::Player)
                unit.AddBuff(presence, {});
    }

private:
    static float Share(int percent) { return static_cast<float>(percent) / 100; }

    // Spread over its time, a share of a damage.
    static BuffProfile Venom(float damage, int percent)
    {
        constexpr float Seconds = 4, TickShare = 0.2f;
        // Value is the harm of one tick: a damage of 20 at 50 percent is 10 in all, 2.5 a second,
        // and so 0.5 for a tick of 0.2 s.
        return {.Type = BuffType::Poison,
                .Duration = Seconds,
                .Effect = BuffEffectType::DamageOverTime,
                .Value = damage * Share(percent) / Seconds * TickShare,
                .Tint = {0.15f, 0.3f, 0, 0}};
    }

    float _unholyPresenceRadius = 0.8f;                           // units
    float _pulseInterval = 0.5f, _unholyPresenceBuffDuration = 1; // seconds

    // Percent
    int _venomBoltPct = 0, _empoweredSkeletonsPct = 0, _unholyPresencePct = 0;
    int _plagueburstPct = 0, _skeletonMasteryPct = 0;
    // Starts at zero, so that the first pulse comes without a wait.
    float _untilPulse = 0; // seconds
};
COMPONENT(Unit_Heroic_Necromancer);
