/*
 * Works out which window has the keys from the panels that UIPanel keeps open, without any state
 * of its own. TopWindow goes from the panel opened last downwards and passes over those without an
 * IControllerWindow, while focus and key binding ask UIPanel::Current alone. Raise is the one that
 * changes the order of drawing.
 */
#include "ui/framework/input/ControllerManager.h"

#include "engine/render/SortingGroup.h"
#include "engine/scene/Object.h"
#include "engine/ui/UIPanel.h"
#include "ui/framework/input/IControllerWindow.h"

IControllerWindow* ControllerManager::TopWindow()
{
    const auto& open = UIPanel::AllOpen();
    for (auto panel = open.rbegin(); panel != open.rend(); ++panel)
        if (auto* window = (*panel)->GetObject().GetComponent<IControllerWindow>())
            return window;
    return nullptr;
}

bool ControllerManager::TryHandleBack()
{
    IControllerWindow* top = TopWindow();
    return top && (top->IsAnimating() || top->TryHandleBack());
}

bool ControllerManager::IsWaitingForKey()
{
    const UIPanel* panel = UIPanel::Current();
    return panel && !panel->HearsKeys;
}

UIItem* ControllerManager::FocusedUI()
{
    const UIPanel* panel = UIPanel::Current();
    return panel ? panel->Focused() : nullptr;
}

void ControllerManager::Focus(UIItem* item)
{
    if (UIPanel* panel = UIPanel::Current())
        panel->Focus(item);
}

void ControllerManager::Raise(Object& window)
{
    constexpr int LowestWindow = 1000; // above whatever a scene shows, and below its tooltips
    int order = LowestWindow;
    // One above the highest of the others: with 1000 and 1004 open it becomes 1005, with none
    // 1000. The window itself is left out, or raising it again would count it up against itself.
    for (const UIPanel* panel : UIPanel::AllOpen())
        if (const auto* group = panel->GetObject().GetComponent<SortingGroup>();
            group && &panel->GetObject() != &window)
            order = std::max(order, group->Order() + 1);
    if (auto* group = window.GetComponent<SortingGroup>())
        group->SetOrder(order);
}
