#include "battle/control/Battle.h"
#include "battle/decorations/Decoration_Destroyable.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/Units.h"
#include "data/GameConstants.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

// Strengthens every enemy near it, again and again, until somebody breaks it.
class Decoration_Totem : public Decoration_Destroyable
{
public:
    static void Describe(Fields& field)
    {
        Decoration_Destroyable::Describe(field);
        field("animator", &Decoration_Totem::_animator);
        field("lightSprite", &Decoration_Totem::_lightSprite);
        field("range", &Decoration_Totem::_range);
        field("cooldown", &Decoration_Totem::_cooldown);
    }

    bool IsActivated() const override { return !IsDead(); }

    void Init(Tile* tile, DecorationData data) override
    {
        Decoration_Destroyable::Init(tile, std::move(data));
        if (Data().TotemType != TotemType::Count)
            _type = Data().TotemType;
        constexpr std::string_view Suffixes[] = {"Orange", "Red",    "Green",
                                                 "White",  "Purple", "Blue"};
        _suffix = Suffixes[static_cast<int>(_type)];
        _name = fmt::format("@UI_Totem_{}", NameOf(_type));
        _desc = _name + "Desc";
        if (_type == TotemType::Immortality)
            _cooldown = 0.5f;
        _animator->FrameEvent.Add(this, [this](const AnimationClip::Frame&) { Pulse(); });
        if (_lightSprite)
            _lightSprite->SetScale(_range / 0.64f);
    }

    bool IsStuckIgnored(Vec2 place) const override
    {
        return Rect::Around(Position(), {TileSize, TileSize}).Contains(place);
    }

    void OnHPChanged(float currentHP, float lastHP) override
    {
        if (lastHP <= 0)
            return;
        Sound::Play("rune_putdown", Position());
        EffectManager::SpawnWoodchips(Position(), 3);
        ShowDamagingEffect(1);
        Decoration_Destroyable::OnHPChanged(currentHP, lastHP);
    }

protected:
    void Start() override
    {
        Decoration_Destroyable::Start();
        _animator->Play("Idle_" + _suffix);
    }

    void Update() override
    {
        Decoration_Destroyable::Update();
        if (IsDead() || _animator->IsPlaying("Skill_" + _suffix))
            return;
        _untilPulse -= Time::Game.Delta;
        if (_untilPulse > 0)
            return;
        for (const Unit& unit : Around())
            if (unit.Side() != SideType::Player)
                return _animator->PlayFromStart("Skill_" + _suffix);
        _animator->Play("Idle_" + _suffix);
    }

    void DestroyDecoration() override
    {
        EffectManager::SpawnRubble(Position());
        Sound::Play("boulder_smash", Position());
        MainSprite()->SetOrder(1);
        if (_lightSprite)
            _lightSprite->GetObject().SetActive(false);
        _animator->Play("Dead");
    }

private:
    Hits<Unit> Around() const
    {
        return Units::Within(Position(), _range, MaskOf(Layer::GroundUnit));
    }

    void Pulse()
    {
        _untilPulse = _cooldown;
        for (Unit& unit : Around())
            if (unit.Side() != SideType::Player)
                Strengthen(unit);
        if (_type == TotemType::Immortality)
            return;
        EffectManager::SpawnDistortionRing(Position(), {0.2f, 1.2f, 0.3f, 1, 9});
        Sound::Play("rune_putdown", Position());
    }

    void Strengthen(Unit& unit) const
    {
        constexpr float Healthier = 1.1f, Heavier = 1.3f;
        const auto add = [&unit](BuffType type, float seconds, BuffEffectType effect, float value) {
            BuffProfile profile;
            profile.Type = type;
            profile.Duration = seconds;
            profile.Effect = effect;
            profile.Value = value;
            profile.IsDebuff = false;
            unit.AddBuff(profile, {});
        };
        switch (_type)
        {
        case TotemType::Rejuvenation:
            return add(BuffType::Rejuvenation, 3, BuffEffectType::Rejuvenation, 0.1f);
        case TotemType::Emboldening:
            return unit.IncreaseMaxHP(Healthier);
        case TotemType::Haste:
            EffectManager::AddEffectOnUnit(unit, "Cheer");
            return add(BuffType::Haste, 5, BuffEffectType::MoveSpeed, 1.5f);
        case TotemType::Immortality:
            return add(BuffType::Immortality, 1, BuffEffectType::Immortality, 0);
        case TotemType::Stability:
            return unit.IncreaseWeight(Heavier);
        case TotemType::Shielding:
            return add(BuffType::Shield, 60, BuffEffectType::Shield, 5);
        case TotemType::Count:
            break;
        }
    }

    Ref<Animator> _animator;
    Ref<Sprite> _lightSprite;
    float _range = 0.35f, _cooldown = 2; // units, seconds
    TotemType _type = TotemType::Haste;
    std::string _suffix;
    float _untilPulse = 0;
};
COMPONENT(Decoration_Totem);
