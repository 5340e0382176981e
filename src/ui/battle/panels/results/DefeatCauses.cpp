/*
 * Gathers evidence during the battle and names the likeliest reason for a defeat at its end.
 * OnEnemyEntered books lives lost by unit type in _lives, and one life may count under several
 * Hows at once. The other handlers supply what it asks about: gaps and who walked through them,
 * angry waves, and when a wall set out. Find weighs these sums in a fixed order against the ways
 * as measured when play began.
 */
#include "ui/battle/panels/results/DefeatCauses.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"

#include <algorithm>

void DefeatCauses::Awake()
{
    Battle::Instance()->AddScreen(*this);
    // Needs a battle and a field to exist already. A tile stays noted even if it is closed again
    // later.
    Field::Instance()->TerrainChanged.Add(this, [this](Tile& tile) {
        if (tile.IsPassable())
            _gaps.insert(&tile);
    });
}

// ------------------------------------------------------------------------------------ what happens

void DefeatCauses::OnPhaseChanged(BattleState state)
{
    if (state != BattleState::Playing)
        return;
    // The measure that IsWayShorter compares with, taken anew whenever play begins.
    _waysBefore = MeasureWays();
    _gaps.clear(); // what the player has changed before is as he wanted it
}

void DefeatCauses::OnWaveStarted(int wave, bool)
{
    if (SpawnManager::Instance()->PresentWrath() > 0)
        _angryWaves.insert(wave);
}

// Lives that went before had other reasons.
void DefeatCauses::OnWallSetOut()
{
    // Taken as the wall sets out, so IsWayClosedByWall can see later whether it came to stand on
    // one of these.
    _beforeWall = TilesOnWays();
    // One is added so that wave 0 gives 1, and above 0 means that a wall has set out.
    _wallsWave = SpawnManager::Instance()->CurrentWave() + 1;
    for (auto& [who, lives] : _lives)
        lives[AfterWall] = 0;
}

void DefeatCauses::Update()
{
    constexpr float BetweenLooks = 0.1f; // seconds, in which nobody runs across a tile
    // The timer runs only while there are gaps.
    if (_gaps.empty() || (_untilLook -= Time::Game.Delta) > 0)
        return;
    _untilLook = BetweenLooks;
    // Who came without a wave was let out by what fell there, and needed no gap.
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        if (!unit->IsFlying() && unit->SpawnWave >= 0 && _gaps.contains(unit->CurrentTile()))
            _throughGaps.insert(unit->GetObject().Number());
}

void DefeatCauses::OnEnemyEntered(Unit& who)
{
    constexpr float Healthy = 0.9f; // of all hit points
    const GameManager& battle = *GameManager::Instance();
    const int* taken = battle.Record.LivesTaken.Find(who.GetType());
    auto& lives = _lives[who.GetType()];
    // The record holds the total for this type, so what is already booked is taken off: 5 taken
    // and 3 booked make 2 new ones. The record must be up to date before this is called.
    const int lost = (taken ? *taken : 0) - lives[Somehow];
    // Stands in the order of How, as the loop below uses its values as indices. The first is true
    // for everyone and so keeps the plain total.
    const bool is[HowCount] = {true,
                               who.IsBossUnit(),
                               _throughGaps.contains(who.GetObject().Number()),
                               _wallsWave > 0,
                               _angryWaves.contains(who.SpawnWave),
                               who.IsFlying(),
                               who.Shield() > 0,
                               who.HP() >= Healthy * who.MaxHP()};
    for (int how = 0; how < HowCount; ++how)
        lives[std::size_t(how)] += lost * is[how];
    // Adding the loss back gives the lives before this enemy. Of 20 at the start, 8 left after
    // losing 2 still passes. So _goldInTime ends as the gold at the last loss that began with at
    // least half the lives.
    if (2 * (battle.Life() + lost) >= battle.StartLife())
        _goldInTime = battle.WholeGold();
}

// ------------------------------------------------------------------------------------------- ways

DefeatCauses::Ways DefeatCauses::MeasureWays()
{
    constexpr int NoWay = 1000;
    Field& field = *Field::Instance();
    Ways ways;
    // Diggers' routes and those without both ends are left out; of several points only the first
    // counts.
    for (const auto& [index, route] : field.GetRouteInfos())
        if (index < PathfindingManager::SPECIAL_DIGGER && !route->StartingPoints.empty() &&
            !route->FinishPoints.empty())
        {
            const auto cellOf = [](const IPathfindingTile& tile) {
                return Cell{tile.Col(), tile.Row()};
            };
            const auto way = field.Paths().Pathfind(cellOf(*route->StartingPoints.front()),
                                                    cellOf(*route->FinishPoints.front()), false);
            // A blocked way counts as very long, so one that opens later is found to be shorter.
            ways[index] = way.empty() ? NoWay : int(way.size());
        }
    return ways;
}

