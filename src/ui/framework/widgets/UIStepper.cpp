/*
 * Turns clicks on two buttons into signed steps and raises them as Stepped. It keeps no level
 * itself: the listener works out the new one and has to call Show for it to appear.
 */
#include "ui/framework/widgets/UIStepper.h"

#include "data/GameConstants.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"

COMPONENT(UIStepper, Component, _minus, _plus, _level, _limit);

static int Steps()
{
    // Control is asked first, so it wins when Shift is held as well.
    return Input::IsControlHeld() ? UIStepper::AsFarAsPossible
           : Input::IsShiftHeld() ? GameConstants::ShiftClickLevelRepeatCount
                                  : 1;
}

void UIStepper::Awake()
{
    // The keys are read at each click, so the step can change between two of them.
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
