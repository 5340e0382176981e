/*
 * Lets a walking unit take to the air once, when a pit nearby lies well ahead on the flying route,
 * and brings him down when his health changes. His look is the shared state: look 1 means aloft,
 * and height, speed and landing all depend on it. The search for a skill target decides on the
 * take-off, Metamorphosis switches between the two modes, and OnHPChanged starts the landing. The
 * flying time is never set back, so it also remembers that he has flown.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"

// Walks until a pit is in the way, and flies over it once. One scratch brings him down.
class Unit_Ballooneer : public Unit
{
public:
    void Init(int route, int wave) override
    {
        constexpr float FirstWait = 1, LongestFirstWait = 35; // seconds
        Unit::Init(route, wave);
        if (!Skills().Special.empty())
            Skills().Special.front().Wait = Battle::Random().Range(FirstWait, LongestFirstWait);
    }

    // Himself, if it is worth while to take off here.
    std::vector<Ref<HittableObject>> CustomFindSkillTarget(float, float) override
    {
        constexpr int Reach = 2, LeastGain = 2; // tiles; of the way
        const FlowField* flow = GetFlowField();
        if (_flyingTime > 0 || IsAloft() || !flow || !CurrentTile())
            return {};
        const Cell here = CurrentTile()->GetCell();
        for (int row = -Reach; row <= Reach; ++row)
            for (int column = -Reach; column <= Reach; ++column)
            {
                const Cell cell = here + Cell{column, row};
                const Tile* tile = Field::Instance()->GetTile(cell);
                // With 10 left to go from here, a pit at 7 is worth it and one at 8 is not, since
                // the gain must be more than 2.
                if (tile && tile->IsHole &&
                    flow->GetIntegrationValue(true, here) - flow->GetIntegrationValue(true, cell) >
                        LeastGain &&
                    !Physics::FirstAlong(tile->Position(), tile->Position() - Position(),
                                         MaskOf(Layer::Wall, Layer::BreakableWall)))
                    return {this};
            }
        return {};
    }

    void Metamorphosis(int look) override
    {
        constexpr float Slower = 0.5f;
        // Without this, a second call with the same look would change the speed again. Take-off
        // passes 0.5 and landing 2, which cancel out.
        if (look == Visual().Look())
            return;
        ChangeLook(look);
        IgnoresUnits = look == 1;
        SetFlying(look == 1);
        IncreaseMoveSpeed(look == 1 ? Slower : 1 / Slower);
        if (look == 1)
            return;
        SetAltitude(0);
        Sound::Play("death_bloon");
        EffectManager::SpawnAnimatedStationaryParticle(Position(), "BalloonExplosion",
                                                       {11, Looks::Random().Range(0, 360)});
        SetState(UnitState::Knockback);
    }

protected:
    bool IsAloft() const { return Visual().Look() == 1; }

    void OnHPChanged(float currentHP, float lastHP) override
    {
        Unit::OnHPChanged(currentHP, lastHP);
        if (IsDead() || !IsAloft() || Skills().Special.size() < 2)
            return;
        // The second special skill is the landing. A change of health while he is busy with
        // something else starts nothing; he stays aloft until one comes in a free state.
        UnitSkillInfo& landing = Skills().Special[1];
        const bool isFree = State() == UnitState::Move || State() == UnitState::Idle ||
                            State() == UnitState::Chase || State() == UnitState::Battle;
        if (isFree && landing.IsUsable())
            UseSkill(landing);
    }

    void Update() override
    {
        constexpr float FlyingHeight = 0.2f, Sway = 0.1f, Ascent = 0.5f; // units, units, seconds
        if (IsAloft() && !IsFalling() && !IsDead())
        {
            _flyingTime += Time::Game.Delta;
            // He rises evenly to 0.2 in half a second, being at 0.1 after a quarter, and then
            // sways between 0.2 and 0.4.
            SetAltitude(_flyingTime < Ascent
                            ? _flyingTime / Ascent * FlyingHeight
                            : std::sin(5 * _flyingTime) * Sway + Sway + FlyingHeight);
        }
        Unit::Update();
    }

private:
    float _flyingTime = 0; // seconds
};
COMPONENT(Unit_Ballooneer);
