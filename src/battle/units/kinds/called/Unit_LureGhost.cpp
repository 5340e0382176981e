/*
 * Leads a ghost along the way out of the field and ends it in one of two ways: it meets units and
 * has its trap lure them, or its time or trap is gone and it fades. Haunt has to come before the
 * first Update, which ends a ghost without a trap. _way follows the path cell by cell while the
 * visible position wavers around it, so the wavering never disturbs the path.
 */
#include "battle/units/kinds/called/Unit_LureGhost.h"

#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/ropes/Chain.h"
#include "battle/traps/summoners/Trap_Lure.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "engine/audio/Sound.h"
#include "engine/math/Noise.h"
#include "engine/scene/Template.h"

COMPONENT(Unit_LureGhost, Unit, _lifeTime, _chain);

void Unit_LureGhost::Haunt(Trap_Lure& trap)
{
    _trap = &trap;
    _home = _way = _next = Position();
    // Starts each ghost elsewhere in the noise, so that two rarely waver alike.
    _lane = Battle::Random().Range(0, 100);
    _chain->SetStartPosition(_home);
    _chain->SetHead(_home);
    _chain->SetAlpha(0);
}

// ------------------------------------------------------------------------------------------ a step

void Unit_LureGhost::Update()
{
    constexpr float Smallest = 0.7f, PulseTime = 2, Turn = 6.2831853f; // a share, seconds
    Unit::Update();
    if (IsDead())
        return;
    _age += Time::Game.Delta;
    // One pulse takes 2 s: full size at 0.5 s, 0.7 of it at 1.5 s.
    const float pulse = (std::sin(_age / PulseTime * Turn) + 1) / 2;
    Visual().SetScale(Lerp(Smallest, 1, pulse));
    ShowChain();
    if (_trap && _age < _lifeTime)
        return;
    // Dead may destroy the ghost and its fields, so the trap is kept in a local first;
    // CustomSkillEffect does the same, and keeps the place too.
    const Ref<Trap_Lure> trap = _trap;
    Dead(UnitDeathReason::Skill);
    if (trap)
        trap->OnGhostFaded();
}

void Unit_LureGhost::Update_Idle()
{
    constexpr float Near = 0.03f, Waver = 0.1f, WaverSpeed = 0.4f, FadeTime = 1; // units, seconds
    if (UseSkillIfReady())
        return;
    const float seconds = Time::Game.Delta;
    // From cell to cell, to the nearest entrance; there it waits.
    if (Distance(_way, _next) < Near)
        if (const auto path = Trap_Lure::WayOut(_way); path.size() > 1)
            _next = PathfindingLibrary::CentreOf(path[1]);
    SetFront((_next - _way).Normalized());
    _way += (_next - _way).Limited(MoveSpeed() * seconds);
    const float when = _age * WaverSpeed;
    const Vec2 waver = {SignedNoise({_lane + when, 0}), SignedNoise({0, _lane + when})};
    // The wavering grows from nothing over the first second, so the ghost doesn't jump away from
    // where it began.
    SetPosition(Field::Instance()->Walk(
        Position(), _way + waver * (Waver * std::min(_age / FadeTime, 1.0f)), true));
}

// It is seen when the ghost has come some way.
void Unit_LureGhost::ShowChain()
{
    constexpr float First = 0.3f, Alpha = 0.7f; // units
    _chain->SetHead(Visual().BodyPosition());
    // Invisible up to 0.3 from home, alpha 0.35 at 0.45, and the full 0.7 from 0.6 on.
    _chain->SetAlpha(std::clamp((Distance(Position(), _home) - First) / First, 0.0f, 1.0f) * Alpha);
}

// ----------------------------------------------------------------------------------- whom it meets

std::vector<Ref<HittableObject>> Unit_LureGhost::CustomFindSkillTarget(float, float most)
{
    std::vector<Ref<HittableObject>> found;
    // Guests of the trap don't count, nor do those behind a wall, so the ghost passes them by.
    for (Unit& unit : Units::Within(Position(), most, MaskOf(Layer::GroundUnit)))
        if (unit.IsTrapTarget() && _trap && !_trap->IsGuest(unit) &&
            !Physics::FirstAlong(Position(), unit.Position() - Position(),
                                 MaskOf(Layer::Wall, Layer::BreakableWall)))
            found.emplace_back(&unit);
    return found;
}

// Whoever has gone on meanwhile was lucky; it goes on as well.
void Unit_LureGhost::CustomSkillEffect(const UnitSkillInfo&,
                                       const std::vector<Ref<HittableObject>>& targets)
{
    if (targets.empty())
        return;
    const Ref<Trap_Lure> trap = _trap;
    const Vec2 place = Position();
    Dead(UnitDeathReason::Skill);
    if (trap)
        trap->Lure(place);
}

void Unit_LureGhost::OnDead(UnitDeathReason)
{
    constexpr int Sparkles = 10;
    EffectManager::SpawnAnimatedStationaryParticle(Position(), "LureExplosion", {.Order = 9});
    EffectManager::SpawnGlitter(Position(), Sparkles);
    Sound::Play("luretrap_lure", Position());
}
