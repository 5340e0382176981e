// Lets what stands at the bottom of the screen slide out of the way, and back.
#pragma once

#include "engine/core/Vector.h"
#include "engine/scene/Component.h"

class UIButton;

class BottomPanel : public Component
{
public:
    void Toggle() { SetShown(!_isShown); }
    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }
    bool IsVisible() const { return _isShown; }

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void SetShown(bool isShown);
    Routine Coroutine_Toggle();

    Ref<UIButton> _handle;
    Ref<Object> _arrow; // on the handle
    bool _isShown = true;
    float _below = 0; // units that it stands lower than when it is shown
    Running _slide;
};
