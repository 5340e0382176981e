// What flies before the interface, in real time.
#include "battle/effects/EffectTools.h"
#include "data/GameConstants.h"
#include "engine/physics/Layers.h"
#include "engine/render/SortingGroup.h"
#include "engine/ui/UIPanel.h"

using namespace EffectTools;
using GameConstants::MoveMultiplier;

namespace
{
constexpr int Front = 300, BeforeDoors = 30100; // the latter cover all while the scene changes

// Makes the keeper on first use, below the texts of the battle or, without a battle view, below
// the common parent. If there is no parent either, the result is null and nothing is spawned.
InterfaceParticles* Keeper()
{
    if (!InterfaceParticles::Instance())
        if (Object* parent =
                IBattleView::Present ? &IBattleView::Present->ParentOfTexts() : Parent())
        {
            Object& place = parent->AddChild("InterfaceParticles");
            place.SetLayer(Layer::Interface);
            place.Add<InterfaceParticles>();
        }
    return InterfaceParticles::Instance();
}

// Windows lie above the rest of the interface, and what bursts in them above the last one.
int OrderOfWindow()
{
    // Without an open window, or without a sorting group on it, orders count from 0.
    const UIPanel* panel = UIPanel::Current();
    const auto* group = panel ? panel->GetObject().GetComponent<SortingGroup>() : nullptr;
    return group ? group->Order() : 0;
}

// Makes spray.Count pieces, gives each the common values and passes it to shape last, so whatever
// shape sets replaces them. A count of 0 or a missing keeper makes nothing.
template <class F>
void Scatter(std::string_view sprite, Vec2 place, const EffectManager::Spray& spray, float speed,
             float life, F shape)
{
    InterfaceParticles* particles = Keeper();
    for (int i = 0; particles && i < spray.Count; ++i)
    {
        // What begins around the place flies away from it.
        const Vec2 aside = Vec2{Range(-1, 1), Range(-1, 1)} * spray.Spread;
        SpriteParticle& one = particles->GetParticle(sprite, place + aside);
        // With a spread, the way is that of the piece's own offset; without one, it is drawn from
        // the spray's angle. A spray speed of 0 or less gives way to the effect's own speed. A
        // variance of 0.3 multiplies either by 0.7 to 1.3.
        one.VelocityH =
            (spray.Spread > 0 ? aside.Normalized() : DirectionOf(spray)) *
            (Vary(spray.SpeedVariance) * MoveMultiplier * (spray.Speed > 0 ? spray.Speed : speed));
        one.Drag = 0.9f;
        one.LifeTime = life;
        one.Order = Front;
        one.ShouldCollideWithWall = false;
        one.IsRealTime = true;
        shape(one);
    }
}
} // namespace

// Puffs swell at once, and shrink away in their own time.
void EffectManager::SpawnUISmoke(Vec2 place, const Spray& spray, int order, float scale)
{
    constexpr float Swelling = 0.06f; // seconds
    ::Scatter("dustcloud", place, spray, 0.3f, 0.5f, [&](SpriteParticle& puff) {
        // The caller's order counts from the window's, so a negative one puts the puffs behind it.
        puff.Order = OrderOfWindow() + order;
        puff.RotationSpeed = Range(-150, 150);
        puff.Scale = 0.6f * scale;
        // Each entry holds a start, a duration and the scale to reach. At scale 1 a puff swells
        // from 0.6 to between 1 and 2 in 0.06 seconds, then shrinks to nothing by 0.48 seconds at
        // the latest, just within its life of 0.5.
        puff.Growths = {
            {{0, Swelling, Range(1, 2) * scale}, {Swelling, Range(0.28f, 0.42f), 0}, {}}};
    });
}

void EffectManager::SpawnUIStars(Vec2 place, const Spray& spray, Color color)
{
    ::Scatter("WorldMap/rocket_star", place, spray, 2, 1, [&](SpriteParticle& star) {
        star.Order = OrderOfWindow() + Front;
        star.Tint = color;
        star.Force = {0, -1.5f};
        star.RotationSpeed = Range(-200, 200);
        star.Scale = Range(1, 2.6f);
        // Shrinking begins at 0.15 seconds and is over by 0.95 at the latest, before the star's
        // one second ends.
        star.Growths = {{{0.15f, Range(0.4f, 0.8f), 0}, {}, {}}};
    });
}

