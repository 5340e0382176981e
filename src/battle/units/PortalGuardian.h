// Circles a portal, and strikes an enemy within reach by lightning whenever it is ready.
#pragma once

#include "battle/grid/VisualObject.h"

class Tile;
class Unit;

class PortalGuardian : public VisualObject
{
public:
    static void Describe(Fields& field);

    // So many more at each portal; without a damage, as strong as they are now.
    static void Add(int count, float damage = 0);
    // What the skill that brings them says of a level.
    static float CalcDamage(int skillLevel);

    // Whom guardians and their like strike.
    static bool IsPrey(const Unit& unit);
    static Unit* FindPrey(Vec2 place, float radius); // the first one
    static void ShowStrike(Vec2 from, Vec2 to);

    void Init(Vec2 portal, float damage);
    void TakePost(float degrees) { _angle = degrees; } // on its circle
    float Damage() const { return _damage; }
    void IncreaseDamage(float damage) { _damage += damage; }

protected:
    void Update() override;

private:
    void Strike(Unit& target);

    float _cooldown = 3, _searchInterval = 0.2f;       // seconds
    float _attackRadius = 0.44f, _orbitRadius = 0.36f; // units
    float _orbitSpeed = 25;                            // degrees a second
    float _freezeTime = 2, _burnTime = 4;              // seconds, if runes say so

    Vec2 _portal;
    float _damage = 1, _angle = 0;
    float _sinceStrike = 0, _sinceSearch = 0; // seconds
};
