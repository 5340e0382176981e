/*
 * Counts deaths close by until a threshold from the level is reached, and then counts as
 * activated. Update notes at short intervals who is near, and OnUnitDied compares the dead with
 * that list. A match goes to AddCharge, which shows a beam, brightens the light and, at the
 * threshold, starts the activation once. The progress in the top panel and the brightness come
 * from the same share of charge to threshold.
 */
#include "battle/control/Battle.h"
#include "battle/decorations/Decoration.h"
#include "battle/lighting/FieldLight.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/shapes/TiledSprite.h"

// Drinks from every enemy that dies near it, and shines the brighter. When it has had enough,
// something else happens in the level.
class Decoration_ThirstingObelisk : public Decoration, public BattleScreen
{
public:
    static void Describe(Fields& field)
    {
        Decoration::Describe(field);
        field("animator", &Decoration_ThirstingObelisk::_animator);
        field("flashAnimator", &Decoration_ThirstingObelisk::_flashAnimator);
        field("beams", &Decoration_ThirstingObelisk::_beams);
        field("glow", &Decoration_ThirstingObelisk::_glow);
        field("light", &Decoration_ThirstingObelisk::_light);
    }

    bool IsActivated() const override { return _isActivated; }

    void Init(Tile* tile, DecorationData data) override
    {
        constexpr int UsualThirst = 5;
        Decoration::Init(tile, std::move(data));
        _threshold = Data().IntProperty;
        // The progress divides by the threshold, so it must be at least 1 before Shine is called
        // below.
        if (_threshold < 1)
        {
            LogError("Decoration_ThirstingObelisk: Trigger threshold must be greater than 0. Using "
                     "default value of 5.");
            _threshold = UsualThirst;
        }
        // Hidden this way it still marks and counts. The glow and light are switched off as
        // objects, so Shine may go on setting their strength unseen.
        if (Data().BoolProperty) // it works unseen
        {
            MainSprite()->SetAlpha(0);
            _glow->GetObject().SetActive(false);
            _light->GetObject().SetActive(false);
        }
        Shine();
        Battle::Instance()->AddScreen(*this);
    }

    bool IsTopPanelDisplayable() const override { return !Data().BoolProperty; }
    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override
    {
        return _charge >= _threshold ? TextManager::GetLocalizedText("@UI_Activated")
                                     : fmt::format("{} / {}", _charge, _threshold);
    }
    float GetTopPanelCooldownProgress() const override
    {
        // The charge can pass the threshold, as units marked before the activation may still die
        // shortly after it.
        return std::clamp(static_cast<float>(_charge) / static_cast<float>(_threshold), 0.0f, 1.0f);
    }

protected:
    void Start() override
    {
        if (!Data().BoolProperty)
            StartRoutine(Coroutine_Glint());
    }

    void Update() override
    {
        constexpr Vec2 Reach = {0.5f, 0.5f}; // units
        // The wait starts at zero, so the first update marks at once.
        if ((_untilMarking -= Time::Game.Delta) > 0)
            return;
        _untilMarking = MarkTime;
        // Emptied before the check for activation, so that an activated one keeps no marks and
        // soon stops counting.
        _marked.clear();
        if (_isActivated)
            return;
        // A box of one unit a side around it, for walkers and flyers alike.
        for (Unit& unit : Hits<Unit>(Physics::InBox(Position() - Reach, Position() + Reach,
                                                    MaskOf(Layer::GroundUnit, Layer::FlyingUnit))))
            if (unit.IsTrapTarget())
                _marked.emplace_back(&unit);
    }

private:
    static constexpr float MarkTime = 0.33f; // seconds in which whoever was near may still die

    void OnUnitDied(const UnitDeath& death) override
    {
        // What counts is being near at the last marking. Whoever walked away since then still
        // feeds it, and whoever came after it does not.
        if (Contains(_marked, &death.Who))
            AddCharge(death.Who.Position());
    }

    void Shine() const
    {
        constexpr float Thirsty = 0.6f, Glimmer = 0.3f; // of its full light
        // At 2 of 5 the share is 0.4, which gives the light 0.76 and the glow 0.58.
        const float share = GetTopPanelCooldownProgress();
        _light->SetLightScale(Lerp(Thirsty, 1, share));
        _glow->SetAlpha(Lerp(Glimmer, 1, share));
    }

    // Now and then it reminds of itself, as long as it thirsts.
    Routine Coroutine_Glint()
    {
        constexpr float Rest = 30, Duration = 0.9f, HalfTurn = 3.1415927f; // seconds
        while (!_isActivated)
        {
            co_await GameSeconds(Rest);
            // The glow grows to double its size and back within the 0.9 seconds. If it is
            // activated during the rest, this loop does not run at all; if during the glint, it
            // breaks off.
            for (Passage way(Time::Game, Duration); way.GoesOn() && !_isActivated;
                 co_await NextFrame())
                _glow->SetScale(1 + std::sin(way * HalfTurn));
            // Needed after a glint that broke off halfway, which would leave the glow too large.
            _glow->SetScale(1);
        }
    }

    void AddCharge(Vec2 from)
    {
        ShowBeam(from);
        // Raised before Shine, which reads it. With a threshold of 5, four deaths play the charge,
        // the fifth activates it, and later ones only show their beam and do not disturb the final
        // animation.
        ++_charge;
        Shine();
        if (_charge < _threshold)
        {
            _animator->PlayFromStart("Charge");
            Sound::Play("firebat_egg_install", Position());
        }
        else if (!std::exchange(_isActivated, true))
            StartRoutine(Coroutine_Activate());
    }

    Routine Coroutine_Activate()
    {
        Sound::Play("zap1", Position());
        _animator->PlayFromStart("Skill");
        // The flash is optional; a template may do without it.
        if (_flashAnimator)
        {
            _flashAnimator->GetObject().SetActive(true);
            _flashAnimator->PlayFromStart("BigFlash");
        }
        // The level need not wait for this second, as _isActivated was set before the routine
        // began.
        co_await GameSeconds(1);
        _animator->Play("Dead");
    }

    // Its beams are used in turn.
    void ShowBeam(Vec2 from)
    {
        constexpr float PixelsPerUnit = 100;
        // Without beams there is nothing to pick, and the remainder below would divide by zero.
        if (_beams.empty())
            return;
        Animator& beam = *_beams[_nextBeam];
        // With three beams the order is 0, 1, 2, 0. One that is still playing when its turn comes
        // is moved and starts again.
        _nextBeam = (_nextBeam + 1) % _beams.size();
        const Vec2 way = from - Position();
        beam.GetObject().SetActive(true);
        // It sits halfway between the two and is as long as their distance, so it reaches from one
        // to the other.
        beam.GetTransform().SetPosition(Position() + way * 0.5f);
        beam.GetTransform().SetRotation(way.Angle() + 180);
        if (auto* sprite = beam.GetObject().GetComponent<TiledSprite>())
            sprite->SetSize({way.Length() * PixelsPerUnit, sprite->Size().Y});
        beam.PlayFromStart("Beam");
    }

    Ref<Animator> _animator, _flashAnimator;
    std::vector<Ref<Animator>> _beams;
    Ref<Sprite> _glow;
    Ref<FieldLight> _light;
    std::size_t _nextBeam = 0;
    std::vector<Ref<Unit>> _marked;
    float _untilMarking = 0; // seconds
    int _charge = 0, _threshold = 5;
    bool _isActivated = false;
};
COMPONENT(Decoration_ThirstingObelisk);
