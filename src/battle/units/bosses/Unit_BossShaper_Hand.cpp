// How the hand walks: the body wanders, and the fingers see to it that they stand well.
#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "battle/units/bosses/Unit_BossShaper.h"
#include "battle/units/bosses/Unit_BossShaper_Leg.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

#include <numeric>

// ------------------------------------------------------------------------------------ its fingers

std::vector<Vec2> Unit_BossShaper::GenerateAnchorOffsets(int count, float radius)
{
    // The angles are relative to the heading, which AnchorOf adds later. Four feet stand at 45,
    // 135, 225 and 315 degrees, five at 0, 72, 144, 216 and 288, and three at 90, 210 and 330. For
    // a count of 0 the result is empty.
    const float start = count < 4 ? 90 : count == 4 ? 45 : 0; // degrees
    std::vector<Vec2> offsets;
    for (int i = 0; i < count; ++i)
        offsets.push_back(Vec2{radius, 0}.Turned(start + 360 * static_cast<float>(i) /
                                                             static_cast<float>(count)));
    return offsets;
}

// Tries every order and keeps the one with the smallest sum of squared distances. Entry i of the
// result is the index in newOffsets for leg i, so newOffsets must be at least as long as
// currentOffsets. The work grows with the factorial, 24 orders for four legs and 120 for five,
// which suits only a handful.
std::vector<int>
Unit_BossShaper::FindOptimalAnchorAssignment(const std::vector<Vec2>& currentOffsets,
                                             const std::vector<Vec2>& newOffsets)
{
    std::vector<int> order(currentOffsets.size());
    // Has to start in ascending order: next_permutation stops after the last order and would skip
    // those before the start.
    std::iota(order.begin(), order.end(), 0);
    std::vector<int> best = order;
    float least = std::numeric_limits<float>::max();
    do
    {
        float cost = 0;
        for (std::size_t i = 0; i < order.size(); ++i)
            cost += (currentOffsets[i] - newOffsets[static_cast<std::size_t>(order[i])])
                        .SquaredLength();
        if (cost < least)
        {
            least = cost;
            best = order;
        }
    } while (std::next_permutation(order.begin(), order.end()));
    return best;
}

// Leaves out empty references and destroyed legs. The pointers are meant for use at once, so ask
// again after a frame has passed.
std::vector<Unit_BossShaper_Leg*> Unit_BossShaper::StandingLegs() const
{
    std::vector<Unit_BossShaper_Leg*> standing;
    for (const auto& leg : _legs)
        if (leg && !leg->IsDestroyed())
            standing.push_back(leg.Get());
    return standing;
}

Vec2 Unit_BossShaper::AnchorOf(const Unit_BossShaper_Leg& leg) const
{
    // The offset turns with the hand, so a foot at (0.6, 0) belongs 0.6 units straight ahead,
    // whichever way that is.
    return Position() + leg.AnchorOffset().Turned(_heading);
}

Routine Unit_BossShaper::SpawnLegsSequentially()
{
    // Tiles already promised to earlier feet, so that no two fingers step onto the same one.
    std::vector<const Tile*> occupied;
    for (int i = 0; i < _legCount; ++i)
    {
        const Vec2 anchor =
            GenerateAnchorOffsets(_legCount, _legAnchorRadius)[static_cast<std::size_t>(i)];
        auto* leg = ::SpawnAt<Unit_BossShaper_Leg>("Unit_BossShaper_Leg", Position(),
                                                   Units::Instance()->GetObject(), this,
                                                   _legHPMultiplier * MaxHP(), anchor);
        if (!leg)
            co_return;
        _legs.emplace_back(leg);
        leg->UpdateIK(Visual().BodyPosition());
        // The finger starts at the body and steps out to a free tile near its anchor. Without such
        // a tile the foot is put on the anchor itself, whatever lies there.
        const Tile* tile = FindNearestAvailableTile(AnchorOf(*leg), _stepSearchRadius, occupied);
        if (tile)
        {
            leg->TryStartStep(tile->Position(), _stepSpeed);
            occupied.push_back(tile);
        }
        else
            leg->PlaceFoot(AnchorOf(*leg));
        co_await NextFrame();
    }
    SetPlainMoveSpeed(_pentapodMoveSpeed);
    // This ends SpawningLegs. Until then UpdatePentapod neither walks nor calls StepLegs, which
    // would interfere with these first steps.
    MoveToBody(GetValidRandomWanderPoint());
}

void Unit_BossShaper::OnLegDestroyed()
{
    // The loss adds up, as the product is stored: a speed of 1 becomes 0.9 and then 0.81. The
    // limit of steps at a time stays at 1 or more, or the hand could no longer lift a finger.
    constexpr float Slower = 0.9f;
    ++_destroyedFeetCount;
    SetPlainMoveSpeed(_pentapodMoveSpeed *= Slower);
    _maxSimultaneousSteps = std::max(_maxSimultaneousSteps - 1, 1);
    Sound::Play("worm_roar", Position());
    ReassignLegAnchors();
}

