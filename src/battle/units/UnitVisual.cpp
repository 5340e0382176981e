#include "battle/units/UnitVisual.h"

#include "data/GameConstants.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

COMPONENT(UnitVisual);

void UnitVisual::Describe(Fields& field)
{
    field("animator", &UnitVisual::_animator);
    field("shadow", &UnitVisual::_shadow);
}

void UnitVisual::Awake()
{
    _place = _animator->GetTransform().LocalPosition();
    _animator->AddCompleted(this, [this] { ClipEnded.Raise(); });
}

Event<const AnimationClip::Frame&>& UnitVisual::FrameEvent() { return _animator->FrameEvent; }

bool UnitVisual::Has(UnitAnimation animation) const
{
    for (const std::string& clip : GameConstants::AnimationName(_look, animation))
        if (_animator->Has(clip))
            return true;
    return false;
}

void UnitVisual::Play(UnitAnimation animation)
{
    for (const std::string& clip : GameConstants::AnimationName(_look, animation))
        if (_animator->Has(clip))
            return _animator->Play(clip);
}

void UnitVisual::Face(Vec2 front)
{
    constexpr float Least = 0.05f;
    if (std::abs(front.X) > Least)
        _animator->GetSprite()->SetFlippedX(front.X < 0);
}

void UnitVisual::SetTint(Color colour) { _tint = colour; }

void UnitVisual::Blink()
{
    constexpr float Seconds = 0.1f;
    _blinkTime = Seconds;
}

void UnitVisual::SetHeight(float height)
{
    _animator->GetTransform().SetLocalPosition(_place + Vec2{0, height});
}

void UnitVisual::SetWalkSpeed(float share)
{
    if (_animator->CurrentClip().starts_with("Walk"))
        _animator->SetRate(_animator->RateOf(_animator->CurrentClip()) * share);
}

void UnitVisual::Update()
{
    constexpr Color White = {1, 1, 1, 1}, Hurt = {1, 0.5f, 0.5f, 1};
    _blinkTime = std::max(_blinkTime - Time::Game.Delta, 0.0f);
    const float share = _tint.A;
    const Color tinted = {Lerp(1.0f, _tint.R, share), Lerp(1.0f, _tint.G, share),
                          Lerp(1.0f, _tint.B, share), 1};
    _animator->GetSprite()->SetColor(_blinkTime > 0 ? Hurt : share > 0 ? tinted : White);
}
