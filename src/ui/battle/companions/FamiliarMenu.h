// The ring about the familiar: it guards a place, or does as it pleases.
#pragma once

#include "ui/battle/menus/RingMenu.h"

class FamiliarMenu : public RingMenu
{
public:
    void Show(); // or it tells what it has to tell; nothing while it is caged or busy

    // It answers for the familiar as well, when that has something to tell.
    bool TakeTap(Vec2 place, TileBase* tile) override;
    // The familiar's key opens it, and leads to the familiar when it is open.
    bool TakeCommand(const GameInputManager::Command& command) override;

protected:
    Vec2 Place() const override;
    bool HasTarget() const override;
    void OnPressed(std::size_t button) override;
    void OnPointed(std::size_t button, bool isOver) override;
};
