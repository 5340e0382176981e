/*
 * Runs one endless routine for each sprite, which shows a spark at a random place near the centre,
 * lets it crackle for a few pictures and hides it again. The routines share the list of last
 * angles, by which a new spark keeps away from the others. Update ends them all with the object.
 */
#include "battle/effects/Effect_TrapStun.h"

#include "battle/traps/Trap.h"
#include "engine/core/Log.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

#include <numbers>

COMPONENT(Effect_TrapStun);

constexpr float Pi = std::numbers::pi_v<float>;

void Effect_TrapStun::Describe(Fields& field) { field("sprites", &Effect_TrapStun::_sprites); }

void Effect_TrapStun::Init(const Trap& trap)
{
    _trap = &trap;
    // Must come before the routines, since each writes its entry by index. Entries begin at 0, so
    // angles near 0 count as taken at first.
    _lastAngles.resize(_sprites.size());
    for (std::size_t i = 0; i < _sprites.size(); ++i)
        StartRoutine(Coroutine_Spark(i));
}

void Effect_TrapStun::Update()
{
    if (!_trap || !_trap->IsStunned())
        GetObject().Destroy();
}

float Effect_TrapStun::GetRandomRadian() const
{
    constexpr int Tries = 15;
    const auto isFree = [this](float angle) {
        return std::none_of(_lastAngles.begin(), _lastAngles.end(), [angle](float last) {
            // The remainder takes the short way round: 0.1 and 6.2 are about 0.18 apart, not 6.1.
            return std::abs(std::remainder(last - angle, 2 * Pi)) < Pi / 3;
        });
    };
    float angle = Looks::Random().Range(0, 2 * Pi);
    // After 15 more draws the last angle is taken even if it isn't free, so a crowded circle can't
    // hold up the routine.
    for (int i = 0; i < Tries && !isFree(angle); ++i)
        angle = Looks::Random().Range(0, 2 * Pi);
    return angle;
}

Routine Effect_TrapStun::Coroutine_Spark(std::size_t index)
{
    constexpr float FrameTime = 0.06f; // seconds
    Random& random = Looks::Random();
    Sprite& sprite = *_sprites[index];
    sprite.SetEnabled(false);
    co_await GameSeconds(random.Range(0, 0.6f));
    for (;;)
    {
        const float angle = _lastAngles[index] = GetRandomRadian();
        sprite.GetTransform().SetLocalPosition(Vec2{std::cos(angle), std::sin(angle)} *
                                               random.Range(0.05f, 0.07f));
        sprite.GetTransform().SetLocalRotation(random.Range(0, 360));
        sprite.SetEnabled(true);
        for (int frames = random.Within(5, 7); frames > 0; --frames)
        {
            sprite.SetSprite(fmt::format("trap_stun_spark_{:02}", random.Within(0, 7)));
            sprite.SetScale({random.Range(0.75f, 1.1f), random.Range(0.75f, 1.1f)});
            co_await GameSeconds(FrameTime);
        }
        sprite.SetEnabled(false);
        co_await GameSeconds(random.Range(0.5f, 0.8f));
    }
}
