#include "balance/Bot.h"

#include "balance/Strengths.h"
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/PrefabManager.h"
#include "battle/control/SacrificialPit.h"
#include "battle/control/economy/ISeller.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/decorations/Decoration.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "engine/scene/Template.h"

#include <algorithm>
#include <deque>
#include <functional>

namespace
{
// What a kind does beside hurting.
bool SendsFlying(TrapType type) { return type == TrapType::Push || type == TrapType::Spring; }

bool Throws(TrapType type)
{
    return SendsFlying(type) || type == TrapType::Shockwave || type == TrapType::Harpoon;
}

// Whether it still waits for the fallen, and pays with nothing else.
bool CountsForGoal(const SacrificialPit* pit)
{
    return pit && pit->IsAvailable() && pit->WhatItGives() == SacrificialPit::Gift::Nothing;
}

// Who wants to fill a pit begins with machines that throw, before others leave nobody to fall.
// Later he has one beside every three others.
bool NeedsThrower()
{
    constexpr int First = 4, Others = 3;
    int throwers = 0, machines = 0;
    Traps::ForEach([&](const Trap& trap) {
        ++machines;
        throwers += SendsFlying(trap.GetType());
    });
    return throwers < First || throwers * (Others + 1) < machines;
}

const Trap* Asked(TrapType type)
{
    const Template* prefab = PrefabManager::GetTrapPrefab(type);
    return prefab ? prefab->Prototype().GetComponent<Trap>() : nullptr;
}

// A fist only hurts whom it shoves against something.
bool HurtsThere(TrapType type, const Tile& tile, Facing facing)
{
    const Cell step = StepOf(facing);
    const Tile* behind = Field::Instance()->GetTile(tile.GetCell() + step + step);
    return type != TrapType::Push || (behind && behind->IsFilled());
}

// What it does in a second, or would do if it were as plain as a dart.
float Strength(TrapType type)
{
    const TrapData* data = DataManager::GetTrapData(type);
    const float difficulty = GameManager::Instance()->DifficultyFactor();
    return data ? Strengths::Of(type, difficulty) * static_cast<float>(data->Price) / 100 : 0;
}

// How many are there, cell by cell, as far as it reaches.
void ForEachWithin(const Rect& reach, const Ways::Traffic& traffic, const auto& deed)
{
    const int last = PathfindingLibrary::CellOf(reach.Max).Column;
    const Cell first = PathfindingLibrary::CellOf(reach.Min);
    for (auto at = traffic.lower_bound(first); at != traffic.end(); ++at)
    {
        const Cell cell = at->first;
        if (cell.Column > last)
            return;
        if (reach.Contains(PathfindingLibrary::CentreOf(cell)))
            deed(cell, at->second);
    }
}

int CountOf(TrapType type)
{
    int count = 0;
    Traps::ForEach([&](const Trap& trap) { count += trap.GetType() == type; });
    return count;
}

// What only stands there is aimed at by few, and hit by the others in passing.
float ShareForObjects(const Trap& trap) { return trap.StrikesObjects() ? 1 : 0.1f; }

} // namespace

Bot::Bot(Style style, std::vector<TrapType> traps) : _style(style), _traps(std::move(traps)) {}

// Steps on foot from a cell to every other.
static Grid<int> StepsFrom(Cell start)
{
    const Field& field = *Field::Instance();
    Grid<int> steps(field.Width(), field.Height(), -1);
    std::deque<Cell> open{start};
    for (steps[start] = 0; !open.empty(); open.pop_front())
        for (const IPathfindingTile* next :
             field.GetTile(open.front())->GetOpenNeighborListForPathfinding(false))
            if (const Cell cell{next->Col(), next->Row()}; steps[cell] < 0)
            {
                steps[cell] = steps[open.front()] + 1;
                open.push_back(cell);
            }
    return steps;
}

