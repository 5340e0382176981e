/*
 * Explains a trap, a consumable or a hero in words, and shows it on a small screen behind a
 * sliding cover. Each Show gathers its texts for ShowTexts and then hands a name to ChangePreview.
 * That starts a coroutine which closes the cover, swaps film, portrait or picture behind it and
 * opens it again. The name shown last is remembered, so explaining the same thing again renews the
 * texts but leaves the cover at rest.
 */
#include "ui/battle/panels/loadout/LoadoutPreview.h"

#include "battle/traps/consumables/ConsumableSkill.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/video/VideoPlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/framework/UIConstants.h"
#include "ui/framework/widgets/LongNames.h"
#include "ui/tooltips/TrapPortrait.h"
#include "ui/tooltips/TrapTooltip.h"
#include "ui/tooltips/texts/MasteryTexts.h"

COMPONENT(LoadoutPreview, Component, _title, _level, _text, _price, _cover, _screen, _film);

void LoadoutPreview::ShowTexts(const std::string& title, const std::string& level,
                               const std::string& text, const std::string& price)
{
    _title->SetText(title);
    _level->SetText(level);
    constexpr int MostLines = 10; // above the price
    SetLongText(*_text, text, MostLines);
    _price->SetText(price);
}

static std::string LevelText(int level)
{
    return Format("{0} {1}", TextManager::GetLocalizedText("@UI_Loadout_Mastery"), level);
}

static std::string NewHere()
{
    return "\n\n^CFFCF5CFF" + TextManager::GetLocalizedText("@UI_Loadout_New") + "^R";
}

void LoadoutPreview::Show(TrapType type, bool isNew)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    if (!trap)
        return;
    TooltipText text = TrapTooltip::Of(type);
    const int level = UserProfile::UpgradeProfile()->GetUpgradeLevel(type);
    if (const std::string numbers = MasteryTexts::InOneLine(type, level); !numbers.empty())
        text.Text += "\n\n" + numbers;
    // Goes last, since the notice begins with a blank line and forms a paragraph of its own.
    if (isNew)
        text.Text += NewHere();
    ShowTexts(text.Title, LevelText(level), text.Text,
              text.Price ? Format("${0:#,0}", *text.Price) : std::string());
    ChangePreview(std::string(NameOf(type)), {}, type);
}

LoadoutPreview::Strength LoadoutPreview::StrengthOf(ConsumableTrapType type)
{
    // The cooldown is read off a skill made only for this: used once and updated by no time at
    // all, it has the whole wait still before it.
    ConsumableSkill used(type, 0); // just now
    used.Use();
    used.Update(0);
    // Without a template, damage and force are 0, and Show then leaves out their lines.
    const auto* trap = Template::Get<ConsumableTrap>("Consumable_" + std::string(NameOf(type)));
    return {trap ? trap->ModifiedDamage() : 0, trap ? trap->ModifiedForce() : 0,
            used.RemainingTime()};
}

void LoadoutPreview::Show(ConsumableTrapType type)
{
    const ConsumableTrapData* data = DataManager::GetConsumableTrapData(type);
    if (!data)
        return;
    const int level = UserProfile::UpgradeProfile()->GetUpgradeLevel(type);
    const Strength strength = StrengthOf(type);
    std::string numbers;
    // Only values above 0 get a line. The first one is set off from the description by a blank
    // line, the others follow directly: with no damage but some force, the force takes the blank
    // line.
    const auto add = [&](std::string_view label, float value, const std::string& number) {
        if (value > 0)
            numbers += (numbers.empty() ? "\n\n" : "\n") + TextManager::GetLocalizedText(label) +
                       ": " + number;
    };
    add("@UI_Damage", strength.Damage, FormatNumber(strength.Damage, "F1"));
    add("@UI_Force", strength.Force, FormatNumber(strength.Force, "F1"));
    add("@UI_Cooldown", strength.Cooldown, SecondsText(strength.Cooldown));
    if (!UserProfile::GameProfile()->IsConsumableTrapUnlocked(type))
        numbers += NewHere();
    ShowTexts(data->Name, LevelText(level), TextManager::GetText(data->Desc) + numbers, {});
    ChangePreview(std::string(NameOf(type)), "UI/" + data->Icon);
}

void LoadoutPreview::Show(UnitType hero)
{
    const std::string name(NameOf(hero));
    ShowTexts("@" + name + "_Name_1", {}, "@" + name + "_Desc", {});
    ChangePreview(name, "UI/head_" + name);
}

// ------------------------------------------------------------------------------------ the shutter

void LoadoutPreview::ChangePreview(const std::string& name, const std::string& picture,
                                   TrapType trap)
{
    // The exchange stores the new name and gives back the old one. Without this check, hovering
    // over a thing and then clicking it would shut the cover twice for the same picture.
    if (name == std::exchange(_previewName, name))
        return;
    // A change still under way must end first, or two coroutines would pull at the same cover. The
    // new one starts from wherever the cover stands.
    StopRoutine(_change);
    _change = StartRoutine(Coroutine_ChangePreview(name, picture, trap));
}

Routine LoadoutPreview::Coroutine_ChangePreview(std::string name, std::string picture,
                                                TrapType trap)
{
    // Time for the film to open behind the closed cover; the assertion keeps it longer than the
    // player's own opening time.
    constexpr double Opening = 0.15; // seconds
    static_assert(Opening > VideoPlayer::OpeningTime);
    co_await Coroutine_Slide(_cover->GetTransform().LocalPosition().Y, 0);
    auto* portrait = _screen->GetObject().GetComponent<TrapPortrait>();
    portrait->Hide();
    if (_film->Play(UIConstants::VideoPreviewPath(name)))
        co_await RealSeconds(Opening);
    // Asked only after the wait, so a film that was accepted but isn't running falls back to the
    // portrait or the still picture, just as one that Play refused.
    if (_film->IsPlaying())
        _screen->SetSprite(SerializedSprite());
    else if (trap != TrapType::Count)
        portrait->Show(trap);
    else
        _screen->SetSprite(SerializedSprite(picture));
    Sound::Play("swoosh", 0.4f);
    co_await Coroutine_Slide(0, _openY / PixelsPerUnit);
}

Routine LoadoutPreview::Coroutine_Slide(float from, float to)
{
    constexpr float Duration = 0.1f;
    Transform& cover = _cover->GetTransform();
    // A cover already in place costs no frame. The time is real time, like the wait for the film,
    // and the first step is taken at once, before the first wait.
    for (float time = 0; from != to && time < Duration; co_await NextFrame())
    {
        time += Time::Real.Delta;
        const float share = EaseOut(time / Duration);
        cover.SetLocalPosition({0, Lerp(from, to, share)});
    }
}
