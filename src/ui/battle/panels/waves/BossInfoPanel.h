// The bosses who live: the name of the one who came last, and the health of all together. It has
// the place of the objective as long as there is one.
#pragma once

#include "ui/battle/BattlePanel.h"

class TextMesh;
class UIProgressBar;

class BossInfoPanel : public BattlePanel
{
public:
    void OnUnitSpawned(Unit& unit) override;
    void OnBossShown(Unit& unit) override;
    void OnUnitDied(const UnitDeath& death) override;

    bool BossAlive() const { return !_aliveBossUnits.empty(); }
    int BossFrogDeathCount() const { return _bossFrogDeathCount; }

    static void Describe(Fields& field);

protected:
    void Update() override;

private:
    void ShowPanel(bool isShown);
    void Track(Unit& unit);
    void CountFrog(Vec2 place);
    void ShowHP();
    Routine Coroutine_Introduce(Vec2 entrance);

    Ref<Object> _panel;
    Ref<TextMesh> _nameText, _hpText;
    Ref<UIProgressBar> _hpBar;
    std::vector<Ref<Unit>> _aliveBossUnits;
    Running _introducing;
    int _bossFrogDeathCount = 0; // the first one and all that it has split into
};
