/*
 * Lays the card out once, in Awake, from its size, and fills it with each call of Show. A press on
 * the button is passed on as Confirmed, so listeners needn't know the button.
 */
#include "ui/framework/widgets/ItemCard.h"

#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/widgets/UISlot.h"

COMPONENT(ItemCard, Component, _cardSize, _frame, _divider, _slot, _title, _note, _text, _button);

// Its lines keep their distance from the upper edge, the button from the lower one.
void ItemCard::Awake()
{
    constexpr float Edge = 12, AboveButton = 28; // base pixels
    // With the default width of 206 this leaves 182 for the lines and the button.
    const float width = _cardSize.X - 2 * Edge;
    _frame->SetSize(_cardSize);
    _divider->SetSize({width, _divider->Size().Y});
    _title->ChangeStyle().FitWidth = _note->ChangeStyle().FitWidth = width;
    _text->ChangeStyle().WrapWidth = width;
    _button->SetSize({width, 32});
    // Places count from the middle of the card: at a height of 272 the button lies at 28 - 136 =
    // -108, which is 28 above the lower edge.
    _button->GetTransform().SetLocalPosition(Vec2{0, AboveButton - _cardSize.Y / 2} /
                                             PixelsPerUnit);
    _button->Clicked.Add(this, [this] { Confirmed.Raise(); });
}

void ItemCard::Show(const SerializedSprite& picture, std::string_view rarity, const Words& words)
{
    _slot->SetIcon(picture);
    _slot->SetRarity(rarity);
    _title->SetText(words.Title);
    _note->SetText(words.Note);
    _text->SetText(words.Text);
    // Switched at each call, since the same card shows things with a button and things without
    // one.
    _button->GetObject().SetActive(!words.Button.empty());
    _button->SetText(words.Button);
    _button->SetInteractable(words.CanConfirm);
}