void Unit_BossShaper::ReassignLegAnchors()
{
    // The lost leg must count as destroyed by now, or it would still get a place. Say the one at 0
    // degrees of five is gone: those at 72, 144, 216 and 288 move to 45, 135, 225 and 315. Only
    // the anchors change here; StepLegs brings the feet after them.
    const std::vector<Unit_BossShaper_Leg*> legs = StandingLegs();
    std::vector<Vec2> current;
    for (const Unit_BossShaper_Leg* leg : legs)
        current.push_back(leg->AnchorOffset());
    const auto offsets = GenerateAnchorOffsets(static_cast<int>(legs.size()), _legAnchorRadius);
    const std::vector<int> assignment = FindOptimalAnchorAssignment(current, offsets);
    for (std::size_t i = 0; i < legs.size(); ++i)
        legs[i]->SetAnchorOffset(offsets[static_cast<std::size_t>(assignment[i])]);
}

Tile* Unit_BossShaper::FindNearestAvailableTile(Vec2 centre, float radius,
                                                const std::vector<const Tile*>& occupied)
{
    // Rounded up, so the search may reach past the radius by less than a tile: 0.7 with tiles of
    // 0.2 would give 4 rings.
    const int rings = static_cast<int>(std::ceil(radius / TileSize));
    for (int ring = 0; ring <= rings; ++ring)
    {
        // Wider rings get more samples, 12 on the first and 18 on the second. The first fit wins,
        // so the tile is nearest by ring, and within a ring the smallest angle comes first.
        const int count = std::max(8, 6 + 6 * ring);
        for (int i = 0; i < count; ++i)
        {
            const float angle = 360 * static_cast<float>(i) / static_cast<float>(count);
            Tile* tile = Field::Instance()->GetTile(
                centre + Vec2{TileSize * static_cast<float>(ring), 0}.Turned(angle));
            if (tile && tile->IsUnitPassable(false) && !Contains(occupied, tile))
                return tile;
        }
    }
    return nullptr;
}

// At most so many are in the air, and no two share a tile. The slower the gait, the more rarely
// they step.
void Unit_BossShaper::StepLegs()
{
    const Vec2 body = Visual().BodyPosition();
    const std::vector<Unit_BossShaper_Leg*> legs = StandingLegs();
    std::vector<const Tile*> occupied;
    int inTheAir = 0;
    for (const Unit_BossShaper_Leg* leg : legs)
    {
        occupied.push_back(Field::Instance()->GetTile(leg->Position()));
        inTheAir += leg->IsStepping();
    }
    const bool isMoving = _pentapodState == PentapodState::MovingToWanderPoint;
    // Where the body will be after its next bit of way. A foot too close to that has to move even
    // if it stands well.
    const Vec2 next =
        Position() + (_movementTarget - Position()).Normalized() * (MoveSpeed() * Time::Game.Delta);
    for (Unit_BossShaper_Leg* leg : legs)
    {
        const Vec2 anchor = AnchorOf(*leg), foot = leg->Position();
        const float distance = Distance(foot, anchor);
        const bool isResting = leg->IsAnchored && !leg->IsStepping();
        // Both limits grow with the slowing. At 2 a foot must be more than 0.2 units off and have
        // stood for more than 0.6 seconds, instead of 0.1 and 0.3. A foot in the way doesn't wait
        // for either.
        const bool isFar = distance > _stepThresholdEnter * _gaitSlowing &&
                           leg->SinceLastStep() > _legStepCooldown * _gaitSlowing;
        const bool isInTheWay = isMoving && Distance(next, foot) < _minBodyFootDistance;
        if (_pentapodState != PentapodState::FrozenAfterSpawning && isResting &&
            (isFar || isInTheWay) && inTheAir < _maxSimultaneousSteps)
        {
            const Tile* tile = FindNearestAvailableTile(anchor, _stepSearchRadius, occupied);
            if (tile && tile->Position() != foot &&
                leg->TryStartStep(tile->Position(), _stepSpeed / _gaitSlowing))
            {
                // Counted at once, so that the legs after this one in the loop respect the limit
                // and the tile just taken.
                ++inTheAir;
                occupied.push_back(tile);
            }
        }
        // A foot at rest this close to its anchor is anchored, which it must be before it may
        // step.
        if (distance < _stepThresholdExit * _gaitSlowing && !leg->IsStepping())
            leg->IsAnchored = true;
        // Done even when no foot moves, because the body goes on and turns above them.
        leg->UpdateIK(body);
    }
}

// --------------------------------------------------------------------------------------- its body

