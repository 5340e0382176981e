// What the player has: gold, lives, and the experience that this battle brings him.
#pragma once

#include "ui/battle/BattlePanel.h"

class Sprite;
class TextMesh;
class UIProgressBar;
class UITooltipObject;

class Purse : public BattlePanel
{
public:
    void OnGoldChanged(float gold) override;
    void OnLifeChanged(int life) override;
    void OnExperienceChanged(std::int64_t sum) override;

    static std::string ShortNumber(std::int64_t value); // "1,250k"

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<TextMesh> _goldText, _lifeText, _experienceText, _levelText;
    Ref<Sprite> _heart;
    Ref<UIProgressBar> _levelBar;
    Ref<UITooltipObject> _goldWords;       // which tell where it came from and went
    Ref<UITooltipObject> _experienceWords; // and these what makes it more

    int _gold = 0, _goldBefore = 0; // the number rolls from one to the other
    float _rollTime = 0;            // seconds since it has changed
    int _life = 0;
    float _pain = 0; // 1 when a life is lost, then it fades
};
