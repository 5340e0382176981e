#include "ui/battle/panels/OtherWindows.h"

#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "ui/framework/UIWindow.h"

// Without reading it: that may take a class of a higher floor.
bool OtherWindows::Exists(std::string_view name) { return Contains(Template::Names(), name); }

UIWindow* OtherWindows::Open(std::string_view name, Object& parent)
{
    Object* made = parent.FindChild(name);
    auto* window = made ? made->GetComponent<UIWindow>() : Spawn<UIWindow>(name, parent);
    if (window && !window->IsWindowVisible())
        window->ShowWindow();
    return window;
}
