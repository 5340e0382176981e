// What a battle has brought, number by number: statistics, soul fragments and experience, with all
// that has multiplied it.
#pragma once

#include "battle/BattleScreen.h"
#include "battle/control/results/BattleRecord.h"
#include "engine/scene/Component.h"

class ResultsPace;
class ResultsSummary;
class TextMesh;
class UITooltipObject;
class UnlockBoxes;
struct EXPBonus;

class ResultsTallies : public Component
{
public:
    void Begin(const BattleResult& result); // everything at nothing
    Routine Coroutine_Count();
    float TimeOfRunes = 0; // seconds that are left for them before the gems come

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Routine Coroutine_Summary();
    void ShowNewLevel();
    void ShowPayOfStage();
    void AddBonus(const EXPBonus& bonus);
    Running CountShopGold(int target, float duration);
    std::string ExplainEXP() const;

    // Given by the template
    Ref<ResultsPace> _pace;
    Ref<UnlockBoxes> _boxes;
    Ref<ResultsSummary> _summary;
    Ref<TextMesh> _statTotalKillCountText, _statMaxComboText, _statEarnedGoldText,
        _statTotalDamageDealtText;
    Ref<TextMesh> _expText, _multiplierText, _totalText, _levelText, _gemText, _shopGoldText;
    Ref<Object> _shopGoldUI;
    Ref<UITooltipObject> _experience;

    BattleResult _result;
    BattleRecord _record; // as it was then
    float _stackedMultiplier = 1;
    int _currentShopGoldDisplay = 0;
};
