// What sits on a creature or a trap and ends with it.
#include "battle/effects/EffectTools.h"
#include "battle/effects/Effect_Boost.h"
#include "battle/effects/Effect_TrapStun.h"
#include "battle/effects/particles/SoulParticle.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

using namespace EffectTools;

// Fixes a picture to the body of a living unit. It returns null if the unit is dead or there is no
// manager, so callers test it before they shape the effect. The particle belongs to the manager:
// change it at once and don't keep the pointer.
static SpriteParticle* PutOn(Unit& unit, std::string_view sprite, Vec2 seat, float seconds)
{
    ParticleManager* particles = Particles();
    if (!particles || unit.IsDead())
        return nullptr;
    const Component& body = unit.Visual().BodyAnimator();
    SpriteParticle& effect = particles->GetParticle(sprite, body.Position() + seat);
    effect.Carrier = &body;
    // The position above is only the start; the seat is the offset kept from the body while it
    // moves.
    effect.Seat = seat;
    effect.EndsWithCarrier = true;
    effect.LifeTime = seconds;
    effect.Order = SpriteParticle::OrderInAir;
    return &effect;
}

void EffectManager::AddEffectOnUnit(Unit& unit, std::string_view clip)
{
    // Thinning a count of one serves as a yes or no: if 0 is left, no clip is played. Unlike
    // PutOn, this doesn't ask for the effect to end with its carrier.
    ParticleManager* particles = Thinned(1) ? Particles() : nullptr;
    if (SpriteParticle* effect = particles ? particles->PlayClip(clip, unit.Position()) : nullptr)
        effect->Carrier = &unit.Visual().BodyAnimator();
}

// It pops up, stands over his head and shrinks away.
void EffectManager::SpawnEmoteOnUnit(Unit& unit, std::string_view name, float seconds)
{
    constexpr Vec2 OverHead = {0, 0.18f};
    constexpr int Order = 18;
    constexpr float Leaving = 0.2f; // seconds
    if (SpriteParticle* emote = PutOn(unit, name, OverHead, seconds))
    {
        emote->Order = Order;
        emote->Scale = 0;
        // For 2 seconds: it grows to 1.2 by 0.2, settles at 1 by 0.27, and shrinks from 1.8 until
        // it is gone at 2. The maximum keeps the last start from going below 0 when seconds is
        // under 0.2.
        emote->Growths = {
            {{0, 0.2f, 1.2f}, {0.2f, 0.07f, 1}, {std::max(seconds - Leaving, 0.f), Leaving, 0}}};
    }
}

void EffectManager::SpawnUnitElectrocutionEffect(Unit& unit, float scale)
{
    constexpr float Moment = 0.05f; // seconds
    if (!Shows(All) || unit.IsLargeUnit())
        return;
    // So short because Lightning asks for it again and again, by chance, while it flickers.
    if (SpriteParticle* shock = PutOn(unit, "shocked", {}, Moment))
        shock->Scale = scale;
}

void EffectManager::SpawnBolaSpinnerOnUnit(Unit& unit)
{
    constexpr float Turn = 1200; // half of the degrees a second
    if (SpriteParticle* bola = PutOn(unit, "bola_projectile_spinner", {}, 1))
    {
        bola->Scale = 0;
        bola->RotationSpeed = Turn;
        // Full size at 0.1 seconds and nothing at 1, exactly when its life ends.
        bola->Growths = {{{0, 0.1f, 1}, {0.1f, 0.9f, 0}, {}}};
    }
}

// A little back from the middle of the body, to where it came from.
void EffectManager::AttachBoltOnUnit(Unit& unit, Vec2 direction)
{
    constexpr float LifeTime = 20, FadeTime = 0.5f; // seconds
    const bool isLarge = unit.IsLargeUnit();
    const float jitter = isLarge ? 0.04f : 0.02f;
    const Vec2 way = direction.Normalized();
    // The jitter is half as wide again sideways as upwards: up to 0.06 by 0.04 on a large unit,
    // 0.03 by 0.02 on others.
    const Vec2 seat = Vec2{Range(-jitter, jitter) * 1.5f, Range(-jitter, jitter)} -
                      way * Range(isLarge ? 0.04f : 0.03f, 0.05f);
    if (SpriteParticle* bolt = PutOn(unit, "bolt_small", seat, LifeTime))
    {
        bolt->Rotation = way.Angle() + 90; // shots are drawn looking down
        // The fade starts at 19.5 seconds and so ends with the life at 20.
        bolt->FadeTime = LifeTime - FadeTime;
        bolt->FadeDuration = FadeTime;
    }
}

void EffectManager::CreateStunEffect(Trap& trap)
{
    // Hung on the trap's own object, so it goes with the trap; the end of the stun it notices
    // itself.
    SpawnAt<Effect_TrapStun>("Effect_TrapStun", trap.Position(), trap.GetObject(), trap);
}

void EffectManager::CreateBoostEffect(Trap& trap)
{
    SpawnAt<Effect_Boost>("Effect_Boost", trap.Position(), trap.GetObject(), trap);
}

void EffectManager::SpawnSoulParticle(Vec2 place, const Trap& harvester,
                                      std::function<void()> onArrival)
{
    // Without a parent no soul flies and onArrival is dropped uncalled.
    if (Object* parent = Parent())
        SpawnAt<SoulParticle>("Particle_Soul", place, *parent, harvester, std::move(onArrival));
}
