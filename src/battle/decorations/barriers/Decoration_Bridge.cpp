/*
 * A breakable cover that makes a pit tile passable while it stands. Init and DestroyDecoration
 * belong together: the first bridges the pit, the second takes that back on the same tile.
 */
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

// Planks over a pit, laid by a crew. Whoever stands on them when they break falls.
class Decoration_Bridge : public Decoration_Destroyable
{
public:
    void Init(Tile* tile, DecorationData data) override
    {
        constexpr int Pictures = 4;
        Decoration_Destroyable::Init(tile, std::move(data));
        Field::Instance()->BridgePit(*tile, true);
        MainSprite()->SetSprite(fmt::format("bridge_{}", Looks::Random().Within(1, Pictures)));
        // The planks lie across the way.
        const auto isOpen = [tile](Neighbour side) {
            // A missing neighbour counts as closed. One passable tile to the left or right is
            // enough to turn the picture by 90 degrees.
            const TileBase* next = tile->ConnectedTile(side);
            return next && next->IsPassable();
        };
        if (isOpen(Neighbour::Left) || isOpen(Neighbour::Right))
            GetTransform().SetLocalRotation(90);
        EffectManager::SpawnRadialSmoke(Position(), 16, 0.13f);
        Sound::Play("repair", Position());
    }

    // Hands a blast to the object that holds the hit points, so it wears the bridge down as other
    // damage does.
    void OnBlast(const DamageInfo& blow) override { _proxyHittableObject->Damage(blow); }

protected:
    void OnHit() override { ShowSplinters(); }

    void DestroyDecoration() override
    {
        LeaveGround();
        Field::Instance()->BridgePit(*InstalledTile(), false);
        EffectManager::SpawnImpact(Position());
        EffectManager::SpawnDoorFragments(Position(), 7);
        Sound::Play("boulder_smash", Position());
        // Comes last, since the steps above still need the position and the tile.
        GetObject().Destroy();
    }
};
COMPONENT(Decoration_Bridge);
