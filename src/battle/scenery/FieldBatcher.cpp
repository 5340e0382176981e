/*
 * Chooses the pictures for each cell of the field and for a margin of rock around it, and lays
 * them into three batches. Init makes the batches and runs UpdateTileVisuals over the whole area;
 * later calls lay single cells anew. Each call takes up the cell's old pieces, sets _cell and
 * _random, and goes by the tile to an Add method or straight to Put. The Add methods look at the
 * neighbours and end in Put, which notes each piece so that the next call can remove it.
 */
#include "battle/scenery/FieldBatcher.h"

#include "battle/grid/Field.h"
#include "data/stages/TilesetData.h"
#include "engine/scene/Template.h"

COMPONENT(FieldBatcher);

using PathfindingLibrary::CentreOf;

namespace
{
// Within a batch: smaller is nearer.
constexpr float PitDepth = 0.6f, PitShadowDepth = 0.5f, EdgeDepth = -0.01f, FaceDepth = -0.011f,
                SideDepth = -0.015f, RailDepth = -0.03f, PlankDepth = -0.04f,
                ConnectorDepth = -0.05f;

// How pictures made for one side are turned for the others.
constexpr struct
{
    Neighbour Side;
    int Angle;
} Sides[] = {
    {Neighbour::Up, 0}, {Neighbour::Left, 90}, {Neighbour::Down, 180}, {Neighbour::Right, 270}};
constexpr struct
{
    Neighbour Corner, Upright, Across; // and the two sides that meet there
    int Angle;
} Corners[] = {{Neighbour::UpRight, Neighbour::Up, Neighbour::Right, 0},
               {Neighbour::UpLeft, Neighbour::Up, Neighbour::Left, 90},
               {Neighbour::DownLeft, Neighbour::Down, Neighbour::Left, 180},
               {Neighbour::DownRight, Neighbour::Down, Neighbour::Right, 270}};

// Neighbouring cells get numbers that have nothing in common.
std::int32_t SeedOf(Cell cell, std::int32_t seed)
{
    // Unsigned numbers wrap on overflow, so the products are well defined for the negative cells
    // of the margin too. The last mask clears the top bit, so the seed is never negative.
    std::uint32_t mixed = static_cast<std::uint32_t>(seed) ^
                          (static_cast<std::uint32_t>(cell.Column) * 0x9E3779B1U) ^
                          (static_cast<std::uint32_t>(cell.Row) * 0x85EBCA77U);
    mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6DU;
    mixed = (mixed ^ mixed >> 12) * 0x297A2D39U;
    return static_cast<std::int32_t>((mixed ^ mixed >> 15) & 0x7FFFFFFF);
}

bool IsOfType(const TileBase* tile, TileType type) { return tile && tile->GetType() == type; }

// Pieces of one depth don't cover each other. So they are sorted by the page that holds their
// pictures, and each page is drawn at once.
float DepthByPage(const SerializedSprite& sprite)
{
    // The closest two depths here, -0.01 and -0.011, are 0.001 apart. That leaves room for about a
    // hundred pages before one depth runs into the next.
    constexpr float Step = 1e-5f; // too little to come before another depth
    static std::vector<const Texture*> pages;
    const Texture* page = sprite.Frame().Page.get();
    auto known = std::find(pages.begin(), pages.end(), page);
    if (known == pages.end())
        known = pages.insert(known, page);
    return static_cast<float>(known - pages.begin()) * Step;
}

// How much rock is needed to fill the screen around a field, also where one looks past its edge.
int MarginOf(int size, int screen) { return std::max((screen - size) / 2, 2) + 7; }
} // namespace

