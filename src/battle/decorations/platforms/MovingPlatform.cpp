/*
 * Builds a grid of tiles from level data and slides it along a chain of checkpoints. LateStep
 * drives it: it checks the conditions, lets the delays run out and then calls Move, which shifts
 * the tiles and their riders, pushes, crushes, notes the covered field tiles and lets Turn decide
 * what happens at either end. _cursor holds the place on the route in steps, and the waiting flags
 * decide whether it may advance. A fake wall never moves; when its conditions hold, it fades out
 * and destroys itself.
 */
#include "battle/decorations/platforms/MovingPlatform.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/floor/Trap_Barricade.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "engine/math/Looks.h"

using GameConstants::TileHalfSize;
using GameConstants::TileSize;
using PathfindingLibrary::CellOf;
using PathfindingLibrary::CentreOf;

static constexpr double MessageTime = 3; // seconds

// Sides by which the walls are asked; a way may lead along both axes.
static std::vector<Cell> StepsOf(Vec2 way)
{
    // A way of (0.1, -0.2) gives the steps {1, 0} and {0, -1}. No way gives no steps, and then
    // Push, Crush and ShowDust find nothing to do.
    std::vector<Cell> steps;
    if (way.X != 0)
        steps.push_back({way.X > 0 ? 1 : -1, 0});
    if (way.Y != 0)
        steps.push_back({0, way.Y > 0 ? 1 : -1});
    return steps;
}

static Vec2 DirectionOf(Cell step)
{
    return {static_cast<float>(step.Column), static_cast<float>(step.Row)};
}

// ------------------------------------------------------------------------------------ construction

void MovingPlatform::Init(MovingPlatformData data)
{
    // The data and the tileset must be in place before the tiles are made, since each tile asks
    // its platform for them in its own Init.
    _data = std::move(data);
    Field& field = *Field::Instance();
    // A tileset name that is not found falls back to that of the field, just as an empty one does.
    const TilesetData* own =
        _data.Tileset.empty() ? nullptr : DataManager::GetTilesetData(_data.Tileset);
    _tileset = own ? own : &field.Tileset();

    // The route is written as moves from one point to the next. From cell (2, 3), RouteH {1, 0}
    // and RouteV {0, 1} lead to (3, 3) and then (3, 4). If one list is longer, its rest is
    // ignored; without a route there is a single point and the platform stays put.
    _checkPoints = {CentreOf(Cell{_data.Col, _data.Row})};
    for (std::size_t i = 0; i < std::min(_data.RouteH.size(), _data.RouteV.size()); ++i)
        _checkPoints.push_back(_checkPoints.back() + Vec2{static_cast<float>(_data.RouteH[i]),
                                                          static_cast<float>(_data.RouteV[i])} *
                                                         TileSize);
    GetTransform().SetPosition(_checkPoints.front());
    _isWaitingForActivation = IsManual();

    _tiles = Grid<MovingTile*>(_data.Width(), _data.Height());
    for (std::size_t i = 0; i < _tiles.Cells().size(); ++i)
    {
        const Cell place = _tiles.CellAt(i);
        const std::string& row =
            _data.Terrain[static_cast<std::size_t>(_data.Height() - 1 - place.Row)];
        const auto column = static_cast<std::size_t>(place.Column);
        const char sign = column < row.size() ? row[column] : '2';
        _tiles[place] =
            &GetObject().AddChild("Tile").Add<MovingTile>(this, place,
                                                          sign == '1'   ? TileType::Wall
                                                          : sign == '2' ? TileType::Lava
                                                                        : TileType::Floor);
    }
    field.AddMovingPlatform(*this);
    // A second pass, because linking and drawing ask for neighbours, which must all exist by then.
    // Beyond the edge GetTile gives null.
    for (MovingTile* tile : _tiles.Cells())
    {
        for (int side = 0; side < 8; ++side)
            tile->SetConnectedTile(static_cast<Neighbour>(side),
                                   GetTile(tile->Place() + StepOf(static_cast<Neighbour>(side))));
        tile->Draw();
    }
    // Covered tiles have to be known before the first move. For a fake wall this is the only time
    // they are gathered.
    FindOverlapped();
}

void MovingPlatform::OnDestroy()
{
    // The field may be gone already when this is destroyed.
    if (Field* field = Field::Instance())
        field->RemoveMovingPlatform(*this);
}

