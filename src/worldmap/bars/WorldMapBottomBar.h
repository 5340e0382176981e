// The strip below the map: what the player has become, the gold that battles begin with, and the
// soul fragments that he knows of.
#pragma once

#include "battle/control/economy/BattleEconomy.h"
#include "engine/scene/Component.h"
#include "ui/tooltips/texts/TooltipText.h"

class ExperienceBar;
class UICounter;
class UITooltipObject;

class WorldMapBottomBar : public Component
{
public:
    ExperienceBar& Experience() const { return *_experience; }
    void ShowGoldWithout(int newLevels); // of which he hasn't heard yet
    virtual void ShowGold();             // runs to what it is now
    void ShowSoulFragments(int count);
    Vec2 PlaceOfSoulFragments() const;

    static BattleEconomy::StartGold StartGold(); // of the campaign's next battle
    static std::string TellStartGold();

    static void Describe(Fields& field);

protected:
    void Start() override;
    virtual BattleEconomy::StartGold Gold() const { return StartGold(); }
    virtual std::string TellGold() const;

private:
    // Given by the template
    Ref<ExperienceBar> _experience;
    Ref<UICounter> _gold, _soulFragments;
    Ref<UITooltipObject> _goldWords;
};
