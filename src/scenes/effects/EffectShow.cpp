/*
 * Plays a table of effect demonstrations in an endless loop. A coroutine, started once, waits for
 * the interval or a left click, settles on a place in field coordinates and has ShowNext call the
 * next entry with it. Helpers in the unnamed namespace bundle several spawns into one entry, often
 * a little apart so that they can be told from each other. The weather entry changes the whole
 * scene and ignores the place.
 */
#include "battle/effects/EffectManager.h"
#include "battle/effects/weather/WeatherManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "ui/framework/input/CameraManager.h"

// Lets one effect after the other happen on the battlefield beside it: in the middle of what is
// seen, or where the player clicks.
class EffectShow : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    void ShowNext(Vec2 place);
    Routine Coroutine_Show();

    Ref<CameraManager> _cameraManager;
    float _interval = 1; // seconds
    // Counts effects shown and is never reset; ShowNext wraps it to the table.
    std::size_t _next = 0;
};

COMPONENT(EffectShow, Component, _cameraManager, _interval);

using namespace EffectManager;

namespace
{
void Hit(Vec2 place)
{
    SpawnImpact(place);
    SpawnDamageText(35, place);
    SpawnDamageText(128, place + Vec2{0.4f, 0}, Color::FromBytes(0xFFD23FFF));
}
void Earn(Vec2 place)
{
    SpawnTextEffect("+12", place, Color::FromBytes(0xA6E05BFF), 0.8f);
    SpawnRewardText(12, 15, 3, place + Vec2{0.4f, 0});
    SpawnTrapConstructionSmoke(place, 16);
    SpawnAnimatedStationaryParticle(place, "TrapShine", {.Order = 18});
}
void Bleed(Vec2 place)
{
    SpawnBloodPool(place);
    SpawnBlood(place, {.Count = 12});
    SpawnBloodSquirt(place, {.Count = 10, .Direction = {1, 0.3f}});
    SpawnMeat(place, {.Count = 5});
}
void Shatter(Vec2 place)
{
    SpawnIcyExplosion(place);
    SpawnIce(place, {.Count = 12});
}
void Splinter(Vec2 place)
{
    SpawnDoorFragments(place, 10);
    SpawnDust(place);
}
void Shoot(Vec2 place)
{
    // The muzzle is half a unit to the left and the hit half a unit to the right, both directed to
    // the right, so that together they look like one shot.
    SpawnMuzzleParticle(place - Vec2{0.5f, 0}, {.Count = 8, .Direction = {1, 0}});
    SpawnImpactDust(place + Vec2{0.5f, 0}, {.Count = 8, .Direction = {1, 0}});
    SpawnRicochet(place + Vec2{0.5f, 0}, {1, 0}, "dart_particle");
    SpawnLongSpark(place, {.Count = 12});
}
void Strike(Vec2 place)
{
    // Lightning, emote and bolt each need a unit to act on, so they are left out if none was
    // spawned. The hex lightning runs between two places and comes either way.
    if (Unit* unit = Units::Spawn(UnitType::Peasant, place))
    {
        CreateLightning(*unit, {.Damage = 1}, place + Vec2{-0.9f, 0.3f});
        SpawnEmoteOnUnit(*unit, "emote_exclamation", 1.5f);
        AttachBoltOnUnit(*unit, {1, 0});
    }
    CreateHexLightning(place + Vec2{0.2f, 0}, place + Vec2{1, -0.2f});
}
void Teleport(Vec2 place)
{
    SpawnTeleporterFlash(place);
    SpawnSlashFlash(place + Vec2{0.5f, 0}, 30);
    SpawnElectricity(place - Vec2{0.5f, 0}, 1);
}
void Shine(Vec2 place)
{
    SpawnGlitter(place, 20, 0.2f);
    SpawnArcaneMatter(place + Vec2{0.5f, 0}, 12);
    SpawnLightningArc(place - Vec2{0.5f, 0}, 4);
    SpawnCoinExplosion(place, 6);
}
void Smoulder(Vec2 place)
{
    SpawnBeamTrapOverheatSmoke(place, 6);
    SpawnTombDestructionSmoke(place + Vec2{0.6f, 0});
    for (int i = 0; i < 8; ++i)
        SpawnBurnEffect(place - Vec2{0.6f, 0});
}

// The next kind each time.
void ChangeWeather(Vec2)
{
    // Kept between calls, so that each round of the table brings another kind.
    static int next = 0;
    // Runs from 1 up to the value of Fog and then starts at 1 again; the value 0 is never chosen.
    // If Fog were 3, the calls would give 1, 2, 3, 1.
    next = next % static_cast<int>(WeatherEffectType::Fog) + 1;
    WeatherManager::SetWeather(static_cast<WeatherEffectType>(next));
}

// The order here is the order of the show. Entries must be plain functions of one place; a
// function pointer carries no default arguments, so calls with options are wrapped in lambdas,
// which must capture nothing to convert to such a pointer.
constexpr void (*Effects[])(Vec2) = {
    SpawnWallFall,
    Hit,
    Earn,
    [](Vec2 place) { SpawnExplosion(place); },
    SpawnPortalOpening,
    [](Vec2 place) { SpawnExplosion(place, {.Scale = 0.5f}); },
    [](Vec2 place) { SpawnArcaneExplosion(place); },
    [](Vec2 place) { SpawnBloodExplosion(place); },
    [](Vec2 place) { SpawnPentagram(place); },
    [](Vec2 place) { SpawnDemonSummonEffect(place); },
    SpawnFearTotemEffect,
    [](Vec2 place) { SpawnPortalVortex(place); },
    Bleed,
    Shatter,
    Splinter,
    Shoot,
    Strike,
    Teleport,
    Shine,
    Smoulder,
    [](Vec2 place) {
        SpawnMinecartFragments(place, {.Count = 12, .Direction = {1, 0}});
    },
    [](Vec2 place) { SpawnWarriorShield(place); },
    [](Vec2 place) {
        // These fragments belong to the interface, so the place is converted from field
        // coordinates first.
        SpawnUIWoodFragments(IBattleView::Present->FieldToInterface(place), {.Count = 12});
    },
    ChangeWeather,
};

// Over a hole there are no marks, and nothing comes to rest.
Vec2 NearestGround(Vec2 place)
{
    const Field& field = *Field::Instance();
    const Tile* tile = field.GetTile(place);
    // Where there is no tile, or no suitable one is found, the place comes back unchanged.
    // Otherwise the result is the position of the tile found, not the nearest point on it.
    const Tile* ground = tile ? field.FindNearestSuitableUnitSummonTile(tile->GetCell()) : nullptr;
    return ground ? ground->Position() : place;
}
} // namespace

void EffectShow::Start() { StartRoutine(Coroutine_Show()); }

// Wraps by the length of the table, so a new entry needs no change here: with 24 entries, a count
// of 24 leads back to entry 0.
void EffectShow::ShowNext(Vec2 place) { Effects[_next++ % std::size(Effects)](place); }

Routine EffectShow::Coroutine_Show()
{
    for (;;)
    {
        // Real time keeps the show going while game time is slowed or stopped. The interval begins
        // anew with each effect, so a click also puts off the next one: with an interval of 1, a
        // click after 0.4 s moves it to 1.4 s.
        const double end = Time::Real.Now + _interval;
        co_await Until(
            [end] { return Time::Real.Now >= end || Input::IsPressed(PointerButton::Left); });
        const auto pointer = Input::PointerPosition();
        // Either condition may have ended the wait, so the button is asked again. A click is taken
        // exactly where it falls, even over a hole; only the middle of the view is moved to the
        // nearest ground.
        ShowNext(pointer && Input::IsPressed(PointerButton::Left)
                     ? _cameraManager->ScreenToField(*pointer)
                     : NearestGround(_cameraManager->RealPosition()));
    }
}
