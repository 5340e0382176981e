// Makes a button open the window that it names; without a button, a key does. The window is made
// when it is first wanted, and belongs to the scene.
#pragma once

#include "engine/scene/Component.h"

class UIWindow;

class WindowButton : public Component
{
public:
    void Open();
    void Toggle();
    bool IsOpen() const;
    bool LeadsSomewhere() const; // else there is no such window

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    std::string _window; // the name of its template
    Ref<UIWindow> _made;
};
