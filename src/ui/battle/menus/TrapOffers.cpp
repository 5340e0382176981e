#include "ui/battle/menus/TrapOffers.h"

#include "battle/control/GameManager.h"
#include "battle/grid/Field.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

static int FreeCount(TrapType type)
{
    const GameManager* manager = GameManager::Instance();
    return manager ? manager->FreeTrapCount(type) : 0;
}

bool TrapOffers::IsUnlocked(TrapType type)
{
    if (!DataManager::IsBuildable(type))
        return false;
    if (!GameConstants::IsReleaseVersion || type == TrapType::DecorationBoulder ||
        FreeCount(type) > 0)
        return true;
    const UserGameProfile* game = UserProfile::GameProfile();
    if (game)
        return game->IsTrapUnlocked(type) ||
               game->IsTrapUnlocked(type, UserProfile::SelectedStage());
    const TrapData* trap = DataManager::GetTrapData(type); // a beginner knows the first ones
    return trap && trap->UnlockCondition && trap->UnlockCondition->IsUnlocked({});
}

bool TrapOffers::Fits(const TrapData& trap, const TileBase& tile)
{
    const Field& field = *Field::Instance();
    const TileType ground = tile.BuildType();
    if (!tile.IsTrapBuildAvailable(trap) || !IsUnlocked(trap.Type))
        return false;
    if (ground == TileType::Floor)
        return true;
    // In rock it needs a side from which it acts, and what it sends out a place to gather.
    const auto closed = field.IsBlocked(tile.GetCell());
    return !closed.ByEight && !(closed.ByFour && trap.UseDirection) &&
           (!trap.RequirePositionInput || field.IsRallyPointAvailable(tile.GetCell()));
}

// At the upper edge of a pit one sees the rock below the floor.
bool TrapOffers::LooksLikeWall(const TileBase& tile)
{
    const TileBase* above = tile.ConnectedTile(Neighbour::Up);
    return tile.GetType() == TileType::Lava && above && above->GetType() != TileType::Lava;
}

std::string_view TrapOffers::WhyNotOn(const TrapData& trap, const TileBase& tile)
{
    if (trap.InstallOnWall && LooksLikeWall(tile))
        return "@UI_EdgeIsNoWall";
    if (tile.IsWall() && !trap.InstallOnWall)
        return "@UI_StandsOnFloor";
    if (tile.IsWall() && tile.IsWallTrapInstallable()) // nothing hangs in spiked ones
        return "@UI_NeedsFloorBeside";
    return trap.InstallOnWall && tile.IsPassable() ? "@UI_HangsInWalls" : "@UI_CantStandThere";
}

std::vector<TrapType> TrapOffers::On(const TileBase& tile, std::vector<TrapType> deck)
{
    std::vector<TrapType> all = std::move(deck);
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        if (FreeCount(type) > 0 && !Contains(all, type))
            all.push_back(type);
    std::erase_if(all, [&](TrapType type) {
        const TrapData* trap = DataManager::GetTrapData(type);
        return !trap || !Fits(*trap, tile);
    });
    return all;
}

std::vector<Facing> TrapOffers::Turns(const TrapData& trap, const TileBase& tile)
{
    if (trap.UseRotateDirection)
        return {Facing::Left, Facing::Right};
    if (!trap.UseDirection)
        return {};
    const std::vector<Facing> all = {Facing::Left, Facing::Right, Facing::Down, Facing::Up};
    std::vector<Facing> open;
    const int walls = Field::Instance()->GetWallSimpleState(tile.GetCell());
    for (Facing side : all)
    {
        const TileBase* next = tile.ConnectedTile(To<Neighbour>(side)); // also on a platform
        if (!Field::CheckSimpleWallState(walls, side) && !(next && next->IsWall()))
            open.push_back(side);
    }
    // On the floor it may also look at a wall, but not where there is only one way anyhow.
    return tile.IsPassable() && open.size() != 1 ? all : open;
}