// --------------------------------------------------------------------------------------- questions

bool MovingPlatform::IsWall(Cell place) const
{
    const MovingTile* tile = GetTile(place);
    return tile && tile->GetType() == TileType::Wall;
}

bool MovingPlatform::HasWall(const MovingTile& tile, Neighbour side) const
{
    const Cell step = StepOf(side);
    if (IsWall(tile.Place() + step))
        return true;
    // Only a fake wall looks beyond its own tiles: walls of the field, and places off the field,
    // count as its continuation, so no edge is drawn between them.
    const Tile* ground = Field::Instance()->GetTile(tile.GetCell() + step);
    return IsFakeWall() && (!ground || ground->IsWall());
}

bool MovingPlatform::IsBeside(Cell cell) const
{
    return std::any_of(_tiles.Cells().begin(), _tiles.Cells().end(), [&](const MovingTile* tile) {
        // The distances along both axes must add up to 1, so a diagonal neighbour (2) and the cell
        // under the wall itself (0) do not count.
        const Cell away = tile->GetCell() - cell;
        return tile->GetType() == TileType::Wall && std::abs(away.Column) + std::abs(away.Row) == 1;
    });
}

bool MovingPlatform::IsMoving() const
{
    // The same hindrances that stop LateStep, except for a frame without time: in a paused game it
    // still counts as moving.
    return !_isStopped && !_isWaitingForActivation && _waitingTime <= 0 &&
           _data.InitialMoveDelay <= 0 && !IsFakeWall() && LastCheckPoint() > 0;
}

bool MovingPlatform::IsBlockingFieldTile(Cell cell) const
{
    // Reckoned from the cell it was placed on, which holds because a fake wall never moves. For
    // one at (5, 2), the field cell (6, 2) is its place (1, 0).
    return IsFakeWall() && IsWall(cell - Cell{_data.Col, _data.Row});
}

std::vector<Vec2> MovingPlatform::WallPlaces() const
{
    std::vector<Vec2> places;
    for (const MovingTile* tile : _tiles.Cells())
        if (tile->GetType() == TileType::Wall)
            places.push_back(tile->Position());
    return places;
}

TileBase* MovingPlatform::TileAt(Vec2 place) const
{
    // Position is the middle of the lower left tile, so half a tile is added to measure from that
    // tile's corner. The live position is used and not the noted cells, which keeps this exact
    // while it slides.
    const Vec2 inside = place - Position() + Vec2{TileHalfSize, TileHalfSize};
    if (inside.X < 0 || inside.Y < 0)
        return nullptr;
    MovingTile* tile = GetTile(CellOf(inside));
    // Lava counts as a hole in the platform, through which the field's own tile is met.
    return tile && tile->GetType() != TileType::Lava ? tile : nullptr;
}

// --------------------------------------------------------------------------------------- it moves

void MovingPlatform::LateStep()
{
    const float seconds = Time::Game.Delta;
    PlaySound();
    // Must come before the return below, since it is what can end the waiting.
    CheckConditions();
    if (seconds <= 0 || _isStopped || _isWaitingForActivation || IsFakeWall() ||
        LastCheckPoint() < 1)
        return;
    // The delays run one after the other, the initial one first, and neither runs while a button
    // is awaited. Time left over is not carried on: with 0.1 seconds to go, a frame of 0.25 ends
    // the delay, and the movement begins in the next frame.
    for (float* delay : {&_data.InitialMoveDelay, &_waitingTime})
        if (*delay > 0)
        {
            *delay -= seconds;
            return;
        }
    Move(seconds);
}

// Where its way ends, it starts and stops gently.
float MovingPlatform::StepsPerSecond() const
{
    constexpr float Slowest = 0.1f, Easing = 0.3f; // a share of its speed; steps of a short way
    const float fastest = _data.MoveSpeed / TileSize;
    if (_data.IsRouteLooped)
        return fastest;
    const auto last = static_cast<float>(LastCheckPoint());
    const float easing = last > 1 ? 1 : Easing;
    // With four steps, the speed is 0.1 of the full one at the start, 0.6 at cursor 0.5 and full
    // from 0.9 to 3.1. With a single step, full speed is reached at 0.27. Without Slowest the
    // share at cursor 0 would be 0, and it would never set out.
    const float share = std::min(std::min(_cursor, last - _cursor) / easing, 1.0f);
    return fastest * std::min(Slowest + share, 1.0f);
}

