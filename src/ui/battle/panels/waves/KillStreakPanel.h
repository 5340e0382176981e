// How fast the player kills, and how angry he has made them. A level of the streak pays: its gold
// flies from here to the purse.
#pragma once

#include "ui/battle/BattlePanel.h"

class TextMesh;
class UIItem;
class UIProgressBar;

class KillStreakPanel : public BattlePanel
{
public:
    void OnKillStreakChanged(int kills, int level) override;
    void OnKillStreakGold(int gold, float seconds) override;
    void OnWrathChanged(int level) override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void Explain(const std::string& title, const std::string& text, const UIItem& beside);
    Routine Coroutine_FlyGold(float seconds);

    Ref<Object> _streak, _wrath, _gold;
    Ref<TextMesh> _killsText, _unitText, _levelText, _wrathText, _goldText;
    Ref<UIProgressBar> _meter, _wrathMeter;
    Ref<UIItem> _item, _wrathItem;
    float _punch = 0; // of the number, that grows with each kill
    Vec2 _rest;       // of the meter, that trembles when the next level is near
    int _tooltip = 0;
};
