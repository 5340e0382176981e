// News of a battle: whom the player meets for the first time, and tips. They come in at the side,
// below each other, and leave by themselves.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/scene/Component.h"
#include "profile/TutorialTypes.h"

#include <vector>

class NewNoticeButton;

class NewNoticeContainer : public Component, public BattleScreen
{
public:
    // One of both; the other one is Count. Seconds of game time.
    void NewNotify(StandaloneTutorialType newTuto, UnitType newUnit, float showDelay,
                   float hideTime);
    bool HasRoom() const; // for one more
    void OnUnitMet(Unit& unit) override;

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    Ref<NewNoticeButton> _newNoticePrefab;
    std::vector<Ref<NewNoticeButton>> _notices; // in their order
    Ref<Object> _heroPanel;                     // has the upper place, while there is a hero
};
