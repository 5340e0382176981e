/*
 * Keeps the player's layout of a stage in his stage profile and builds it again from there.
 * Remember turns what he built, and the finish points, into records of cells; Traps copies those
 * records he can still use, and Restore finds each tile, makes room, installs the trap and buys
 * its traits. Portals have to be back first, since IsAvailable wants each remembered one on its
 * old cell. Without a stage profile nothing is saved or offered.
 */
#include "battle/control/economy/LastSetup.h"

#include "battle/control/GameManager.h"
#include "battle/decorations/platforms/MovingPlatform.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

namespace
{
Tile* TileAt(int row, int column) { return Field::Instance()->GetTile(Cell{column, row}); }

// A platform may be elsewhere by now, or gone, if it only hid the ground.
TileBase* TileOf(const TrapInstallInfo& info)
{
    const Cell cell = {info.Col, info.Row};
    // The saved cell is where the tile began, so it is looked up relative to the platform's first
    // cell, wherever that platform is now. Column 7, row 4 on a platform that began at column 5,
    // row 4 gives column 2, row 0. Failing that, the fixed tile of the saved cell serves.
    if (info.IsOnPlatform)
        for (IMovingPlatform* moving : Field::Instance()->MovingPlatforms())
            if (const auto* platform = dynamic_cast<const MovingPlatform*>(moving))
                if (MovingTile* tile = platform->GetTile(cell - platform->FirstCell());
                    tile && tile->GetType() != TileType::Lava)
                    return tile;
    return TileAt(info.Row, info.Col);
}

void Remember(const ITileTrap* standing, std::vector<TrapInstallInfo>& traps)
{
    const auto* trap = dynamic_cast<const Trap*>(standing);
    if (!trap || trap->IsPrebuilt() || !trap->Data()) // consumables have none
        return;
    const auto* moving = dynamic_cast<const MovingTile*>(&trap->ParentTile());
    const Cell cell = moving ? moving->FirstCell() : trap->ParentTile().GetCell();
    TrapInstallInfo info = {.Type = trap->GetType(),
                            .Row = cell.Row,
                            .Col = cell.Column,
                            .IsOnPlatform = moving != nullptr,
                            .Direction = trap->GetFacing(),
                            .RotateDirection = trap->RotateDirection(),
                            .Gold = trap->SpentGold()};
    // Only the tile of the rally point is kept, so a restored trap is sent to that tile's
    // position, not to the exact point.
    if (const std::optional<Vec2> rally = trap->RallyPoint())
        if (const Tile* at = Field::Instance()->GetTile(*rally))
        {
            info.RallyPointRow = at->Row();
            info.RallyPointCol = at->Col();
        }
    // Tiers count from 1 and serve as the index, so entry 0 is not written here; a tier beyond the
    // array is dropped.
    for (int tier = 1; tier <= trap->TraitTier(); ++tier)
        if (static_cast<std::size_t>(tier) < info.Traits.size())
            info.Traits[static_cast<std::size_t>(tier)] = trap->Trait(tier);
    traps.push_back(info);
}

int GoldFor(const std::vector<TrapInstallInfo>& traps)
{
    int gold = 0;
    for (const TrapInstallInfo& trap : traps)
        gold += trap.Gold;
    return gold;
}

bool IsWaiting(const PortalInstallInfo& portal)
{
    return std::ranges::any_of(Field::Instance()->InstallablePortalDatas(),
                               [&](const InstallablePortalData& waiting) {
                                   return waiting.FinishPointID() == portal.Index;
                               });
}

// Where this portal stood; none: nowhere yet, or another one stands there by now.
Tile* PlaceOf(const InstallablePortalData& portal)
{
    const UserStageProfile* profile = UserProfile::StageProfile();
    if (!profile)
        return nullptr;
    const auto known = std::ranges::find(profile->PortalInstallInfos, portal.FinishPointID(),
                                         &PortalInstallInfo::Index);
    Tile* place =
        known != profile->PortalInstallInfos.end() ? TileAt(known->Row, known->Col) : nullptr;
    return place && place->GetType() != TileType::Portal ? place : nullptr;
}

// What a stage brings along he had sold before he could build there.
void MakeRoom(const GameManager& battle, TileBase& tile, TrapType type)
{
    using enum GameManager::WhyNot;
    const auto* standing = dynamic_cast<const Trap*>(tile.InstalledTrap());
    // The tile must be the only obstacle: the refusal for it is Place, and without a tile nothing
    // speaks against the type. Else the prebuilt trap would be sold and the new one still refused.
    if (standing && standing->IsPrebuilt() && battle.WhyNotBuild(type, &tile) == Place &&
        battle.WhyNotBuild(type) == Nothing)
        Traps::Sell(tile);
}

// It learns as much as before, but what is chosen in mastery by now, unless a sigil lets the player
// choose for each trap.
void Complete(GameManager& battle, Trap& trap, const TrapInstallInfo& info)
{
    UserProfile& player = *UserProfile::Instance();
    const bool hasChoice = player.Belongings().ChoosesTraitsInBattle();
    // In a run, a relic may have taught it something already.
    for (int tier = trap.TraitTier() + 1; tier < std::ssize(info.Traits); ++tier)
    {
        // With tier 1 held and 1, 0, -1 recorded for tiers 1 to 3, only tier 2 is bought: a value
        // below 0 ends the climb, and so does a failed purchase, so no tier is skipped.
        const int before = info.Traits[static_cast<std::size_t>(tier)];
        const int chosen = player.Upgrade.GetSelectedTrait(trap.GetType(), tier - 1);
        if (before < 0 || !battle.BuyTrait(trap, tier, hasChoice ? before : chosen))
            break;
    }
    const Tile* rally = TileAt(info.RallyPointRow, info.RallyPointCol);
    const bool sendsSomebody =
        trap.Data()->RequirePositionInput || trap.GetType() == TrapType::Teleporter;
    if (sendsSomebody && rally)
        trap.OnClickAction(rally->Position());
}
} // namespace

