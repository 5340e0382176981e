#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/grid/ProxyHittableObject.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "battle/units/bosses/Unit_Boss.h"
#include "battle/units/kinds/siege/Siege.h"
#include "data/Creatures.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"

// Hops instead of walking, and lands on barricades and doors. Killed, it parts in four, and each of
// those in three: seventeen in all.
class Unit_BossFrog : public Unit_Boss, public ContactListener
{
public:
    void Init(int route, int wave) override
    {
        constexpr float Sharpness = 2, AboveAll = -0.32f; // depth: it leaps over the others
        Steering().Sharpen(Sharpness);
        Unit_Boss::Init(route, wave);
        IsPenetrationEnabled = true; // those that it parts in push each other aside
        SetZOffset(AboveAll);
        Rest();
    }

    // One of those that another has parted in.
    void InitSpawn(float health, int spawnCount);

protected:
    void Start() override { Announce(1 + PitchPerGeneration * static_cast<float>(_realTier)); }
    void Update_Idle() override;
    void Update_Move() override;
    void OnDead(UnitDeathReason reason) override;

    void OnContactBegins(Collider&, const Contact& contact) override { CheckBlocked(contact); }
    void OnContactLasts(Collider&, const Contact& contact) override { CheckBlocked(contact); }

private:
    static constexpr float PitchPerGeneration = 0.35f;

    void Rest();
    void Land();
    void Crush();
    void CheckBlocked(const Contact& contact);
    Vec2 CalcNewDirection(float minDifference); // degrees
    void SetWanderDirection(Vec2 direction);

    int _spawnCount = 4; // in how many it parts, unless that is too few
    int _realTier = 0;   // generation: 0 is the one that a wave has sent
    float _timer = 0;    // seconds that are left of this rest or leap
    float _blockTimer = 0;
    int _targetJumpCount = 0; // leaps along its way since the last one to anywhere
    Vec2 _targetPoint, _direction, _lastJumpDirection;
    std::vector<Ref<ProxyHittableObject>> _hitBlackList; // in this leap
};
COMPONENT(Unit_BossFrog);

namespace
{
// What the generations differ in.
struct Size
{
    float Radius, Mass, Damping; // 0: as the template says
    float Shake;                 // of the picture, when it lands
    float LeastLeap, MostLeap;   // units
};
constexpr Size Sizes[] = {{0, 0, 0, 0.12f, 0.48f, 0.6f},
                          {0.12f, 6, 7.5f, 0.04f, 0.36f, 0.48f},
                          {0.09f, 3, 5, 0.01f, 0.36f, 0.48f}};
} // namespace

void Unit_BossFrog::InitSpawn(float health, int spawnCount)
{
    _spawnCount = spawnCount;
    _realTier = 4 - spawnCount;
    const Size& size = Sizes[_realTier];
    Visual().SetLook(_realTier);
    Visual().Play(UnitAnimation::Idle);
    SetMaxHP(health);
    RestoreHP(health);
    SetBodyRadius(size.Radius);
    GetBody().SetMass(size.Mass);
    GetBody().SetDamping(size.Damping);
}

// ------------------------------------------------------------------------------------- its leaps

void Unit_BossFrog::Rest()
{
    constexpr float Shortest = 0.75f, Longest = 1.25f; // seconds
    _timer = Battle::Random().Range(Shortest, Longest);
    IsStunImmune = false;
}

void Unit_BossFrog::Update_Idle()
{
    constexpr float LeastTurn = 90, Patience = 0.2f; // degrees; seconds
    IsStunImmune = false;
    if (IsStun() || (_timer -= Time::Game.Delta) > 0)
        return;
    SetWanderDirection(CalcNewDirection(LeastTurn));
    _blockTimer = Patience;
    _hitBlackList.clear();
    IsStunImmune = true;
    SetState(UnitState::Move);
    Visual().FitClip(_timer);
}

