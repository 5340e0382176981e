// The stage's objectives as a row of boxes. Those that this battle has achieved are ticked one by
// one, each with its words. Where there are none, the line names the stage, or how long it lasted.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/scene/Component.h"

class ResultsPace;
class TextMesh;
class UILayoutGroup;
class UITooltipObject;

class ResultsMissions : public Component
{
public:
    void Begin(const BattleResult& result, bool isEndless);
    Routine Coroutine_Tick();

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void Mark(int index, bool isDone);
    void Tell(const std::string& text);
    void ShowSum();

    Ref<ResultsPace> _pace;
    Ref<UILayoutGroup> _boxes;
    Ref<TextMesh> _text;
    Ref<UITooltipObject> _tooltip; // lists them all

    std::vector<bool> _new; // what this battle has achieved
    std::vector<bool> _done;
};
