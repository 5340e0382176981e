// What is to be achieved here, line by line, and which wave it is. What is decided turns green or
// red. The lines fold up in battle, and where they are many, unless the player points at them; news
// still shows for a while.
#pragma once

#include "ui/battle/BattlePanel.h"

class SizedSprite;
class TextMesh;
class UIItem;
class UITooltipObject;

class ObjectivePanel : public BattlePanel
{
public:
    void OnObjectivesKnown(const std::string& title, const std::vector<std::string>& lines,
                           bool hasTimer) override;
    void OnObjectiveDecided(int line, bool isDone) override;
    void OnWavesKnown(std::span<const std::shared_ptr<WaveData>>, bool isEndless) override;
    void OnWaveStarted(int, bool) override { Fill(); }
    void OnPhaseChanged(BattleState) override { Fill(); }

    void SetHidden(bool isHidden) { _isHidden = isHidden; } // while something else has its place
    bool IsHidden() const { return _isHidden; }
    Rect Area() const; // of the screen; empty while it isn't there
    static void Describe(Fields& field);

protected:
    void Start() override;
    void LateUpdate() override;

private:
    void Fill();
    std::string WaveText() const;

    Ref<Object> _panel;
    Ref<SizedSprite> _frame;
    Ref<TextMesh> _title, _text, _time;
    Ref<UIItem> _item;
    Ref<UITooltipObject> _differences; // of this battle, if there are any
    std::string _titleText;
    std::string _land; // what it does in this battle, told until that begins
    std::vector<std::string> _lines;
    bool _hasTimer = false;
    int _shownSeconds = -1;
    std::string _news;     // lines that were decided of late
    double _newsUntil = 0; // real time
    bool _isFolded = false, _isHidden = false;
    float _seen = 0; // seconds
};
