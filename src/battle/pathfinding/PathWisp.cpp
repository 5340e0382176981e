#include "battle/pathfinding/PathWisp.h"

#include "battle/grid/Field.h"
#include "engine/math/Looks.h"
#include "engine/math/Noise.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/particles/Line.h"

COMPONENT(PathWisp, VisualObject, _speed, _tension, _trailScale, _shakeMagnitude, _shakeSpeed,
          _trail);

using namespace PathfindingLibrary;

namespace
{
constexpr float LongestStep = 0.05f; // seconds; a long frame doesn't throw it off its way
constexpr float ProbeLength = 0.032f, NearCentre = 0.08f; // units
constexpr int TrailPoints = 40;
constexpr float TrailTime = 0.4f; // seconds from the first to the last point
constexpr float FadeTime = 0.39f; // seconds it stays after it has arrived
constexpr float Depth = -6;       // in front of everything on the field

// A curve through b and c that leaves and arrives in the direction of their neighbours.
Vec2 CurvePoint(Vec2 a, Vec2 b, Vec2 c, Vec2 d, float t, float tension)
{
    const float s = (1 - tension) * 0.5f, t2 = t * t, t3 = t2 * t;
    return b * (2 * t3 - 3 * t2 + 1) + c * (-2 * t3 + 3 * t2) + (c - a) * (s * (t3 - 2 * t2 + t)) +
           (d - b) * (s * (t3 - t2));
}
} // namespace

PathWisp* PathWisp::Spawn(Type type, Object& parent, Cell start, int routeIndex)
{
    static constexpr std::string_view Templates[] = {"Object_PathWisp", "Object_PathWisp_Highlight",
                                                     "Object_PathWisp_Flying",
                                                     "Object_PathWisp_FlyingHighlight"};
    const bool isFlying = type == Type::Flying || type == Type::FlyingHighlight;
    return ::Spawn<PathWisp>(Templates[static_cast<int>(type)], parent, start, routeIndex,
                             isFlying);
}

void PathWisp::Init(Cell start, int routeIndex, bool isFlying)
{
    Field* field = Field::Instance();
    const auto hasWay = [&](const FlowField* ways) {
        return ways && ways->Enabled && ways->GetRecentFlowVector(isFlying, start) != Blocked;
    };
    const FlowField* ways = field ? field->Paths().GetFlowField(routeIndex) : nullptr;
    const bool isBlocked = !hasWay(ways);
    if (field && isBlocked)
    {
        isFlying = false;
        ways = field->Paths().GetFlowField(PathfindingManager::SPECIAL_BARRICADE);
    }
    if (hasWay(ways))
        _path = FindPath(*ways, start, isFlying, isBlocked);
    if (_path.size() < 2)
    {
        GetObject().Destroy();
        return;
    }

    Random& random = Looks::Random();
    _chosenSpeed = random.Range(_speed.X, _speed.Y);
    _chosenTension = random.Range(_tension.X, _tension.Y);
    _noiseSeed = {random.Range(0, 100), random.Range(0, 100)};
    SetZOffset(Depth);
    SetPosition(_path.front());
    BeginSegment();
    ShowTrail();
}

// Follows the targets that a unit would follow, and keeps the tiles at which it turns.
std::vector<Vec2> PathWisp::FindPath(const FlowField& ways, Cell start, bool isFlying,
                                     bool isBlocked) const
{
    const Field& field = *Field::Instance();
    std::vector<Vec2> path{CentreOf(start)};
    const Tile* tile = field.GetTile(start);
    for (const Tile* last = nullptr; tile && tile != last && !tile->IsFinishPoint();)
    {
        last = tile;
        const Vec2 target = ways.GetRecentTargetPoint(isFlying, tile->Position());
        if (target == Vec2{})
            break;
        if (tile->IsNearFinishPoint() && tile->FinishPointID() == ways.FinishPointID())
        {
            path.push_back(target);
            break;
        }
        const Vec2 from = path.back(), step = (target - from).Normalized() * ProbeLength;
        const float distance = Distance(from, target);
        const Tile* next = field.GetTile(target);
        Vec2 probe = from + step;
        for (float walked = ProbeLength; walked < distance; walked += ProbeLength, probe += step)
        {
            const Tile* below = field.GetTile(probe);
            if (!below || below->IsFinishPoint())
                break;
            if (isBlocked && below->HasBarricade())
            {
                if (const Tile* before = field.GetTile(probe - step); before != tile)
                    path.push_back(before->Position());
                return path;
            }
            const Vec2 aside = probe - below->Position();
            if (std::abs(aside.X) < NearCentre && std::abs(aside.Y) < NearCentre &&
                ways.GetRecentTargetPoint(isFlying, below->Position()) != target)
            {
                next = below; // here the way bends
                break;
            }
        }
        if (!next || next == tile)
            break;
        path.push_back(next->Position());
        tile = next;
    }
    return path;
}

void PathWisp::BeginSegment()
{
    _segmentTime = Distance(_path[_segment], _path[_segment + 1]) / _chosenSpeed;
}

// It flies in real time, so that it shows the way in a pause as well.
void PathWisp::Update()
{
    const float passed = std::min(Time::Real.Delta, LongestStep);
    _time += passed;
    if (_arrivedAt >= 0)
    {
        ShowTrail();
        if (_time > _arrivedAt + FadeTime)
            GetObject().Destroy();
        return;
    }

    _segmentTimer += passed;
    const float share = std::clamp(_segmentTimer / std::max(_segmentTime, 1e-4f), 0.f, 1.f);
    const Vec2 from = _path[_segment], to = _path[_segment + 1];
    const Vec2 before = _segment > 0 ? _path[_segment - 1] : from;
    const Vec2 after = _segment + 2 < _path.size() ? _path[_segment + 2] : to;
    const float noiseTime = static_cast<float>(_time) * _shakeSpeed;
    const Vec2 shake = {SignedNoise({_noiseSeed.X + noiseTime, 0}),
                        SignedNoise({0, _noiseSeed.Y + noiseTime})};
    SetPosition(CurvePoint(before, from, to, after, share, _chosenTension) +
                shake * _shakeMagnitude);
    _traces.push_back({_time, Position()});
    ShowTrail();
    if (share < 1)
        return;
    if (_segment + 2 < _path.size())
    {
        ++_segment;
        _segmentTimer -= _segmentTime;
        BeginSegment();
        return;
    }
    _arrivedAt = _time;
    if (MainSprite())
        MainSprite()->SetAlpha(0);
}

void PathWisp::ShowTrail()
{
    if (!_trail)
        return;
    for (std::size_t i = 0; i < TrailPoints; ++i)
    {
        const double age = TrailTime * _trailScale * static_cast<double>(i) / (TrailPoints - 1);
        _trail->SetPoint(i, _trail->GetTransform().ToLocal(PlaceAt(_time - age)));
    }
    while (_traces.size() > 2 &&
           _traces[1].Time < _time - static_cast<double>(TrailTime * _trailScale))
        _traces.pop_front();
}

Vec2 PathWisp::PlaceAt(double time) const
{
    for (std::size_t i = 1; i < _traces.size(); ++i)
        if (time <= _traces[i].Time)
        {
            const Trace &from = _traces[i - 1], &to = _traces[i];
            const double length = to.Time - from.Time;
            const double share = length > 0 ? std::clamp((time - from.Time) / length, 0., 1.) : 0;
            return Lerp(from.Place, to.Place, static_cast<float>(share));
        }
    return Position();
}
