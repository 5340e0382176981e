/*
 * Draws the lights in two steps: the shadows of each go into a square of an atlas, then all pools
 * go onto a map of the field that the lit materials look up. LateUpdate drives it. It follows the
 * current field, gives squares to the lights in view, has them update and collects their pools,
 * and paints again only what differs from the last frame. The Glow renderers draw from the same
 * _pools, which therefore always match the map. Atlas squares outlast the frame, so a light whose
 * shadows haven't changed costs no shadow painting.
 */
#include "battle/lighting/FieldLightController.h"

#include "battle/grid/Field.h"
#include "battle/lighting/ShadowCaster.h"
#include "data/stages/TilesetData.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/render/gpu/Painter.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

COMPONENT(FieldLightController);

namespace
{
constexpr float TexelsPerUnit = 100;
// 256 / 100 = 2.56 units, twice FieldLight::SegmentSize, so a light with the longest reach just
// fills its square.
constexpr float ItemUnits = FieldLightController::ItemSize / TexelsPerUnit;
constexpr double FlickerInterval = 0.08; // seconds of game time

// Which materials look up the map of light.
constexpr std::array LitMaterials = {"Ground", "Battlefield", "Fluid"};

// The middle of an item, in units from the lower left corner of the atlas.
Vec2 CentreOfItem(int item)
{
    // Squares are counted by rows from below. Item 17 of 16 columns is in column 1, row 1, and its
    // middle is at 1.5 * 2.56 = 3.84 units both ways.
    const int column = item % FieldLightController::ItemCountX;
    const int row = item / FieldLightController::ItemCountX;
    return Vec2{static_cast<float>(column) + 0.5f, static_cast<float>(row) + 0.5f} * ItemUnits;
}

Rect AreaOf(const Field& field) { return field.Area().Grown(GameConstants::TileSize); }

Rect SquareOf(const FieldLight& light)
{
    return Rect::Around(light.Position(), Vec2{light.Reach(), light.Reach()} * 2);
}
} // namespace

// Draws the glowing pools of one layer straight into the picture. There are two, as the layers
// have different orders, and each skips the pools of the other.
class FieldLightController::Glow : public Renderer
{
public:
    void Init(const FieldLightController& lights, FieldLight::AdditiveLayerType layer, int order)
    {
        _lights = &lights;
        _layer = layer;
        SetOrder(order);
    }
    Rect LocalBounds() const override { return _lights ? _lights->_area : Rect{}; }
    void Draw(Canvas& canvas) override
    {
        for (const FieldLight::Pool& pool : _lights->_pools)
            if (pool.Glow.A > 0 && pool.GlowLayer == _layer)
                _lights->AddPool(canvas, pool, pool.Glow, 1);
    }

private:
    Ref<const FieldLightController> _lights;
    FieldLight::AdditiveLayerType _layer = {};
};

void FieldLightController::Awake()
{
    if (!Claim(*this))
        return;
    _atlas = std::make_shared<RenderTexture>(TextureSize, TextureSize, Texture::Filter::Linear,
                                             RenderTexture::Holds::Brightness);
    _material = std::make_shared<Material>(*Shader::Find("FieldLight"));
    _material->Set("_Shadows", _atlas);
    GetObject()
        .AddChild("AdditiveLightAboveFloor")
        .Add<Glow>(*this, FieldLight::AdditiveLayerType::AboveFloor, OrderAboveFloor);
    GetObject()
        .AddChild("AdditiveLightAboveObject")
        .Add<Glow>(*this, FieldLight::AdditiveLayerType::AboveObject, OrderAboveObject);
}

FieldLightController::~FieldLightController() = default;

void FieldLightController::OnDisable()
{
    if (_field)
        _field->TerrainChanged.Remove(this);
    // Without a field, the next LateUpdate that finds one calls Follow again and so shows a map
    // anew.
    _field = nullptr;
    if (_map)
        ShowMap(nullptr, {});
}

void FieldLightController::ShowMap(std::shared_ptr<const Texture> map, const Rect& area) const
{
    const Vec2 size = area.Size();
    for (const char* name : LitMaterials)
    {
        Material& material = *Material::Shared(name);
        material.Set("_LightMap", map);
        // The lower left corner and one over the size: a place less the corner, times the latter,
        // runs from 0 to 1 across the map. On an area from -2 to 6, place 0 gives 2 / 8 = 0.25.
        // Without a map the area may be empty, so nothing is divided.
        material.Set("_LightArea", map ? Color{area.Min.X, area.Min.Y, 1 / size.X, 1 / size.Y}
                                       : Color{0, 0, 0, 0});
    }
}

