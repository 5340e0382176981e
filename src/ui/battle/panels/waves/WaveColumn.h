// The waves that are to come, the next one on top, and how long until it does. The wheel, or an
// arrow, goes through all of them.
#pragma once

#include "ui/battle/BattlePanel.h"

class SizedSprite;
class TextMesh;
class UIButton;
class UILayoutGroup;
class UITooltipPanel;
class WaveBar;

class WaveColumn : public BattlePanel
{
public:
    void OnWavesKnown(std::span<const std::shared_ptr<WaveData>>, bool) override { Fill(); }
    void OnWaveStarted(int number, bool isEndless) override;
    void OnWaveCallable(bool isCallable) override;
    void OnWrathChanged(int level) override;
    void OnPhaseChanged(BattleState state) override;
    // An entrance or a portal: who takes which way.
    bool TakeTap(Vec2 place, TileBase* tile) override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void Fill();
    void Browse(int waves);
    void Call(int wave);
    void ShowTime();
    Routine Coroutine_SlideUp();
    template <class F> void ForEachBar(F act) const;

    Ref<UILayoutGroup> _bars;
    Ref<SizedSprite> _frame;
    Ref<UIButton> _earlier, _later;
    Ref<TextMesh> _time;
    Ref<UITooltipPanel> _tooltip;
    int _most = 5; // bars

    int _skipped = 0; // waves that he has left above
    bool _isCallable = false;
    int _shownSeconds = -1;
    Running _slide;
};
