/*
 * Moves a walking unit one tile along its flow field when it has made too little headway for over
 * a second. Update runs the cooldown down whatever the state, while Update_Move measures headway
 * and so counts stuck time only as he walks. Blink spends the cooldown and makes the step.
 */
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

// Stuck for a second, he steps through whatever holds him, one tile along his way.
class Unit_Ninja : public Unit
{
public:
    void Init(int route, int wave) override
    {
        Unit::Init(route, wave);
        _lastPlace = Position();
    }

protected:
    void Update() override
    {
        _untilBlink -= Time::Game.Delta;
        Unit::Update();
    }

    void Update_Move() override
    {
        constexpr float Progress = 0.12f, Patience = 1; // units, seconds
        Unit::Update_Move();
        if (IsDead())
            return;
        // Measured from the last noted place, not from frame to frame, so slow steps add up. At
        // 0.1 units a second he has made only 0.1 after a second and counts as stuck.
        if (Distance(Position(), _lastPlace) > Progress)
        {
            _lastPlace = Position();
            _stuckTime = 0;
        }
        else if ((_stuckTime += Time::Game.Delta) > Patience && _untilBlink <= 0)
            Blink();
    }

private:
    static constexpr float BlinkCooldown = 8; // seconds

    void Blink()
    {
        // Spent even if the field shows no way, so the next try waits 8 seconds as well.
        _untilBlink = BlinkCooldown;
        const FlowField* flow = GetFlowField();
        const auto way =
            flow ? flow->GetRecentFlowVector(IsFlying(), Position()) : PathfindingLibrary::Blocked;
        if (way == PathfindingLibrary::Blocked)
            return;
        const Cell step = PathfindingLibrary::Steps[way];
        EffectManager::SpawnDemonSummonEffect(Position());
        SetPlace(Position() +
                 Vec2{static_cast<float>(step.Column), static_cast<float>(step.Row)} * TileSize);
        EffectManager::SpawnDemonSummonEffect(Position());
    }

    Vec2 _lastPlace;
    // The cooldown starts full, so he cannot blink at once.
    float _stuckTime = 0, _untilBlink = BlinkCooldown;
};
COMPONENT(Unit_Ninja);

class Unit_MasterThief : public Unit_Ninja
{};
COMPONENT(Unit_MasterThief);