// Where the level leaves the place to the player: as many steps from the entrances as he gets.
void Bot::PlacePortals()
{
    const Field& field = *Field::Instance();
    std::vector<Grid<int>> steps;
    if (!field.InstallablePortalDatas().empty())
        for (const IPathfindingTile* start : field.StartPoints())
            steps.push_back(StepsFrom({start->Col(), start->Row()}));
    while (!field.InstallablePortalDatas().empty())
    {
        Tile* farthest = nullptr;
        int most = 0;
        for (Tile* tile : field.Tiles())
        {
            const auto isFree = [](const TileBase* near) {
                return near && near->GetType() == TileType::Floor && near->IsPassable() &&
                       !near->IsStartingPoint;
            };
            if (!isFree(tile) || !std::ranges::all_of(tile->ConnectedTiles(), isFree))
                continue;
            int nearest = 1000, sum = 0;
            for (const Grid<int>& from : steps)
            {
                nearest = std::min(nearest, from[tile->GetCell()]);
                sum += from[tile->GetCell()];
            }
            const int worth = nearest > 0 ? nearest + sum / static_cast<int>(steps.size()) : 0;
            if (worth > most)
            {
                most = worth;
                farthest = tile;
            }
        }
        if (!farthest || !GameManager::Instance()->InstallPortal(*farthest))
            return;
    }
}

Bot::GrowthChoice Bot::ChooseRoom()
{
    const LairGrowth& lair = *LairGrowth::Instance();
    GrowthChoice best;
    for (const RoguelikeExpansionOption& option : lair.Options())
        for (const LairGrowth::Candidate& room : option.Candidates)
            if (!best.Room || lair.Foresee(room).StepsThen > lair.Foresee(*best.Room).StepsThen)
                best = {&option, &room};
    return best;
}

const Decoration* Bot::MissionThingOn(const Tile& tile) const
{
    const auto* thing = dynamic_cast<const Decoration*>(tile.InstalledDecoration());
    return thing && thing->Data().Type == _mission->ObjectiveDecorationType ? thing : nullptr;
}

// Where visitors strike what he wants to save.
std::vector<Cell> Bot::FindGuarded() const
{
    constexpr int Near = 2; // tiles
    if (!IsTryingFor(StageMissionObjectiveType::SaveDecoration))
        return {};
    if (_mission->ObjectiveDecorationType == "Door")
        return Field::Instance()->DoorCells();
    std::vector<Cell> near;
    for (const Tile* tile : Field::Instance()->Tiles())
        if (MissionThingOn(*tile))
            for (int row = -Near; row <= Near; ++row)
                for (int column = -Near; column <= Near; ++column)
                    near.push_back(tile->GetCell() + Cell{column, row});
    return near;
}

void Bot::LookAround()
{
    FindTargets();
    SpareSacrifices();
    _ways.Learn({_isExperienced, FindGuarded()});

    const std::vector<Ways::Gate>& gates = _ways.Gates();
    _defences.assign(gates.size(), {});
    std::map<Cell, Kinds> struck;
    Traps::ForEach([&](const Trap& trap) {
        const Rect reach = trap.Range().Hit.Moved(trap.Position());
        ForEachWithin(reach, _ways.OnFoot(), [&](Cell cell, float) {
            struck[cell].set(static_cast<std::size_t>(trap.GetType()));
        });
        for (std::size_t i = 0; i < gates.size(); ++i)
            _defences[i][trap.IsProjectileTrap()] += DamageFrom(gates[i], trap, reach);
    });
    _struckNear.clear();
    for (const auto& [cell, count] : _ways.OnFoot())
    {
        Kinds& near = _struckNear[cell];
        for (int row = -2; row <= 2; ++row)
            for (int column = -2; column <= 2; ++column)
                if (const auto there = struck.find(cell + Cell{column, row}); there != struck.end())
                    near |= there->second;
    }
}

// What it does in a second to those who come from there. It waits until somebody comes, so a few
// are enough to keep it busy. What shoots hits one of them, what strikes around itself hits all.
float Bot::DamageFrom(const Ways::Gate& gate, const Trap& trap, const Rect& reach)
{
    constexpr float Enough = 0.4f; // enemies within reach, on the average
    float passed = 0;
    if (gate.IsInAir && !trap.StrikesFliers())
        return 0;
    ForEachWithin(reach, gate.Trodden, [&](Cell cell, float count) {
        if (trap.CanAim(reach.Centre(), PathfindingLibrary::CentreOf(cell)))
            passed += count;
    });
    return Strength(trap.GetType()) * std::min(passed / Enough, 1.0f) *
           (trap.IsProjectileTrap() ? 1 : 1 + passed);
}

