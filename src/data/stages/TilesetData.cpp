/*
 * Picks the names of pictures for the cells of a map out of a tileset's tables. The caller
 * describes a cell by a size, a state of its neighbours or a flag; this becomes a key, and one of
 * the names under it is drawn with the caller's Random. The draws share that generator, so the
 * order of calls affects which pictures a seed brings. A missing floor, gate or keyed list throws
 * std::out_of_range, while missing doors and entrances give an empty name.
 */
#include "data/stages/TilesetData.h"

#include "engine/core/Fields.h"

#include <stdexcept>

namespace
{
// The names under which pictures for a cell with certain neighbours stand; -1 is the last.
std::optional<std::string_view> KeyOfState(int state)
{
    // The state is the index into this list: 0 gives "4", 3 gives "2_wall" and 5 gives "fill".
    // Reordering it would give cells the wrong pictures. States below -1 or above 5 have no key,
    // and the callers decide what that means.
    constexpr std::string_view Keys[] = {"4", "3", "2_corner", "2_wall", "1", "fill"};
    if (state == -1)
        return "corner";
    return state >= 0 && state < std::ssize(Keys) ? std::optional(Keys[state]) : std::nullopt;
}

const TilesetData::Names& NamesUnder(const OrderedMap<std::string, TilesetData::Names>& tiles,
                                     std::string_view key)
{
    const auto* names = tiles.Find(key);
    if (!names)
        throw std::out_of_range("the tileset has no pictures for '" + std::string(key) + "'");
    // This refers into the tileset's own table, so it must not outlive the tileset or a change to
    // that table.
    return *names;
}

std::string PickByState(const OrderedMap<std::string, TilesetData::Names>& tiles, int state,
                        Random& random)
{
    const auto key = KeyOfState(state);
    if (!key)
        throw std::out_of_range("no cell has neighbours of the state " + std::to_string(state));
    return random.Item(NamesUnder(tiles, *key));
}

const TilesetData::Names* OfSize(const OrderedMap<int, TilesetData::Names>& tiles, int size)
{
    // A size without an entry of its own falls back to size 1: with entries for 1 and 2, a gate of
    // size 3 gets a name from size 1. The result is null only if size 1 is missing too.
    const auto* names = tiles.Find(size);
    return names ? names : tiles.Find(1);
}
} // namespace

void TileInfo::Describe(Fields& field)
{
    field("name", &TileInfo::Name);
    field("rotationEnabled", &TileInfo::RotationEnabled);
    field("width", &TileInfo::Width);
    field("height", &TileInfo::Height);
}

void TilesetData::Describe(Fields& field)
{
    field("bloomThreshold", &TilesetData::BloomThreshold);
    field("ambient", &TilesetData::Ambient);
    field("torchlight", &TilesetData::Torchlight);
    field("deep", &TilesetData::Deep);
    field("floor", &TilesetData::FloorTiles);
    field("gate", &TilesetData::GateTiles);
    field("door", &TilesetData::DoorTiles);
    field("entrance", &TilesetData::EntranceTiles);
    field("wall", &TilesetData::WallTiles);
    field("abyss", &TilesetData::AbyssTiles);
    field("portal", &TilesetData::PortalTiles);
    field("rail", &TilesetData::RailTiles);
    field("spikedwall", &TilesetData::SpikedWallTiles);
    field("fluid", &TilesetData::FluidTiles);
    field("floordecor", &TilesetData::OverlayTiles);
    field("grassdecor", &TilesetData::GrassTiles);
    field("grassminsize", &TilesetData::GrassMinSize);
    field("grassmaxsize", &TilesetData::GrassMaxSize);
    field("grassratio", &TilesetData::GrassRatio);
    field("wallside", &TilesetData::WallSides);
    field("wallsidecorner", &TilesetData::WallSideCorners);
    // The keys "dirts" and "dirt" differ by one letter but fill different members. GetDirtTileName
    // and GetWallRimName read the first.
    field("dirts", &TilesetData::DirtTiles);
    field("dirt", &TilesetData::Dirts);
    field("obstacles", &TilesetData::ObstacleTable);
}

void ObstacleData::Describe(Fields& field)
{
    field("type", &ObstacleData::Type);
    field("sprites", &ObstacleData::Sprites);
    field("spriteOffset", &ObstacleData::SpriteOffset);
    field("colliderSize", &ObstacleData::ColliderSize);
    field("health", &ObstacleData::Health);
}

