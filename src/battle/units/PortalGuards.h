// The guardians of all portals. They grow stronger together, and each new portal gets its own.
#pragma once

#include "engine/scene/Single.h"

#include <vector>

class PortalGuardian;
class Tile;

class PortalGuards : public Component, public Single<PortalGuards>
{
public:
    void Add(int count, float damage);   // to each portal; no damage: as strong as they are now
    void OnKill();                       // by one of them
    int Count() const { return _count; } // at each portal
    float LastDamage() const { return _lastDamage; } // of the one that came or grew last
    float CalcDamage() const;                        // of one that comes now

protected:
    void Awake() override { Claim(*this); }
    void Start() override;

private:
    struct Post
    {
        const Tile* Portal;
        std::vector<Ref<PortalGuardian>> Guardians;
    };

    void Visit(const Tile& tile);
    void AddTo(Post& post, int count, float damage);

    std::vector<Post> _posts;
    int _count = 0; // at each portal
    float _moreDamage = 0, _lastDamage = 0;
};
