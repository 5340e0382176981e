// Slides in from above and tells of something that counts, as a pit of its sacrifices: its name,
// its numbers, and how far it has come. It leaves by itself, unless it is told again.
#pragma once

#include "ui/battle/BattlePanel.h"

class SizedSprite;
class TextMesh;
class UIProgressBar;

class TopPanel : public BattlePanel
{
public:
    // Of 0 of 0, nothing is counted.
    void SetInfo(std::string title, std::string description, int count, int maxCount);

    static void Describe(Fields& field);

protected:
    void LateUpdate() override;

private:
    void FitHeight();

    Ref<Object> _panel;
    Ref<TextMesh> _name, _level, _state;
    Ref<UIProgressBar> _progress;
    Ref<SizedSprite> _frame;

    float _visibleTime = 0; // seconds left
    float _shown = 0;       // 0 to 1, of the way down
};
