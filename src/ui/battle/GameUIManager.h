// The hub of what one reads and presses in a battle. It only connects: keys and taps go to the
// panels below it, which answer for themselves.
#pragma once

#include "ui/battle/BattlePanel.h"

class FieldTool;
class HitArea;

class GameUIManager : public BattlePanel, public Single<GameUIManager>
{
public:
    static void Describe(Fields&) {}

    // The panel T, wherever it stands below the hub.
    template <class T> static T* Panel()
    {
        return Instance() ? Instance()->GetObject().GetInChildren<T>(Object::Whose::All) : nullptr;
    }

    bool IsPlayerIdle() const; // no tool is open
    bool IsPlayerBuilding() const override { return !IsPlayerIdle(); }
    void CloseTools(const FieldTool* except = nullptr);

    // Whether the player points at a trap, an entrance or a portal that this panel hides. It gives
    // way then.
    static bool IsMeantBehind(const HitArea& panel);

    void Tap(Vec2 place);
    void Command(const GameInputManager::Command& command);
    bool TryHandleBack() override;
    bool PutAway(); // the open tool, as the back key does, but no more than that

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    template <class F> bool AskPanels(F takes) const;
    bool HasTool() const; // for the field, as the back key puts away

    std::vector<BattlePanel*> _panels; // below it, and so as long as itself
    std::optional<double> _toolSeenAt; // none: the player has closed it himself
};
