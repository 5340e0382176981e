/*
 * Passes on the presses of a page's own buttons, as the event Done or a call of Reset, and finds
 * the item where keys begin.
 */
#include "ui/framework/UpgradePage.h"

#include "engine/scene/Template.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIItem.h"

DESCRIPTION(UpgradePage, Component, _tabTitle, _first, _done, _reset)

void UpgradePage::Awake()
{
    if (_done)
        _done->Clicked.Add(this, [this] { Done.Raise(); });
    if (_reset)
        _reset->Clicked.Add(this, [this] { Reset(); });
}

UIItem* UpgradePage::First() const
{
    // Items that are off, or have no hit area, are passed over.
    if (_first)
        for (UIItem* item : _first->GetAllInChildren<UIItem>())
            if (item->IsOn() && item->IsReachedByKeys && item->GetObject().GetComponent<HitArea>())
                return item;
    return nullptr;
}