Vec2 MovingPlatform::PlaceAt(float cursor) const
{
    // A cursor of 2.25 lies a quarter of the way from point 2 to point 3. At the last point both
    // indices are the same, so nothing is read past the end. The cursor must not be negative,
    // which the clamp in Move ensures.
    const int step = std::min(static_cast<int>(cursor), LastCheckPoint());
    const int next = std::min(step + 1, LastCheckPoint());
    return Lerp(_checkPoints[static_cast<std::size_t>(step)],
                _checkPoints[static_cast<std::size_t>(next)], cursor - static_cast<float>(step));
}

void MovingPlatform::Move(float seconds)
{
    const float speed = StepsPerSecond();
    // The clamp makes it land exactly on 0 or on the last point, which is what Turn compares with.
    _cursor = std::clamp(_cursor + (_isGoingBack ? -speed : speed) * seconds, 0.0f,
                         static_cast<float>(LastCheckPoint()));
    const Vec2 from = Position(), to = PlaceAt(_cursor), way = to - from;
    // Gathered before the platform moves, because TileAt goes by its present position; afterwards,
    // whoever stood at the rear edge would be left behind.
    const std::vector<Ref<Unit>> riders = Riders();
    GetTransform().SetPosition(to);
    // The noted cells have to match the new place before anything below asks for them.
    for (MovingTile* tile : _tiles.Cells())
        tile->Follow();
    for (const Ref<Unit>& rider : riders)
        rider->SetPlace(rider->Position() + way);
    // Pushing comes before crushing, so that whoever still has room gets out of the way first.
    Push(way);
    Crush(way);
    FindOverlapped();
    ShowDust(way, speed * TileSize);
    // Last, as it may set the cursor back to 0 while the platform still stands at the end. The
    // next Move covers the distance between the two at once, so a looped route has to end where it
    // began.
    Turn();
}

void MovingPlatform::Turn()
{
    const bool isAtStart = _cursor <= 0, isAtEnd = _cursor >= static_cast<float>(LastCheckPoint());
    // Checked before the loop, so the cursor stays at the end, where Activate looks for it. One
    // without a button stays there for good, since Activate turns it away.
    if (isAtEnd && !_isGoingBack && _data.StopAtFinalCheckpoint)
        return WaitForActivation();
    if (isAtEnd && _data.IsRouteLooped)
    {
        // A looped route goes on without a rest, unless a button has to be pressed for each round.
        _cursor = 0;
        CheckEndless();
        if (IsManual())
            WaitForActivation();
    }
    else if (isAtEnd && !_isGoingBack)
    {
        _isGoingBack = true;
        Rest();
    }
    else if (isAtStart && _isGoingBack)
    {
        _isGoingBack = false;
        CheckEndless();
        if (IsManual())
            WaitForActivation();
        else
            Rest();
    }
}

// One that waits for a button waits for it wherever it halts.
void MovingPlatform::Rest()
{
    // With a StopTime of 0 one press takes it out and back again. With 2, it stays at the far end
    // until the next press, and those seconds do not run down meanwhile; Activate clears them.
    _waitingTime = _data.StopTime;
    _isWaitingForActivation = IsManual() && _data.StopTime > 0;
}

void MovingPlatform::WaitForActivation()
{
    _isWaitingForActivation = true;
    Sound::Play("loadingdoorclash", Position());
}

void MovingPlatform::Activate()
{
    if (!IsManual())
        return;
    _isWaitingForActivation = false;
    _waitingTime = 0;
    // It had halted at its last point: a looped route begins anew, any other is travelled
    // backwards. Halted elsewhere, it just goes on in the direction already set.
    if (_data.StopAtFinalCheckpoint && _cursor >= static_cast<float>(LastCheckPoint()))
    {
        _isGoingBack = !_data.IsRouteLooped;
        if (_data.IsRouteLooped)
            _cursor = 0;
    }
}

// ----------------------------------------------------------------------------- whom it meets there

