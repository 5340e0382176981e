// Where and with which room the lair grows. Arrows stand at its doorways; behind each there are up
// to three rooms, shown on the field just as they would be built. One of them must be taken.
#pragma once

#include "battle/expansion/LairGrowth.h"
#include "ui/battle/BattlePanel.h"

class TextMesh;
class UIButton;
class UILayoutGroup;

class RoguelikeExpansionUI : public BattlePanel
{
public:
    bool IsOpen() const { return _words->IsSelfActive(); }
    bool ChoosesRooms() const override { return true; }
    bool HoldsBattle() const override { return IsOpen(); }
    void OnLairOpened() override;
    void OnPhaseChanged(BattleState state) override;

    // All that would build or call is his; the pause menu and the speed stay as they are.
    bool TryHandleBack() override;
    bool TakeTap(Vec2, TileBase*) override { return IsOpen(); }
    bool TakeCommand(const GameInputManager::Command& command) override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void LateUpdate() override;

private:
    void ShowArrows();
    void ChooseDirection(const RoguelikeExpansionOption& option);
    void Preview(std::size_t room);
    void ChooseRoom(std::size_t room);
    void Close();
    void ShowOthers(bool areShown) const; // panels that would cover the field
    void LookAt(const Rect& area, float toTop) const;
    Routine Coroutine_ComeBack(Vec2 place); // when one has seen the new room
    void HidePreview() const;

    Ref<Object> _words, _arrows, _panel;
    Ref<TextMesh> _task, _prospect;
    Ref<UILayoutGroup> _rooms;
    Ref<UIButton> _back, _plain, _golden; // the last two only say how rooms look
    const RoguelikeExpansionOption* _option = nullptr; // whose rooms are offered
    std::size_t _shown = 0;                            // of its rooms
    double _shownSince = 0;                            // in real time
};