void LastSetup::Remember()
{
    UserStageProfile* profile = UserProfile::StageProfile();
    if (!profile)
        return;
    std::vector<TrapInstallInfo> traps;
    // Portals that stand are recorded anew below; those still waiting keep their old record, so
    // their former place isn't forgotten. This changes the profile at once, whatever the test of
    // the traps' gold says at the end.
    std::erase_if(profile->PortalInstallInfos, std::not_fn(IsWaiting));
    for (const Tile* tile : Field::Instance()->Tiles())
    {
        ::Remember(tile->TrapInstallableBarricade(), traps);
        ::Remember(tile->InstalledTrap(), traps);
        if (tile->IsFinishPoint())
            profile->PortalInstallInfos.push_back(
                {.Row = tile->Row(), .Col = tile->Col(), .Index = tile->FinishPointID()});
    }
    // Traps on fixed tiles were taken in the loop above; without the test for a moving tile they
    // would be recorded twice.
    Traps::ForEach([&traps](const Trap& trap) {
        if (dynamic_cast<const MovingTile*>(&trap.ParentTile()))
            ::Remember(&trap, traps);
    });
    // Who began by mistake before he had built wants back what he had built the time before, and so
    // does who gives up while he is still building.
    const bool hasBegun = GameManager::Instance()->IsStarted();
    // Before the start, a layout worth 900 leaves a remembered one of 1200 alone, while 1200 or
    // more replaces it. After the start the cost doesn't matter, but an empty layout still
    // replaces nothing.
    if (!traps.empty() && (hasBegun || GoldFor(traps) >= GoldFor(profile->TrapInstallInfos)))
        profile->TrapInstallInfos = std::move(traps);
}

bool LastSetup::ArePortalsKnown()
{
    const auto& waiting = Field::Instance()->InstallablePortalDatas();
    // all_of is true for an empty list, so the test for empty is what lets the loop in
    // RestorePortals end.
    return !waiting.empty() && std::ranges::all_of(waiting, PlaceOf);
}

void LastSetup::RestorePortals(GameManager& battle)
{
    // The places are checked again after each portal, as one just placed may occupy the cell
    // another wants; then the loop stops. The check also ensures that PlaceOf isn't null here.
    while (ArePortalsKnown())
        battle.InstallPortal(*PlaceOf(Field::Instance()->InstallablePortalDatas().front()));
}

// Without what he has taken off his belt since.
std::vector<TrapInstallInfo> LastSetup::Traps(const GameManager& battle)
{
    const UserStageProfile* profile = UserProfile::StageProfile();
    if (!profile)
        return {};
    std::vector<TrapInstallInfo> traps = profile->TrapInstallInfos;
    const std::vector<TrapType>& belt = profile->Deck();
    // Empty slots hold TrapType::Count, and a belt with nothing else filters nothing. A type
    // missing from the belt still passes while free traps of it remain.
    const bool hasBelt =
        std::ranges::any_of(belt, [](TrapType type) { return type != TrapType::Count; });
    std::erase_if(traps, [&](const TrapInstallInfo& trap) {
        return hasBelt && !Contains(belt, trap.Type) && battle.FreeTrapCount(trap.Type) == 0;
    });
    return traps;
}

bool LastSetup::IsAvailable(const GameManager& battle)
{
    const UserStageProfile* profile = UserProfile::StageProfile();
    const auto& stage = UserProfile::SelectedStageData;
    if (!profile || !stage || stage->IsRoguelikeExpansionMode || battle.IsStarted() ||
        Traps(battle).empty())
        return false;
    return !IsAnythingBuilt() &&
           std::ranges::all_of(profile->PortalInstallInfos,
                               [](const PortalInstallInfo& portal) {
                                   const Tile* tile = TileAt(portal.Row, portal.Col);
                                   return tile && tile->FinishPointID() == portal.Index;
                               }) &&
           std::ranges::all_of(profile->TrapInstallInfos, [](const TrapInstallInfo& trap) {
               const TileBase* tile = TileOf(trap);
               return tile && tile->GetType() != TileType::Portal;
           });
}

bool LastSetup::IsAnythingBuilt()
{
    bool isAnythingBuilt = false;
    Traps::ForEach([&](const Trap& trap) { isAnythingBuilt |= !trap.IsPrebuilt() && trap.Data(); });
    return isAnythingBuilt;
}

std::vector<TrapInstallInfo> LastSetup::Restore(GameManager& battle,
                                                const std::vector<TrapInstallInfo>& traps)
{
    std::vector<TrapInstallInfo> pending;
    // Each trap gets its traits before the next is installed, so earlier records have the first
    // claim on the gold.
    for (const TrapInstallInfo& info : traps)
    {
        TileBase* tile = TileOf(info);
        if (tile)
            MakeRoom(battle, *tile, info.Type);
        // A record without a tile is dropped; one whose tile exists but where the trap was refused
        // goes back to the caller.
        if (Trap* trap =
                tile ? battle.InstallTrap(*tile, info.Type, info.Direction, info.RotateDirection)
                     : nullptr)
            Complete(battle, *trap, info);
        else if (tile)
            pending.push_back(info);
    }
    return pending;
}