std::vector<Ref<Unit>> MovingPlatform::Riders() const
{
    // The box also finds a unit that overlaps two tiles. Only the tile under its middle claims it,
    // or it would be listed twice and carried twice as far.
    constexpr Vec2 Half = {TileHalfSize, TileHalfSize};
    std::vector<Ref<Unit>> riders;
    for (const MovingTile* tile : _tiles.Cells())
        if (tile->IsPassable())
            for (Unit& unit : Hits<Unit>(Physics::InBox(
                     tile->Position() - Half, tile->Position() + Half, MaskOf(Layer::GroundUnit))))
                if (!unit.IsFalling() && TileAt(unit.Position()) == tile)
                    riders.emplace_back(&unit);
    return riders;
}

// Whoever stands before a wall is pushed along, as far as there is room, or over the edge of a pit.
void MovingPlatform::Push(Vec2 way)
{
    for (Cell step : StepsOf(way))
        for (const MovingTile* tile : _tiles.Cells())
        {
            // A wall with another of the same platform ahead of it has no free face; the one in
            // front does the pushing.
            if (tile->GetType() != TileType::Wall || IsWall(tile->Place() + step))
                continue;
            const Vec2 ahead = DirectionOf(step), middle = tile->Position();
            const Rect area =
                Rect::Around(middle + ahead * (TileHalfSize / 2), {TileSize, TileSize});
            for (Unit& unit : Hits<Unit>(Physics::InBox(
                     area.Min, area.Max, MaskOf(Layer::GroundUnit, Layer::FlyingUnit))))
            {
                const Vec2 place = unit.Position();
                // The room between the wall's face and the unit's body, negative when they
                // overlap. With a radius of 0.05 and its middle 0.02 beyond the face, the gap is
                // -0.03, and the unit is moved 0.03 ahead.
                const float gap = Dot(place - middle, ahead) - TileHalfSize - unit.BodyRadius();
                // Units whose middle is not within the width of the wall are left to slip past its
                // side.
                const float aside = std::abs(Dot(place - middle, ahead.Turned(90)));
                if (gap < 0 && aside < TileHalfSize)
                    unit.SetPlace(Field::Instance()->Walk(place, place - ahead * gap, true));
            }
        }
}

void MovingPlatform::Crush(Vec2 way)
{
    constexpr float Reach = 0.23f;    // units from the middle of a tile: so near is another wall
    constexpr float Window = 0.02f;   // seconds in which many count as one blow
    constexpr float Narrower = 0.04f; // units, at an open side
    constexpr int Many = 5;
    const Field& field = *Field::Instance();
    // Solid is a wall of the field, a wall of a moving platform, or a place off the field.
    const auto isSolid = [&](Vec2 place) {
        const Tile* ground = field.GetTile(place);
        const TileBase* moving = field.GetMovingTile(place);
        return !ground || ground->IsWall() || (moving && moving->IsWall());
    };
    for (Cell step : StepsOf(way))
        for (const MovingTile* tile : _tiles.Cells())
        {
            // A wall crushes only when its face is free and something solid lies within Reach
            // ahead; until then there is still room to be pushed into. Flying units are pushed but
            // not crushed.
            const Vec2 ahead = DirectionOf(step), middle = tile->Position();
            if (tile->GetType() != TileType::Wall || IsWall(tile->Place() + step) ||
                !isSolid(middle + ahead * Reach))
                continue;
            const Vec2 across = {std::abs(ahead.Y), std::abs(ahead.X)};
            // Where the platform's wall goes on at that side, the box keeps its full half width,
            // so no gap opens between neighbours. At an open side it is narrower and spares those
            // who stand just beside it.
            const auto sideAt = [&](int sign) {
                const Cell side = {step.Row != 0 ? sign : 0, step.Column != 0 ? sign : 0};
                return TileHalfSize - (IsWall(tile->Place() + side) ? 0 : Narrower);
            };
            const Vec2 far = middle + ahead * TileSize;
            // Sorted by axis, because a way to the left or down puts the far end below the middle.
            const Vec2 least = {std::min(middle.X, far.X), std::min(middle.Y, far.Y)};
            const Vec2 most = {std::max(middle.X, far.X), std::max(middle.Y, far.Y)};
            for (Unit& unit :
                 Hits<Unit>(Physics::InBox(least - across * sideAt(-1), most + across * sideAt(1),
                                           MaskOf(Layer::GroundUnit))))
                if (!unit.IsDead())
                {
                    EffectManager::SpawnHighSmoke(unit.Position(), 0, 1);
                    unit.Dead(UnitDeathReason::CrushedByMovingWall);
                    ++_crushed;
                }
        }
    // The clock starts with the first one crushed, and victims of several frames are added up
    // until the window has passed.
    if (_crushed == 0 || (_crushTime += Time::Game.Delta) < Window)
        return;
    // Five or fewer do not shake it. Eight give 0.024, and from 14 on the limit of 0.04 holds.
    if (_crushed > Many)
        EffectManager::ShakeCamera(std::min(static_cast<float>(_crushed) * 0.003f, 0.04f), 0.006f);
    _crushed = 0;
    _crushTime = 0;
}

