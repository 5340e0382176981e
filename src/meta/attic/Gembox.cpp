/*
 * Shows the number of the campaign's gems, flashes a white sprite over it while it may, and moves
 * up or down by one step. RefreshGemCount takes the number from the profile and decides about the
 * flashing, whereas UpdateGemCount changes the text alone. Start has to run before Raise, as each
 * height is reckoned from the one it keeps.
 */
#include "engine/math/Ease.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

// The player's gems on a menu. As long as there are some to spend, it glints every other second.
class Gembox : public Component
{
public:
    void RefreshGemCount();
    void UpdateGemCount(int count);
    // Holds until the next RefreshGemCount that finds gems; a flash already under way still runs
    // to its end.
    void StopUpgradeButtonFlashing() { _shouldFlashUpgradeButton = false; }
    void ShowGembox() { Raise(true); } // a little higher
    void HideGembox() { Raise(false); }

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void Raise(bool isShown);
    Routine Coroutine_Move(float from, float to);
    Routine Coroutine_Flash();

    Ref<TextMesh> _gemCountText;
    Ref<Renderer> _whiteSprite;

    float _upgradeButtonFlashTimer = 0, _startHeight = 0; // seconds; units
    bool _shouldFlashUpgradeButton = false, _isShown = false;
    Running _move;
};

COMPONENT(Gembox, Component, _gemCountText, _whiteSprite);

void Gembox::Start()
{
    _startHeight = GetTransform().LocalPosition().Y;
    RefreshGemCount();
}

void Gembox::RefreshGemCount()
{
    // Without a game profile the number is 0, which also turns the flashing off.
    const int gems = UserProfile::GameProfile() ? UserProfile::Instance()->Campaign.Gems : 0;
    UpdateGemCount(gems);
    _shouldFlashUpgradeButton = gems > 0;
}

void Gembox::UpdateGemCount(int count) { _gemCountText->SetText(std::to_string(count)); }

void Gembox::Update()
{
    constexpr float Interval = 2; // seconds
    // The timer stands still while flashing is off, because the first condition ends the test
    // before the time is added.
    if (!_shouldFlashUpgradeButton || (_upgradeButtonFlashTimer += Time::Real.Delta) <= Interval)
        return;
    _upgradeButtonFlashTimer = 0;
    StartRoutine(Coroutine_Flash());
}

Routine Gembox::Coroutine_Flash()
{
    constexpr float In = 0.1f, Out = 0.3f; // seconds
    for (Passage way(Time::Game, In); way.GoesOn(); co_await NextFrame())
        _whiteSprite->SetAlpha(EaseOutTwice(way));
    for (Passage way(Time::Game, Out); way.GoesOn(); co_await NextFrame())
        _whiteSprite->SetAlpha(EaseOutTwice(1 - way));
}

// A wish that comes on the way is passed over.
void Gembox::Raise(bool isShown)
{
    constexpr float Step = 0.21f; // units
    // _move is tested first, so a call during a motion leaves _isShown as it was. In the other
    // order the box would record a state it never moved to.
    if (_move || std::exchange(_isShown, isShown) == isShown)
        return;
    _move = StartRoutine(
        Coroutine_Move(GetTransform().LocalPosition().Y, _startHeight + (isShown ? Step : 0)));
}

Routine Gembox::Coroutine_Move(float from, float to)
{
    constexpr float Seconds = 0.3f;
    const float x = GetTransform().LocalPosition().X;
    for (Passage way(Time::Game, Seconds); way.GoesOn(); co_await NextFrame())
        GetTransform().SetLocalPosition({x, Lerp(from, to, EaseOut(way))});
}
