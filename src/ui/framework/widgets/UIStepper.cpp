#include "ui/framework/widgets/UIStepper.h"

#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"

COMPONENT(UIStepper, Component, _minus, _plus, _level, _limit);

static int Steps()
{
    constexpr int Several = 5;
    return Input::IsControlHeld() ? UIStepper::AsFarAsPossible : Input::IsShiftHeld() ? Several : 1;
}

void UIStepper::Awake()
{
    _minus->Clicked.Add(this, [this] { Stepped.Raise(-Steps()); });
    _plus->Clicked.Add(this, [this] { Stepped.Raise(Steps()); });
}

void UIStepper::Show(int level, int limit, bool canLower, bool canRaise)
{
    _level->SetText(std::to_string(level));
    _limit->SetText(limit > 0 ? Format("/ {0}", limit) : std::string());
    _minus->SetInteractable(canLower);
    _plus->SetInteractable(canRaise);
}
