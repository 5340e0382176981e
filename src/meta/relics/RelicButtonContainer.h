// The relics that the player holds in his run, with what they count down. It stands in battles and
// on the run's map. In a campaign's battle there is only what his gifts have brought him.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/scene/Component.h"

class UILayoutGroup;

class RelicButtonContainer : public Component, public BattleScreen
{
public:
    void Show(); // as things are now

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Start() override { Show(); }

    void OnRelicsChanged() override { Show(); }
    void OnRelicStatusChanged(Relic&) override { ShowNumbers(); }
    void OnWaveStarted(int, bool) override { ShowNumbers(); }
    void OnBonusChanged(const std::string& key, float value) override;

private:
    void ShowNumbers();

    Ref<UILayoutGroup> _buttons;
    // What the player was given for this battle: gold, and what is left of the consumables.
    int _gold = 0, _reloads = 0;
};
