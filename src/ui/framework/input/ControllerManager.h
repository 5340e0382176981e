// Who has the keys: one stack of windows, the last one opened on top, and what has the focus there.
// When a window goes, the one below has them again.
#pragma once

class IControllerWindow;
class Object;
class UIItem;

class ControllerManager
{
public:
    static IControllerWindow* TopWindow(); // none: none is open

    // Hands the back key to what lies on top, and to nobody while that comes or goes; false:
    // nothing there answers it.
    static bool TryHandleBack();

    // Takes whatever key comes next: one is being bound.
    static bool IsWaitingForKey();

    // What the keys point at, in the topmost window.
    static UIItem* FocusedUI();
    static void Focus(UIItem* item);
    static bool IsFocused(const UIItem* item) { return item && FocusedUI() == item; }

    // Puts a window above all that are open. It needs a SortingGroup.
    static void Raise(Object& window);
};
