#include "battle/traps/Traps.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/PrefabManager.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Template.h"

Trap* Traps::Install(TileBase& tile, TrapType type, Facing facing, Trap::Building building)
{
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
    Instance()->_all[static_cast<std::size_t>(type)].push_back(trap);
    tile.SetInstalledTrap(trap);
    trap->SetParentCollider(tile.WallCollider());
    Refresh(); // neighbours count one another
    Battle::Tell(&BattleScreen::OnTrapBuilt, *trap);
    return trap;
}

Trap* Traps::InstallConsumable(TileBase& tile, ConsumableTrapType type)
{
    const Template* prefab = PrefabManager::GetConsumableTrapPrefab(type);
    Trap* trap = prefab ? prefab->SpawnAt<Trap>(tile.Position(), Instance()->GetObject(), &tile,
                                                Facing::None, Trap::Building{})
                        : nullptr;
    if (!trap)
        return nullptr;
    Instance()->_all.back().push_back(trap);
    tile.SetInstalledConsumableTrap(&trap->GetObject());
    return trap;
}

int Traps::Sell(TileBase& tile)
{
    Trap* trap = dynamic_cast<Trap*>(tile.InstalledTrap());
    if (!trap || !trap->IsSellable)
        return 0;
    const int gold = trap->SellPrice();
    trap->OnSell();
    trap->AddStat(static_cast<int>(TrapCommonStatKey::Sell), 1);
    if (GameManager* manager = GameManager::Instance())
        manager->AddGoldAt(tile.Position(), static_cast<float>(gold), GoldChangeReason::SellTrap);
    Battle::Tell(&BattleScreen::OnTrapSold, *trap, gold);
    Remove(*trap);
    return gold;
}

void Traps::Remove(Trap& trap)
{
    TileBase& tile = trap.ParentTile();
    if (tile.InstalledTrap() == &trap)
        tile.SetInstalledTrap(nullptr);
    Instance()->Leave(trap);
}

void Traps::Leave(Trap& trap)
{
    trap.ApplyStats();
    Battle::Tell(&BattleScreen::OnTrapRemoved, trap);
    trap.GetObject().Destroy();
    for (auto& traps : _all)
        std::erase_if(traps, [](const Ref<Trap>& known) { return !known; });
    Refresh();
}

void Traps::Start()
{
    Field::Instance()->TileClearing.Add(this, [this](TileBase& tile, Field::Leaving leaving) {
        Trap* trap = dynamic_cast<Trap*>(tile.InstalledTrap());
        if (trap && leaving == Field::Leaving::Sold && trap->IsSellable)
            Sell(tile);
        else if (trap)
            Remove(*trap);
    });
}

const std::vector<Ref<Trap>>& Traps::Of(TrapType type)
{
    return Instance()->_all[static_cast<std::size_t>(type)];
}

int Traps::Count(TrapType type)
{
    return static_cast<int>(
        std::count_if(Of(type).begin(), Of(type).end(), [](auto& trap) { return bool(trap); }));
}

int Traps::NeighborCount(const Trap& trap)
{
    int count = 0;
    for (Neighbour side : Orthogonal)
        if (const TileBase* beside = trap.ParentTile().ConnectedTile(side))
            count +=
                beside->InstalledTrap() && beside->InstalledTrap()->GetType() == trap.GetType();
    return count;
}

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
    ForEach([wave](Trap& trap) { trap.OnWaveStarted(wave); });
}
