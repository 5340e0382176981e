// Slides in from above and tells of something that counts, as a pit of its sacrifices: its name,
// its numbers, and how far it has come. It leaves by itself, unless it is told again.
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "ui/battle/BattlePanel.h"

class SizedSprite;
class TextMesh;
class UIProgressBar;

class TopPanel : public BattlePanel
{
public:
    void SetInfo(const ITopPanelDisplayable& target, const Living& life);
    // Words of somebody who is no thing on the field; of 0 of 0, nothing is counted.
    void SetInfo(std::string title, std::string description, int count, int maxCount);
    void Hide();

    static void Describe(Fields& field);

protected:
    void LateUpdate() override;

private:
    void Show(float seconds);
    void Fill();
    void FitHeight();

    Ref<Object> _panel;
    Ref<TextMesh> _name, _level, _stat1, _stat2, _state;
    Ref<UIProgressBar> _progress;
    Ref<SizedSprite> _frame;

    const ITopPanelDisplayable* _target = nullptr; // valid while its life lasts
    Ref<const Living> _targetLife;
    float _visibleTime = 0; // seconds left
    float _shown = 0;       // 0 to 1, of the way down
};
