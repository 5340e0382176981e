/*
 * Writes a price or other words after a sign, in a colour that tells whether it can be paid.
 */
#include "ui/framework/UIPrice.h"

#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"

COMPONENT(UIPrice);

void UIPrice::Describe(Fields& field)
{
    field("text", &UIPrice::_text);
    field("sign", &UIPrice::_sign);
    field("affordable", &UIPrice::_affordable);
    field("tooDear", &UIPrice::_tooDear);
}

void UIPrice::Show(std::int64_t price, bool isAffordable)
{
    ShowText(Format("{0:n0}", price), isAffordable);
}

void UIPrice::ShowText(std::string text, bool isAffordable)
{
    // The sign goes before words as well as numbers, so a caller leaves it out of the text.
    _text->SetText(_sign + text);
    _text->SetColor(isAffordable ? _affordable : _tooDear);
}
