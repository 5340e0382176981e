// What a battle has to say in large letters. Each kind has a line of its own, so that none covers
// another.
#pragma once

#include "engine/math/Color.h"
#include "ui/battle/BattlePanel.h"

class GameTextMessage;
class TextMesh;

ENUM(MessageType, Info, Warning, KillStreak, Hint, Discovery);

class BattleMessages : public BattlePanel
{
public:
    void ShowMessage(Message kind, const std::string& text, float seconds) override;
    void HideMessage(MessageType type);
    bool IsHinting() const; // in the objective's place
    void OnPhaseChanged(BattleState state) override;
    void OnWaysBlocked(float secondsLeft) override;

    static void Describe(Fields& field);

protected:
    void LateUpdate() override;

private:
    float PlaceHint(); // returns how far it reaches into the news
    void StackNews(float top);

    std::vector<Ref<GameTextMessage>> _lines; // by type
    Ref<Object> _hint;                        // where it stands
    Ref<Object> _news;                        // below the panel at the top, one below the other
    Ref<Object> _halted;                      // says that the battle is, while nothing warns
    Ref<TextMesh> _waysBlocked;               // counts down
    Color _info, _warning, _reward, _danger;
};
