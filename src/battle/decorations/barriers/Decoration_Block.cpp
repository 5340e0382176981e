/*
 * Gives heavy decorations their slow collapse. A derived class awaits Coroutine_Crumble in its own
 * destruction routine, as often as it needs, and then calls Fall, which ends in the "Dead" clip.
 */
#include "battle/decorations/barriers/Decoration_Block.h"

#include "battle/effects/EffectManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

void Decoration_Block::Describe(Fields& field)
{
    Decoration_Destroyable::Describe(field);
    field("animator", &Decoration_Block::_animator);
}

void Decoration_Block::OnHit()
{
    Sound::Play("rune_putdown", Center());
    EffectManager::SpawnStoneFragments(Center(), 1, 1, false);
    ShowDamagingEffect(0.3f);
}

Routine Decoration_Block::Coroutine_Crumble(float seconds, float blastInterval, bool isRealTime)
{
    constexpr float SmokeInterval = 0.1f;
    for (float passed = 0; passed < seconds; passed += SmokeInterval)
    {
        EffectManager::SpawnTombDestructionSmoke(Center());
        // The count outlives the call, so short calls in a row still produce blasts. At an
        // interval of 0.66 the seventh step sets one off; a call of five steps leaves 0.5 for the
        // next.
        if ((_sinceBlast += SmokeInterval) >= blastInterval)
        {
            _sinceBlast = 0;
            Random& random = Looks::Random();
            const Vec2 offset = {random.Range(-0.24f, 0.24f), random.Range(-0.24f, 0.24f)};
            EffectManager::SpawnExplosion(Center() + offset, {random.Range(0.3f, 0.6f), 16});
        }
        // The last pause is cut to fit: 0.25 seconds become 0.1, 0.1 and 0.05.
        const float pause = std::min(SmokeInterval, seconds - passed);
        co_await (isRealTime ? RealSeconds(pause) : GameSeconds(pause));
    }
}

void Decoration_Block::Fall()
{
    EffectManager::SpawnImpact(Center(), 2);
    EffectManager::SpawnStoneFragments(Center(), 20);
    EffectManager::SpawnDistortionRing(Center(), {0.3f, 2, 0.4f, 5, 8});
    Sound::Play("boulder_smash", Center());
    Sound::Play("explosion", Center());
    if (MainSprite())
        MainSprite()->SetOrder(1);
    _animator->Play("Dead");
}