void FieldBatcher::Init(const Field& field)
{
    // The names, Orders and _batches must keep the order of the Batch enum, since Get takes its
    // value as the index.
    static constexpr std::array Names = {"Floor", "Walls", "Rims"};
    _grid = &field;
    _level = &field.GetFieldData();
    _tileset = &field.Tileset();
    _seed = field.GetStageSeed();
    // A field 20 cells wide gets (40 - 20) / 2 + 7 = 17 columns of rock on either side; one of 60
    // falls back to 2 + 7 = 9, the least there is.
    _margin = {MarginOf(field.Width(), 40), MarginOf(field.Height(), 24)};
    _pieces = Grid<std::vector<Lying>>(field.Width() + 2 * _margin.Column,
                                       field.Height() + 2 * _margin.Row);
    for (std::size_t i = 0; i < _batches.size(); ++i)
    {
        _batches[i] = &GetObject().AddChild(Names[i]).Add<StaticBatch>();
        _batches[i]->SetOrder(Orders[i]);
        _batches[i]->GetLook().SetMaterial(Material::Shared("Ground"));
    }
    // The grid counts from zero while cells of the margin can be negative, so the margin is taken
    // off here and added at each look into _pieces. Laying needs all that was set above, so it
    // comes last.
    for (std::size_t i = 0; i < _pieces.Cells().size(); ++i)
        UpdateTileVisuals(_pieces.CellAt(i) - _margin);
}

// For 90 degrees it looks for the name with @90 after it and answers 0 degrees left to turn. If
// there is none, the plain picture comes with the full 90. Angle 0 skips the search.
std::pair<SerializedSprite, float> FieldBatcher::PictureAt(const std::string& name, int angle)
{
    static Collection& pictures = Collection::Get("InGame");
    const int turned = angle ? pictures.IdOf(name + "@" + std::to_string(angle)) : -1;
    return {SerializedSprite(pictures, turned < 0 ? pictures.Show(name) : turned),
            turned < 0 ? static_cast<float>(angle) : 0};
}

// The piece isn't noted in _pieces. Whoever calls this directly has to keep the answer and hand it
// to Remove later.
FieldBatcher::Lying FieldBatcher::CreateSpriteObject(const std::string& name, Vec2 place,
                                                     const Placing& placing)
{
    const auto [sprite, degrees] = PictureAt(name, placing.Angle);
    return {placing.Into, Get(placing.Into)
                              .Add({.Sprite = sprite,
                                    .Matrix = Affine::From(place, degrees, {1, 1}),
                                    .Tint = placing.Tint,
                                    .Depth = placing.Depth + DepthByPage(sprite)})};
}

// An empty name lays nothing. The piece is filed under _cell, so that has to be set first. Only
// pieces of the floor batch take the tint.
void FieldBatcher::Put(const std::string& name, Placing placing)
{
    if (placing.Into == Batch::Floor)
        placing.Tint = placing.Tint * _floorTint;
    if (!name.empty())
        _pieces[_cell + _margin].push_back(CreateSpriteObject(name, CentreOf(_cell), placing));
}

void FieldBatcher::Put(const std::string& name) { Put(name, Placing{}); }

std::vector<StaticBatch::Piece> FieldBatcher::PiecesAt(Cell cell) const
{
    std::vector<StaticBatch::Piece> pieces;
    for (const auto& [batch, entry] : _pieces[cell + _margin])
        pieces.push_back(Get(batch).Get(entry));
    return pieces;
}