// A defence is as good as on its weakest way, and against those who mind shots least, or strikes.
float Bot::RateDamage(const Trap& asked, const Rect& reach) const
{
    constexpr float Enough = 30; // damage a second
    float mean = 0, worth = 0;
    for (const Defence& defence : _defences)
        mean += (defence[0] + defence[1]) / static_cast<float>(2 * _defences.size());
    for (std::size_t i = 0; i < _defences.size(); ++i)
    {
        const Ways::Gate& gate = _ways.Gates()[i];
        const float need = (mean + Enough) / (_defences[i][asked.IsProjectileTrap()] + Enough);
        worth += gate.Weight * DamageFrom(gate, asked, reach) * need * need;
    }
    return worth;
}

// How often it will hurt somebody, and how hard.
float Bot::Rate(const Trap& asked, const Tile& tile, Facing facing) const
{
    constexpr float Call = 2.5f * TileSize; // as far as a lure is surely heard
    const Rect reach = asked.GetType() == TrapType::Lure
                           ? Rect{-Call, -Call, Call, Call}.Moved(tile.Position())
                           : asked.RangeAt(tile, facing).Hit.Moved(tile.Position());
    if (!SendsFlying(asked.GetType()) &&
        std::ranges::any_of(_spared, [&](Vec2 place) { return reach.Contains(place); }))
        return 0;
    float passed = 0, shared = 0;
    std::vector<Cell> reached;
    ForEachWithin(reach, _ways.OnFoot(), [&](Cell cell, float count) {
        reached.push_back(cell);
        passed += count;
        // Those who are struck here come from other machines, or go to them.
        Kinds others = _struckNear.at(cell);
        others.reset(static_cast<std::size_t>(asked.GetType()));
        shared += count * static_cast<float>(std::min<std::size_t>(others.count(), 3));
    });
    const float damage =
        HurtsThere(asked.GetType(), tile, facing)
            ? RateDamage(asked, reach) + RateTargets(reach) * ShareForObjects(asked)
            : 0;
    if (_style == Style::Pile || reached.empty())
        return damage;
    constexpr float SharedWorth = 0.15f; // damage that others do because of it
    float worth = damage * (1 + SharedWorth * shared / std::max(passed, 0.01f));
    worth += RateHelp(asked.GetType(), tile, passed, shared);
    if (Throws(asked.GetType()))
        worth += RatePush(facing, reached);
    return worth;
}

// Those who hold, gather or reap are worth something where others strike, once these are there. A
// belt is chosen before anything stands: then its other kinds count.
float Bot::RateHelp(TrapType type, const Tile& tile, float passed, float shared) const
{
    constexpr int FirstMachines = 8, FirstKinds = 3, MostKinds = 3;
    constexpr float Enough = 0.4f; // enemies within reach, on the average
    const float strength = Strengths::OfHelp(type);
    const int machines = GameManager::Instance()->Record.TrapsBuilt;
    if (strength == 0 || CountOf(type) >= Strengths::MostHelpers ||
        (machines < FirstMachines && _strikers < FirstKinds))
        return 0;
    // The lured walk to it, so it should lie off their way, but not far.
    if (type == TrapType::Lure && _ways.OnFoot().contains(tile.GetCell()))
        return 0;
    const float kinds = std::max(shared / std::max(passed, 0.01f),
                                 static_cast<float>(std::min(_strikers, MostKinds)));
    return strength * static_cast<float>(DataManager::GetTrapData(type)->Price) / 100 *
           std::min(passed / Enough, 1.0f) * kinds / MostKinds;
}

// A push is worth a life where a pit or spikes wait in its direction.
float Bot::RatePush(Facing facing, const std::vector<Cell>& reached) const
{
    constexpr int Flight = 1; // tile; whoever is farther away only stumbles
    constexpr float Fall = 3, Sacrifice = 100;
    const GameManager& battle = *GameManager::Instance();
    float worth = 0;
    for (Cell cell : reached)
        for (int i = 1; i <= Flight && facing != Facing::None; ++i)
        {
            const Cell step = StepOf(facing);
            const Tile* next = Field::Instance()->GetTile(
                Cell{cell.Column + i * step.Column, cell.Row + i * step.Row});
            if (!next || next->IsStaticWall())
                break;
            if (next->IsHole || next->GetType() == TileType::SpikedWall)
            {
                const bool counts =
                    _fillsPits &&
                    CountsForGoal(battle.GetSacrificialPitInfo(next->SacrificialPitIndex));
                worth += (counts ? Sacrifice : Fall) / static_cast<float>(i);
                break;
            }
        }
    return worth;
}

