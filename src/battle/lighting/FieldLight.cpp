/*
 * Works out where a light on the field is cut off and which rounds of colour it lays down. Update
 * finds the centre, gathers walls, pits, obstacles and units around it, and tells whether the
 * shadows differ from last time. AppendPools describes the rounds around that same centre, so it
 * belongs after Update. Setters and terrain changes that alter the shadows only set _isDirty, and
 * the next Update does the work. Shadows are kept relative to _center, so a light that moves has
 * them built again.
 */
#include "battle/lighting/FieldLight.h"

#include "battle/grid/Field.h"
#include "battle/grid/Obstacle.h"
#include "battle/lighting/FieldLightParticle.h"
#include "battle/lighting/ShadowCaster.h"
#include "engine/core/Contains.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(FieldLight, Component, _radius, _color, _useFlicker, _flickerScale, _useAdditiveLight,
          _additiveIntensity, _additiveLayer, _lightSpriteType, _lightSprite, _visibleOnAbyss,
          _castToMovingWall, _castToObstacles, _castToUnits, _useParticle);

namespace
{
using GameConstants::TileHalfSize, GameConstants::TileSize;

constexpr float ObstacleShadowLength = 0.24f, UnitShadowLength = 0.16f; // units, at most
constexpr float GlowShare = 0.4f; // of the intensity, so that lines on the ground stay dark
constexpr Vec2 Ankles{0, -0.06f}; // of a creature, from its middle

std::vector<FieldLight*> Lights; // that are on

bool StopsLight(const Tile& tile)
{
    const ITileDecoration* decoration = tile.InstalledDecoration();
    return tile.IsBlocked() || (decoration && decoration->StopsLight());
}

// The cells that a square around a place touches.
struct CellRange
{
    Cell First, Last;

    CellRange(Vec2 centre, float radius)
        : First{CellAt(centre.X - radius), CellAt(centre.Y - radius)},
          Last{CellAt(centre.X + radius), CellAt(centre.Y + radius)}
    {}
    // Rounds down, not towards zero, so that a place just left of or below the origin falls into
    // cell -1 and not into cell 0.
    static int CellAt(float place) { return static_cast<int>(std::floor(place / TileSize)); }
    bool Contains(Cell cell, int margin = 0) const
    {
        return cell.Column >= First.Column - margin && cell.Column <= Last.Column + margin &&
               cell.Row >= First.Row - margin && cell.Row <= Last.Row + margin;
    }
};
} // namespace

const std::vector<FieldLight*>& FieldLight::All() { return Lights; }
FieldLight::~FieldLight() { std::erase(Lights, this); }
void FieldLight::OnDisable() { std::erase(Lights, this); }
void FieldLight::OnEnable()
{
    Lights.push_back(this);
    // Repeats the limit of SetRadius for a radius that was set without it.
    _radius = std::min(_radius, 2 * SegmentSize);
    _isDirty = true; // nobody has told it of changes meanwhile
}

void FieldLight::SetRadius(float radius)
{
    // Half the radius is what shines, so twice SegmentSize, 2.56 units, gives the longest reach of
    // 1.28.
    _radius = std::min(radius, 2 * SegmentSize);
    _isDirty = true;
}

void FieldLight::SetVisibleOnAbyss(bool isVisible)
{
    _visibleOnAbyss = isVisible;
    _isDirty = true;
}

void FieldLight::SetAdditive(Color color, float intensity, AdditiveLayerType layer)
{
    _useAdditiveLight = true;
    _color = color;
    _additiveIntensity = std::clamp(intensity, 0.f, 1.f);
    _additiveLayer = layer;
}

void FieldLight::Flicker()
{
    // With a scale of 0.1 this lies between 0.9 and 1: a flicker only ever shrinks the pool, and
    // leaves the shadows as they are.
    if (_useFlicker)
        _flicker = Looks::Random().Range(1 - _flickerScale, 1);
}

// --------------------------------------------------------------------------------------- shadows

// A light that hangs on a wall shines from before it.
Vec2 FieldLight::PixelPerfectCenter(const Field& field) const
{
    constexpr float DeepestInWall = 0.1f, BeforeWall = 0.07f; // units
    Vec2 place = Position();
    if (const Tile* tile = field.GetTile(place); tile && StopsLight(*tile))
    {
        float depth = DeepestInWall;
        Vec2 out;
        for (const LightSide side :
             {LightSide::Down, LightSide::Right, LightSide::Up, LightSide::Left})
        {
            const Cell step = StepOf(side);
            const Vec2 way{static_cast<float>(step.Column), static_cast<float>(step.Row)};
            // How far the place is from the tile's face on that side. A light 0.05 units inside
            // the lower face moves by 0.05 + 0.07 and ends 0.07 before the wall. One that is 0.1
            // or deeper from every open face stays where it is, and so does one whose neighbouring
            // tiles all stop light. Of several faces the nearest wins, as depth shrinks with each
            // find.
            const float toFace = TileHalfSize - Dot(place - tile->Position(), way);
            const Tile* open = field.GetTile(tile->GetCell() + step);
            if (toFace < depth && open && !StopsLight(*open))
            {
                depth = toFace;
                out = way * (toFace + BeforeWall);
            }
        }
        place += out;
    }
    // Cuts off what is finer than a hundredth of a unit, so that a light which drifts by less
    // mostly keeps its centre and Update need not rebuild its shadows.
    return {std::trunc(place.X * 100) * 0.01f, std::trunc(place.Y * 100) * 0.01f};
}

