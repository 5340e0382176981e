// Beside a trap of the board: what its lasting improvement does, and the button that chooses it.
#pragma once

#include "data/types/TrapTypes.h"
#include "engine/core/Event.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

class TextMesh;
class UIButton;

class AscensionUpgradeFlyout : public Component
{
public:
    Event<> Chosen;

    // Left or right of the place, on the side of the board's middle.
    void Show(TrapType type, Vec2 place, bool isAlreadyUpgraded, bool hasPointLeft);
    void Hide();
    TrapType CurrentTrapType() const { return _currentTrapType; } // Count: it is closed
    UIButton& UpgradeButton() const { return *_upgradeButton; }

    static std::string GetDescription(TrapType type);

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Routine Coroutine_Open(float from);

    Ref<TextMesh> _titleText, _descText, _upgradedMark;
    Ref<UIButton> _upgradeButton;

    TrapType _currentTrapType = TrapType::Count;
    Running _opening;
};
