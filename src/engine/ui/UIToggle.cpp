/*
 * Flips its state at each click by way of SetToggled, which also shows the new state and raises
 * Toggled if it differs from the old one.
 */
#include "engine/ui/UIToggle.h"

#include "engine/scene/Template.h"

COMPONENT(UIToggle);

void UIToggle::Describe(Fields& field)
{
    UIButton::Describe(field);
    field("on", &UIToggle::_on);
    field("onLabel", &UIToggle::_onLabel);
    field("offLabel", &UIToggle::_offLabel);
    field("isOn", &UIToggle::_isToggledOn);
}

void UIToggle::Awake()
{
    Clicked.Add(this, [this] { SetToggled(!_isToggledOn); });
}

void UIToggle::OnEnable()
{
    UIButton::OnEnable();
    ShowLabel();
}

void UIToggle::ShowLabel()
{
    // Without a colour for the on state, the label is left alone.
    if (_onLabel)
        SetLabelColor(_isToggledOn ? *_onLabel : _offLabel);
}

void UIToggle::SetToggled(bool isOn, Notify notify)
{
    const bool isNew = isOn != _isToggledOn;
    // Stored first, since UpFace and ShowLabel choose by it.
    _isToggledOn = isOn;
    ShowState();
    ShowLabel();
    if (isNew && notify == Notify::Yes)
        Toggled.Raise(isOn);
}
