/*
 * Lays three bolt sprites and a light along the line between two ends. Stretch places and measures
 * the line, and Flicker draws new pictures and widths from that scale, so Stretch comes first in
 * Init and Update. All of it runs on game time, and the object is destroyed when its lifetime is
 * used up.
 */
#include "battle/effects/Lightning.h"

#include "battle/effects/EffectManager.h"
#include "battle/units/Unit.h"
#include "engine/core/Log.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Lightning, Component, _bigSprite, _mediumSprite, _smallSprite, _lightSprite, _lifeTime,
          _tint);

void Lightning::Init(End from, End to)
{
    _from = from;
    _to = to;
    Stretch();
    Flicker();
}

void Lightning::Update()
{
    constexpr float Interval = 0.02f; // seconds
    const float seconds = Time::Game.Delta;
    Stretch();
    // The count begins at 0, so without the second test a bolt would flicker in each frame while
    // game time stands still.
    if ((_untilFlicker -= seconds) <= 0 && seconds > 0)
    {
        _untilFlicker = Interval;
        Flicker();
    }
    if ((_lifeTime -= seconds) <= 0)
        GetObject().Destroy();
}

void Lightning::Stretch()
{
    constexpr float PaintedLength = 0.48f; // units
    for (End* end : {&_from, &_to})
        if (end->Who)
            end->Place = end->Who->Position();
    const Vec2 way = _from.Place - _to.Place;
    // Ends 0.96 apart give a scale of 2.
    _scale = way.Length() / PaintedLength;
    GetTransform().SetPosition(Lerp(_from.Place, _to.Place, 0.5f));
    GetTransform().SetLocalRotation(way.Angle());
}

void Lightning::Flicker()
{
    Random& random = Looks::Random();
    // Short bolts are thinner too, but long ones grow no thicker for their length.
    const float width = std::min(_scale, 1.f);
    const auto show = [&](Sprite& sprite, const char* name, int count, float widest) {
        sprite.SetSprite(fmt::format("{}{}", name, random.Within(1, count)));
        sprite.SetScale({_scale, width + random.Range(widest / 10, widest)});
    };
    const auto shine = [&](Sprite& sprite, int chances, float least) {
        // Chances are out of nine: the big bolt is always seen, the small one about once in nine
        // flickers.
        const bool isSeen = random.Within(1, 9) <= chances;
        sprite.SetColor({_tint.R, _tint.G, _tint.B, isSeen ? random.Range(least, 1) : 0});
    };
    show(*_bigSprite, "lightning_big_", 5, 1);
    show(*_mediumSprite, "lightning_medium_", 3, 1);
    show(*_smallSprite, "lightning_small_", 3, 1);
    _lightSprite->SetScale({_scale, width + random.Range(0.2f, 0.5f)});
    shine(*_bigSprite, 9, 0.85f);
    shine(*_mediumSprite, 3, 0.5f);
    shine(*_smallSprite, 1, 0.6f);

    if (random.Within(1, 15) == 1 && _to.Who)
    {
        EffectManager::SpawnStatic(_to.Place, random.Range(1, 2));
        EffectManager::SpawnLightningArc(_to.Place, 1);
    }
    // An end may follow something that is no unit, or nothing; the cast then gives null.
    if (auto* unit = dynamic_cast<const Unit*>(_to.Who.Get()); unit && random.Within(1, 5) == 1)
        EffectManager::SpawnUnitElectrocutionEffect(const_cast<Unit&>(*unit));
}
