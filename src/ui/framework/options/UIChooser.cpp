/*
 * Turns clicks on two arrows into steps of -1 and 1. It knows neither the list nor the place in
 * it, so the listener finds the next value and calls Show.
 */
#include "ui/framework/options/UIChooser.h"

#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIItem.h"

COMPONENT(UIChooser, Component, _left, _right, _text);

void UIChooser::Awake()
{
    _left->Clicked.Add(this, [this] { Stepped.Raise(-1); });
    _right->Clicked.Add(this, [this] { Stepped.Raise(1); });
}

void UIChooser::Show(std::string text) { _text->SetText(std::move(text)); }

void UIChooser::ShowEnds(bool isLeftOpen, bool isRightOpen)
{
    _left->GetObject().SetActive(isLeftOpen);
    _right->GetObject().SetActive(isRightOpen);
}
