// What a battle has to say in large letters. Each kind has a line of its own, so that none covers
// another.
#pragma once

#include "engine/core/Color.h"
#include "ui/battle/BattlePanel.h"

class GameTextMessage;

ENUM(MessageType, Info, Warning, KillStreak);

class BattleMessages : public BattlePanel
{
public:
    void ShowMessage(Message kind, const std::string& text, float seconds) override;
    void HideMessage(MessageType type);
    void OnPhaseChanged(BattleState state) override;

    static void Describe(Fields& field);

private:
    std::vector<Ref<GameTextMessage>> _lines; // by type
    Color _info, _warning, _reward, _danger;
};
