/*
 * Writes a price behind its sign and colours it. Show formats a number and passes it to ShowText,
 * which takes ready words; whether it is affordable is for the caller to decide.
 */
#include "ui/framework/widgets/UIPrice.h"

#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"

COMPONENT(UIPrice, Component, _text, _sign, _affordable, _tooDear);

void UIPrice::Show(std::int64_t price, bool isAffordable)
{
    ShowText(Format("{0:n0}", price), isAffordable);
}

void UIPrice::ShowText(std::string text, bool isAffordable)
{
    _text->SetText(_sign + text);
    _text->SetColor(isAffordable ? _affordable : _tooDear);
}
