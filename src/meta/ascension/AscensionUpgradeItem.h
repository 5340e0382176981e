// A trap on the board of lasting improvements. What it shows is the window's affair; here it falls
// into its place, and tells by its look that it was chosen.
#pragma once

#include "ui/tooltips/ItemSlot.h"

class AscensionUpgradeItem : public ItemSlot
{
public:
    void SetUpgraded(bool upgraded);
    bool IsUpgraded() const { return _isUpgraded; }
    void SetOpen(bool isOpen); // the flyout tells about it, and no tooltip does so again

    void PlayDropAnimation(float delay); // seconds; until then it isn't there
    void PlayPurchaseFX();
    void PlayResetFX();

    static void Describe(Fields& field);

private:
    Routine Coroutine_Drop(float delay);
    Routine Coroutine_Punch();
    Routine Coroutine_Flash();

    Ref<Renderer> _flashOverlay;
    Running _motion;
    bool _isUpgraded = false;
};