bool DefeatCauses::IsWayShorter() const
{
    constexpr int Shorter = 3; // tiles
    const Ways now = MeasureWays();
    return std::ranges::any_of(_waysBefore, [&](const auto& before) {
        const int* length = now.Find(before.Key);
        // From 30 tiles, 27 is short enough and 28 is not. A route that can't be measured now is
        // passed over.
        return length && *length + Shorter <= before.Value;
    });
}

std::vector<Cell> DefeatCauses::TilesOnWays()
{
    Field& field = *Field::Instance();
    std::vector<Cell> tiles;
    for (const auto& [index, route] : field.GetRouteInfos())
    {
        const FlowField* ways = field.Paths().GetFlowField(index);
        if (index >= PathfindingManager::SPECIAL_DIGGER || route->StartingPoints.empty() || !ways)
            continue;
        const IPathfindingTile& start = *route->StartingPoints.front();
        const auto way = ways->GetRecentWay({start.Col(), start.Row()});
        // Ways may share tiles, and these then appear twice, which doesn't matter to a search for
        // any of them.
        tiles.insert(tiles.end(), way.begin(), way.end());
    }
    return tiles;
}

bool DefeatCauses::IsWayClosedByWall() const
{
    return std::ranges::any_of(_beforeWall, [](Cell cell) {
        const TileBase* moving =
            Field::Instance()->GetMovingTile(PathfindingLibrary::CentreOf(cell));
        return moving && moving->IsWall();
    });
}

// ----------------------------------------------------------------------------------------- verdict

int DefeatCauses::LivesLost(How how) const
{
    int sum = 0;
    for (const auto& [who, lives] : _lives)
        sum += lives[how];
    return sum;
}

DefeatCauses::Verdict DefeatCauses::Blame(Cause why, How how) const
{
    // Needs at least one entry in _lives, which Find ensures by leaving early when no life was
    // lost. The verdict names the type with the most lives under `how`, its own number, and all
    // lives lost.
    const auto most =
        std::ranges::max_element(_lives, {}, [how](const auto& kind) { return kind.Value[how]; });
    return {why, most->Key, most->Value[how], LivesLost(Somehow)};
}

DefeatCauses::Verdict DefeatCauses::Find() const
{
    constexpr int MuchWrath = 2, MuchGold = 500, PartOfSpentGold = 5;
    constexpr int Soon = 5; // waves after a wall set out; by then he has seen where they walk
    const GameManager& battle = *GameManager::Instance();
    const int all = LivesLost(Somehow);
    // Lost with lives to spare, so it can't have been the enemies who got in.
    if (battle.State() == BattleState::Lost && battle.Life() > 0)
        return {Cause::Goal};
    if (all == 0)
        return {};
    // Of 10 lives, half needs 5 and a third needs 4. The first cause that fits is returned, so the
    // order of the questions below is their rank.
    const auto half = [&](How how) { return 2 * LivesLost(how) >= all; };
    const auto third = [&](int lives) { return 3 * lives >= all; };
    if (third(LivesLost(AsBoss)))
        return Blame(Cause::Boss, AsBoss);
    if (battle.Record.HighestWrath >= MuchWrath && half(Angry))
        return {Cause::Wrath, NoUnit, battle.Record.HighestWrath, all};
    if (half(ThroughGap) && IsWayShorter())
        return {Cause::Gap, NoUnit, LivesLost(ThroughGap), all};
    if (half(AfterWall) && IsWayClosedByWall() &&
        SpawnManager::Instance()->CurrentWave() < _wallsWave + Soon)
        return {Cause::Wall, NoUnit, _wallsWave, all};
    // Only gold that was there in time and is still unspent counts. An idle 600 is enough if no
    // more than 3000 was spent.
    const int idle = std::min(_goldInTime, battle.WholeGold());
    if (!battle.IsSavingWise() && idle >= MuchGold &&
        PartOfSpentGold * idle >= battle.Record.GoldSpent)
        return {Cause::Gold, Blame(Cause::Gold, Somehow).Who, idle, all};
    if (half(Flying))
        return Blame(Cause::Fliers, Flying);
    if (third(LivesLost(Shielded)))
        return Blame(Cause::Shields, Shielded);
    // One type alone must account for a third here, whereas the questions above add up all types.
    if (const Verdict healthy = Blame(Cause::Untouched, Untouched); third(healthy.Number))
        return healthy;
    // Nothing stands out, so it names the type that took the most lives.
    return Blame(Cause::Kind, Somehow);
}