// A tile is covered as soon as nobody fits beside the wall. Barricades break.
void MovingPlatform::FindOverlapped()
{
    constexpr float Room = 0.1f, Half = 0.98f * TileHalfSize; // units; the latter of a tile
    const Field& field = *Field::Instance();
    _overlapped.clear();
    for (const MovingTile* wall : _tiles.Cells())
    {
        if (wall->GetType() != TileType::Wall)
            continue;
        const Vec2 middle = wall->Position();
        // Taken slightly smaller than a tile, so that a wall standing exactly on one tile does not
        // also touch its neighbours.
        const Cell first = CellOf(middle - Vec2{Half, Half}),
                   last = CellOf(middle + Vec2{Half, Half});
        // Away is how far the wall's middle lies right of or above the tile's. At 0.05 the wall
        // covers it alone; at 0.2 only together with the platform's wall on the left or below,
        // which fills the rest. At -0.2 this wall does not count, and the tile is left to the next
        // wall on the right or above, if there is one.
        const auto isCovered = [&](float away, Cell before) {
            return away >= -Room && (away <= Room || IsWall(wall->Place() - before));
        };
        for (int row = first.Row; row <= last.Row; ++row)
            for (int column = first.Column; column <= last.Column; ++column)
            {
                Tile* tile = field.GetTile(Cell{column, row});
                // Tiles that nobody could walk on anyway are left out, except those with a
                // barricade, which has to be found to be broken.
                if (!tile || !(tile->IsUnitPassable(false) || tile->HasBarricade()) ||
                    !isCovered(middle.X - tile->Position().X, {1, 0}) ||
                    !isCovered(middle.Y - tile->Position().Y, {0, 1}))
                    continue;
                _overlapped.push_back(tile->GetCell());
                // Either slot may be empty; the cast then gives null and is passed over.
                for (ITileTrap* trap : {tile->TrapInstallableBarricade(), tile->InstalledTrap()})
                    if (auto* barricade = dynamic_cast<Trap_Barricade*>(trap);
                        barricade && !IsFakeWall())
                        barricade->Crush();
            }
    }
}

// ---------------------------------------------------------------------------- seen, heard and told

void MovingPlatform::ShowDust(Vec2 way, float speed)
{
    constexpr float PerSecond = 15; // for each edge at full speed
    struct Edge
    {
        Vec2 Place, Ahead;
    };
    std::vector<Edge> edges;
    const auto isOnGround = [](const MovingTile& tile) { // and not still in the rock
        const Tile* ground = Field::Instance()->GetTile(tile.Position());
        return ground && ground->IsUnitPassable(false);
    };
    // Only edges without another wall of the platform beside them give dust. The step stands twice
    // in the list, which doubles its chance of being drawn.
    for (Cell step : StepsOf(way))
        for (const MovingTile* tile : _tiles.Cells())
            if (tile->GetType() == TileType::Wall && isOnGround(*tile))
                for (Cell side : {step, step, Cell{} - step}) // twice as much ahead as behind
                    if (const Vec2 ahead = DirectionOf(side); !IsWall(tile->Place() + side))
                        edges.push_back({tile->Position() + ahead * TileHalfSize, ahead});
    // The eased speed as a share of the full one, so dust is thin while it starts or stops.
    const float share = _data.MoveSpeed > 0 ? speed / _data.MoveSpeed : 0;
    // Two walls side by side, moving straight ahead, give 6 entries and thus 90 particles a second
    // at full speed. A frame of 1/60 second adds 1.5: one appears now, and a half is owed to the
    // next frame.
    _dust += share * PerSecond * Time::Game.Delta * static_cast<float>(edges.size());
    for (; _dust >= 1 && !edges.empty(); --_dust)
    {
        const Edge edge = Looks::Random().Item(edges);
        EffectManager::SpawnMovingWallParticle(
            edge.Place, {.Count = 1, .Direction = edge.Ahead, .Speed = speed});
    }
}

