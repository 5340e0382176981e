// How many enemies are here, and how many are announced, from the first one on. It tells who
// belongs to the present wave.
#pragma once

#include "ui/battle/BattlePanel.h"

class TextMesh;
class UITooltipObject;

class EnemyCounter : public BattlePanel
{
public:
    void OnWaveStarted(int number, bool isEndless) override;
    static void Describe(Fields& field);

protected:
    void Update() override;

private:
    Ref<Object> _panel;
    Ref<TextMesh> _text;
    Ref<UITooltipObject> _words;
    std::string _wave;          // what is told of it
    int _here = 0, _coming = 0; // that are shown
};
