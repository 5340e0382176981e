/*
 * Runs a unit in two stages: with its rider it moves as Unit does, and when its hit points run out
 * it goes on as a bare horse with new ones. IsRiderless reads the stage from the look, which
 * OnHPChanged sets. From then on Update_Move steers the horse towards _target, which TurnBy
 * chooses anew when time is up, the target is reached or a wall stops it. Doors break on touch in
 * both stages.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/kinds/beasts/Trample.h"
#include "battle/units/kinds/siege/Siege.h"
#include "engine/audio/Sound.h"
#include "engine/audio/SoundLoop.h"
#include "engine/math/Looks.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/Template.h"

// When the rider has fallen, the horse bolts, and runs over friend and foe.
class Unit_Horseman : public Unit, public ContactListener
{
public:
    void Init(int route, int wave) override
    {
        constexpr float MostSharpness = 1.5f;
        Steering().Sharpen(Battle::Random().Range(1, MostSharpness));
        Unit::Init(route, wave);
        _gallop = LoopingSound("horse_gallop");
    }

protected:
    bool IsRiderless() const { return Visual().Look() == 1; }

    // Changes the stage before the base class hears of the loss, and hands on HP() in place of
    // currentHP: Unit gets the restored value and not the 0, so the horse isn't taken for dead.
    void OnHPChanged(float currentHP, float lastHP) override
    {
        constexpr float HorseHP = 20, Faster = 1.5f;
        if (currentHP <= 0 && !IsRiderless() && !IsDead())
        {
            Sound::Play("horse_whine", Position());
            Sound::Play("fall", Position());
            EffectManager::SpawnBloodExplosion(Position(), {0.5f, 12, true});
            SetMaxHP(HorseHP);
            RestoreHP(HorseHP);
            Visual().SetLook(1);
            IncreaseMoveSpeed(Faster);
            if (!IsHeld())
                Resume();
            // A target under its own feet counts as reached, so the next riderless Update_Move
            // picks a real one.
            _target = Position();
        }
        Unit::OnHPChanged(HP(), lastHP);
    }

    void Update_Move() override
    {
        constexpr float Near = 0.06f, SharpTurn = 45, Reach = 0.07f, TrampleDamage = 2;
        if ((_untilDust -= Time::Game.Delta) <= 0)
        {
            _untilDust = Looks::Random().Range(0.1f, 0.2f);
            EffectManager::SpawnSmallSmoke(Position(), 1, 1);
        }
        if (!IsRiderless())
            return Unit::Update_Move();
        _untilWallCounts -= Time::Game.Delta;
        if ((_untilTurn -= Time::Game.Delta) <= 0 || Distance(Position(), _target) < Near)
            TurnBy(SharpTurn);
        const Vec2 before = Position();
        MoveTo(_target - before);
        // Less than half the way that its speed allows means that something stops it: at speed 0.6
        // and a frame of 0.02 s, less than 0.006.
        if (Distance(before, Position()) < Steering().Velocity().Length() * Time::Game.Delta / 2)
            RunAgainstWall();
        const auto nobody = [](const Unit&) { return false; };
        if (const int hits = _trample.Run(*this, BodyRadius() + Reach, TrampleDamage, nobody))
            Damage({.Damage = TrampleDamage * static_cast<float>(hits), .HitPosition = Position()});
    }

    void OnContactBegins(Collider&, const Contact& contact) override
    {
        Siege::BreakDoor(*this, contact);
    }

private:
    void RunAgainstWall()
    {
        constexpr float SharpTurn = 90, Pause = 0.1f; // degrees; seconds
        if (_untilWallCounts > 0)
            return;
        _untilWallCounts = Pause;
        // TurnBy reads the velocity for its heading, so Stop has to come after it.
        TurnBy(SharpTurn);
        Steering().Stop();
    }

    // To some place nearby, at least so far from where it runs now. It stays in the lair: whoever
    // waits for the end of the battle would wait for it.
    void TurnBy(float leastTurn)
    {
        Random& chance = Battle::Random();
        const Field& field = *Field::Instance();
        const Vec2 heading = Steering().Velocity();
        const Vec2 way = heading == Vec2{} ? FrontVector() : heading;
        for (int tries = 20; tries > 0; --tries)
        {
            // With leastTurn 45 the turn lies between 45 and 315 degrees, so it is at least 45 off
            // to either side.
            const float turn = chance.Range(leastTurn, 360 - leastTurn);
            _target = Position() + way.Normalized().Turned(turn) * chance.Range(0.36f, 0.48f);
            if (field.GetTile(_target))
                break;
        }
        // If all twenty tries missed the field, it makes for the entrance of its route, if there
        // is one.
        if (const Tile* gate = field.GetEntranceTileWithRouteIndex(Route());
            gate && !field.GetTile(_target))
            _target = gate->Position();
        _untilTurn = chance.Range(3, 4);
    }

    Vec2 _target;
    float _untilTurn = 0, _untilWallCounts = 0, _untilDust = 0; // seconds
    Trample _trample;
    LoopingSound _gallop;
};
COMPONENT(Unit_Horseman);