// The first kind of floor covers half of the ground, the others share the rest.
const TileInfo& TilesetData::GetFloorTileName(Random& random) const
{
    if (FloorTiles.empty())
        throw std::out_of_range("the tileset has no floor");
    const auto count = static_cast<int>(FloorTiles.size());
    // With three kinds the first gets one half and the others a quarter each. The number is drawn
    // before the count is tested, so a lone floor uses up a draw as well; the test then keeps Next
    // from being asked for an empty range.
    const bool isFirst = random.Range(0, 1) < 0.5f || count == 1;
    return FloorTiles[isFirst ? 0 : random.Next(1, count)];
}

std::string TilesetData::GetGateTileName(int size, Random& random) const
{
    const auto* names = OfSize(GateTiles, size);
    // A gate must have a picture, so a lack of one stops here instead of passing on an empty name
    // as doors do.
    if (!names)
        throw std::out_of_range("the tileset has no gates");
    return random.Item(*names);
}

std::string TilesetData::GetDoorName(int size, Random& random) const
{
    const auto* names = OfSize(DoorTiles, size);
    // A tileset may go without doors; callers must be ready for an empty name.
    return names ? random.Item(*names) : std::string();
}

std::string TilesetData::GetEntranceTileName(int size, Random& random) const
{
    const auto* names = OfSize(EntranceTiles, size);
    return names ? random.Item(*names) : "";
}

std::string TilesetData::GetWallTileName(int wallState, Random& random) const
{
    // A state without a key throws, as does one whose key the tileset lacks. Spiked walls and dirt
    // behave the same.
    return PickByState(WallTiles, wallState, random);
}
std::string TilesetData::GetSpikedWallTileName(int wallState, Random& random) const
{
    return PickByState(SpikedWallTiles, wallState, random);
}
std::string TilesetData::GetDirtTileName(int wallState, Random& random) const
{
    return PickByState(DirtTiles, wallState, random);
}
std::string TilesetData::GetWallRimName(bool isDirt, bool isLeftOpen, bool isRightOpen) const
{
    // The open sides choose the key: only the left gives "rim_w", both give "rim_we", neither
    // gives "rim". The first name under it is taken without a draw, so a rim looks the same each
    // time and leaves the random sequence alone. The list must not be empty, as front() needs an
    // element.
    const char* key = isLeftOpen && isRightOpen ? "rim_we"
                      : isLeftOpen              ? "rim_w"
                      : isRightOpen             ? "rim_e"
                                                : "rim";
    return NamesUnder(isDirt ? DirtTiles : WallTiles, key).front();
}
std::string TilesetData::GetGrassTileName(int grassState, Random& random) const
{
    // A state without a key means no grass here, not an error. A known state whose pictures are
    // missing from the tileset still throws.
    return KeyOfState(grassState) ? PickByState(GrassTiles, grassState, random) : "";
}

std::string TilesetData::GetAbyssTileName(bool isEdge, Random& random) const
{
    // The abyss has keys of its own in place of neighbour states: "edge" and "fill" here, "corner"
    // and "face" below.
    return random.Item(NamesUnder(AbyssTiles, isEdge ? "edge" : "fill"));
}
std::string TilesetData::GetAbyssCornerTileName(Random& random) const
{
    return random.Item(NamesUnder(AbyssTiles, "corner"));
}
std::string TilesetData::GetAbyssFaceName(Random& random) const
{
    return random.Item(NamesUnder(AbyssTiles, "face"));
}

std::string TilesetData::GetRailTileName(bool isCurve, Random& random) const
{
    return random.Item(NamesUnder(RailTiles, isCurve ? "curve" : "straight"));
}
std::string TilesetData::GetStationTileName(RailType railType, RailTileType tileType,
                                            Random& random) const
{
    // Anything but Enter counts as an exit.
    const std::string way = tileType == RailTileType::Enter ? "enter" : "exit";
    // The key is joined from the way and the kind of rail: Enter with Bison gives "enterbison",
    // and an exit on another rail gives "exitstation". The tileset's rail table must hold these
    // exact keys beside "curve" and "straight".
    return random.Item(
        NamesUnder(RailTiles, way + (railType == RailType::Bison ? "bison" : "station")));
}