std::vector<TrapType> Bot::ChooseDeck(std::size_t size, Random taste, float curiosity)
{
    LookAround();
    for (TrapType type : _traps)
        _taste[type] = std::pow(taste.Range(0.6f, 1.6f), curiosity);
    std::vector<TrapType> deck = _favourites;
    while (deck.size() < size)
    {
        _strikers = static_cast<int>(
            std::ranges::count_if(deck, [](TrapType type) { return Strength(type) > 0; }));
        std::vector<TrapType> others;
        std::ranges::copy_if(_traps, std::back_inserter(others), [&](TrapType type) {
            return type != TrapType::Barricade && !std::ranges::count(deck, type);
        });
        _fillsPits = WantsSacrifices() && std::ranges::none_of(deck, SendsFlying);
        // Few aim at what only stands there.
        const auto strikesObjects = [](TrapType type) {
            const Trap* asked = Asked(type);
            return asked && asked->StrikesObjects();
        };
        _breaksThings = !_targets.empty() && deck.size() + 1 == size &&
                        std::ranges::none_of(deck, strikesObjects);
        if (_breaksThings)
            std::erase_if(others, std::not_fn(strikesObjects));
        const Offer best = FindBest(others);
        if (!best.At)
            break;
        deck.push_back(best.Type);
        // The next one should do what this one can't.
        constexpr float Share = 100; // damage a second
        for (Defence& defence : _defences)
            defence[Asked(best.Type)->IsProjectileTrap()] += Share;
    }
    _strikers = 0;
    if (std::ranges::count(_traps, TrapType::Barricade) &&
        !std::ranges::count(deck, TrapType::Barricade))
        deck.push_back(TrapType::Barricade); // those that are free need no place
    _taste.clear();
    _breaksThings = false;
    return deck;
}

float Bot::Taste(TrapType type) const
{
    const auto found = _taste.find(type);
    return found == _taste.end() ? 1 : found->second;
}

// Who can buy but one thing, and has gold for ten, takes the best and not the cheapest.
float Bot::Weight(int price) const
{
    constexpr float Rich = 3000;
    const bool isRich = _pace.Pause > 0 && GameManager::Instance()->IsStarted() &&
                        GameManager::Instance()->Gold() > Rich;
    return isRich ? 1 : static_cast<float>(std::max(price, 1));
}

Bot::Offer Bot::FindBest(const std::vector<TrapType>& traps) const
{
    GameManager& battle = *GameManager::Instance();
    Offer best;
    for (TrapType type : traps)
    {
        const TrapData* data = DataManager::GetTrapData(type);
        const Trap* asked = Asked(type);
        if (type == TrapType::Barricade || !asked || (_fillsPits && !SendsFlying(type)))
            continue;
        const auto price = static_cast<float>(std::max(battle.PriceOf(type), 1));
        if (price > _mostPrice || battle.WhyNotBuild(type) == GameManager::WhyNot::Count)
            continue;
        for (Tile* tile : Field::Instance()->Tiles())
        {
            if (!tile->IsTrapBuildAvailable(*data))
                continue;
            for (Facing facing : {Facing::Down, Facing::Left, Facing::Up, Facing::Right})
            {
                if (facing != Facing::Down && !data->UseDirection)
                    break;
                const float worth =
                    Taste(type) * Rate(*asked, *tile, facing) / Weight(battle.PriceOf(type));
                if (worth > best.Worth &&
                    battle.WhyNotBuild(type, tile) != GameManager::WhyNot::Place)
                    best = {type, tile, facing, worth};
            }
        }
    }
    return best;
}

