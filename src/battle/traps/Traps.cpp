/*
 * Puts traps on tiles, takes them away and tells them of what happens in the battle. Install and
 * InstallConsumable spawn from a template, then enter the trap in the lists and in its tile.
 * Selling, clearing a tile and plain removal all end in Remove, which empties the tile's slots,
 * and Leave, which destroys the trap and sweeps the lists. Both ways depend on the tile and the
 * lists being up to date before Refresh, since traps count their neighbours there. Install and
 * BuiltCount need a living instance, while Of and ForEach do without one.
 */
#include "battle/traps/Traps.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/PrefabManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/decorations/rolling/Decoration_Boulder.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "data/options/OptionManager.h"
#include "engine/audio/Sound.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Template.h"

// The index into _all and _builtCounts. Consumables have no such place: they share the extra row
// at the end of _all and are missing from _builtCounts.
static std::size_t PlaceOf(TrapType type) { return static_cast<std::size_t>(type); }

// ------------------------------------------------------------------------------------- they come

// What lies about makes room, as it does for whoever walks into it.
static void BreakClutter(TileBase& tile)
{
    // Half a tile to each side of the tile's position, so the box is one tile wide and high.
    constexpr Vec2 Half = {TileSize / 2, TileSize / 2};
    for (const Contact& found :
         Physics::InBox(tile.Position() - Half, tile.Position() + Half, MaskOf(Layer::Clutter)))
        if (auto* thing = found.Owner<ITileDecoration>())
            thing->OnTileDestroyed();
}

Trap* Traps::Install(TileBase& tile, TrapType type, Facing facing, Trap::Building building)
{
    // Null is returned here although the boulder was asked for, so a caller can't take null alone
    // for a failure. Nothing is listed or counted for it.
    if (type == TrapType::DecorationBoulder) // which is none
        return InstallBoulder(tile, facing), nullptr;
    const Template* prefab = PrefabManager::GetTrapPrefab(type);
    if (!prefab)
    {
        LogWarning("[Traps] there is no template of {}", NameOf(type));
        return nullptr;
    }
    Trap* trap =
        prefab->SpawnAt<Trap>(tile.Position(), Instance()->GetObject(), &tile, facing, building);
    if (!trap)
        return nullptr;
    // Only what stands on the ground needs the room; a trap on a wall leaves clutter alone.
    if (!tile.IsWall())
        BreakClutter(tile);
    // It must be listed before the Refresh below, which reaches traps only through _all.
    Instance()->_all[PlaceOf(type)].push_back(trap);
    // Sell takes one off again under the same condition, so the two have to stay in step.
    if (!building.IsPrebuilt)
        ++Instance()->_builtCounts[PlaceOf(type)];
    // A carrier that is no plain Tile may move; LateStep makes the traps listed here follow it.
    if (!dynamic_cast<Tile*>(&tile))
        Instance()->_riders.push_back(trap);
    // On a barricade, its shots leave over that.
    const ITileTrap* carrier = tile.TrapInstallableBarricade();
    trap->SetParentCollider(carrier ? carrier->GetTrapObject().GetInChildren<Collider>()
                                    : tile.WallCollider());
    // The tile has to know its trap before Refresh, as NeighborCount asks the tiles and not the
    // lists.
    tile.SetInstalledTrap(trap);
    trap->OnInstalled();
    // The tier is asked anew for each trait, so they are handed over in the order of the list.
    for (int trait : building.Learnt)
        trap->AddTrait(trap->TraitTier() + 1, trait, 0);
    Refresh(); // neighbours count one another
    Battle::Tell(&BattleScreen::OnTrapBuilt, *trap);
    return trap;
}

// Goes the way of Install, but breaks no clutter, counts nothing as built and refreshes nobody,
// for consumables aren't neighbours to other traps.
Trap* Traps::InstallConsumable(TileBase& tile, ConsumableTrapType type, bool isPlayers)
{
    const Template* prefab = PrefabManager::GetConsumableTrapPrefab(type);
    if (!prefab || !ConsumableTrap::CanLieOn(tile))
        return nullptr;
    Trap* trap = prefab->SpawnAt<Trap>(tile.Position(), Instance()->GetObject(), &tile,
                                       Facing::None, Trap::Building{});
    if (!trap)
        return nullptr;
    // Unchecked, so each template for consumables has to carry a ConsumableTrap.
    static_cast<ConsumableTrap*>(trap)->IsPlayers = isPlayers;
    Instance()->_all.back().push_back(trap);
    if (!dynamic_cast<Tile*>(&tile))
        Instance()->_riders.push_back(trap);
    tile.SetInstalledConsumableTrap(&trap->GetObject());
    return trap;
}

// --------------------------------------------------------------------------------------- they go

