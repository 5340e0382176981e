/*
 * Fills a button with a trait's picture and title and switches its check mark; a read-only button
 * still shows them but can't be used.
 */
#include "meta/TraitSelectButton.h"

#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"

COMPONENT(TraitSelectButton);

void TraitSelectButton::Describe(Fields& field)
{
    UIButton::Describe(field);
    field("picture", &TraitSelectButton::_picture);
    field("title", &TraitSelectButton::_title);
    field("check", &TraitSelectButton::_check);
}

void TraitSelectButton::SetData(const TrapTraitData& trait, bool isReadOnly)
{
    _picture->SetSprite(SerializedSprite("UI/" + trait.Icon));
    _title->SetText(TextManager::GetText(trait.Name));
    SetInteractable(!isReadOnly);
}

// SetData leaves the check mark as it was, so a button that gets another trait needs this call
// too.
void TraitSelectButton::SetHighlight(bool isChosen) { _check->SetActive(isChosen); }
