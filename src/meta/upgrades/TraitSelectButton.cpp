/*
 * Fills a button from a trait's data, with the icon looked up under UI/, and marks the chosen one
 * by a check that is independent of whether the button can be pressed.
 */
#include "meta/upgrades/TraitSelectButton.h"

#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"

COMPONENT(TraitSelectButton, UIButton, _picture, _title, _check);

void TraitSelectButton::SetData(const TrapTraitData& trait, bool isReadOnly)
{
    _picture->SetSprite(SerializedSprite("UI/" + trait.Icon));
    _title->SetText(TextManager::GetText(trait.Name));
    SetInteractable(!isReadOnly);
}

void TraitSelectButton::SetHighlight(bool isChosen) { _check->SetActive(isChosen); }
