// A button that stays on or off.
#pragma once

#include "engine/ui/UIButton.h"

// Whether a value that is set is told to the listeners, as a player's change always is.
enum class Notify { Yes, No };

class UIToggle : public UIButton
{
public:
    Event<bool> Toggled;

    bool IsToggledOn() const { return _isToggledOn; }
    void SetToggled(bool isOn, Notify notify = Notify::Yes);

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void OnEnable() override;
    const SerializedSprite& UpFace() const override
    {
        return _isToggledOn && _on.IsNonEmpty() ? _on : UIButton::UpFace();
    }

private:
    void ShowLabel();

    SerializedSprite _on;
    std::optional<Color> _onLabel; // else as when it is off
    Color _offLabel;
    bool _isToggledOn = false;
};
