/*
 * Both movements are coroutines put together from Coroutine_Slide, which drives PlaceHalves, the
 * one place that moves the halves. Closing slides them shut, lets them bounce and shuts them
 * again. Opening first throws chains, each spawned under the half it pulls so that it travels with
 * it, and then slides the halves apart amid sparks. Everything is timed in real seconds, so it
 * doesn't depend on the game's clock.
 */
#include "battle/effects/EffectManager.h"
#include "data/options/OptionManager.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIAnchor.h"
#include "scenes/transitions/LoadingChain.h"
#include "ui/framework/transitions/SceneTransition.h"

// The heavier change of scene, by which the player ascends: two halves of a door fall shut, and
// chains tear them open again.
class LoadingDoor : public SceneTransition
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override { PlaceHalves(_leftOpen); }
    Routine Coroutine_Close() override;
    Routine Coroutine_Open() override;

private:
    // In starts slowly and ends at full speed, Out the other way round. At half time In has
    // covered 29 percent of the way, Out 71.
    enum class Ease { In, Out };
    Routine Coroutine_Slide(Vec2 to, float seconds, Ease ease, bool isSparking);
    void PlaceHalves(Vec2 left);
    void ThrowChain(int number);
    void ThrowSparks() const;

    Ref<Object> _doorLeft, _doorRight; // the right one mirrors the left one
    Vec2 _leftClosed, _leftOpen;       // base pixels
    float _closeDuration = 1, _bounceDuration = 0.3f, _openDuration = 2; // seconds
    float _bounceDistance = 50;                                          // base pixels
};

COMPONENT(LoadingDoor, Component, _doorLeft, _doorRight, _leftClosed, _leftOpen, _closeDuration,
          _bounceDuration, _openDuration, _bounceDistance);

// Both coordinates are negated: a left half at (-300, 20) puts the right one at (300, -20).
void LoadingDoor::PlaceHalves(Vec2 left)
{
    _doorLeft->GetTransform().SetLocalPosition(left / PixelsPerUnit);
    _doorRight->GetTransform().SetLocalPosition(left * (-1 / PixelsPerUnit));
}

Routine LoadingDoor::Coroutine_Slide(Vec2 to, float seconds, Ease ease, bool isSparking)
{
    constexpr float QuarterTurn = 1.5707963f, SparkInterval = 0.015f; // seconds
    // Starting from where the door stands lets slides follow each other without a jump.
    const Vec2 from = _doorLeft->GetTransform().LocalPosition() * PixelsPerUnit;
    float nextSpark = 0;
    // A frame counts for at most 0.05 seconds. After a long hitch the door moves on a little
    // instead of leaping to its goal, and the slide takes longer for it.
    for (float passed = 0; passed < seconds; passed += std::min(Time::Real.Delta, 0.05f))
    {
        const float angle = passed / seconds * QuarterTurn;
        PlaceHalves(Lerp(from, to, ease == Ease::In ? 1 - std::cos(angle) : std::sin(angle)));
        // At most one throw per frame: with frames of 17 ms each one throws, with frames of 8.3 ms
        // every second one.
        if (isSparking && passed >= nextSpark)
        {
            ThrowSparks();
            nextSpark = passed + SparkInterval;
        }
        co_await NextFrame();
    }
    // The loop stops short of the full time, so the goal itself is set here. A duration of zero
    // comes straight here too, with no division by it.
    PlaceHalves(to);
}

Routine LoadingDoor::Coroutine_Close()
{
    OptionManager::PlaySFXTitle("UI_Chain", 0.3f, 1.6f);
    co_await Coroutine_Slide(_leftClosed, _closeDuration, Ease::In, false);
    OptionManager::PlaySFXTitle("loadingdoorclash", 0.4f);
    // Moves the left half outwards and thereby the right one as well, so 50 base pixels open a gap
    // of 100. Slowing down on the way out and speeding up on the way back makes it look like a
    // rebound.
    const Vec2 back = {_leftClosed.X - _bounceDistance, _leftClosed.Y};
    co_await Coroutine_Slide(back, _bounceDuration, Ease::Out, false);
    co_await Coroutine_Slide(_leftClosed, _bounceDuration, Ease::In, false);
    OptionManager::PlaySFXTitle("puff", 0.15f, Looks::Random().Range(0.7f, 1));
}

Routine LoadingDoor::Coroutine_Open()
{
    constexpr int Chains = 8;
    constexpr double BetweenChains = 0.045, Pull = 0.3; // seconds
    for (int number = 0; number < Chains; ++number)
    {
        ThrowChain(number);
        co_await RealSeconds(BetweenChains);
    }
    // The last chain is thrown after 7 * 0.045 = 0.315 seconds and flies for 0.35 at most. The
    // pull begins after about 0.66, when they have practically all hooked in.
    co_await RealSeconds(Pull);
    OptionManager::PlaySFXTitle("UI_Chain", 0.3f);
    co_await Coroutine_Slide(_leftOpen, _openDuration, Ease::In, true);
}

// The first half of them comes from the left and hooks into the left half of the door, which takes
// them along.
void LoadingDoor::ThrowChain(int number)
{
    constexpr float Outside = 0.3f; // units beyond the edge of the screen
    Random& random = Looks::Random();
    const float edge =
        3.2f + UIAnchor::CalcOffset(UIHorizontalAnchorType::Right, UIVerticalAnchorType::None).X /
                   PixelsPerUnit;
    // The 4 is half of Chains in Coroutine_Open; change both together.
    const bool isLeft = number < 4;
    const float side = isLeft ? -1 : 1;
    // Start and target lie on the same side of the middle, so the hook lands in the half that
    // carries it.
    const Vec2 start = {side * (edge + Outside), random.Range(-1.6f, 1.6f)},
               target = {side * random.Range(0.1f, 0.5f), random.Range(-1.2f, 1.2f)};
    Spawn<LoadingChain>("LoadingChain", isLeft ? *_doorLeft : *_doorRight, start, target);
}

// Where both halves scrape over the ground.
void LoadingDoor::ThrowSparks() const
{
    constexpr float Ground = -1.8f; // units
    // How far the left half has moved from its closed place, negative towards the left. At -1 the
    // sparks rise at x = -1 and x = 1, each leaning back to the middle, behind the moving half.
    const float gap =
        (_doorLeft->GetTransform().LocalPosition().X * PixelsPerUnit - _leftClosed.X) /
        PixelsPerUnit;
    for (const float side : {1.0f, -1.0f})
        EffectManager::SpawnUIDoorSlideSpark(
            {side * gap, Ground},
            {.Count = 2, .Direction = {side * 0.5f, 0.5f}, .Angle = 90, .Speed = 3});
}