void Unit_BossShaper::UpdatePentapod()
{
    // Comes first, since the anchors that StepLegs compares with depend on the heading.
    UpdateHeading();
    _stateTimer -= Time::Game.Delta;
    switch (_pentapodState)
    {
    case PentapodState::SpawningLegs:
        for (Unit_BossShaper_Leg* leg : StandingLegs())
            leg->UpdateIK(Visual().BodyPosition());
        return;
    case PentapodState::MovingToWanderPoint:
        UpdateWalk();
        break;
    case PentapodState::LookAround:
        LookAround();
        if (_stateTimer > 0)
            break;
        // It turns towards the first finish point of its route before it hatches. Without a route
        // it keeps the heading it was turning to.
        if (const RouteInfo* route = GetRouteInfo(); route && !route->FinishPoints.empty())
            HeadTo(PathfindingLibrary::CentreOf(
                Cell{route->FinishPoints.front()->Col(), route->FinishPoints.front()->Row()}));
        _spawnedInBurst = 0;
        Enter(PentapodState::Spawning, 0.2f);
        break;
    case PentapodState::Spawning:
        UpdateSpawning();
        break;
    case PentapodState::FrozenAfterSpawning:
        if (_stateTimer <= 0)
        {
            // Remembers where the gait stands, so that the recovery begins there without a jump.
            _gaitSlowingStart = _gaitSlowing;
            Enter(PentapodState::PostSpawnLookAround, 3);
        }
        break;
    case PentapodState::PostSpawnLookAround:
    {
        constexpr float RampDown = 5; // seconds
        _gaitSlowingTimer += Time::Game.Delta;
        // The ramp takes 5 seconds but the state lasts 3, so from 2 it comes down to about 1.4
        // before MoveToBody sets it to 1.
        _gaitSlowing = Lerp(_gaitSlowingStart, 1, std::min(_gaitSlowingTimer / RampDown, 1.0f));
        LookAround();
        if (_stateTimer <= 0)
            MoveToBody(GetValidRandomWanderPoint());
        break;
    }
    }
    StepLegs();
}

void Unit_BossShaper::Enter(PentapodState state, float seconds)
{
    _pentapodState = state;
    _stateTimer = seconds;
    // With the sub-timer at 0, LookAround picks a direction in its first frame. The gait timer
    // starts anew for the ramps; the slowing itself is left as it is.
    _lookAroundSubTimer = _gaitSlowingTimer = 0;
}

// Turned as by a spring that doesn't swing.
void Unit_BossShaper::UpdateHeading()
{
    const float seconds = Time::Game.Delta, omega = 2 / _rotationSmoothTime, x = omega * seconds;
    // Stands in for e to the power of -x and stays stable in long frames. With a smooth time of
    // 0.5 omega is 4, so a frame of 0.02 seconds gives x = 0.08 and a decay of about 0.923.
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const float most = _rotationSpeed * _rotationSmoothTime;
    // The remainder takes the short way round: from 170 to -170 it is 20 degrees onwards, not 340
    // back. The clamp, 40 * 0.5 = 20 degrees, keeps a long turn from going much faster than the
    // rotation speed. The heading itself isn't wrapped and may pass 360.
    const float left = std::clamp(std::remainder(_heading - _targetHeading, 360.0f), -most, most);
    const float swing = (_rotationVelocity + omega * left) * seconds;
    _rotationVelocity = (_rotationVelocity - omega * swing) * decay;
    _heading += (left + swing) * decay - left;
    SetFront(Vec2{1, 0}.Turned(_heading));
}

void Unit_BossShaper::LateUpdate()
{
    // The picture is unturned at a heading of -90, the one it starts with.
    if (_isPentapod && !IsDead())
        Visual().Body().GetTransform().SetLocalRotation(_heading + 90);
}

void Unit_BossShaper::HeadTo(Vec2 place)
{
    // If it stands on the place already, there is no direction to take and the old target heading
    // stays.
    if (const Vec2 way = (place - Position()).Normalized(); way != Vec2{})
        _targetHeading = way.Angle();
}

void Unit_BossShaper::MoveToBody(Vec2 place)
{
    // Sets the state without Enter, as a walk has no time limit; it ends by arriving or by getting
    // stuck.
    _pentapodState = PentapodState::MovingToWanderPoint;
    _gaitSlowing = 1;
    _movementTarget = place;
    HeadTo(place);
    _stuckTimer = 0;
    _prevDistToTarget = Distance(Position(), place);
}

