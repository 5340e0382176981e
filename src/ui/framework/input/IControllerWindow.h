// Whatever lies over a scene, has the keys while it is on top, and goes when the back key is
// pressed. Stands beside a UIPanel.
#pragma once

class IControllerWindow
{
public:
    virtual ~IControllerWindow() = default;

    virtual bool IsAnimating() const = 0; // it comes or goes, and hears nothing
    virtual bool TryHandleBack() = 0;     // false: the key isn't its affair

    // Otherwise the keys of the battle rest while it is on top.
    virtual bool LetsKeysThrough() const { return false; }
};
