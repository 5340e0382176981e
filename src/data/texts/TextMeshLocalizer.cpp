/*
 * Looks its key up just once and then removes itself, so a later change of language doesn't reach
 * the text.
 */
#include "data/texts/TextMeshLocalizer.h"

#include "data/texts/TextManager.h"
#include "engine/core/Fields.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"

COMPONENT(TextMeshLocalizer, Component, _textKey);

void TextMeshLocalizer::Start()
{
    if (auto text = GetObject().GetComponent<TextMesh>(); text && !_textKey.empty())
        text->SetText(TextManager::GetLocalizedText(_textKey));
    Destroy();
}
