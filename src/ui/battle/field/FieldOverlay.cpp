#include "ui/battle/field/FieldOverlay.h"

#include "engine/scene/Template.h"
#include "ui/framework/input/IBattleView.h"

COMPONENT(FieldOverlay);

void FieldOverlay::LateUpdate()
{
    const IBattleView* view = IBattleView::Present.Get();
    if (!view)
        return;
    const Vec2 origin = view->FieldToInterface({});
    GetTransform().SetPosition(origin);
    GetTransform().SetLocalScale(view->FieldToInterface({1, 0}).X - origin.X);
}
