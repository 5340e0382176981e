/*
 * Strikes everything around the trap at once: movable units are thrown outwards, then the tile
 * beneath and its neighbours are broken or lose what is built on them. Hit deals with one unit,
 * Break with one tile, and Ground supplies the tiles both for breaking and for deciding whether
 * there is a reason to strike. Smoke, distortion and sound follow when the blows are done.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "profile/parts/UserStatProfile.h"

namespace
{
constexpr TraitID HurtsEnemies{1, 2}, PaysForObjects{2, 2}, BreaksTheSolid{3, 0};
} // namespace

// A mallet slams the ground: whoever stands around it is thrown back, and furniture breaks.
class Trap_Shockwave : public Trap
{
public:
    std::string GetTopPanelStat1String() const override
    {
        return Trap::GetTopPanelStat1String() + "\n" + ForceText();
    }

protected:
    // It also goes for floor, walls and bridges that can be broken.
    bool IsUnitInSight() const override
    {
        if (Trap::IsUnitInSight())
            return true;
        const auto tiles = Ground();
        // Without units in sight, the ground is a reason to strike only while the battle is
        // running.
        return Battle::IsRunning() &&
               std::any_of(tiles.begin(), tiles.end(), [](const TileBase* tile) {
                   return tile->IsDestroyable() || IsBridge(*tile);
               });
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        // One number for the whole slam, shared by all units it hits, so that AddHitBuffs is told
        // they belong to the same activation.
        const int activation = Battle::NextActivation();
        for (Unit& unit : FindMovable())
            Hit(unit, activation);
        for (TileBase* tile : Ground())
            if (Tile* fixed = dynamic_cast<Tile*>(tile))
                Break(*fixed);
        EffectManager::SpawnRadialSmoke(Position(), 16, 0.13f);
        EffectManager::SpawnDistortionRing(Position(), {0.2f, 0.85f, 0.3f, 6, 9});
        Sound::Play("boulder_smash", Position());
    }

private:
    static bool IsBridge(const TileBase& tile)
    {
        const auto* fixed = dynamic_cast<const Tile*>(&tile);
        const auto* laid =
            fixed ? dynamic_cast<Decoration_Destroyable*>(fixed->InstalledDecoration()) : nullptr;
        // A bridge is known by being destroyable yet not blocking its tile; a barrier that blocks
        // is no reason to strike by itself, though Break still hits it.
        return laid && !laid->BlocksTile();
    }

    // The tile on which it stands, and those around it.
    std::vector<TileBase*> Ground() const
    {
        std::vector<TileBase*> tiles = {&ParentTile()};
        // Neighbour::None closes the list of sides and so serves as their number. Sides without a
        // tile are left out, so the result holds no null.
        for (int side = 0; side < static_cast<int>(Neighbour::None); ++side)
            if (TileBase* beside = ParentTile().ConnectedTile(static_cast<Neighbour>(side)))
                tiles.push_back(beside);
        return tiles;
    }

    void Hit(Unit& unit, int activation)
    {
        constexpr float ShareOfDamage = 0.05f;                // creatures are softer than doors
        constexpr float Near = 0.24f, Far = 0.36f;            // units
        constexpr float LeastShare = 0.3f, LiftShare = 0.04f; // of the force
        const Ref<Unit> target = &unit;
        const bool isEnemy = unit.Side() == SideType::Enemy;
        // When DamageUnit returns true the unit is done with: no buffs and no throw. Units of
        // other sides are thrown but never damaged here.
        if (isEnemy && HasTrait(HurtsEnemies) &&
            DamageUnit(unit, ShareOfDamage * ModifiedDamage(), AttackType::Physical))
            return;
        if (!target || target->IsDead())
            return;
        if (isEnemy)
            AddHitBuffs(unit, activation);
        const Vec2 way = unit.Position() - Position();
        // Full force up to 0.24 units away, then falling: at 0.30 it is 0.06 / 0.12 = 0.5. From
        // about 0.32 on, the lower limit of 0.3 holds.
        const float share = std::clamp((Far - way.Length()) / (Far - Near), LeastShare, 1.0f);
        Random& random = Battle::Random();
        const float force = ModifiedForce() * share * random.Range(0.9f, 1.1f);
        // Lift draws its own chance, so height and distance vary apart from each other. With a
        // modified force of 100 and a share of 0.5, force lies between 45 and 55 and lift between
        // 1.8 and 2.2.
        const float lift = ModifiedForce() * share * random.Range(0.9f, 1.1f) * LiftShare;
        unit.Knockback(way.Normalized(), force, lift, this);
    }

    void Break(Tile& tile)
    {
        constexpr float ShareOfHealth = 0.05f, Pay = 100, ReadingTime = 0.5f; // gold, seconds
        DamageInfo blow = {.Damage = ModifiedDamage(), .HitPosition = Position()};
        auto* thing = dynamic_cast<Decoration_Destroyable*>(tile.InstalledDecoration());
        if (!thing || thing->IsDead())
        {
            // The tile itself is struck only when no living destroyable decoration stands on it,
            // so such a thing shields its floor for that slam.
            if (tile.IsDestroyable())
                tile.Damage(blow);
            return;
        }
        if (HasTrait(BreaksTheSolid))
            blow.Damage += ShareOfHealth * thing->HP();
        // What follows, both statistic and gold, is only for a blow to which Damage answers true.
        if (!thing->Hittable().Damage(blow))
            return;
        AddStat(UserStatProfile::Key_Shockwave_TotemDestroy, 1);
        GameManager* manager = GameManager::Instance();
        if (!manager || !HasTrait(PaysForObjects))
            return;
        // The text shows what AddGold returns, cut to a whole number, which need not be the sum
        // asked for.
        const int gold = static_cast<int>(manager->AddGold(Pay, GoldChangeReason::Misc));
        EffectManager::SpawnTextEffect(Format("${0}", gold), Position(), {}, ReadingTime);
    }
};
COMPONENT(Trap_Shockwave);
