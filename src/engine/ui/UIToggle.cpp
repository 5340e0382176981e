#include "engine/ui/UIToggle.h"

#include "engine/scene/Template.h"

COMPONENT(UIToggle);

void UIToggle::Describe(Fields& field)
{
    UIButton::Describe(field);
    field("onFace", &UIToggle::_onFace);
    field("offFace", &UIToggle::_offFace);
    field("on", &UIToggle::_isToggledOn);
}

void UIToggle::Awake()
{
    Clicked.Add(this, [this] { SetToggled(!_isToggledOn); });
}

void UIToggle::OnEnable()
{
    UIButton::OnEnable();
    Show();
}

void UIToggle::SetToggled(bool isOn, Notify notify)
{
    const bool isNew = isOn != _isToggledOn;
    _isToggledOn = isOn;
    Show();
    if (isNew && notify == Notify::Yes)
        Toggled.Raise(isOn);
}

void UIToggle::Show()
{
    if (_onFace)
        _onFace->SetActive(_isToggledOn);
    if (_offFace)
        _offFace->SetActive(!_isToggledOn);
}
