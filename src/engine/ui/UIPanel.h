// A board whose items can be reached with keys: arrows and Tab move the focus, Return and Space
// click. While nothing has the focus, Return clicks the main item. What has the focus looks and
// hears as if it were pointed at. Of several panels, the one that was opened last has the keys.
// Pointing ends the focus. A screen without windows needs one panel around all that can be pressed
// there.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

class UIItem;

class UIPanel : public Component
{
public:
    static UIPanel* Current();                     // none: no panel is open
    static const std::vector<UIPanel*>& AllOpen(); // the last one has the keys

    bool HearsClicks = true; // false: it comes or goes, and nothing on it can be pressed
    Event<> PressedInVain;   // meanwhile; if it goes at once, what lies behind hears the press
    bool HearsKeys = true;   // false: somebody on it takes whatever key comes next
    bool HearsArrows = true; // false: they move the view, and only Tab goes from item to item
    void TakeKeys();         // from whoever has them
    UIItem* Focused() const { return _focused.Get(); }
    void Focus(UIItem* item); // none: nothing has the focus

    // To the nearest item in that direction; false if there is none.
    bool MoveFocus(Vec2 direction);
    void FocusNext(int step); // in the order of the children, round and round

    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    void FocusFirst();
    void PressMain();
    bool Steer(Vec2 direction);
    bool CanReach(const UIItem& item) const;
    std::vector<UIItem*> Items() const; // those that can be clicked now

    Ref<UIItem> _first; // what the keys find first, if it is of use now; else the first child
    Ref<UIItem> _last;  // and last: the button that closes it all
    Ref<UIItem> _focused;
};