// All shadows are built anew for another field, as all that was known of the ground is gone.
void FieldLightController::Follow(Field& field)
{
    // Needed even if the same field has merely grown, or each change of terrain would be reported
    // twice.
    if (_field)
        _field->TerrainChanged.Remove(this);
    _field = &field;
    _area = AreaOf(field);
    field.TerrainChanged.Add(this, [](Tile& tile) {
        for (FieldLight* light : FieldLight::All())
            light->OnTerrainUpdate(tile);
    });
    for (FieldLight* light : FieldLight::All())
        light->ForgetShadows();

    // A field may be so large that only a coarser map finds room on the graphics card.
    const Vec2 size = _area.Size();
    // Up to 40.96 units the map has the full 100 texels a unit. A field 80 units long gets 4096 /
    // 80 = 51.2, so its longer side is never above 4096 texels.
    const float density = std::min(TexelsPerUnit, TextureSize / std::max(size.X, size.Y));
    _map = std::make_shared<RenderTexture>(static_cast<int>(std::lround(size.X * density)),
                                           static_cast<int>(std::lround(size.Y * density)));
    // The old pools belong to the old map. Painting at once matters on a field without lights:
    // there LateUpdate finds no difference between two empty lists and would not paint the ambient
    // colour.
    _pools.clear();
    PaintMap();
    ShowMap(_map, _area);
}

// ----------------------------------------------------------------------------------------- items

bool FieldLightController::Holds(int item, const FieldLight& light) const
{
    // The number in the light is only a claim, since its square may have gone to another while it
    // was off. What _items says decides.
    return item >= 0 && _items[static_cast<std::size_t>(item)].Get() == &light;
}

// From the left in the highest row that has room.
int FieldLightController::EmptySlot() const
{
    for (int row = ItemCountY - 1; row >= 0; --row)
        for (int column = 0; column < ItemCountX; ++column)
        {
            const int item = row * ItemCountX + column;
            const FieldLight* holder = _items[static_cast<std::size_t>(item)].Get();
            // Squares are not handed back; one whose light is gone or off counts as free. A light
            // that is on but out of view keeps its own.
            if (!holder || !holder->IsOn())
                return item;
        }
    return -1;
}

bool FieldLightController::GiveItem(FieldLight& light)
{
    if (Holds(light.Item, light))
        return true;
    light.Item = EmptySlot();
    if (light.Item < 0)
        return false;
    _items[static_cast<std::size_t>(light.Item)] = &light;
    // The square still shows its last holder's shadows. This makes the light's next Update report
    // a change, so that PaintShadows covers them.
    light.ForgetShadows();
    return true;
}

// --------------------------------------------------------------------------------------- drawing

// Around all that cameras of this world show.
Rect FieldLightController::SeenArea() const
{
    Rect seen;
    // The first camera's area replaces the empty one instead of being joined to it.
    for (const Camera* camera : Camera::InOrder(GetObject().GetWorld()))
        seen = seen.IsEmpty() ? camera->VisibleArea() : seen.Joined(camera->VisibleArea());
    return seen;
}

void FieldLightController::LateUpdate()
{
    // Reset before the early return, so that a frame without work reports none.
    _work = {};
    Field* field = Field::Instance();
    if (!GetObject().GetWorld().IsSeen || !field || field->Tiles().empty())
        return;
    if (_field.Get() != field || _area != AreaOf(*field)) // dungeons grow
        Follow(*field);

    const bool flickers = Time::Game.Now >= _nextFlicker;
    // Counted from now, so a long frame is not followed by several flickers in a row. The tiny
    // allowance lets a frame count that should fall on the due time but is rounded just below it.
    if (flickers)
        _nextFlicker = Time::Game.Now + FlickerInterval - 1e-6;

    FieldLight::Surroundings around;
    around.HaveUnitsMoved = flickers;
    for (const ShadowCaster* unit : ShadowCaster::All())
        if (unit->IsSeen())
            around.Units.push_back({unit, unit->Position()});
    for (const IMovingPlatform* platform : field->MovingPlatforms())
        if (auto walls = platform->WallPlaces(); !walls.empty())
            around.MovingWalls.push_back(std::move(walls));

    const Rect seen = SeenArea();
    std::vector<FieldLight*> changed;
    std::vector<FieldLight::Pool> pools;
    for (FieldLight* light : FieldLight::All())
    {
        // The square is asked for last, so lights of other worlds or out of view take none. With
        // all 256 held by lights that are on, a further one is skipped and leaves no pool.
        if (&light->GetObject().GetWorld() != &GetObject().GetWorld() ||
            !SquareOf(*light).Meets(seen) || !GiveItem(*light))
            continue;
        ++_work.Lights;
        if (flickers)
            light->Flicker();
        // Comes before AppendPools, which uses the centre that Update has found and the item that
        // GiveItem has set.
        if (light->Update(*field, around))
            changed.push_back(light);
        light->AppendPools(pools);
    }
    _work.RebuiltShadows = static_cast<int>(changed.size());
    // The atlas goes first, as painting the map reads it.
    if (!changed.empty())
        PaintShadows(changed);
    // Either alone calls for a new map: a colour can change while the shadows stay, and a wall can
    // move while the pools stay the same.
    if (!changed.empty() || pools != _pools)
    {
        _pools = std::move(pools);
        PaintMap();
    }
}