bool Bot::CloseShortWay()
{
    constexpr std::size_t LeastGain = 7; // tiles
    GameManager& battle = *GameManager::Instance();
    const TrapData* data = DataManager::GetTrapData(TrapType::Barricade);
    if (_style != Style::Combine || !std::ranges::count(_traps, TrapType::Barricade) || !data ||
        battle.FreeTrapCount(TrapType::Barricade) < 1)
        return false;
    Tile* best = nullptr;
    std::size_t longest = _ways.Length() + LeastGain;
    for (const auto& [cell, count] : _ways.OnFoot())
    {
        Tile* tile = Field::Instance()->GetTile(cell);
        if (!tile->IsTrapBuildAvailable(*data) || !Field::Instance()->IsBlockable(cell))
            continue;
        if (const std::size_t length = Ways::LengthWithout(cell); length > longest)
        {
            longest = length;
            best = tile;
        }
    }
    return best && battle.InstallTrap(*best, TrapType::Barricade);
}

void Bot::CloseWays()
{
    do
        LookAround();
    while (CloseShortWay());
}

// The machine that kills most learns first.
bool Bot::Upgrade()
{
    GameManager& battle = *GameManager::Instance();
    Trap* busiest = nullptr;
    int chosen = 0;
    double most = 0;
    Traps::ForEach([&](Trap& trap) {
        const int tier = trap.TraitTier() + 1;
        const auto* traits = trap.Data() ? trap.Data()->Traits.Find(tier) : nullptr;
        if (trap.IsPrebuilt() || !traits)
            return;
        for (int index = 0; index < static_cast<int>(traits->size()); ++index)
        {
            const double worth = static_cast<double>(trap.GetStat(TrapCommonStatKey::Damage)) /
                                 Weight(battle.PriceOfTrait(trap, tier, index));
            if (worth > most &&
                battle.WhyNotTrait(trap, tier, index) == GameManager::WhyNot::Nothing)
            {
                most = worth;
                busiest = &trap;
                chosen = index;
            }
        }
    });
    const bool isDone = busiest && battle.BuyTrait(*busiest, busiest->TraitTier() + 1, chosen);
    _traits += isDone;
    return isDone;
}

// Hurries as long as nobody gets through, except where time itself pays.
void Bot::CallWave() const
{
    if (GameManager::Instance()->Goal() == VictoryCondition::CollectGold && !_mission)
        return;
    const int fewEnemies = IsTryingFor(StageMissionObjectiveType::DoNotLoseLife) ? 0 : 2;
    constexpr float LastMoment = 4; // seconds
    const SpawnManager& spawner = *SpawnManager::Instance();
    const GameManager& battle = *GameManager::Instance();
    const bool isQuiet = spawner.RemainingSpawnCount() == 0 && Units::EnemyCount() <= fewEnemies &&
                         battle.Life() >= _lifeBefore;
    const bool isLastMoment =
        IsTryingFor(StageMissionObjectiveType::RushAllWaves) &&
        spawner.RemainingShare() * spawner.WaveLength(spawner.CurrentWave()) < LastMoment;
    // One after the other, while it is still wrath.
    const bool isGoingOn =
        IsTryingFor(StageMissionObjectiveType::ReachWrathLevel) && spawner.WrathLevel() > 0 &&
        battle.Record.HighestWrath < _mission->ObjectiveValue("WrathLevelTarget");
    // They are weak at first.
    const bool isEarly = IsTryingFor(StageMissionObjectiveType::ReachWrathLevel) &&
                         battle.Record.HighestWrath == 0 && battle.Life() >= _lifeBefore &&
                         spawner.CurrentWave() < spawner.WaveCount() / 4;
    if (isQuiet || isLastMoment || isGoingOn || isEarly)
        GameManager::Instance()->RushToWave();
}

void Bot::UsePits() const
{
    GameManager& battle = *GameManager::Instance();
    for (int i = 0; const SacrificialPit* pit = battle.GetSacrificialPitInfo(i); ++i)
        if (pit->IsReady())
            battle.ActivateSacrificialPit(i);
}

bool Bot::WantsSacrifices() const
{
    const GameManager& battle = *GameManager::Instance();
    if (!IsTryingFor(StageMissionObjectiveType::ActivateSacrificialPit) ||
        battle.Record.PitsActivated >= _mission->ObjectiveValue("ActivateCount"))
        return false;
    for (int i = 0; const SacrificialPit* pit = battle.GetSacrificialPitInfo(i); ++i)
        if (CountsForGoal(pit))
            return true;
    return false;
}