void EffectManager::SpawnUIBlackSmoke(Vec2 place, const Spray& spray)
{
    ::Scatter("dustcloud_black", place, spray, 0.3f, 1, [&](SpriteParticle& puff) {
        constexpr int Behind = 10;
        // Replaces Front, so this smoke stays behind the other bursts, and takes no account of
        // windows.
        puff.Order = Behind;
        puff.RotationSpeed = Range(-1000, 100);
        puff.Scale = Range(0.5f, 0.8f);
        puff.FadeDuration = Range(0.4f, 0.6f);
        // It goes on swelling for the whole second of its life.
        puff.Growths = {{{0, 1, 1.5f}, {}, {}}};
    });
}

void EffectManager::SpawnUIImpactDust(Vec2 place, const Spray& spray)
{
    ::Scatter("spark_white", place, spray, 2, 0.6f, [](SpriteParticle& spark) {
        spark.Order = BeforeDoors;
        spark.Force = {0, -3};
        spark.Scale = 2;
        // Faded by 0.4 seconds at the latest, so nothing vanishes abruptly when its life ends at
        // 0.6.
        spark.FadeTime = 0.2f;
        spark.FadeDuration = Range(0.1f, 0.2f);
    });
}

void EffectManager::SpawnUIWoodFragments(Vec2 place, const Spray& spray, bool isFalling)
{
    constexpr Vec2 Weight = {0, -10};
    for (int i = 0; i < spray.Count; ++i)
    {
        // One sprite name serves a whole spray, so each fragment gets a spray of its own with a
        // count of one and can draw its own picture.
        EffectManager::Spray one = spray;
        one.Count = 1;
        // The numbers 1 to 3 of 9 give a plank, so about a third are planks and the rest chips.
        const bool isPlank = Within(1, 9) < 4;
        const std::string sprite = isPlank ? fmt::format("door_fragment_{}", Within(1, 6))
                                           : fmt::format("woodchip_{}", Within(1, 5));
        ::Scatter(sprite, place, one, 2, 0.8f, [&](SpriteParticle& piece) {
            piece.Order = BeforeDoors;
            // Without the weight a piece keeps its way and is only slowed by drag.
            piece.Force = isFalling ? Weight : Vec2{};
            piece.RotationSpeed = Range(-4000, 4000);
            piece.Stretch = {Range(0.5f, 1), Range(0.5f, 1)};
            piece.FadeTime = 0.5f;
            piece.FadeDuration = Range(0.1f, 0.2f);
        });
    }
}

void EffectManager::SpawnUIDoorSlideSpark(Vec2 place, const Spray& spray, bool isFalling)
{
    ::Scatter("spark_yellow", place, spray, 2, 0.5f, [&](SpriteParticle& spark) {
        spark.Order = BeforeDoors;
        spark.Force = isFalling ? Vec2{0, -8} : Vec2{};
        // The slowest fade ends at 0.5 seconds, together with the spark's life. A longer one needs
        // a longer life too.
        spark.FadeTime = 0.3f;
        spark.FadeDuration = Range(0.15f, 0.2f);
    });
}

void EffectManager::SpawnUIFlasher(Vec2 place, std::string_view sprite, float scale, float seconds)
{
    ::Scatter(sprite, place, {.Count = 1}, 0, 0.8f, [&](SpriteParticle& flash) {
        // Cleared here so that the flash stands still, whatever speed the spray's defaults would
        // give it.
        flash.VelocityH = {};
        // Added to the Front that is already set, so it comes to the same order as the stars.
        flash.Order += OrderOfWindow();
        flash.Scale = scale;
        // This sets the fade alone; the life stays at 0.8 seconds.
        flash.FadeDuration = seconds;
    });
}

void EffectManager::SpawnUITappedTileFlash(Vec2 place)
{
    constexpr int Order = 20;
    // Uses the field's particles, not the interface's keeper, yet runs in real time, so the flash
    // passes even while game time stands.
    ParticleManager* particles = Particles();
    if (!particles)
        return;
    SpriteParticle& flash = particles->GetParticle("fill", place);
    flash.Tint.A = 0.3f;
    flash.LifeTime = 0.5f;
    flash.FadeDuration = 0.2f;
    flash.Order = Order;
    flash.IsRealTime = true;
}
