// A part of what one reads and presses in a battle. It hears of the battle by itself and answers
// for itself. The hub asks all of them, in the order in which they stand in the template HUD, who
// takes a key or a tap on the field: the first one has it.
#pragma once

#include "battle/control/GameManager.h"
#include "ui/framework/input/GameInputManager.h"

#include <functional>
#include <string>

class BattlePanel : public Component, public BattleScreen
{
public:
    virtual bool TryHandleBack() { return false; }
    virtual bool TakeCommand(const GameInputManager::Command&) { return false; }
    // No tile: off the field.
    virtual bool TakeTap(Vec2 /*place*/, TileBase* /*tile*/) { return false; }

    static void Describe(Fields&) {}

protected:
    void Awake() override; // from here on it is told of the battle

    static void Warn(std::string_view text); // a text or its key, for some seconds
    // Whether he may take that in hand: a portal may have to come first, or a lesson may want
    // something else. Count: a consumable.
    static bool MayBuildNow(TrapType type);
    // Whether something stands in the way; then the player is told.
    static bool IsRefused(GameManager::WhyNot why);

    // Before what can't be taken back. The battle waits for the answer.
    void Ask(const std::string& question, std::function<void()> yes);
    // What can ruin a battle by one press is not shown to him yet.
    static bool IsPlayerNew();
};
