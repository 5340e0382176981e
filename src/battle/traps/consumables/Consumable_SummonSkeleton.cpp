/*
 * Spawns two to six skeletons in a loose ring around the middle of a tile. Act takes the kind from
 * a relic of the current run and the number from the mastery level, then sets up one unit at a
 * time.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/consumables/InstantConsumable.h"
#include "battle/units/Units.h"
#include "battle/units/kinds/called/Unit_Skeleton.h"
#include "data/Creatures.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

// A crate of numbered bones, which queue up to be assembled.
class Consumable_SummonSkeleton : public InstantConsumable
{
public:
    bool IsUsableOn(const TileBase& tile) const override
    {
        // A portal will do just near the finish point, whereas what was built as floor will do
        // anywhere, if a unit can pass there.
        const bool isGround = tile.BuildType() == TileType::Floor ||
                              (tile.GetType() == TileType::Portal && tile.IsNearFinishPoint());
        return isGround && tile.IsUnitPassable(false);
    }
    std::string WhyNotOn(const TileBase&) const override { return "@UI_SetSpawnTileButton_Title"; }

protected:
    void Act(TileBase& tile) const override
    {
        constexpr float Ring = 0.09f, Jitter = 0.02f; // units
        constexpr float LifeTime = 60;                // seconds
        EffectManager::SpawnExpandingSmoke(tile.Position(),
                                           {30, 0.12f, 3, 1, 0, 0, 0.12f, 0.03f, 0, 0});
        const RoguelikeRun* run = UserProfile::RunProfile();
        const UnitType type = run && run->GetRelicItemLevel("Rare_WarriorsUrn") > 0
                                  ? UnitType::SkeletonWarrior
                                  : UnitType::Skeleton;
        const int count = Count();
        Random& random = Battle::Random();
        for (int i = 0; i < count; ++i)
        {
            // Whole degrees lose nothing, since 2 to 6 all divide 360. Three stand at 60, 180 and
            // 300, four at 45, 135, 225 and 315.
            const float angle = FirstAngle(count) + static_cast<float>(360 * i / count);
            const float x = random.Range(-Jitter, Jitter), y = random.Range(-Jitter, Jitter);
            Unit* skeleton =
                Units::Spawn(type, tile.Position() + Vec2{Ring, 0}.Turned(angle) + Vec2{x, y});
            // A failed spawn costs one skeleton, not the rest of the ring.
            if (!skeleton)
                continue;
            skeleton->SetEffectSource(
                EffectSourceContext(true, nullptr, nullptr, DamageSourceIndex()));
            if (auto* mortal = dynamic_cast<Unit_Skeleton*>(skeleton))
                mortal->SetLifeTime(LifeTime);
        }
    }

private:
    int Count() const
    {
        constexpr int Least = 2, Most = 6, LevelsPerSkeleton = 5;
        // Integer division: mastery 4 still gives 2, mastery 5 gives 3, and from 20 on it stays at
        // 6.
        return std::min(Least + MasteryLevel() / LevelsPerSkeleton, Most);
    }
    static float FirstAngle(int count) { return count == 3 ? 60 : count == 4 ? 45 : 0; } // degrees
};
COMPONENT(Consumable_SummonSkeleton);
