#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "ui/framework/input/IBattleView.h"

// What is drawn over the battlefield, but sharp and never dark: whatever stands below it has its
// place and its size on the field, however far one looks.
class FieldOverlay : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void LateUpdate() override
    {
        const IBattleView* view = IBattleView::Present.Get();
        if (!view)
            return;
        const Vec2 origin = view->FieldToInterface({});
        GetTransform().SetPosition(origin);
        GetTransform().SetLocalScale(view->FieldToInterface({1, 0}).X - origin.X);
    }
};
COMPONENT(FieldOverlay);
