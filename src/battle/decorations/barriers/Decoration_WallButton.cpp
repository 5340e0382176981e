/*
 * A click starts the moving platforms next to the button's tile, uses up one press and sets the
 * time from which the next click counts. The count of presses feeds both the panel and the test
 * for the last press, which shatters the button and destroys its object. Apart from that, a
 * looping routine makes the button shine now and then.
 */
#include "battle/decorations/Decoration.h"
#include "battle/decorations/platforms/MovingPlatform.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

// Starts the walls beside it. It bears only so many presses.
class Decoration_WallButton : public Decoration
{
public:
    static void Describe(Fields& field)
    {
        Decoration::Describe(field);
        field("animator", &Decoration_WallButton::_animator);
        field("shineAnimator", &Decoration_WallButton::_shineAnimator);
    }

    bool IsActivated() const override { return _presses > 0; }

    bool OnClick() override
    {
        // A click during the rest is refused before anything changes, so it costs no press and
        // doesn't prolong the wait.
        if (Time::Game.Now < _readyAt)
            return false;
        _readyAt = Time::Game.Now + static_cast<double>(Data().FloatProperty);
        _animator->PlayFromStart("Skill");
        Sound::Play("loadingdoorclash", Position());
        for (IMovingPlatform* moving : Field::Instance()->MovingPlatforms())
            if (auto* platform = dynamic_cast<MovingPlatform*>(moving);
                platform && platform->IsBeside(InstalledTile()->GetCell()))
                platform->Activate();
        // The walls are started first, so the last press still works: with an IntProperty of 3,
        // the third one moves them and then breaks the button. At 1 or less, the first press is
        // already the last.
        if (++_presses >= Data().IntProperty)
            Shatter();
        return true;
    }

    std::string_view WhyNotClick() const override
    {
        return Time::Game.Now < _readyAt ? "@UI_NotReady" : "";
    }

    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override
    {
        return fmt::format("{} / {}", Data().IntProperty - _presses, Data().IntProperty);
    }
    float GetTopPanelCooldownProgress() const override
    {
        const auto most = static_cast<float>(Data().IntProperty);
        // With 1 of 3 presses used the bar stands at about 0.67; a limit below 1 gives 0 instead
        // of a division by zero.
        return most < 1 ? 0 : std::clamp(1 - static_cast<float>(_presses) / most, 0.0f, 1.0f);
    }

protected:
    void OnEnable() override
    {
        // Being enabled again while the routine runs starts no second one. Without a shine
        // animator none starts at all, so the loop can use it unchecked.
        if (_shineAnimator && !_shining)
            _shining = StartRoutine(Coroutine_Shine());
    }

private:
    Routine Coroutine_Shine()
    {
        constexpr float Interval = 5; // seconds
        for (;;)
        {
            co_await GameSeconds(Interval);
            _shineAnimator->PlayDefault();
        }
    }

    void Shatter()
    {
        EffectManager::SpawnStoneFragments(Position(), 10, 2.5f, false);
        EffectManager::SpawnHighSmoke(Position(), 0.16f, 40);
        EffectManager::SpawnAnimatedStationaryParticle(
            Position(), "BoulderExplosion",
            {.Order = 22, .Rotation = static_cast<float>(Looks::Random().Next(360))});
        EffectManager::SpawnDistortionRing(Position(), {0.5f, 2, 0.4f, 5, 9});
        Sound::Play("boulder_smash", Position());
        GetObject().Destroy();
    }

    Ref<Animator> _animator, _shineAnimator;
    Running _shining;
    double _readyAt = 0; // game time
    int _presses = 0;
};
COMPONENT(Decoration_WallButton);
