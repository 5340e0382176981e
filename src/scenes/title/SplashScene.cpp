/*
 * Clears a black sprite from the picture while the letters drift, then changes to the "Title"
 * scene. Start pairs each letter sprite with a speed and a turning, and Update moves them frame by
 * frame. Two ways lead to Coroutine_FadeOut: the end of Coroutine_FadeIn, or the first left click,
 * which also stops the fade-in and calls Scatter. The flag _isLeaving lets only the first of them
 * through.
 */
#include "engine/audio/Sound.h"
#include "engine/input/Input.h"
#include "engine/math/Looks.h"
#include "engine/render/Screen.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "ui/framework/transitions/SceneTransition.h"

// The first seconds: the name of the game floats in the dark. Who clicks scatters its letters, and
// is through sooner.
class SplashScene : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    struct Letter
    {
        Ref<Sprite> Picture;
        Vec2 Velocity;     // units a second
        float Turning = 0; // degrees a second
    };
    Routine Coroutine_FadeIn();
    Routine Coroutine_FadeOut();
    void Scatter(Vec2 from);

    std::vector<Ref<Sprite>> _letterFragments;
    Ref<Sprite> _screen; // black, over all
    std::string _introSound, _clickSound;

    std::vector<Letter> _letters;
    Running _fadeIn;
    bool _isClicked = false, _isLeaving = false;
    bool _isColorized = false; // one start in ten is a feast
};

COMPONENT(SplashScene, Component, _letterFragments, _screen, _introSound, _clickSound);

namespace
{
constexpr float QuarterTurn = 1.5707963f;
}

void SplashScene::Start()
{
    for (const Ref<Sprite>& letter : _letterFragments)
    {
        constexpr float Drift = 0.02f, Turning = 1.5f; // they float
        _letters.push_back({letter, Looks::Random().Direction() * Drift,
                            Looks::Random().Range(-Turning, Turning)});
    }
    _isColorized = Looks::Random().OneIn(10);
    Sound::Play(_introSound);
    _fadeIn = StartRoutine(Coroutine_FadeIn());
}

Routine SplashScene::Coroutine_FadeIn()
{
    constexpr float Seconds = 1;
    // The sine clears the black fast at first and slowly at the end: half way through, 1 -
    // sin(0.785) leaves an alpha of about 0.29.
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        _screen->SetColor({0, 0, 0, 1 - std::sin(way * QuarterTurn)});
    _screen->SetColor({0, 0, 0, 0});
    co_await RealSeconds(1);
    StartRoutine(Coroutine_FadeOut());
}

Routine SplashScene::Coroutine_FadeOut()
{
    // A click can come while the routine started by the fade-in is still waiting. Stopping _fadeIn
    // does not end that one, so the second call has to stop here, or the transition would be asked
    // for twice.
    if (std::exchange(_isLeaving, true))
        co_return;
    // Untouched, the scene lasts about 1 + 1 + 0.3 = 2.3 seconds; a click leaves 0.6 for the
    // letters to fly.
    co_await RealSeconds(_isClicked ? 0.6 : 0.3);
    SceneTransition::Transition(GetObject().GetWorld(), "Title");
}

void SplashScene::Update()
{
    const float seconds = Time::Real.Delta;
    constexpr float Gravity = 4; // units a second, in a second
    for (Letter& letter : _letters)
    {
        if (_isClicked)
            letter.Velocity.Y -= Gravity * seconds;
        Transform& place = letter.Picture->GetTransform();
        place.SetLocalPosition(place.LocalPosition() + letter.Velocity * seconds);
        place.SetLocalRotation(place.LocalRotation() + letter.Turning * seconds);
        if (_isColorized)
        {
            Random& random = Looks::Random();
            letter.Picture->SetColor(
                {random.Range(0.5f, 1.2f), random.Range(0.5f, 1.2f), random.Range(0.5f, 1.2f), 1});
        }
    }
    if (_isClicked || !Input::IsReleased(PointerButton::Left))
        return;
    _isClicked = true;
    StopRoutine(_fadeIn);
    Sound::Play(_clickSound);
    Scatter(Input::PointerPosition().value_or(Vec2{}));
    StartRoutine(Coroutine_FadeOut());
}

// Away from the pointer, whose place is in pixels of the window.
void SplashScene::Scatter(Vec2 from)
{
    const Vec2 size = Screen::Size;
    constexpr float ScreenHeight = 3.6f; // units
    // From pixels about the middle to units: in a window 720 pixels high one pixel is 3.6 / 720 =
    // 0.005 units, so 200 pixels from the middle become 1 unit.
    const Vec2 centre = (from - size * 0.5f) * (ScreenHeight / size.Y);
    for (Letter& letter : _letters)
    {
        Random& random = Looks::Random();
        letter.Velocity +=
            (letter.Picture->Position() - centre).Normalized() * random.Range(1.5f, 2.5f);
        letter.Turning += random.Range(-200, 200);
    }
}