// Mostly along its way; after some such leaps perhaps to anywhere, but not on.
Vec2 Unit_BossFrog::CalcNewDirection(float minDifference)
{
    constexpr int Dutiful = 4;        // leaps
    constexpr int MostDeviation = 20; // degrees
    Random& chance = Battle::Random();
    const Vec2 target = GetTargetPoint();
    if (target == Vec2{} || (_targetJumpCount >= Dutiful && chance.OneIn(2)))
    {
        const float likeness = std::cos(minDifference * std::numbers::pi_v<float> / 180);
        const Vec2 last = _lastJumpDirection;
        do
            _lastJumpDirection = chance.Direction();
        while (last != Vec2{} &&
               Dot(_lastJumpDirection, last) > likeness); // the first may go anywhere
        _targetJumpCount = 0;
    }
    else
    {
        const auto deviation = static_cast<float>(chance.Next(-MostDeviation, MostDeviation));
        _lastJumpDirection = (target - Position()).Normalized().Turned(deviation);
        ++_targetJumpCount;
    }
    return _lastJumpDirection;
}

void Unit_BossFrog::SetWanderDirection(Vec2 direction)
{
    constexpr float MostDelay = 1.1f;
    Random& chance = Battle::Random();
    const float length = chance.Range(Sizes[_realTier].LeastLeap, Sizes[_realTier].MostLeap);
    _targetPoint = Position() + direction * length;
    _direction = direction;
    _timer = length / PlainMoveSpeed() * chance.Range(1, MostDelay);
}

void Unit_BossFrog::Update_Move()
{
    constexpr float Near = 0.06f; // units
    if ((_timer -= Time::Game.Delta) < 0)
        return Land();
    if (Distance(Position(), _targetPoint) < Near)
        _timer = 0;
    MoveTo(_direction);
    Crush();
}

void Unit_BossFrog::Land()
{
    SetState(UnitState::Idle);
    Rest();
    EffectManager::ShakeCamera(Sizes[_realTier].Shake, 0.006f);
    EffectManager::SpawnRadialSmoke(Position(), 7 - 2 * _realTier, BodyRadius());
    Sound::Play("frog_land", Position(), 1 / static_cast<float>(1 + _realTier),
                1 + PitchPerGeneration * static_cast<float>(_realTier));
}

// The smallest are too light for barricades.
void Unit_BossFrog::Crush()
{
    constexpr float Share = 3, More = 5; // a third of its hit points, and some
    for (const Contact& contact :
         Physics::InCircle(Position(), BodyRadius(), MaskOf(Layer::Object)))
    {
        ProxyHittableObject* thing = _realTier < 2 ? Siege::BarricadeOf(contact) : nullptr;
        if (!thing)
            thing = Siege::DoorOf(contact);
        if (!thing || Contains(_hitBlackList, thing))
            continue;
        _hitBlackList.push_back(thing);
        Siege::Hit(*this, *thing, thing->MaxHP() / Share + More);
    }
}

// A leap against a wall is soon over; along one it goes on.
void Unit_BossFrog::CheckBlocked(const Contact& contact)
{
    constexpr float Frontal = -0.5f; // cosine
    const int layer = contact.Other->GetObject().Layer();
    if (State() == UnitState::Move && (layer == Layer::Wall || layer == Layer::Object) &&
        Dot(_direction, contact.Normal) < Frontal && (_blockTimer -= Time::Game.Delta) <= 0)
        _timer = 0;
}

// --------------------------------------------------------------------------------------- its end

void Unit_BossFrog::OnDead(UnitDeathReason reason)
{
    constexpr int TooFew = 2;
    if (reason == UnitDeathReason::EnterPortal || !Battle::IsRunning() || _spawnCount <= TooFew)
        return Unit_Boss::OnDead(reason);
    Battle::AfterBlow(
        [place = Position(), route = Route(), health = MaxHP() / 2, spawnCount = _spawnCount] {
            constexpr float Spread = 0.2f, Height = 0.1f; // units
            Random& chance = Battle::Random();
            for (int i = 0; i < spawnCount; ++i)
            {
                const Vec2 way = {chance.Range(-Spread, Spread), chance.Range(-Spread, Spread)};
                const Vec2 free = Field::Instance()->Walk(place, place + way, false);
                auto* frog =
                    dynamic_cast<Unit_BossFrog*>(Units::Spawn(UnitType::Boss_Frog, free, route));
                if (!frog)
                    return;
                frog->InitSpawn(health, spawnCount - 1);
                frog->SetHeight(Height);
                frog->Knockback(way.Normalized(), chance.Range(20, 300), chance.Range(1, 5));
            }
        });
    Unit_Boss::OnDead(reason);
}