void FieldBatcher::UpdateTileVisuals(Cell cell)
{
    auto& pieces = _pieces[cell + _margin];
    // The pieces must leave their batches before the list is cleared, because it holds the entries
    // needed to remove them.
    for (Lying piece : pieces)
        Remove(piece);
    pieces.clear();

    _cell = cell;
    // Starting afresh from cell and stage seed makes the look independent of which cells were laid
    // before. Within a cell, an added draw can change the pictures chosen after it.
    _random = Random(SeedOf(cell, _seed));
    const Tile* tile = _grid->GetTile(cell);
    if (!tile) // rock of the kind that the nearest cell of the field has
    {
        // In a field 20 wide, column -3 takes its rock from column 0 and column 25 from column 19.
        // The index -1 lets this rock join walls of any tileset.
        tile = _grid->GetTile(Cell{std::clamp(cell.Column, 0, _grid->Width() - 1),
                                   std::clamp(cell.Row, 0, _grid->Height() - 1)});
        return AddWall(cell, tile->RealTileset(), -1);
    }
    const TilesetData& tileset = tile->RealTileset();
    // Asked before the type, so a station is laid as one whatever type its tile has.
    if (tile->RailTileType != RailTileType::None)
        return AddStation(*tile);
    switch (tile->GetType())
    {
    case TileType::Wall:
        return AddWall(cell, tileset, tile->TilesetIndex());
    case TileType::Lava:
    case TileType::SacrificialPit:
        return AddPit(*tile);
    case TileType::DestroyableFloor:
        // The pit is laid in either case and the bridge over it, so a destroyed floor leaves just
        // the pit.
        AddPit(*tile);
        if (!tile->IsDestroyed())
            AddBridge(*tile);
        return;
    case TileType::DestroyableWall:
        AddFloor(*tile);
        if (!tile->IsDestroyed())
            AddDestroyableWall(*tile);
        return;
    case TileType::SpikedWall:
        Put(tileset.FloorTiles.front().Name);
        // Direction is the index into the five angles, so their order has to match the values of
        // that type.
        return Put(
            _tileset->GetSpikedWallTileName(
                static_cast<int>(GameConstants::WallState::Piece::Junction), _random),
            {.Into = Batch::Walls,
             .Angle = std::array{180, 90, 0, 270, 0}[static_cast<std::size_t>(tile->Direction)]});
    case TileType::Rail:
        return AddRails(*tile);
    case TileType::Portal:
    case TileType::Obstacle:
        return Put(tileset.FloorTiles.front().Name);
    default:
        return AddFloor(*tile);
    }
}

// ------------------------------------------------------------------------------------------ floor

void FieldBatcher::AddFloor(const Tile& tile)
{
    const TileInfo& floor = tile.RealTileset().GetFloorTileName(_random);
    Put(floor.Name, {.Angle = floor.RotationEnabled ? 90 * _random.Next(4) : 0});

    // What has gathered at the foot of walls.
    const TilesetData& level = *_tileset;
    // An empty list has nothing to choose from, so it is checked first. Only type Wall counts; a
    // destroyable wall gathers nothing.
    const auto gather = [&](const TilesetData::Names& names, Neighbour side, int angle) {
        if (!names.empty() && IsOfType(tile.ConnectedTile(side), TileType::Wall))
            Put(_random.Item(names), {.Angle = angle, .Depth = SideDepth});
    };
    for (const auto& [side, angle] : Sides)
        gather(level.WallSides, side, angle);
    for (const auto& at : Corners)
        gather(level.WallSideCorners, at.Corner, at.Angle);
}

void FieldBatcher::AddRails(const Tile& tile)
{
    const auto [isCurve, quarterTurns] = _grid->GetRailState(_cell);
    Put(tile.RealTileset().FloorTiles.front().Name);
    Put(tile.RealTileset().GetRailTileName(isCurve, _random),
        {.Angle = quarterTurns * 90, .Depth = RailDepth});
}

void FieldBatcher::AddStation(const Tile& tile)
{
    const TilesetData& tileset = *_tileset;
    Put(tileset.FloorTiles.front().Name);
    if (tile.RailType == RailType::Cart)
        Put(tileset.GetRailTileName(false, _random),
            {.Angle = _grid->GetRailState(_cell).Rotation * 90, .Depth = EdgeDepth});
    Put(tileset.GetStationTileName(tile.RailType, tile.RailTileType, _random),
        {.Into = Batch::Walls, .Angle = StationAngle(tile)});
}

