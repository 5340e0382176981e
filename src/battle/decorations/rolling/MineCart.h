// Rolls along its rails and through whoever stands on them. Some are full of powder, some of gold.
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "battle/grid/VisualObject.h"
#include "data/types/FieldTypes.h"
#include "engine/audio/SoundLoop.h"
#include "engine/physics/ContactListener.h"

class Field;
class Tile;
class Unit;
struct RailData;

class MineCart : public VisualObject, public ContactListener, public ITopPanelDisplayable
{
public:
    static void Describe(Fields& field);
    void Init(std::vector<Tile*> route, MineCartType type); // two tiles at least

    bool IsTopPanelDisplayable() const override { return true; }
    std::string GetTopPanelNameString() const override;
    bool GetTopPanelStatTextVisible() const override { return true; }
    std::string GetTopPanelStat1String() const override;
    std::string GetTopPanelStat2String() const override;
    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override;
    float GetTopPanelCooldownProgress() const override { return _health / _maxHealth; }

    // The rails that hang together from this tile on; where they fork, the first way.
    static std::vector<Tile*> CalcCartRoute(const Field& field, Tile& start);

protected:
    void Update() override;

private:
    void OnContactBegins(Collider& own, const Contact& contact) override;
    void Ram(Unit& unit);
    void Turn(float share, Vec2 direction);
    float Heading(float share) const;
    void ShowSparks(float heading, Vec2 direction, float force);
    void Break(Vec2 direction);
    std::string_view NameOfKind() const;

    // Authored
    float _maxHealth = 10, _moveSpeed = 5, _damage = 2; // hits, units a second
    float _leastPush = 100, _mostPush = 250, _leastLift = 3, _mostLift = 9;

    std::vector<Tile*> _route;
    std::size_t _cursor = 0; // from this tile to the next one
    float _time = 0;         // seconds on this part of the way
    MineCartType _type = MineCartType::Normal;
    float _health = 10;
    bool _isBroken = false;
    std::vector<Ref<Unit>> _rammed;     // each of them once
    float _lastHeading = 0, _swing = 0; // degrees
    Vec2 _rattle;
    float _untilSparks = 0.2f; // seconds
    LoopingSound _wheels;
};

// Sends carts along one rail, as long as the battle lasts.
class CartRail : public Component
{
public:
    void Init(const RailData& rail);

protected:
    void Start() override { StartRoutine(Coroutine_SpawnMineCart()); }

private:
    Routine Coroutine_SpawnMineCart();

    std::vector<Tile*> _route;
    float _interval = 4; // seconds
};
