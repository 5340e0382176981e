/*
 * A guardian moves round its portal, recharges, and strikes the first suitable enemy within reach.
 * Init must come first, as it sets the centre of the circle and the damage. Update then moves it,
 * lets it grow back during the cooldown and searches at intervals; Strike applies the effects and
 * the damage and starts the cooldown again. The choice of prey and the show of a strike are
 * static, so they work without a guardian.
 */
#include "battle/units/PortalGuardian.h"

#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/PortalGuards.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/progress/SkillData.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

COMPONENT(PortalGuardian, VisualObject, _cooldown, _searchInterval, _attackRadius, _orbitRadius,
          _orbitSpeed, _freezeTime, _burnTime);

void PortalGuardian::Add(int count, float damage)
{
    // Without a PortalGuards instance the request is dropped silently.
    if (PortalGuards* guards = PortalGuards::Instance())
        guards->Add(count, damage);
}

float PortalGuardian::CalcDamage(int skillLevel)
{
    const SkillData& skill = *DataManager::GetSkillData(SkillType::Brute_2);
    const UserProfile* profile = UserProfile::Instance();
    // Levels of 1 and below give the bare Value1. Were it 50 with an increment of 10, level 3
    // would give 70 percent, and a player of level 10 would get 1.7 * 10 = 17. Without a profile
    // the player counts as level 1.
    const float percent = skill.Value1 + skill.Value1IncrementPerLevel *
                                             static_cast<float>(std::max(skillLevel - 1, 0));
    return (1 + percent / 100) * static_cast<float>(profile ? profile->Game.Level() : 1);
}

void PortalGuardian::Init(Vec2 portal, float damage)
{
    _portal = portal;
    _damage = damage;
    // It starts out charged, so it needn't wait out a cooldown before its first search.
    _sinceStrike = _cooldown;
    // The bonus is applied to the field itself, so a second call would apply it again.
    _attackRadius = Battle::Stats().Of(StatType::PortalGuardianRange).Apply(_attackRadius);
}

void PortalGuardian::Update()
{
    constexpr float QuarterTurn = 1.57f, LongestGrowth = 1; // radians; seconds
    const float seconds = Time::Game.Delta;
    _angle += _orbitSpeed * seconds;
    // The place is reckoned anew from angle and centre, so no error of movement builds up. At the
    // default 25 degrees a second, a round takes 14.4 seconds.
    SetPosition(_portal + Vec2{_orbitRadius, 0}.Turned(_angle));

    // Exhausted by its strike, it is small, and grows until the next one.
    _sinceStrike += seconds;
    if (const float left = _cooldown - _sinceStrike; left >= 0)
    {
        // Growth fills the last second of the cooldown; before that the scale stays at the zero
        // that Strike has set. With half a second left it is sin(0.785), about 0.71, and close to
        // 1 at the end.
        if (left < LongestGrowth)
            GetTransform().SetLocalScale(std::sin(QuarterTurn * (1 - left)));
        return;
    }
    // A fruitless search restarts this clock, but a strike doesn't. So after the cooldown the
    // guardian looks at once, and then at intervals while nobody is near.
    if ((_sinceSearch += seconds) <= _searchInterval)
        return;
    if (Unit* target = FindPrey(Position(), _attackRadius))
        Strike(*target);
    else
        _sinceSearch = 0;
}

bool PortalGuardian::IsPrey(const Unit& unit)
{
    return unit.Side() == SideType::Enemy && unit.GetType() != UnitType::Bison;
}

Unit* PortalGuardian::FindPrey(Vec2 place, float radius)
{
    // Takes the first match in the order that Units::Within yields, and answers null if there is
    // none.
    for (Unit& unit : Units::Within(place, radius))
        if (IsPrey(unit))
            return &unit;
    return nullptr;
}

void PortalGuardian::ShowStrike(Vec2 from, Vec2 to)
{
    EffectManager::CreateHexLightning(from, to);
    EffectManager::SpawnAnimatedStationaryParticle(from, "PortalGuardianAttack",
                                                   {17, Looks::Random().Range(0, 360)});
    EffectManager::SpawnSpark(to);
    Sound::Play("portalguardianattack", from);
}

void PortalGuardian::Strike(Unit& target)
{
    constexpr float TickShare = 0.2f;
    const GameStats& stats = Battle::Stats();
    // Noted before the damage, which may kill the target, because the lightning is drawn
    // afterwards.
    const Vec2 place = target.Position();
    if (stats.Whole(StatType::PortalGuardianFreezing) == 1)
    {
        target.AddBuff({.Type = BuffType::Ice, .Duration = _freezeTime, .Tint = {0, 0.3f, 0.6f, 0}},
                       {});
        target.ApplyStun(_freezeTime, {});
    }
    // The strength of the fire comes from the flame damage stat and not from the guardian's own
    // damage: a factor of 10 gives a value of 2.
    if (stats.Whole(StatType::PortalGuardianIgnition) == 1)
        target.AddBuff({.Type = BuffType::Flame,
                        .Duration = _burnTime,
                        .Effect = BuffEffectType::DamageOverTime,
                        .Value = stats.Factor(StatType::FlameDamage) * TickShare,
                        .Tint = {0.15f, 0.05f, 0, 0}},
                       {}, Battle::NextActivation());
    _sinceStrike = 0;
    // A true answer is counted as a kill.
    if (target.Damage({.Damage = _damage, .HitPosition = Position()}))
        PortalGuards::Instance()->OnKill();

    ShowStrike(Position(), place);
    // Update lets it grow from nothing again, late in the cooldown.
    GetTransform().SetLocalScale(0);
}