// It is painted as if it looked down. Carts come along their rails, bison over open ground.
int FieldBatcher::StationAngle(const Tile& tile) const
{
    const auto isRail = [&](Neighbour side) {
        return IsOfType(tile.ConnectedTile(side), TileType::Rail);
    };
    if (tile.RailType == RailType::Cart)
    {
        const int quarterTurns = _grid->GetRailState(_cell).Rotation;
        // At one quarter turn the rail runs sideways: with rail on the left the picture is turned
        // by 270 and looks left, otherwise by 90 and looks right. At zero it runs upright, and 180
        // looks up, 0 down. Two or three quarter turns are taken as they are.
        return quarterTurns == 1   ? (isRail(Neighbour::Left) ? 270 : 90)
               : quarterTurns == 0 ? (isRail(Neighbour::Up) ? 180 : 0)
                                   : quarterTurns * 90;
    }
    // The first passable neighbour decides. The angle rests on the order of Orthogonal: its first
    // side gives 90, its fourth 360 % 360 = 0.
    for (std::size_t i = 0; i < Orthogonal.size(); ++i)
        if (const TileBase* next = tile.ConnectedTile(Orthogonal[i]); next && next->IsPassable())
            return static_cast<int>(i + 1) * 90 % 360;
    return 90;
}

// ------------------------------------------------------------------------------------------- pits

void FieldBatcher::AddPit(const Tile& tile)
{
    if (tile.SacrificialPitIndex >= 0)
    {
        const auto index = static_cast<std::size_t>(tile.SacrificialPitIndex);
        const SacrificialPitData& pit = _level->SacrificialPitDatas[index];
        // Whole division picks the lower left of the four middle cells: a pit from column 3 to 6
        // gives 9 / 2 = 4, and the middle is columns 4 and 5.
        const Cell altar = {(pit.Left + pit.Right) / 2, (pit.Bottom + pit.Top) / 2};
        if (_cell == altar && _grid->GetSacrificialPitState(_cell))
            Put("sacrificialpit", {.Depth = EdgeDepth}); // one picture for all four cells
        // The four middle cells end here, with or without the picture, and get no edges or
        // shadows.
        if (_cell.Column - altar.Column < 2 && _cell.Column >= altar.Column &&
            _cell.Row - altar.Row < 2 && _cell.Row >= altar.Row)
            return; // around it, a large one looks like any other
    }
    const TilesetData& tileset = *_tileset;
    const auto isPit = [&](Neighbour side) {
        // Past the border of the field there is no tile. That counts as ground, so the pit gets an
        // edge there.
        const TileBase* next = tile.ConnectedTile(side);
        return next && next->IsPit();
    };
    const PitType fluid = _level->PitType;
    if (fluid == PitType::Abyss)
        Put(tileset.GetAbyssTileName(false, _random), {.Depth = PitDepth});
    else
    {
        // Ground throws its shadow down and to the right: 4 from above, 2 above left, 1 left.
        static constexpr std::array Shadows = {"",          "right_up", "right_down", "right",
                                               "left_down", "corner",   "down",       "corner"};
        // Ground above and above left, with pit on the left, gives 4 + 2 = 6, which is "down". Pit
        // on all three sides gives 0 and no shadow.
        const int ground = !isPit(Neighbour::Up) << 2 | !isPit(Neighbour::UpLeft) << 1 |
                           static_cast<int>(!isPit(Neighbour::Left));
        const float darkness = fluid == PitType::Lava ? 0.6f : 1;
        if (ground)
            Put(std::string("shadow_abyss_") + Shadows[static_cast<std::size_t>(ground)],
                {.Depth = PitShadowDepth, .Tint = Color{}.WithAlpha(darkness)});
    }
    for (const auto& [side, angle] : Sides)
    {
        if (isPit(side))
            continue;
        const bool isFace = side == Neighbour::Up; // it lies over the other edges
        const bool isDry = fluid == PitType::Abyss;
        // Only the upper side of a dry pit shows a face. With a fluid that side gets an edge like
        // the others, yet still at the nearer depth.
        Put(isFace && isDry ? tileset.GetAbyssFaceName(_random)
                            : tileset.GetAbyssTileName(true, _random),
            {.Angle = angle, .Depth = isFace ? FaceDepth : EdgeDepth});
    }
    // For the upper left the table has 90, and (90 + 270) % 360 = 0 leaves the picture unturned;
    // the upper right gets 270.
    for (const auto& [corner, upright, across, angle] : Corners)
        if (isPit(upright) && isPit(across) && !isPit(corner)) // painted for the upper left one
            Put(tileset.GetAbyssCornerTileName(_random),
                {.Angle = (angle + 270) % 360, .Depth = EdgeDepth});
}