Vec2 FieldLight::LightPosition() const
{
    Vec2 sum;
    float count = 0;
    for (const auto& particle : _particles)
        if (particle)
        {
            sum += particle->Position();
            ++count;
        }
    // The mean of the flames, so that the nearest units are judged from where the light seems to
    // burn. Without any it is the light's own place, which also avoids dividing by zero.
    return count > 0 ? sum / count : Position();
}

// A wall joins its neighbours, so those beside its range count as well.
void FieldLight::OnTerrainUpdate(const Tile& tile)
{
    // Measured from the centre of the last Update. The flag is only ever raised here, so a tile
    // out of range can't undo an earlier change.
    _isDirty |= CellRange(_center, Reach()).Contains(tile.GetCell(), 1);
}

// The order matters: the walls are looked up around the new _center, and BuildShadow must be done
// before FindUnitShadows, which asks _shadow which units are hidden. Units are looked at again
// only when they may have moved or the shadows around them have changed. The result tells the
// caller that the light's square in the atlas is out of date.
bool FieldLight::Update(const Field& field, const Surroundings& around)
{
    const Vec2 center = PixelPerfectCenter(field);
    const bool isStale = _isDirty || center != _center;
    if (isStale)
    {
        _isDirty = false;
        _center = center;
        FindWallsInRange(field);
    }
    const bool haveWallsMoved = _castToMovingWall && FindMovingWallsInRange(around);
    if (isStale || haveWallsMoved)
        BuildShadow();
    const bool isDue = isStale || haveWallsMoved || around.HaveUnitsMoved;
    const bool haveUnitsMoved = _castToUnits && isDue && FindUnitShadows(around.Units);
    return isStale || haveWallsMoved || haveUnitsMoved;
}

void FieldLight::BuildShadow()
{
    // Starts from an empty shadow each time, since fixed and moving walls go into one shape and
    // neither can be taken out again alone.
    _shadow = LightShadow(Reach());
    _shadow.Add(_walls);
    for (const auto& wall : _movingWalls)
        _shadow.Add(LightShadow::BlockOf(wall, _center));
    _mesh.Clear();
    _shadow.AppendTo(_mesh);
}

// Beyond the field, all is wall.
void FieldLight::FindWallsInRange(const Field& field)
{
    const CellRange range(_center, Reach());
    // One more cell on every side, so that walls at the edge know their neighbours. If the range
    // runs from column 3 to 5, the corner is 2 and the size 5 - 2 + 2 = 5, which gives columns 2
    // to 6.
    const Cell corner = range.First - Cell{1, 1}, size = range.Last - corner + Cell{2, 2};
    LightShadow::Block block{FieldGrid::CornerOf(corner) - _center,
                             Grid<char>(size.Column, size.Row, true)};
    _staticShadows.clear();
    for (std::size_t i = 0; i < block.IsSolid.Cells().size(); ++i)
    {
        const Cell cell = corner + block.IsSolid.CellAt(i);
        const Tile* tile = field.GetTile(cell);
        // The grid was filled with true, so a cell without a tile stays solid.
        if (!tile)
            continue;
        block.IsSolid.Cells()[i] = StopsLight(*tile);
        // The extra cells at the rim count only as walls; pits and obstacles there are out of
        // reach.
        if (!range.Contains(cell))
            continue;
        if (tile->IsHole && !_visibleOnAbyss)
            _staticShadows.push_back(
                ShadowSprite::OfPit(tile->GetLavaState(), _center, tile->Position()));
        const Obstacle* obstacle = _castToObstacles ? tile->InstalledObstacle() : nullptr;
        const Sprite* body = obstacle ? obstacle->MainSprite() : nullptr;
        if (!body || !body->GetSprite().IsNonEmpty())
            continue;
        // An obstacle throws a shadow only if the collection of its own picture has one by this
        // name; otherwise IdOf gives a negative number and nothing is added.
        const std::string shadow = "shadow_" + std::string(body->GetSprite().Name());
        const Collection& pictures = *body->GetSprite().GetCollection();
        if (const int id = pictures.IdOf(shadow); id >= 0)
            _staticShadows.push_back(ShadowSprite::Thrown(
                pictures.At(id), _center, body->Position(), _radius, ObstacleShadowLength));
    }
    _walls = std::move(block);
}

