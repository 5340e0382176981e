// A window with tabs, a page for each. It keeps the page that was open last.
#pragma once

#include "ui/framework/UIWindow.h"
#include "ui/framework/UpgradePage.h"

#include <vector>

class Sprite;
class TextMesh;
class UICounter;
class UITabs;

class PagedWindow : public UIWindow
{
public:
    UpgradePage* Page() const { return _page.Get(); } // which is seen
    // Any page, since it opened.
    bool IsDirty() const { return _wasDirty || (_page && _page->IsDirty()); }
    void Open(UpgradePage& page); // now, or when the window opens
    template <class T> T* Find() const
    {
        for (const Ref<UpgradePage>& page : _pages)
            if (T* found = dynamic_cast<T*>(page.Get()))
                return found;
        return nullptr;
    }

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnDisable() override;
    virtual void OnPageChanged() {} // it is another one, or something has changed on it

private:
    void Turn(UpgradePage& page);
    void ShowTabs();
    void ShowPurse(bool isNew);
    void ShowWaiting();

    // Given by the template.
    Ref<UITabs> _tabs;
    std::vector<Ref<UpgradePage>> _pages;
    Ref<TextMesh> _purse; // ends at its place
    Ref<UICounter> _counter;
    Ref<TextMesh> _purseWords;
    Ref<Sprite> _purseIcon;

    std::vector<UpgradePage*> _offered; // by tab
    Ref<UpgradePage> _page;
    bool _wasDirty = false; // a page that was seen before
};
