// The player's hero: fights beside the traps, and goes where he is sent. Where that is he has his
// post, to which he returns.
#pragma once

#include "battle/units/Unit.h"
#include "battle/units/heroes/AStarUnitController.h"

#include <optional>

class Remarks;

class HeroicUnit : public Unit
{
public:
    static void Describe(Fields& field);
    void Init(int route, int wave) override;

    // Whether he has set out. Nothing happens if that is a wall; where no way leads now, he waits
    // for one.
    bool SetMoveTarget(Vec2 targetPosition);
    void SetSelected(bool isSelected); // he is marked, and answers
    bool IsSelected() const { return _isSelected; }

    // What he is worth once he has grown with the player.
    static float GrownDamage(float strength, float intelligence);
    static float GrownHP(float own);

    std::string GetTopPanelNameString() const override; // with the level that he has grown to
    void OnSkillBegin(const UnitSkillInfo& skill) override;
    void OnKill(HittableObject& target) override;

protected:
    void Awake() override;
    void Update_Move() override;
    void Update_Idle() override;
    void Update_Return() override;
    Vec2 GetTargetPoint() override { return SpawnedPosition; }

    virtual void ApplyHeroSkillEffects() {} // what the player has taught him; once, at the end
    int HeroLevel() const { return _heroLevel; }

private:
    bool Obey(); // the last order; answers as soon as he can
    bool SetOut(Vec2 target);
    void Halt(); // where he stands now is his post
    void Speak(float longest);
    Routine Coroutine_Voice(float duration);

    Ref<Object> _selectionMarker;
    Ref<Remarks> _remarks;
    bool _isSelected = false;
    int _heroLevel = 0;

    AStarUnitController _way;
    std::optional<Vec2> _moveTarget; // not reached yet
    float _untilRetry = 0;           // seconds
    Running _voice;
};