bool FieldLight::FindMovingWallsInRange(const Surroundings& around)
{
    // With none now and none before, nothing can have changed. If only the old list has some, the
    // search goes on, so that their shadows are taken away.
    if (around.MovingWalls.empty() && _movingWalls.empty())
        return false;
    std::vector<std::vector<Vec2>> near;
    // The places are centres of cells, so a wall whose centre is up to half a tile outside can
    // still reach in. One cell in range brings in its whole platform.
    const Rect reached = Rect::Around(_center, Vec2{Reach(), Reach()} * 2).Grown(TileHalfSize);
    for (const auto& wall : around.MovingWalls)
        if (std::any_of(wall.begin(), wall.end(),
                        [&](Vec2 place) { return reached.Contains(place); }))
            near.push_back(wall);
    // Compares exact places, so a platform that stands still costs no rebuild.
    if (near == _movingWalls)
        return false;
    _movingWalls = std::move(near);
    return true;
}

// The nearest ones that it sees throw shadows, and all that did before, so that none jumps.
bool FieldLight::FindUnitShadows(const std::vector<Surroundings::Unit>& units)
{
    struct Seen
    {
        Surroundings::Unit Unit;
        float SquaredDistance;
    };
    static std::vector<Seen> seen; // keeps its memory
    seen.clear();
    const Vec2 from = LightPosition();
    // Distance is measured from the flames, but Hides gets the place relative to _center, because
    // that is where _shadow has its origin.
    for (const auto& unit : units)
        if (const float distance = (unit.Place - from).SquaredLength();
            distance < Reach() * Reach() && !_shadow.Hides(unit.Place - _center))
            seen.push_back({unit, distance});
    if (seen.empty() && _unitShadows.empty())
        return false;
    // Stable, so that units equally far away keep their order. Otherwise the list could differ
    // from the last one with nothing moved, and the square would be painted for nothing.
    std::stable_sort(seen.begin(), seen.end(), [](const Seen& one, const Seen& other) {
        return one.SquaredDistance < other.SquaredDistance;
    });

    std::vector<ShadowSprite> shadows;
    std::vector<std::int64_t> numbers;
    for (const auto& [unit, distance] : seen)
    {
        const std::int64_t number = unit.Who->GetObject().Number();
        const bool hadOne = Contains(_unitsWithShadow, number);
        // The limit holds back only newcomers. With ten shadows already chosen, an eleventh unit
        // is left out if it had none last time, but keeps its shadow if it had one, so the list
        // may grow beyond ten.
        if ((shadows.size() >= MostNewUnitShadows && !hadOne) || !unit.Who->Shadow().IsNonEmpty())
            continue;
        numbers.push_back(number);
        shadows.push_back(ShadowSprite::Thrown(unit.Who->Shadow().Frame(), _center,
                                               unit.Place + Ankles, _radius, UnitShadowLength));
    }
    // Stored even if the shadows turn out equal, as it decides who counts as a newcomer next time.
    _unitsWithShadow = std::move(numbers);
    if (shadows == _unitShadows)
        return false;
    _unitShadows = std::move(shadows);
    return true;
}

// ----------------------------------------------------------------------------------------- pools

bool FieldLight::AddLightParticle(FieldLightParticle& particle)
{
    if (!_useParticle || Contains(_particles, &particle))
        return false;
    _particles.push_back(&particle);
    return true;
}

void FieldLight::RemoveLightParticle(FieldLightParticle& particle)
{
    std::erase(_particles, Ref<FieldLightParticle>(&particle));
}

void FieldLight::AppendPools(std::vector<Pool>& pools) const
{
    const Color tint = _lightColor * _color;
    // A light alpha of 1 and an intensity of 0.5 give the glow an alpha of 0.5 * 0.4 = 0.2. Alpha
    // 0 tells the controller to draw no glow.
    const Color glow = _useAdditiveLight
                           ? tint.WithAlpha(_lightColor.A * _additiveIntensity * GlowShare)
                           : Color{0, 0, 0, 0};
    // With None the light has no round of its own, but its particles still shine below. An empty
    // picture stands for the plain round.
    if (_lightSpriteType != SpriteType::None)
        pools.push_back(
            {_center, _center, _radius / 2 * _lightScale * _flicker, tint, glow, _additiveLayer,
             _lightSpriteType == SpriteType::Override ? _lightSprite : SerializedSprite(), Item});
    for (const auto& particle : _particles)
        if (particle && particle->Alpha() > 0)
            pools.push_back({_center, particle->Position(), particle->LightRadius(),
                             tint.WithAlpha(tint.A * particle->Alpha()),
                             glow.WithAlpha(glow.A * particle->Alpha()), _additiveLayer,
                             SerializedSprite(), Item});
}
