// The ring about a trap that stands.
#pragma once

#include "ui/battle/menus/RingMenu.h"
#include "ui/battle/menus/TrapChoices.h"

class InGameTooltip;
class TrapPreviewRange;

class TrapMenu : public RingMenu
{
public:
    void Show(Trap& trap);
    // Null while the ring is closed, although _trap still refers to the last one shown.
    Trap* Shown() const { return IsOpen() ? _trap.Get() : nullptr; }

    bool TakeTap(Vec2 place, TileBase* tile) override;
    bool TakeCommand(const GameInputManager::Command& command) override;
    // Relabels the buttons in place; which choices are offered stays as Show found it.
    void OnGoldChanged(float) override { ShowPrices(); }
    void OnPricesChanged() override { ShowPrices(); }

protected:
    void Awake() override;
    void LateUpdate() override;
    Vec2 Place() const override;
    bool HasTarget() const override;
    void OnPressed(std::size_t button) override;
    void OnPointed(std::size_t button, bool isOver) override;
    void OnClosed() override;

private:
    void ShowPrices();
    bool HasRoomForWords() const;
    Rect AreaBesideWords() const override;

    Ref<TrapPreviewRange> _preview;
    Ref<InGameTooltip> _information;

    Ref<Trap> _trap;
    // LateUpdate compares it with the trap's present tier; a difference means that _choices and
    // the buttons are out of date.
    int _traitTier = 0;               // when they were offered
    std::vector<TrapChoice> _choices; // by button
};
