// A page of a window with tabs. It is a template of its own, with all its buttons, and stands in
// the window's as one child and one entry of `pages`:
//
//     "pages": ["Contents/Mastery", "Contents/Sigils"]
//     "Contents/Sigils": { "extends": "SigilPage" }
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/sprites/SerializedSprite.h"
#include "ui/framework/widgets/UIColors.h"

#include <optional>

class UIItem;

class UpgradePage : public Component
{
public:
    Event<> Changed; // what it shows in the corner, or whether it is dirty
    Event<> Done;    // the player has pressed its button that closes the window

    virtual void Show() = 0; // as things are now; each time it is turned up
    virtual void Reset() {}  // takes back all that was bought here

    // What stands in the window's corner: what is spent here, or how much there is of it.
    struct PurseText
    {
        std::string Words = {};         // before the number, or all there is
        std::optional<int> Amount = {}; // runs to its new value
        SerializedSprite Icon = {};     // before it
        Color Tint = UIColors::Gold;
    };
    virtual PurseText Purse() const { return {}; }

    virtual bool TryHandleBack() { return false; } // true: it has closed something of its own
    virtual void OnWindowClosed() {}               // whichever page was seen last

    virtual bool IsOffered() const { return true; }      // else it has no tab
    virtual bool IsNew() const { return false; }         // nothing was ever bought or chosen there
    virtual std::string WhyLocked() const { return {}; } // its tab tells it, and can't be pressed
    virtual bool IsDirty() const { return false; }       // a battle that waits must begin anew

    const std::string& TabTitle() const { return _tabTitle; }
    UIItem* First() const; // what keys find first; none: nothing in particular

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    std::string _tabTitle;
    Ref<Object> _first;        // or the first of what lies in there
    Ref<UIItem> _done, _reset; // buttons, if it has them
};
