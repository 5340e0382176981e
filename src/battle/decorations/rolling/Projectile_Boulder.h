// Rolls straight on and over everybody, until it has hit too many, meets a wall or drops into a
// pit.
#pragma once

#include "battle/traps/Projectile.h"

class Animator;

class Projectile_Boulder : public Projectile
{
public:
    static void Describe(Fields& field);
    void SetHardness(int hits) { _hardness = hits; } // that it bears
    void SetLook(int look);                          // 0 is of wood

protected:
    void Fly(float seconds) override;
    void OnHitObject(HittableObject& target) override;
    void OnProjectileDestroy() override;

private:
    void Wobble();
    void ShowTrail(float seconds);
    void CrushBarricade(const Tile& tile) const;
    void BeginToFall(const Tile& pit);
    void Fall(float seconds);

    Ref<Animator> _animator;
    int _hardness = 20;
    float _untilSmoke = 0; // seconds
    bool _isFalling = false;
    float _fallTime = 0; // seconds
    Vec2 _edge, _bottom; // between which it falls
};
