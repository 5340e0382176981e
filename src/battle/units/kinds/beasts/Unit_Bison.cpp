/*
 * Drives a beast along the flow field, where it tramples ground units other than bison and rams
 * doors and barricades. Init fixes one damage value from the stage's difficulty, and Update_Move
 * uses it both for the victims and, once per victim, for the bison itself. Barricades are met
 * through the contact callback instead, which hurts them and throws the bison back.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/stats/DifficultyCurve.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/grid/ProxyHittableObject.h"
#include "battle/units/kinds/beasts/Trample.h"
#include "battle/units/kinds/siege/Siege.h"
#include "data/Creatures.h"
#include "engine/audio/SoundLoop.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

// Runs along its rail, over everybody, and hurts itself as much: the harder the stage, the more.
class Unit_Bison : public Unit, public ContactListener
{
public:
    void Init(int route, int wave) override
    {
        constexpr float MostSharpness = 1.5f, PlainDamage = 2;
        constexpr float Hardening = 0.8f; // share of what stages add to creatures
        const GameManager* manager = GameManager::Instance();
        // Without a game manager the difficulty counts as 1.
        _damage =
            DifficultyCurve::Stat(PlainDamage, manager ? manager->StageDifficulty() : 1, Hardening);
        // Read before the base Init, which may change it, and put back afterwards.
        const float speed = PlainMoveSpeed();
        Steering().Sharpen(Battle::Random().Range(1, MostSharpness));
        Unit::Init(route, wave);
        SetPlainMoveSpeed(speed); // runes make no bison faster
        _gallop = LoopingSound("horsegallop");
    }

protected:
    void Update_Move() override
    {
        constexpr float Reach = 0.07f;
        Unit::Update_Move();
        if (IsDead())
            return;
        const int hits = _trample.Run(*this, BodyRadius() + Reach, _damage, [](const Unit& other) {
            return other.GetType() == UnitType::Bison;
        });
        // With a damage of 2, three victims in one frame cost it 6.
        if (hits > 0)
            Damage({.Damage = _damage * static_cast<float>(hits), .HitPosition = Position()});
        if ((_untilDust -= Time::Game.Delta) <= 0)
        {
            _untilDust = Looks::Random().Range(0.1f, 0.2f);
            EffectManager::SpawnSmallSmoke(Position(), 1, 1);
        }
    }

    Vec2 GetTargetPoint() override
    {
        FlowField* flow = GetFlowField();
        if (!flow)
            return {};
        const Vec2 target = flow->GetTargetPoint(IsFlying(), Position(), 0);
        // A zero point means that the field has none to give here, so the default one steps in.
        return target == Vec2{} ? flow->GetDefaultTargetPoint(Position()) : target;
    }

    void OnContactBegins(Collider&, const Contact& contact) override
    {
        constexpr float Frontal = 0.5f, BarricadeDamage = 2; // cosine of 60 degrees
        constexpr float ReboundH = 500, ReboundV = 3;
        // Comes before the tests below, so doors are dealt with whatever the state and the angle.
        Siege::BreakDoor(*this, contact);
        ProxyHittableObject* barricade = Siege::BarricadeOf(contact);
        // Thrown back, it may touch the barricade again; that does not count as a new blow.
        if (!barricade || State() == UnitState::Knockback || IsDead())
            return;
        const Vec2 way = Steering().Velocity().Normalized();
        // At 70 degrees off its way the cosine is 0.34, and the touch is a mere graze.
        if (Dot((barricade->Position() - Position()).Normalized(), way) < Frontal)
            return;
        Siege::Hit(*this, *barricade, BarricadeDamage);
        Knockback(-way, ReboundH, ReboundV, nullptr, true);
    }

private:
    Trample _trample;
    LoopingSound _gallop;
    float _damage = 0;
    float _untilDust = 0; // seconds
};
COMPONENT(Unit_Bison);