// Planks lie across the way over the pit.
void FieldBatcher::AddBridge(const Tile& tile)
{
    const auto isPit = [&](Neighbour side) {
        return IsOfType(tile.ConnectedTile(side), TileType::Lava);
    };
    // The planks turn only if there is pit above or below and none at the left or right. Only type
    // Lava counts here, so a neighbouring bridge does not.
    const bool leadsAcross = (isPit(Neighbour::Up) || isPit(Neighbour::Down)) &&
                             !isPit(Neighbour::Left) && !isPit(Neighbour::Right);
    Put("bridge_" + std::to_string(_random.Within(1, 4)),
        {.Angle = leadsAcross ? 90 : 0, .Depth = PlankDepth});
    for (const auto& [side, angle] : Sides)
        if (const TileBase* next = tile.ConnectedTile(side); next && !next->IsHole)
            Put(next->GetType() == TileType::DestroyableFloor ? "bridge_connector_2"
                                                              : "bridge_connector_1",
                {.Angle = angle, .Depth = ConnectorDepth});
}

// ------------------------------------------------------------------------------------------ walls

std::vector<FieldBatcher::WallPiece>
FieldBatcher::WallPieces(const std::function<bool(Neighbour)>& belongs, const TilesetData& tileset,
                         bool isDirt, Random& random)
{
    std::vector<WallPiece> pieces;
    const auto nameOf = [&](int state) {
        return isDirt ? tileset.GetDirtTileName(state, random)
                      : tileset.GetWallTileName(state, random);
    };
    const bool right = belongs(Neighbour::Right), up = belongs(Neighbour::Up),
               left = belongs(Neighbour::Left);
    const auto [piece, angle] =
        GameConstants::CalcWallState(belongs(Neighbour::Down), right, up, left);
    pieces.push_back({nameOf(static_cast<int>(piece)), {.Into = Batch::Walls, .Angle = angle}});

    // Both sides are wall, and the ground in between is open.
    for (const auto& [corner, upright, across, cornerAngle] : Corners)
        if (belongs(upright) && belongs(across) && !belongs(corner))
            pieces.push_back(
                {nameOf(-1), {.Into = Batch::Walls, .Angle = cornerAngle, .Depth = EdgeDepth}});
    // Only a wall with open ground above has a rim. Its name depends on which of its two ends are
    // open.
    if (!up)
        pieces.push_back({tileset.GetWallRimName(isDirt, !left, !right), {.Into = Batch::Rims}});
    return pieces;
}

void FieldBatcher::AddWallPieces(const std::function<bool(Neighbour)>& belongs,
                                 const TilesetData& tileset, bool isDirt)
{
    for (const WallPiece& piece : WallPieces(belongs, tileset, isDirt, _random))
        Put(piece.Name, piece.How);
}

// Entrances stand open in it. Rock outside the field goes on in any kind of wall.
void FieldBatcher::AddWall(Cell cell, const TilesetData& tileset, int tilesetIndex)
{
    AddWallPieces(
        [&](Neighbour side) {
            // A wall of tileset 2 stands open towards one of tileset 5, while rock outside the
            // field, with its -1, joins both. Cells without a tile or under a fake wall count as
            // wall for either.
            const Tile* tile = _grid->GetTile(cell + StepOf(side));
            return !tile || _grid->IsCoveredWithFakeWall(tile->GetCell()) ||
                   (tile->GetType() == TileType::Wall &&
                    (tilesetIndex < 0 || tile->TilesetIndex() == tilesetIndex));
        },
        tileset, false);
}

void FieldBatcher::AddDestroyableWall(const Tile& tile)
{
    AddWallPieces(
        [&](Neighbour side) {
            const TileBase* next = tile.ConnectedTile(side);
            return next && next->IsDestroyableWall();
        },
        tile.RealTileset(), true);
}
