/*
 * Strengthens living units near it that are not on the player's side, in pulses tied to an
 * animation. Update decides when the skill clip starts, the animator's frame event calls Pulse,
 * and Pulse resets the cooldown and passes each unit to Strengthen. SetKind fixes the effect,
 * colour, texts and clip suffix, so it has to run before Start plays the first clip.
 */
#include "battle/decorations/Decoration_Totem.h"

#include "battle/effects/EffectManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Decoration_Totem, Decoration_Destroyable, _animator, _lightSprite, _range, _cooldown);

static constexpr float DimLight = 0.3f; // opacity between two pulses

void Decoration_Totem::Init(Tile* tile, DecorationData data)
{
    constexpr float LightRadius = 0.64f; // units, as it is painted
    Decoration_Destroyable::Init(tile, std::move(data));
    // Count in the record means that no kind was chosen. It has to be replaced here, because
    // SetKind uses the value as an index and Count has no entry in its tables.
    SetKind(Data().TotemType == TotemType::Count ? TotemType::Haste : Data().TotemType);
    // Update merely starts the clip; without this handler no unit would get anything.
    _animator->FrameEvent.Add(this, [this](const AnimationClip::Frame&) { Pulse(); });
    if (_lightSprite)
    {
        // The picture is scaled so that its painted radius matches the range: 0.35 / 0.64 gives a
        // scale of about 0.55.
        _lightSprite->SetScale(_range / LightRadius);
        _lightSprite->SetAlpha(DimLight);
    }
}

void Decoration_Totem::SetKind(TotemType kind)
{
    // Both tables are indexed by the value of TotemType, so their order must follow the enum, and
    // a new kind needs an entry in each.
    constexpr std::string_view Suffixes[] = {"Orange", "Red", "Green", "White", "Purple", "Blue"};
    constexpr Color Lights[] = {Color::FromBytes(0xFF9A4AFF), Color::FromBytes(0xFF6A5AFF),
                                Color::FromBytes(0x7FD86AFF), Color::FromBytes(0xDDE6FFFF),
                                Color::FromBytes(0xB77BFFFF), Color::FromBytes(0x6AA8FFFF)};
    constexpr float CooldownOfImmortality = 0.5f; // seconds
    _kind = kind;
    if (_lightSprite)
        _lightSprite->SetColor(Lights[static_cast<int>(kind)].WithAlpha(DimLight));
    _suffix = Suffixes[static_cast<int>(kind)];
    _name = fmt::format("@UI_Totem_{}", NameOf(kind));
    _desc = _name + "Desc";
    // Shorter than the one second its buff lasts, which leaves time for the clip to reach its
    // frame before the buff runs out. Other kinds leave the cooldown as it is.
    if (kind == TotemType::Immortality)
        _cooldown = CooldownOfImmortality;
}

void Decoration_Totem::Start()
{
    Decoration_Destroyable::Start();
    _animator->Play((_kind == TotemType::Immortality ? "Skill_" : "Idle_") + _suffix);
}

void Decoration_Totem::Update()
{
    Decoration_Destroyable::Update();
    // The cooldown stands still while the skill clip plays. Pulse sets it during the clip, so two
    // pulses lie further apart than _cooldown alone.
    if (IsDead() || _animator->IsPlaying("Skill_" + _suffix))
        return;
    // Without pauses the clip starts again as soon as it has ended, whether or not a unit is near.
    if (_kind == TotemType::Immortality && !Pauses())
        return _animator->PlayFromStart("Skill_" + _suffix);
    _untilPulse -= Time::Game.Delta;
    // With nobody near, the timer simply runs on below zero, so the next unit to come into range
    // sets off the clip without a wait.
    if (_untilPulse <= 0)
        for (const Unit& unit : Around())
            if (unit.Side() != SideType::Player && !unit.IsDead())
                return _animator->PlayFromStart("Skill_" + _suffix);
    _animator->Play("Idle_" + _suffix);
}

void Decoration_Totem::OnHit()
{
    Sound::Play("rune_putdown", Position());
    ShowSplinters();
}

void Decoration_Totem::DestroyDecoration()
{
    ShowRubble();
    if (_lightSprite)
        _lightSprite->GetObject().SetActive(false);
    // Update returns early for a dead totem, so this clip is not replaced by the idle one.
    _animator->Play("Dead");
}

Hits<Unit> Decoration_Totem::Around() const
{
    return Units::Within(Position(), _range, MaskOf(Layer::GroundUnit));
}

void Decoration_Totem::Pulse()
{
    // The units are looked up again at this frame; one that left the range since the clip began
    // gets nothing, and one that has just come in does.
    _untilPulse = _cooldown;
    for (Unit& unit : Around())
        if (unit.Side() != SideType::Player && !unit.IsDead())
            Strengthen(unit);
    // This kind stays without ring, sound and flash.
    if (_kind == TotemType::Immortality)
        return;
    EffectManager::SpawnDistortionRing(Position(), {0.2f, 1.2f, 0.3f, 1, 9});
    Sound::Play("rune_putdown", Position());
    if (_lightSprite)
        StartRoutine(Coroutine_Flash());
}

Routine Decoration_Totem::Coroutine_Flash()
{
    constexpr float Duration = 0.3f; // seconds
    // Opacity falls from 1 back to DimLight; halfway it is 0.65.
    for (Passage way(Time::Game, Duration); way.GoesOn(); co_await NextFrame())
        _lightSprite->SetAlpha(Lerp(1, DimLight, way));
}

void Decoration_Totem::Strengthen(Unit& unit) const
{
    constexpr float Healthier = 1.1f, Heavier = 1.3f;
    const auto add = [&unit](BuffType type, float seconds, BuffEffectType effect, float value,
                             Color tint = {0, 0, 0, 0}) {
        unit.AddBuff({.Type = type,
                      .Duration = seconds,
                      .Effect = effect,
                      .Value = value,
                      .Tint = tint,
                      .IsDebuff = false},
                     {});
    };
    switch (_kind)
    {
    case TotemType::Rejuvenation:
        return add(BuffType::Rejuvenation, 3, BuffEffectType::Rejuvenation, 0.1f);
    // Emboldening and Stability use calls without a duration, unlike the timed buffs, and every
    // pulse makes the call again for each unit still in range.
    case TotemType::Emboldening:
        return unit.IncreaseMaxHP(Healthier);
    case TotemType::Haste:
        EffectManager::AddEffectOnUnit(unit, "Cheer");
        return add(BuffType::Haste, 5, BuffEffectType::MoveSpeed, 1.5f);
    case TotemType::Immortality:
        return add(BuffType::Immortality, 1, BuffEffectType::Immortality, 0, {1, 0, 0, 0});
    case TotemType::Stability:
        return unit.IncreaseWeight(Heavier);
    case TotemType::Shielding:
        return add(BuffType::Shield, 60, BuffEffectType::Shield, 5, {0, 0, 0.5f, 0});
    case TotemType::Count:
        break;
    }
}
