/*
 * Shows the state of a slot, with a setter for each thing that can be told. Being locked, too dear
 * or dim all bear on the picture, so these are kept as flags, and whatever changes one ends in
 * ShowPicture, which works out the padlock and the alpha from all three. The other setters switch
 * their own parts and leave the flags alone.
 */
#include "ui/framework/widgets/UISlot.h"

#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "ui/framework/widgets/BoundKey.h"
#include "ui/framework/widgets/UIPrice.h"

#include <cmath>

COMPONENT(UISlot);

void UISlot::Describe(Fields& field)
{
    UIButton::Describe(field);
    field("picture", &UISlot::_picture);
    field("price", &UISlot::_price);
    field("key", &UISlot::_key);
    field("count", &UISlot::_count);
    field("padlock", &UISlot::_padlock);
    field("check", &UISlot::_check);
    field("newMark", &UISlot::_newMark);
    field("chosen", &UISlot::_chosen);
    field("cooldown", &UISlot::_cooldown);
    field("seconds", &UISlot::_seconds);
    field("lockedAlpha", &UISlot::_lockedAlpha);
    field("lockedPriced", &UISlot::_isLockedPriced);
}

void UISlot::Awake() { ShowPicture(); }

void UISlot::SetRarity(std::string_view rarity)
{
    // The rarity is a part of the sprite's name: "rare" takes "UI/slot_rare".
    SetFace(SerializedSprite("UI/slot_" + std::string(rarity)));
}

void UISlot::SetPrice(std::int64_t price, bool isAffordable)
{
    _isAffordable = isAffordable;
    // On a locked slot the price appears only if _isLockedPriced is set.
    _price->GetObject().SetActive(!_isLocked || _isLockedPriced);
    _price->Show(price, isAffordable);
    ShowPicture();
}

void UISlot::HidePrice()
{
    // Without a price nothing is too dear, so the picture must not stay dim from an earlier one.
    _isAffordable = true;
    _price->GetObject().SetActive(false);
    ShowPicture();
}

void UISlot::SetPriceAbove(bool isAbove)
{
    constexpr float Above = 25, Below = -17; // base pixels
    _price->GetTransform().SetLocalPosition(Vec2{0, isAbove ? Above : Below} / PixelsPerUnit);
}

// Its pill is the parent of the text.
void UISlot::SetText(const Ref<TextMesh>& text, std::string_view words)
{
    text->SetText(std::string(words));
    text->GetObject().Parent()->SetActive(!words.empty());
}

// Write also hides the cap when the label is empty.
void UISlot::SetKey(std::string_view label) { BoundKey::Write(*_key, std::string(label)); }
void UISlot::SetCount(std::string_view text) { SetText(_count, text); }

void UISlot::SetLocked(bool isLocked)
{
    _isLocked = isLocked;
    // Locking hides the price even where a locked slot may have one, and unlocking doesn't bring
    // it back. So SetPrice belongs after SetLocked.
    if (isLocked)
        _price->GetObject().SetActive(false);
    ShowPicture();
}

void UISlot::SetCooldown(float share, float seconds)
{
    _cooldown->GetObject().SetActive(share > 0);
    _cooldown->SetValue(share, Notify::No);
    // Rounded up, so that 2.1 seconds read as 3 and a running cooldown never reads 0. At zero the
    // text is empty.
    _seconds->SetText(seconds > 0 ? Format("{0}", static_cast<int>(std::ceil(seconds))) : "");
}

void UISlot::SetChecked(bool isChecked) { _check->SetActive(isChecked); }
void UISlot::SetNew(bool isNew) { _newMark->SetActive(isNew); }

void UISlot::SetDim(bool isDim)
{
    _isDim = isDim;
    ShowPicture();
}

void UISlot::SetChosen(bool isChosen)
{
    // The mark takes the size of the ring if that is a SizedSprite, and otherwise keeps its own.
    if (const auto* ring = dynamic_cast<const SizedSprite*>(_ring.Get()))
        _chosen->SetSize(ring->Size());
    _chosen->GetObject().SetActive(isChosen);
}

void UISlot::ShowPicture()
{
    constexpr float Dim = 0.45f;
    if (_padlock)
        _padlock->SetActive(_isLocked);
    // Locked and dim multiply: with both at 0.45 the picture is left with about 0.2. Too dear and
    // dim count once, even together.
    if (_picture)
        _picture->SetAlpha((_isLocked ? _lockedAlpha : 1) * (_isAffordable && !_isDim ? 1 : Dim));
}