int Traps::Sell(TileBase& tile, bool isFullRefund)
{
    // What stands on a barricade is sold before it: the first call takes the carried trap, a
    // second one the barricade. If the carried one may not be sold, the result is 0 and the
    // barricade isn't tried.
    auto* trap = dynamic_cast<Trap*>(tile.InstalledTrap());
    if (!trap)
        trap = dynamic_cast<Trap*>(tile.TrapInstallableBarricade());
    return trap && trap->IsSellable ? Sell(*trap, isFullRefund) : 0;
}

// Before the battle he may change his mind: then it was never built.
static void Forget(const Trap& trap, int left, GameManager& manager)
{
    const TrapType type = trap.GetType();
    --manager.Record.TrapsBuilt;
    // The count is the one after the sale. Of two barricades, selling one leaves 1 and the mark
    // stays; selling the other leaves 0 and clears it.
    if (type == TrapType::Barricade)
        manager.Record.HasBuiltBarricade = left > 0;
    // Nothing was paid, so it came out of the free ones and goes back there.
    if (trap.PaidPrice() == 0)
        manager.SetFreeTrapCount(type, manager.FreeTrapCount(type) + 1);
}

int Traps::Sell(Trap& trap, bool isFullRefund)
{
    const int gold = isFullRefund ? trap.SpentGold() : trap.SellPrice();
    // Has to come before Remove, because Leave applies the stats of the trap for the last time.
    trap.AddStat(TrapCommonStatKey::Sell, 1);
    if (GameManager* manager = GameManager::Instance())
    {
        manager->AddGoldAt(trap.Position(), static_cast<float>(gold), GoldChangeReason::SellTrap);
        if (gold > 0)
            Sound::Play("cashregister");
        // Prebuilt ones were never counted by Install, so they mustn't be taken off. Once the
        // battle runs, the count stays as it is: it tells how many were built, not how many stand.
        if (!trap.IsPrebuilt() && !Battle::IsRunning())
            Forget(trap, --Instance()->_builtCounts[PlaceOf(trap.GetType())], *manager);
    }
    // Told while the trap still stands, so that listeners can ask it things.
    Battle::Tell(&BattleScreen::OnTrapSold, trap, gold);
    Remove(trap);
    return gold;
}

void Traps::Remove(Trap& trap)
{
    // A second call for the same trap does nothing, which also keeps Leave from running twice.
    if (!trap.IsLiving())
        return;
    TileBase& tile = trap.ParentTile();
    // A barricade may fill both slots of its tile; without the last comparison it would call
    // itself here.
    if (tile.TrapInstallableBarricade() == &trap)
        if (auto* carried = dynamic_cast<Trap*>(tile.InstalledTrap()); carried && carried != &trap)
            Remove(*carried);
    // Each slot is emptied only if this very trap is in it, so what else is on the tile keeps its
    // place.
    if (tile.InstalledTrap() == &trap)
        tile.SetInstalledTrap(nullptr);
    if (tile.InstalledConsumableTrap() == &trap.GetObject())
        tile.SetInstalledConsumableTrap(nullptr);
    Instance()->Leave(trap);
}

void Traps::Leave(Trap& trap)
{
    // These three need the trap alive and so come before Destroy.
    trap.OnRemoved();
    trap.ApplyStats();
    Battle::Tell(&BattleScreen::OnTrapRemoved, trap);
    trap.GetObject().Destroy();
    const auto isGone = [](const Ref<Trap>& known) { return !known; };
    // The sweep finds the trap by its reference having become empty, so it works only after
    // Destroy. It goes through all rows, which spares asking whether it was a consumable.
    for (auto& traps : _all)
        std::erase_if(traps, isGone);
    std::erase_if(_riders, isGone);
    Refresh();
    Battle::Tell(&BattleScreen::OnPricesChanged); // now there is one less of it
}

// The trap that a barricade carries goes before it. Also what the player may not sell is paid for:
// it isn't he who gives it away. Before the battle nothing is lost, whatever rolls or slides there.
void Traps::ClearTile(TileBase& tile, Field::Leaving leaving)
{
    // If a tile falls before the battle, everything spent comes back. If it falls during the
    // battle, the sell price is paid, and only with the stat; otherwise the trap is just removed.
    const bool isRefunded = leaving == Field::Leaving::Refunded || !Battle::IsRunning();
    const bool isSold = isRefunded || (leaving == Field::Leaving::Fallen &&
                                       Battle::Stats().Has(StatType::SellTrapOnTileDestroy));
    // Both slots are read before the first trap goes. Where they name the same trap, the question
    // whether it lives keeps it from being sold twice.
    for (ITileTrap* standing : {tile.InstalledTrap(), tile.TrapInstallableBarricade()})
        if (auto* trap = dynamic_cast<Trap*>(standing); trap && trap->IsLiving())
        {
            if (isSold)
                Sell(*trap, isRefunded);
            else
                Remove(*trap);
        }
    // Consumables are never paid for, however the tile is left.
    if (Object* consumable = tile.InstalledConsumableTrap())
        if (auto* trap = consumable->GetComponent<Trap>())
            Remove(*trap);
}