// Whom a pit is to swallow must get there alive: he is spared as long as he is farther from the
// portal than the pit.
void Bot::SpareSacrifices()
{
    _spared.clear();
    const Field& field = *Field::Instance();
    const RouteInfo* route = field.GetRouteInfo(0);
    if (!WantsSacrifices() || !route || route->FinishPoints.empty())
        return;
    const IPathfindingTile* portal = route->FinishPoints.front();
    const Grid<int> steps = StepsFrom({portal->Col(), portal->Row()});
    int farthest = 0;
    for (const Tile* tile : field.Tiles())
        if (CountsForGoal(
                GameManager::Instance()->GetSacrificialPitInfo(tile->SacrificialPitIndex)))
            for (const TileBase* near : tile->ConnectedTiles())
                if (near)
                    farthest = std::max(farthest, steps[near->GetCell()]);
    for (const Tile* tile : field.Tiles())
        if (steps[tile->GetCell()] >= farthest)
            _spared.push_back(tile->Position());
}

void Bot::FindTargets()
{
    _targets.clear();
    if (!IsTryingFor(StageMissionObjectiveType::DestroyDecoration) &&
        !IsTryingFor(StageMissionObjectiveType::DestroyVaultInTime))
        return;
    for (const Tile* tile : Field::Instance()->Tiles())
        if (const Decoration* thing = MissionThingOn(*tile))
            _targets[&thing->GetObject()].push_back(tile->Position());
}

// A few machines that also strike what is to be broken will do, once the others hold the way.
float Bot::RateTargets(const Rect& reach) const
{
    constexpr float Worth = 3000;
    constexpr int Defence = 10, Enough = 3; // machines
    const SpawnManager& spawner = *SpawnManager::Instance();
    const bool isInHurry = IsTryingFor(StageMissionObjectiveType::DestroyVaultInTime);
    const bool isSafe = GameManager::Instance()->Record.TrapsBuilt >= Defence &&
                        (isInHurry || spawner.CurrentWave() >= spawner.WaveCount() / 2);
    if (!isSafe && !_breaksThings)
        return 0;
    float worth = 0;
    for (const auto& [thing, places] : _targets)
    {
        const auto strikes = [&](const Rect& range) {
            return std::ranges::any_of(places, [&](Vec2 place) { return range.Contains(place); });
        };
        if (!strikes(reach))
            continue;
        float others = 0;
        Traps::ForEach([&](const Trap& trap) {
            if (strikes(trap.Range().Hit.Moved(trap.Position())))
                others += ShareForObjects(trap);
        });
        if (others < Enough)
            worth += Worth / (2 + others);
    }
    return worth;
}

// One machine of four is of a kind that he takes along in any case.
bool Bot::LacksFavourites() const
{
    constexpr int Share = 4;
    int favourites = 0, machines = 0;
    Traps::ForEach([&](const Trap& trap) {
        machines += !trap.IsPrebuilt();
        favourites += !trap.IsPrebuilt() && std::ranges::count(_favourites, trap.GetType()) > 0;
    });
    return !_favourites.empty() && favourites * Share < machines;
}

// When their ways have changed, many machines may stand where nobody comes any more.
void Bot::SellIdle()
{
    Trap* idle = nullptr;
    int idleOnes = 0;
    Traps::ForEach([&](Trap& trap) {
        const Rect reach = trap.Range().Hit.Moved(trap.Position());
        const bool isPassed = std::ranges::any_of(_ways.Gates(), [&](const Ways::Gate& gate) {
            return std::ranges::any_of(gate.Trodden, [&](const auto& cell) {
                return reach.Contains(PathfindingLibrary::CentreOf(cell.first));
            });
        });
        if (!isPassed && !trap.IsPrebuilt() && trap.GetType() != TrapType::Barricade &&
            trap.IsSellable)
        {
            idle = &trap;
            ++idleOnes;
        }
    });
    if (2 * idleOnes > GameManager::Instance()->Record.TrapsBuilt / 2)
        Traps::Sell(idle->ParentTile());
}

// Where theirs is to be destroyed, a few machines hold the camp, and the rest goes to soldiers.
void Bot::BuySoldiers()
{
    GameManager& battle = *GameManager::Instance();
    if (battle.Goal() != VictoryCondition::Destroy || !battle.IsStarted())
        return;
    for (Tile* tile : Field::Instance()->Tiles())
        if (ISeller* stronghold = ISeller::On(*tile))
            for (int choice = 2; choice >= 0; --choice)
                battle.BuyFrom(*stronghold, choice);
}