void MovingPlatform::PlaySound()
{
    constexpr float Loudness = 0.6f;
    if (!IsMoving())
        _rumble = {};
    else if (!_rumble)
        _rumble = LoopingSound("platform", 0);
    _rumble->SetVolume(Loudness * Sound::VolumeAt(Position()));
}

bool MovingPlatform::WaitsForGold() const
{
    using enum InGameEventData::EventConditionType;
    // One condition about gold among several is enough, but only as long as it still waits.
    return IsWaiting() &&
           std::ranges::any_of(_data.UncoverConditions, [](const InGameEventData& condition) {
               return condition.EventCondition == GoldGreaterOrEqual ||
                      condition.EventCondition == GoldGained;
           });
}

// Whoever has lost his last life finds nothing any more.
void MovingPlatform::CheckConditions()
{
    const GameManager* manager = GameManager::Instance();
    if (!IsWaiting() || !manager || manager->IsOver() || manager->Life() <= 0)
        return;
    const InGameEventSource& battle = GameManager::Conditions();
    // All conditions must hold in the same frame. The list is not empty here, since IsWaiting
    // requires at least one.
    for (const InGameEventData& condition : _data.UncoverConditions)
        if (!condition.Check(battle))
            return;
    if (IsFakeWall())
        StartRoutine(Coroutine_Uncover());
    else
    {
        // Must come before the flag is cleared, because Activate does nothing for a platform that
        // is not manual. Clearing it also ends IsWaiting, so this happens once.
        Activate();
        _data.IsManuallyActivated = false; // from now on it goes by itself
        constexpr float Reading = 6; // seconds: whoever misses it has his traps in the wrong place
        Battle::Tell(&BattleScreen::OnWallSetOut);
        Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                     TextManager::GetLocalizedText("@UI_WallSetsOut"), Reading);
    }
}

// Who plays on without end is spared them in the end.
void MovingPlatform::CheckEndless()
{
    const GameManager* manager = GameManager::Instance();
    const SpawnManager* spawner = SpawnManager::Instance();
    // With a limit of 30 it stops from CurrentWave 29 on. Turn asks this only when a round is
    // complete, so it never halts midway.
    if (!manager || manager->Goal() != VictoryCondition::Endless || !spawner ||
        spawner->CurrentWave() < GameConstants::MovingPlatformWaveLimit - 1)
        return;
    // LateStep checks this before the delays, so a rest that Turn sets afterwards no longer
    // matters.
    _isStopped = true;
    Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                 TextManager::GetLocalizedText("@UI_Endless_MovingWallStopped"), MessageTime);
}

Routine MovingPlatform::Coroutine_Uncover()
{
    constexpr float FadeTime = 0.5f; // seconds
    const auto clear = [this] {
        for (MovingTile* tile : _tiles.Cells())
            Field::Instance()->ClearTile(*tile, Field::Leaving::Refunded);
    };
    // Set before the first wait, so that IsWaiting is false during the fade and CheckConditions
    // starts no second routine.
    _isUncovered = true;
    _overlapped.clear(); // whoever has waited below it stands free
    clear();
    // Decorations hidden under its walls wake up. IsBlockingFieldTile goes by the data and not by
    // _isUncovered, so it still answers for the old places.
    for (Tile* tile : Field::Instance()->Tiles())
        if (tile->InstalledDecoration() && IsBlockingFieldTile(tile->GetCell()))
            tile->InstalledDecoration()->GetDecorationObject().SetActive(true);
    Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Discovery,
                 TextManager::GetLocalizedText("@UI_SecretAreaRevealed"), MessageTime);
    GameManager::PlayUnlockedTune();
    for (Passage way(Time::Game, FadeTime); way.GoesOn(); co_await NextFrame())
        for (MovingTile* tile : _tiles.Cells())
            tile->SetAlpha(1 - way);
    clear(); // as long as one saw it, one could build on it
    // OnDestroy then takes it off the field.
    GetObject().Destroy();
}