void Traps::Start()
{
    // The player may let them leave obstacles alone, which cut ranges then.
    OptionManager::Changed.Add(this, [] { Refresh(); });
    Field::Instance()->TileClearing.Add(
        this, [](TileBase& tile, Field::Leaving leaving) { ClearTile(tile, leaving); });
    // Walls cut the ranges of those that look along them.
    Field::Instance()->TilesDirty.Add(this, [](const std::vector<Tile*>& tiles) {
        // A trap in row 3, column 5 is refreshed for a tile in row 3, column 9, but not for one in
        // row 4, column 6. The return leaves the visit of this trap, so it is refreshed once,
        // however many tiles match.
        ForEach([&](Trap& trap) {
            const Cell own = trap.ParentTile().GetCell();
            for (const Tile* tile : tiles)
                if (tile->GetCell().Row == own.Row || tile->GetCell().Column == own.Column)
                    return trap.Refresh();
        });
    });
}

// ------------------------------------------------------------------------------------ how many

const std::vector<Ref<Trap>>& Traps::Of(TrapType type)
{
    // Static, since a reference to it is handed out.
    static const std::vector<Ref<Trap>> none; // between battles, where numbers are shown, too
    return Instance() ? Instance()->_all[PlaceOf(type)] : none;
}

int Traps::Count(TrapType type)
{
    // The lists may hold references to traps that have ended, so their size would be too high.
    return static_cast<int>(
        std::count_if(Of(type).begin(), Of(type).end(), [](auto& trap) { return bool(trap); }));
}

int Traps::BuiltCount(TrapType type) { return Instance()->_builtCounts[PlaceOf(type)]; }

int Traps::UltimateCount(TrapType type)
{
    const auto isUltimate = [](const Ref<Trap>& trap) { return trap && trap->IsUltimate(); };
    const auto count = std::count_if(Of(type).begin(), Of(type).end(), isUltimate);
    // What calls barricades is their last step.
    const int callers = type == TrapType::Barricade ? Count(TrapType::BarricadeSpawner) : 0;
    return static_cast<int>(count) + callers;
}

int Traps::UltimateLimit(TrapType type)
{
    constexpr int WavesForOneMore = GameConstants::EndlessUltimateLimitIncreaseWave;
    const StatModifier more = Battle::Stats().Of(type, TrapStatType::UltimateUpgradeLimit);
    const SpawnManager* spawner = SpawnManager::Instance();
    const int ofWaves =
        spawner && spawner->IsEndlessMode() ? (spawner->CurrentWave() + 1) / WavesForOneMore : 0;
    // The division drops the rest: if one more came every 10 waves, a CurrentWave of 8 would add 0
    // and one of 9 would add 1. Of the modifier only the absolute part counts.
    return 1 + ofWaves + StatModifier::RoundStat(more.Absolute);
}

int Traps::NeighborCount(const Trap& trap)
{
    int count = 0;
    // At the edge there may be no connected tile. Each side adds 0 or 1, so the result lies
    // between 0 and the number of sides.
    for (Neighbour side : Orthogonal)
        if (const TileBase* beside = trap.ParentTile().ConnectedTile(side))
            count +=
                beside->InstalledTrap() && beside->InstalledTrap()->GetType() == trap.GetType();
    return count;
}

// ------------------------------------------------------------------------------- what they hear

void Traps::Refresh()
{
    ForEach([](Trap& trap) { trap.Refresh(); });
}

void Traps::OnBattleStarted()
{
    ForEach([](Trap& trap) { trap.OnBattleStarted(); });
    Refresh(); // from now on things count as targets
}

void Traps::OnWaveStarted(int wave)
{
    // All have heard of the wave before the first is refreshed, so no trap reckons with a
    // neighbour that is still in the last wave.
    ForEach([wave](Trap& trap) { trap.OnWaveStarted(wave); });
    Refresh();
}

void Traps::ApplyStats()
{
    // Those removed earlier have had this done in Leave.
    ForEach([](Trap& trap) { trap.ApplyStats(); });
}

void Traps::LateStep()
{
    // Traps whose carrier hasn't moved are passed over, which spares them a Refresh in each step.
    // The move comes first, so that Refresh sees the new place.
    for (const Ref<Trap>& trap : _riders)
        if (trap && !(trap->Position() == trap->ParentTile().Position()))
        {
            trap->SetPosition(trap->ParentTile().Position());
            trap->Refresh();
        }
}
