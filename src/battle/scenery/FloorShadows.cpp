/*
 * Gives each cell the shadow picture that its high neighbours call for, and lays it in a tile map
 * above the floor. Init picks the family by the tileset and draws the whole field once; after that
 * Update redraws a single cell. As a cell's picture depends on its neighbours, a changed tile also
 * alters the cells to its right, below and below right, and any pit beside it.
 */
#include "battle/scenery/FloorShadows.h"

#include "battle/grid/Field.h"
#include "engine/scene/Template.h"

COMPONENT(FloorShadows);

namespace
{
constexpr int None = TileMap::Nothing;
constexpr int BelowWall = 4;

// By the neighbours that throw one: 4 above, 2 above left, 1 left.
constexpr std::array Shadows = {None, 0, 1, 6, 2, 5, 3, 5};

// Where a shadow falls over the rim of a pit. The second number counts the sides with ground: 8
// right, 4 above, 2 left, 1 below.
using RimTable = std::array<std::array<int, 16>, 8>;

// Works out the names of the rim pictures for all 8 by 16 combinations in advance. With a wall on
// the left only (1) and ground left and below (3), the light family looks for
// "shadow_wall_abyss_right_up_d".
RimTable MakeRimTable(FloorShadows::Family family)
{
    using namespace std::string_literals;
    static constexpr std::array Pieces = {"",          "right_up", "right_down", "right",
                                          "left_down", "corner",   "down",       "corner"};
    static constexpr std::array Accepted = {0, 7, 6, 7, 14, 15, 14, 15};
    static constexpr std::array Named = {0, 1, 6, 5, 8, 9, 10, 9};
    const bool isLight = family == FloorShadows::Family::Light;
    const Collection& pictures = Collection::Get("Shadows");

    RimTable table;
    for (std::size_t walls = 0; walls < table.size(); ++walls)
        for (int ground = 0; ground < 16; ++ground)
        {
            int& index = table[walls][static_cast<std::size_t>(ground)] = None;
            // Without ground on an accepted side no shadow shows over the pit. The light family
            // makes an exception where the only wall is above left.
            if (walls == 0 || (!(ground & Accepted[walls]) && !(isLight && walls == 2)))
                continue;
            std::string name =
                (isLight ? "shadow_wall_abyss_"s : "shadow_wall_abyss_1_"s) + Pieces[walls];
            if (const int sides = ground & Named[walls])
                name += "_"s + (sides & 2 ? "l" : "") + (sides & 8 ? "r" : "") +
                        (sides & 4 ? "u" : "") + (sides & 1 ? "d" : "");
            // A negative id becomes picture 0, so an accepted combination never ends up as None.
            index = std::max(pictures.IdOf(name), 0);
        }
    return table;
}
} // namespace

void FloorShadows::Init(const Field& field)
{
    const std::string& tileset = field.GetFieldData().Tileset;
    _grid = &field;
    _family = tileset == "dungeon" || tileset == "prison" ? Family::Dark : Family::Light;
    _map = &GetObject().Add<TileMap>();
    _map->SetCollection(Collection::Get("Shadows"));
    _map->SetSize(field.Width(), field.Height());
    _map->SetOrder(Order);
    for (const Tile* tile : field.Tiles())
        Update(tile->GetCell());
}

void FloorShadows::Update(Cell cell)
{
    const Tile* tile = _grid->GetTile(cell);
    // The row with the highest number gets no shadow at all.
    if (tile && cell.Row + 1 < _grid->Height())
        _map->Set(0, cell, GetLavaShadowIndex(*tile, _family));
}

int FloorShadows::GetLavaShadowIndex(const TileBase& tile, Family family)
{
    // Built on the first call, in the order of Family, whose value is the index below.
    static const std::array Rims = {MakeRimTable(Family::Light), MakeRimTable(Family::Dark)};
    const auto isHigh = [&](Neighbour side) {
        const TileBase* next = tile.ConnectedTile(side);
        return next && next->HasShadow();
    };
    const auto isGround = [&](Neighbour side) {
        const TileBase* next = tile.ConnectedTile(side);
        return next && !next->IsHole;
    };
    if (tile.GetType() == TileType::Wall)
        return BelowWall;
    // High tiles above and to the left, but not above left, make 4 + 1 = 5, which is picture 5,
    // the same as for all three.
    const auto walls =
        static_cast<std::size_t>(isHigh(Neighbour::Up) << 2 | isHigh(Neighbour::UpLeft) << 1 |
                                 static_cast<int>(isHigh(Neighbour::Left)));
    if (!tile.IsHole)
        return Shadows[walls];
    const auto ground = static_cast<std::size_t>(
        isGround(Neighbour::Right) << 3 | isGround(Neighbour::Up) << 2 |
        isGround(Neighbour::Left) << 1 | static_cast<int>(isGround(Neighbour::Down)));
    return Rims[static_cast<std::size_t>(family)][walls][ground];
}