void Unit_BossShaper::UpdateWalk()
{
    constexpr float Near = 0.1f, Progress = 0.005f, Patience = 1.5f; // units; seconds
    const float distance = Distance(Position(), _movementTarget);
    if (distance < Near)
        return Enter(PentapodState::LookAround, 3);
    // No farther than what is left, so it can't overshoot and swing about its target.
    const float way = std::min(MoveSpeed() * Time::Game.Delta, distance);
    SetPosition(Position() + (_movementTarget - Position()).Normalized() * way);
    // The mark moves only when 0.005 units have been gained on it, so slow progress adds up: at
    // 0.002 a frame the third frame counts. After more than 1.5 seconds without that gain it picks
    // another place.
    if (distance < _prevDistToTarget - Progress)
    {
        _prevDistToTarget = distance;
        _stuckTimer = 0;
    }
    else if ((_stuckTimer += Time::Game.Delta) > Patience)
        MoveToBody(GetValidRandomWanderPoint());
}

void Unit_BossShaper::LookAround()
{
    constexpr float Interval = 1.5f, MostTurn = 80; // seconds; degrees
    if ((_lookAroundSubTimer -= Time::Game.Delta) > 0)
        return;
    _lookAroundSubTimer = Interval;
    // Measured from the present heading and below 180 degrees, so it turns to the side that was
    // drawn.
    _targetHeading = _heading + Battle::Random().Range(-MostTurn, MostTurn);
}

void Unit_BossShaper::UpdateSpawning()
{
    constexpr int Brood = 20;
    constexpr float Interval = 0.2f, RampUp = 3, FreezeTime = 5, Slowest = 2; // seconds; factor
    _gaitSlowingTimer += Time::Game.Delta;
    // The gait slows from 1 to 2 within 3 seconds, being 1.5 halfway. Twenty hatchings 0.2 seconds
    // apart take about 4, so it is at its slowest before the last.
    _gaitSlowing = 1 + std::min(_gaitSlowingTimer / RampUp, 1.0f);
    if (_spawnedInBurst >= Brood)
    {
        _gaitSlowing = Slowest;
        Enter(PentapodState::FrozenAfterSpawning, FreezeTime);
    }
    else if (_stateTimer <= 0)
    {
        SpawnSingleMinion();
        _stateTimer = Interval;
        ++_spawnedInBurst;
    }
}

// The hand walks over pits and rock. Its brood appears where the nearest ground ends.
void Unit_BossShaper::SpawnSingleMinion()
{
    constexpr float Farthest = 2; // units
    const Vec2 place = Position() + Battle::Random().InUnitDisc() * TileSize;
    // No tiles are excluded, as several of the brood may share one. If there is no ground within
    // reach, they appear at the drawn place itself.
    const Tile* ground = FindNearestAvailableTile(place, Farthest, {});
    if (Unit* hatched = Units::Spawn(
            _summonUnitType,
            ground ? Field::Instance()->Walk(ground->Position(), place, false) : place, Route()))
        hatched->ComesForEver = true;
    Sound::Play("firebat_egg_install", Position(), 0.6f, Looks::Random().Range(0.8f, 1.2f));
}

// Somewhere in the middle of the map, and neither at a portal nor at an entrance.
Vec2 Unit_BossShaper::GetValidRandomWanderPoint() const
{
    constexpr int Attempts = 50;
    constexpr float FromPortals = 1.8f, FromEntrances = 0.8f, Concession = 0.01f; // units
    Field& field = *Field::Instance();
    // The middle half of each side: on a map 40 tiles wide, between 10 and 30 tiles from the edge.
    const auto random = [&field] {
        Random& chance = Battle::Random();
        return Vec2{chance.Range(0.25f, 0.75f) * static_cast<float>(field.Width()),
                    chance.Range(0.25f, 0.75f) * static_cast<float>(field.Height())} *
               TileSize;
    };
    const auto isFarFrom = [](Vec2 place, const std::vector<IPathfindingTile*>& tiles,
                              float least) {
        return std::all_of(tiles.begin(), tiles.end(), [&](const IPathfindingTile* tile) {
            return Distance(PathfindingLibrary::CentreOf(Cell{tile->Col(), tile->Row()}), place) >=
                   least;
        });
    };
    for (int i = 0; i < Attempts; ++i)
    {
        const Vec2 place = random();
        // Each failed attempt asks for a little less. By the fiftieth it is 0.49 units, so 1.31
        // from portals and 0.31 from entrances will do.
        const float less = Concession * static_cast<float>(i);
        bool isGood = isFarFrom(place, field.StartPoints(), FromEntrances - less);
        // Routes numbered from SPECIAL_BISON on don't count here, so their finish points may be
        // close.
        for (const auto& [index, route] : field.GetRouteInfos())
            isGood &= index >= PathfindingManager::SPECIAL_BISON ||
                      isFarFrom(place, route->FinishPoints, FromPortals - less);
        if (isGood)
            return place;
    }
    // After fifty failures it takes a place with no check of distance, so the hand has somewhere
    // to go in any case.
    return random();
}