// Where gold is to be gathered, a few machines must do.
bool Bot::IsSaving() const
{
    constexpr float CampGold = 5000;
    constexpr float Share = 0.4f, HastyShare = 0.215f; // of what is to be gathered
    const GameManager& battle = *GameManager::Instance();
    if (battle.Goal() == VictoryCondition::Destroy)
    {
        float spent = 0;
        Traps::ForEach([&](const Trap& trap) { spent += static_cast<float>(trap.SpentGold()); });
        return spent >= CampGold;
    }
    const float share =
        IsTryingFor(StageMissionObjectiveType::ClearStageInTime) ? HastyShare : Share;
    return battle.Goal() == VictoryCondition::CollectGold &&
           static_cast<float>(battle.Record.GoldSpent) >
               share * static_cast<float>(battle.GoldToCollect());
}

// Its creatures gather beside it, where most enemies pass.
void Bot::SendTroops(Trap& trap) const
{
    const Tile* busiest = nullptr;
    float most = -1;
    for (const TileBase* near : trap.ParentTile().ConnectedTiles())
    {
        const auto* tile = dynamic_cast<const Tile*>(near);
        if (!tile || !tile->IsUnitPassable(false) || tile->IsOccupiedBySpawner())
            continue;
        const auto found = _ways.OnFoot().find(tile->GetCell());
        if (const float passed = found == _ways.OnFoot().end() ? 0 : found->second; passed > most)
        {
            most = passed;
            busiest = tile;
        }
    }
    if (busiest)
        trap.OnClickAction(busiest->Position());
}

// At a time.
int Bot::MostDeeds() const
{
    constexpr int AtLeisure = 100, InHaste = 8;
    const SpawnManager& spawner = *SpawnManager::Instance();
    if (!GameManager::Instance()->IsStarted())
        return AtLeisure;
    if (static_cast<float>(spawner.CurrentWave()) >=
            _pace.Until * static_cast<float>(spawner.WaveCount()) ||
        Battle::Now() < _restsUntil)
        return 0;
    return _pace.Pause > 0 ? 1 : InHaste;
}

void Bot::Play()
{
    GameManager& battle = *GameManager::Instance();
    const int mostDeeds = MostDeeds();
    const auto spentBefore = battle.Record.GoldSpent;
    if (mostDeeds > 0)
        BuySoldiers();
    UsePits();
    _ways.Watch();
    for (int deeds = 0; deeds < mostDeeds && !IsSaving(); ++deeds)
    {
        LookAround();
        if (_ways.HaveJustChanged())
            SellIdle();
        const int built = battle.Record.TrapsBuilt;
        const bool upgradesFirst =
            battle.IsStarted() && (_isExperienced ? 2 * _traits < built : built % 4 == 3);
        if (upgradesFirst && Upgrade())
            continue;
        // At first and in need everything is spent; later a better one is worth waiting for.
        const SpawnManager& spawner = *SpawnManager::Instance();
        const bool isInNeed =
            spawner.CurrentWave() < spawner.WaveCount() / 4 || battle.Life() < _lifeBefore;
        _mostPrice = battle.IsStarted() && !isInNeed ? 10'000 : battle.Gold();
        _fillsPits = WantsSacrifices() && NeedsThrower();
        Offer best = LacksFavourites() ? FindBest(_favourites) : Offer();
        if (!best.At) // or there is no good place for one
            best = FindBest(_traps);
        if (!best.At && std::exchange(_fillsPits, false))
            best = FindBest(_traps);
        if (best.At && battle.CanPay(battle.PriceOf(best.Type)))
        {
            if (Trap* trap = battle.InstallTrap(*best.At, best.Type, best.Looks))
            {
                if (trap->Data()->RequirePositionInput)
                    SendTroops(*trap);
                continue;
            }
        }
        if (best.At || !Upgrade()) // saves up for it
            break;
    }
    if (battle.IsStarted() && battle.Record.GoldSpent > spentBefore)
        _restsUntil = Battle::Now() + _pace.Pause;
    if (!battle.IsStarted())
        battle.StartBattle();
    else
        CallWave();
    _lifeBefore = battle.Life();
}
