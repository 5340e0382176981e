// One of the waves that are to come: who leads it, its number, and what is special about it.
// Pointed at, it tells all and shows the ways; clicked then, it is called.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <memory>
#include <set>

class Renderer;
class Sprite;
class UISlot;
class UITooltipPanel;
struct WaveData;

class WaveBar : public Component
{
public:
    // The index is that of the spawner, the number what the player reads.
    void Show(std::shared_ptr<const WaveData> wave, int index, int number);
    int Index() const { return _index; }
    void SetTooltip(UITooltipPanel& panel) { _tooltip = &panel; }
    Event<int> Called;
    Event<float>& Wheeled();

    void SetBlink(bool isOn); // it may be called now
    void SetWrathLevel(int level);
    void Shatter(); // its time has come
    void UpdateTooltip();

    // An entrance or a portal was clicked: those that lead through it light up.
    void SetHighlightWithStartingPoint(int startingPointID);
    void SetHighlightWithFinishPoint(int finishPointID);

    static bool HasBossUnit(const WaveData& wave);
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;
    void OnDisable() override;

private:
    void OnHover(bool isOver);
    void OnClick();
    void Explain();
    int WavesAhead() const;

    Ref<UISlot> _slot;
    Ref<Sprite> _rankSprite, _flyerSprite, _wrathSprite;
    Ref<Renderer> _highlightSprite;
    Ref<UITooltipPanel> _tooltip;

    std::shared_ptr<const WaveData> _wave;
    int _index = -1, _number = 0;
    std::set<int> _relatedGates, _relatedPortals;
    int _tooltipIndex = 0; // 0: none is shown
    bool _isBlinking = false;
    int _wrathLevel = 0;
    double _wrathSince = 0; // real time
    float _blinkTime = 0, _highlightTime = 0;
};