void FieldLightController::Paint(const Affine& view, RenderTexture& into)
{
    // Counted even where there is no window and nothing is painted.
    _work.DrawCalls += static_cast<int>(_canvas.Batches().size());
    _work.Bytes += _canvas.Vertices().size() * sizeof(Vertex) + _canvas.Indices().size() * 4 +
                   _canvas.Values().size() * sizeof(Color);
    if (Window::Instance())
        Painter::Paint(_canvas, view, &into);
}

// White is what the light sees. Squares lie apart, so all of one kind are drawn together.
void FieldLightController::PaintShadows(const std::vector<FieldLight*>& changed)
{
    static const Look plain;
    constexpr Color Dark{0, 0, 0, 1};
    _canvas.Clear();
    _canvas.Use(plain, Texture::White());
    // Covers the whole square of each changed light with white before its walls go on top, which
    // wipes the old shadows. Squares of other lights are left as they are.
    for (const FieldLight* light : changed)
    {
        const Affine place{{1, 0}, {0, 1}, CentreOfItem(light->Item)};
        _canvas.AddQuad(place, Rect::Around({}, {ItemUnits, ItemUnits}), Canvas::WholeTexture);
        const Mesh& walls = light->ShadowMesh();
        _canvas.AddTriangles(walls.Vertices, walls.Triangles, place);
    }
    for (const FieldLight* light : changed)
    {
        const Vec2 centre = CentreOfItem(light->Item);
        const Rect item = Rect::Around(centre, {ItemUnits, ItemUnits});
        for (const auto* shadows : {&light->StaticShadows(), &light->UnitShadows()})
            for (const ShadowSprite& shadow : *shadows)
            {
                // Few reach into the next square.
                const Rect bounds = shadow.Bounds().Moved(centre);
                // Shadows are stored relative to their light, hence the move to the square's
                // centre. One that sticks out is clipped, or it would darken the light next door.
                const bool isInside = item.Contains(bounds.Min) && item.Contains(bounds.Max);
                _canvas.SetClip(isInside ? nullptr : &item);
                _canvas.Use(plain, *shadow.Frame->Page);
                Canvas::Corners corners = shadow.Corners;
                for (Vec2& corner : corners)
                    corner += centre;
                _canvas.AddQuad(corners, shadow.Frame->Uv, shadow.Frame->Uv,
                                Dark.WithAlpha(shadow.Darkness));
            }
    }
    constexpr float Side = TextureSize / TexelsPerUnit;
    Paint(Painter::ViewOf({{}, {Side, Side}}), *_atlas);
}

void FieldLightController::PaintMap()
{
    _canvas.Clear();
    for (const FieldLight::Pool& pool : _pools)
        AddPool(_canvas, pool, pool.Tint, 0);
    // The ambient colour replaces all that was on the map, so it must come before the pools are
    // laid over it.
    if (Window::Instance())
        Painter::Fill(_map.get(), _field->Tileset().Ambient);
    Paint(Painter::ViewOf(_area), *_map);
}

void FieldLightController::AddPool(Canvas& canvas, const FieldLight::Pool& pool, Color tint,
                                   float adds) const
{
    static const ShaderInput Light("_Light"), Adds("_Adds");
    constexpr float Side = TextureSize / TexelsPerUnit;
    // As a share of the atlas: item 17 lies at 3.84 / 40.96 = 0.09375. Together with the light's
    // place in the world, this ties a point on the ground to its point in the shadow square.
    const Vec2 item = CentreOfItem(pool.Item) / Side;
    Look look(_material);
    look.Set(Light, Color{pool.Light.X, pool.Light.Y, item.X, item.Y});
    // 0 for pools on the map, 1 for glow that is added to the picture; one material serves both.
    look.Set(Adds, adds);

    const bool hasPicture = pool.Picture.IsNonEmpty();
    canvas.Use(look, hasPicture ? *pool.Picture.Frame().Page : Texture::White());
    // Drawn around the round's own place, not the light's, as a flame may be off the centre that
    // the shadows start from.
    canvas.AddQuad(Affine{}, Rect::Around(pool.Place, Vec2{pool.Radius, pool.Radius} * 2),
                   hasPicture ? pool.Picture.Frame().Uv : Canvas::WholeTexture, tint);
}
