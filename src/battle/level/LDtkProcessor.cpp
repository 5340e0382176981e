/*
 * Turns the text of one LDtk level into the records of a battle. ReadJson parses the text and
 * fills plain structures by way of the Describe methods; ExtractFieldData and ExtractStageWaveData
 * then work on these structures independently of each other. Values of fields stay pointers into
 * the JSON document, which the root owns, and are converted by Take at the moment they are used.
 * The ground becomes a grid whose row 0 is the lowest, an EntityReader draws entrances and portals
 * into it and collects the other things, and only then is it turned into rows of text. What makes
 * a level unreadable throws a LevelError, smaller faults leave a remark or a log entry and cost
 * one entry.
 */
#include "battle/level/LDtkProcessor.h"

#include "battle/level/LevelCheck.h"
#include "battle/level/LevelRemarks.h"
#include "data/Creatures.h"
#include "engine/core/Contains.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/core/ParseNumber.h"
#include "engine/math/Grid.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>

// The value of a field stays as it is until somebody asks.
static void Read(const Json& json, const Json*& value, Reading&) { value = &json; }
// Whatever the pointer leads to, null is written, so the values of fields do not survive being
// written out.
static void Write(const Json* const&, JsonWriter& json) { json.Null(); }

void LDtkProcessor::FieldInstance::Describe(Fields& field)
{
    field("__identifier", &FieldInstance::Identifier);
    // Only the address is kept here. It points into the JsonDocument, so a FieldInstance that is
    // copied out of its root must not outlive LDtkRoot::Document.
    field("__value", &FieldInstance::Value);
}

void LDtkProcessor::EntityInstance::Describe(Fields& field)
{
    field("__identifier", &EntityInstance::Identifier);
    // Taken as a list of any length; EntityReader::Read leaves out an entity whose list does not
    // hold exactly two numbers.
    field("__grid", &EntityInstance::Grid);
    field("width", &EntityInstance::Width);
    field("height", &EntityInstance::Height);
    field("fieldInstances", &EntityInstance::FieldInstances);
}

void LDtkProcessor::LayerInstance::Describe(Fields& field)
{
    field("__identifier", &LayerInstance::Identifier);
    field("__cWid", &LayerInstance::Width);
    field("__cHei", &LayerInstance::Height);
    field("__gridSize", &LayerInstance::CellSize);
    field("intGridCsv", &LayerInstance::IntGridCsv);
    field("entityInstances", &LayerInstance::EntityInstances);
}

// Document has no entry here because it is no part of the file: ReadJson sets it first, so that
// the pointers taken while reading already have an owner.
void LDtkProcessor::LDtkRoot::Describe(Fields& field)
{
    field("iid", &LDtkRoot::Iid);
    field("fieldInstances", &LDtkRoot::FieldInstances);
    field("layerInstances", &LDtkRoot::LayerInstances);
}

// ExtractFieldData refuses layers with another cell size. Sizes of entities are divided by it and
// rounded down, so 96 pixels are 3 cells and 80 pixels are 2.
static constexpr int CellSize = 32; // pixels

namespace
{
using FieldInstance = LDtkProcessor::FieldInstance;
using EntityInstance = LDtkProcessor::EntityInstance;
using LayerInstance = LDtkProcessor::LayerInstance;

// ------------------------------------------------------------------------------ values of fields

// A field that was left empty, or holds something else, changes nothing.
template <IsNumber T> void Take(const Json* json, T& value)
{
    // The caller puts the default into value before the call, and it stays there when the field is
    // empty.
    if (!json || json->Is(Json::Type::Null))
        return;
    // Yes and no count as 1 and 0, so they can fill a number. For a text this number is only
    // provisional and is replaced below.
    double number = json->Is(Json::Type::Bool) ? json->Bool() : json->Real();
    if (json->Is(Json::Type::Text))
    {
        // from_chars takes the longest number at the beginning: "12abc" gives 12, while "abc" or a
        // leading blank is an error and leaves value alone.
        const auto text = json->Text();
        if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc{})
            return;
    }
    // A bool is true for every number but 0. For an int the number is rounded and clamped before
    // the cast, since converting a double beyond the range of int is undefined: 1e12 becomes
    // 2147483647. Halves go to the even neighbour in the usual rounding mode, so 2.5 becomes 2.
    if constexpr (std::is_same_v<T, bool>)
        value = number != 0;
    else if constexpr (std::is_same_v<T, int>)
        value = static_cast<int>(std::clamp(std::nearbyint(number), -2147483648.0, 2147483647.0));
    else
        value = static_cast<T>(number);
}

void Take(const Json* json, std::string& value)
{
    // A number is not turned into text; the old value stays.
    if (json && json->Is(Json::Type::Text))
        value = json->Text();
}

// By name; a name that is not known is the first value.
template <IsEnumeration T> void Take(const Json* json, T& value)
{
    if (!json || !json->Is(Json::Type::Text))
        return;
    // Unlike an empty field, an unknown name does overwrite the caller's default, with T{}, the
    // value zero.
    const std::optional<T> found = FindValue<T>(json->Text());
    if (!found)
        LevelRemarks::Add("'{}' is unknown, and counts as {}", json->Text(), NameOf(T{}));
    value = found.value_or(T{});
}

// None: it is no list of texts.
std::optional<std::vector<std::string>> TextsOf(const Json* json)
{
    if (!json || !json->Is(Json::Type::List))
        return std::nullopt;
    std::vector<std::string> texts;
    for (const Json& item : *json)
    {
        // A null counts as an entry and keeps its place. A single number, list or map among the
        // items makes the whole list unusable.
        if (!item.Is(Json::Type::Text) && !item.Is(Json::Type::Null))
            return std::nullopt;
        texts.emplace_back(item.Text());
    }
    return texts;
}

void TakeUnitTypes(const Json* json, std::optional<std::vector<UnitType>>& types)
{
    if (const auto names = TextsOf(json))
    {
        // The list exists from here on, even if no name in it turns out to be known. It is then
        // empty rather than missing, and the callers' default of a Warrior does not apply. A
        // second field of the same name starts the list afresh.
        types.emplace();
        for (const auto& name : *names)
            if (auto type = FindValue<UnitType>(name); type && *type != NoUnit)
                types->push_back(*type);
            else
                LevelRemarks::Add("there is no creature '{}'", name);
    }
}

// --------------------------------------------------------------------------------- the ground

// What the editor's numbers mean on the ground.
enum CellValue {
    Wall = 1,
    // A 3 in the grid means this only after ExtractFieldData has changed the editor's own 3 into
    // SpikedWall. ReadPortal then writes new ones around a portal.
    PortalGround = 3,
    DestroyableWall = 7,
    Entrance = 100, // and its number
    // This and SpikedWall are numbers of the grid, not of the editor: ExtractFieldData puts 200
    // for a painted 8 and 203 for a painted 3.
    DestroyableFloor = 200,
    SpikedWall = 203,
    NumberedPortal = 300 // and its number
};

char CharacterOf(int value)
{
    // Must come before the digits below. As a digit it would be '7', which is the sign of a finish
    // point.
    if (value == DestroyableWall)
        return '@';
    if (value == 0 || value == 10)
        return '0';
    // A painted 9 becomes '9', the same sign that portal 1 gets below.
    if (value > 0 && value < 10)
        return static_cast<char>('0' + value);
    // 101 becomes 'A' and 106 becomes 'F'; 100 alone is no entrance.
    if (value > Entrance && value <= Entrance + 6)
        return static_cast<char>('A' + value - Entrance - 1);
    // Finish points count down: 301 becomes '9', 302 becomes '8' and 303 becomes '7'. ReadEntrance
    // reckons its routes the same way, and the two must agree.
    if (value > NumberedPortal && value <= NumberedPortal + 3)
        return static_cast<char>('0' + 10 - (value - NumberedPortal));
    if (value == DestroyableFloor)
        return '#';
    if (value == SpikedWall)
        return 'S';
    throw LevelError("Fatal error: {} is not mapped. No tile has this number", value);
}

std::vector<std::string> RowsOf(const Grid<int>& cells)
{
    // The first text is the top row, while row 0 of the grid is the lowest. With 3 rows, row 0
    // goes into rows[2]. Texts grow by appending, so the columns have to be visited from left to
    // right.
    std::vector<std::string> rows(cells.Height());
    for (int row = 0; row < cells.Height(); ++row)
        for (int column = 0; column < cells.Width(); ++column)
            rows[cells.Height() - 1 - row] += CharacterOf(cells[{column, row}]);
    return rows;
}

Grid<int> CellsOf(const std::vector<int>& values, int width, int height, const char* layer)
{
    // The product is taken in 64 bits, so that a huge width and height cannot wrap round to a
    // small number and pass. A layer that is missing has no values and fails here too; values
    // beyond the needed ones are ignored.
    if (std::ssize(values) < static_cast<std::int64_t>(width) * height)
        throw LevelError("the layer '{}' has {} cells, and {} x {} are needed", layer,
                         values.size(), width, height);
    Grid<int> cells(width, height);
    // The inverse of RowsOf: with width 4 and height 3, value 5 is in column 1 of the second row
    // from the top and goes to {1, 1}.
    for (int i = 0; i < width * height; ++i)
        cells[{i % width, height - 1 - i / width}] = values[i];
    return cells;
}

// --------------------------------------------------------------------------------- the entities

// Turns the entities of one level into its records. All fields of an entity are read before
// anything is made of them, so their order does not matter.
class EntityReader
{
public:
    // Both references are kept, so the level and the grid must outlive the reader.
    EntityReader(FieldData& level, Grid<int>& cells) : _level(level), _cells(cells)
    {
        // Makes the list exist even for a level without decorations, and lets ReadDecoration add
        // to it without asking.
        _level.Decorations.emplace();
    }

    // Sets _entity and _cell, on which the methods for the single kinds rely. They must not be
    // called from elsewhere before that.
    void Read(const EntityInstance& entity)
    {
        if (entity.Grid.size() != 2)
            return LeaveOut(entity, "it has no place");
        // Saturated, since only what lies on the map counts.
        const int column = std::clamp(entity.Grid[0], -1, _cells.Width());
        // Rows are turned round: on a map 10 high, the editor's row 0 becomes 9. The subtraction
        // runs in 64 bits because a very negative row would overflow an int. What lies off the map
        // ends up exactly one step beyond its edge and so stays off it.
        const int row = std::clamp(_cells.Height() - 1 - std::int64_t{entity.Grid[1]},
                                   std::int64_t{-1}, std::int64_t{_cells.Height()});
        _entity = &entity;
        _cell = {column, row};
        // Noted before ReadPortal looks at the number, so a portal off the map counts as lost even
        // if it is then refused for its number.
        if (!_cells.Contains(_cell))
            _isPortalLost |= entity.Identifier == "Portal";

        // A name that is not listed goes to ReadDecoration, which leaves it out if it does not
        // know it either.
        const std::string& kind = entity.Identifier;
        if (kind == "Entrance")
            ReadEntrance();
        else if (kind == "Portal")
            ReadPortal();
        else if (kind == "Trap")
            ReadTrap();
        else if (kind == "MovingPlatform")
            ReadPlatform();
        else if (kind == "MinecartEntrance" || kind == "BisonEntrance")
            ReadRailStart(kind == "BisonEntrance" ? RailType::Bison : RailType::Cart);
        else if (kind == "MinecartExit" || kind == "BisonExit")
            ReadRailEnd(kind == "BisonExit" ? RailType::Bison : RailType::Cart);
        else
            ReadDecoration();
    }

    // To be called once, after the last entity. Before that, a platform for a trap or the other
    // end of a rail may still be to come; a second call would add the rails again.
    void Finish()
    {
        PutTrapsOnPlatforms();
        for (const auto& rails : _rails)
            for (const auto& [number, rail] : rails)
                if (rail.HasStart && rail.HasEnd)
                    _level.Rails.push_back(rail.Data);
                else
                    LevelRemarks::Add("rail {} is left out: it has no {}", number,
                                      rail.HasStart ? "exit" : "entrance");

        constexpr int PaintedPortal = 9;
        // Only a portal that was lost raises this, and only if no other portal was placed or
        // painted as ground. A level that never had one passes here, and CheckRoutes decides
        // whether it needs one.
        if (_isPortalLost && _finishCount == 0 && !Contains(_cells.Cells(), PaintedPortal))
            throw LevelError("no portal is left on the map, since it reaches over the edge");
    }

private:
    // The two ends are entities of their own and come in either order, each filling its half of
    // Data. The flags tell which halves are there.
    struct Rail
    {
        RailData Data;
        bool HasStart = false, HasEnd = false;
    };

    void LeaveOut(const EntityInstance& entity, const char* fault)
    {
        LevelRemarks::Add("{} is left out: {}", entity.Identifier, fault);
    }

    const Json* Find(std::string_view name) const // the last one counts; none: it was left empty
    {
        const Json* value = nullptr;
        for (const FieldInstance& field : _entity->FieldInstances)
            if (field.Identifier == name)
                value = field.Value;
        // If the last field of this name is null, the answer is none, even when an earlier one had
        // a value.
        return value && !value->Is(Json::Type::Null) ? value : nullptr;
    }
    // The call needs its '::', since this member hides the free functions of the same name.
    template <class T> void Take(std::string_view name, T& value) const
    {
        ::Take(Find(name), value);
    }

    // Where two have the same, nobody can tell which one is meant.
    void NoteIndex(int index)
    {
        // Asking for exactly 2 gives one remark, however many share the number. The kind is part
        // of the key, so a MinecartEntrance and a MinecartExit with Index 3 are a pair and no
        // duplicate.
        if (++_indexes[{_entity->Identifier, index}] == 2)
            LevelRemarks::Add("several things of the kind {} have the Index {}",
                              _entity->Identifier, index);
    }

    void ReadEntrance()
    {
        // An entrance whose Index is empty is number 1.
        int index = 1;
        Take("Index", index);
        NoteIndex(index);
        const bool isKnown = index >= 1 && index <= 6;

        // Its ways keep their numbers, also when it is not on the map itself.
        const std::string letter(1, isKnown ? static_cast<char>('A' + index - 1) : '?');
        // Routes are added before the entrance is judged, because waves name them by their
        // position: leaving one out would shift those after it. The letter '?' is no entrance,
        // which CheckRoutes finds out later.
        for (const FieldInstance& field : _entity->FieldInstances)
            if (field.Identifier == "TargetPortalIndex")
            {
                int portal = 0;
                ::Take(field.Value, portal);
                // Portal 1 gives "9" and portal 3 gives "7". An empty field counts as portal 0 and
                // gives "10", which is no finish point. 64 bits keep the difference right for the
                // lowest int.
                const auto finish = 10 - std::int64_t{portal};
                _level.Routes.push_back({letter, std::to_string(finish)});
            }
        if (!isKnown)
            return LeaveOut(*_entity, "its Index must be 1 to 6");

        const int width = _entity->Width / CellSize, height = _entity->Height / CellSize;
        // The entrance runs to the right or downwards from _cell, and down is -1 since rows count
        // from the bottom.
        Cell step{0, 0};
        if (width >= 2 && height == 1)
            step = {1, 0};
        else if (height >= 2 && width == 1)
            step = {0, -1};
        else
            return LeaveOut(*_entity, "it must be 2 or 3 cells long, and 1 wide");
        // Three cells stay three, any other length counts as two.
        const int length = std::max(width, height) == 3 ? 3 : 2;
        const Cell last = {_cell.Column + step.Column * (length - 1),
                           _cell.Row + step.Row * (length - 1)};
        // The cells lie in a straight line, so with both ends on the map those between are on it
        // too. Nothing is drawn before this is certain.
        if (!_cells.Contains(_cell) || !_cells.Contains(last))
            return LeaveOut(*_entity, "it reaches over the edge of the map");
        // The end of the loop is one step past the last cell. Index 2 writes 102, which becomes
        // 'B' in the rows.
        for (Cell cell = _cell; cell != last + step; cell = cell + step)
            _cells[cell] = Entrance + index;
    }

    void ReadPortal()
    {
        int index = 1;
        // The name of the field is not looked at: the last one that yields a number counts, and
        // without one it is portal 1.
        for (const FieldInstance& field : _entity->FieldInstances)
            ::Take(field.Value, index);
        if (index < 1 || index > 3)
            return LeaveOut(*_entity, "its number must be 1 to 3");
        NoteIndex(index);
        // Two opposite corners are enough to know that the whole square of 3 x 3 is on the map.
        if (!_cells.Contains(_cell - Cell{1, 1}) || !_cells.Contains(_cell + Cell{1, 1}))
        {
            _isPortalLost = true;
            return LeaveOut(*_entity, "it reaches over the edge of the map");
        }
        // The ground comes first and the centre after it, or the number of the portal would be
        // overwritten.
        for (int row = -1; row <= 1; ++row)
            for (int column = -1; column <= 1; ++column)
                _cells[_cell + Cell{column, row}] = PortalGround;
        _cells[_cell] = NumberedPortal + index;
        ++_finishCount;
    }

    void ReadTrap()
    {
        // A trap off the map is kept for now. CheckTraps judges its place later, when it is known
        // whether it stands on the ground or on a platform.
        PrebuiltTrapData trap;
        trap.Row = _cell.Row;
        trap.Col = _cell.Column;
        Take("Direction", trap.Direction);
        Take("TrapType", trap.Type);
        Take("Tier", trap.Tier);
        Take("TraitIndex", trap.TraitIndex);
        _level.PrebuiltTrapDatas.push_back(trap);
    }

    Rail* FindRail(RailType type)
    {
        const Json* index = Find("Index");
        // Stricter than Take: an Index written as text is refused here, since the number has to
        // join two entities.
        if (!index || !index->Is(Json::Type::Whole))
            return LeaveOut(*_entity, "it has no Index"), nullptr;
        int number = 0;
        ::Take(index, number);
        NoteIndex(number);
        // Makes the rail if this is the first of its ends. Two entrances with the same Index share
        // one rail, and the later one overwrites the earlier.
        return &_rails[static_cast<int>(type)][number];
    }

    void ReadRailStart(RailType type)
    {
        if (Rail* rail = FindRail(type))
        {
            int interval = 4; // seconds
            Take("Interval", interval);
            rail->Data.Type = type;
            rail->Data.StartRow = _cell.Row;
            rail->Data.StartCol = _cell.Column;
            // An interval of 0 becomes 1 second, one of 60 becomes 10.
            rail->Data.Interval = static_cast<float>(std::clamp(interval, 1, 10));
            rail->HasStart = true;
        }
    }

    void ReadRailEnd(RailType type)
    {
        if (Rail* rail = FindRail(type))
        {
            rail->Data.EndRow = _cell.Row;
            rail->Data.EndCol = _cell.Column;
            rail->HasEnd = true;
        }
    }

    void ReadPlatform()
    {
        const int width = _entity->Width / CellSize, height = _entity->Height / CellSize;
        // Less than 32 pixels gives 0 cells and is refused. The upper limits have to be tested
        // before Terrain is allocated with these sizes.
        if (width < 1 || height < 1 || width > _cells.Width() || height > _cells.Height())
            return LeaveOut(*_entity, "it does not fit on the map");

        MovingPlatformData platform;
        platform.Row = _cell.Row;
        platform.Col = _cell.Column;
        platform.Terrain.assign(height, std::string(width, '1'));
        // "Right" gives 1 and 0, "Down" gives 0 and -1. An unknown or empty step gives 0 and 0 but
        // still counts, so both lists stay equally long, as CheckPlatforms demands.
        for (const auto& step : TextsOf(Find("Route")).value_or(std::vector<std::string>()))
        {
            platform.RouteH.push_back((step == "Right") - (step == "Left"));
            platform.RouteV.push_back((step == "Up") - (step == "Down"));
        }
        // Fields that are empty leave the defaults of MovingPlatformData.
        Take("MoveSpeed", platform.MoveSpeed);
        Take("StopTime", platform.StopTime);
        Take("InitialMoveDelay", platform.InitialMoveDelay);
        Take("IsRouteLooped", platform.IsRouteLooped);
        Take("IsManuallyActivated", platform.IsManuallyActivated);
        Take("StopAtFinalCheckpoint", platform.StopAtFinalCheckpoint);
        Take("CoverObjectsBelow", platform.CoverObjectsBelow);
        Take("Tileset", platform.Tileset);

        const Json* place = Find("UncoverConditionCoordinate");
        // One of the three fields is enough for a condition; the others then keep their defaults.
        if (Find("UncoverCondition") || place || Find("UncoverConditionValue"))
        {
            InGameEventData condition;
            Take("UncoverCondition", condition.EventCondition);
            Take("UncoverConditionValue", condition.Value);
            if (place && place->Find("cx") && place->Find("cy"))
            {
                int row = _cells.Height(); // from the top; this one is not on the map
                ::Take(place->Find("cx"), condition.Col);
                ::Take(place->Find("cy"), row);
                // On a map 10 high, cy 0 becomes row 9, and a cy that is null leaves 10 and gives
                // -1. Negative rows are caught before the subtraction, which could overflow.
                condition.Row = row >= 0 ? _cells.Height() - 1 - row : -1;
            }
            platform.UncoverConditions.push_back(condition);
        }
        _level.MovingPlatformDatas.push_back(std::move(platform));
    }

    // A trap that was drawn on a platform rides on it, unless the platform only hides what is
    // below.
    void PutTrapsOnPlatforms()
    {
        int number = 0;
        for (const auto& platform : _level.MovingPlatformDatas)
        {
            // Platforms are numbered from 1, since 0 is the ground. Those that are skipped take a
            // number too, because it is their position in the list.
            ++number;
            if (platform.CoverObjectsBelow)
                continue;
            // The first platform that covers a trap gets it. From then on its place is relative to
            // the platform, so it must not be compared with others: a trap in column 7 on a
            // platform at column 5 ends up in column 2.
            for (auto& trap : _level.PrebuiltTrapDatas)
                if (trap.FieldIndex == 0 && platform.Covers(trap.Row, trap.Col))
                {
                    trap.FieldIndex = number;
                    trap.Row -= platform.Row;
                    trap.Col -= platform.Col;
                }
        }
    }

    void ReadDecoration()
    {
        DecorationData decoration;
        decoration.Type = _entity->Identifier;
        decoration.Row = _cell.Row;
        decoration.Col = _cell.Column;
        // Type and place must be set before this call, which goes by Type and may rename it.
        if (!ReadProperties(decoration))
            return LeaveOut(*_entity, "there is no such thing");
        _level.Decorations->push_back(std::move(decoration));
    }

    bool ReadProperties(DecorationData& decoration) // false: it is nothing that the game knows
    {
        const std::string kind = decoration.Type;
        // 1 becomes 0, the first entry of Routes; 0 and less become -1, which names no route.
        const auto takeRoute = [&] { // written from 1
            int route = 1;
            Take("RouteIndex", route);
            decoration.SpawnerRouteIndex = route > 0 ? route - 1 : -1;
        };
        if (kind == "Spawner")
        {
            Take("UnitType", decoration.UnitType);
            takeRoute();
            Take("Interval", decoration.SpawnerInterval);
        }
        else if (kind == "Prison" || kind == "Crypt")
        {
            Take("UnitType", decoration.UnitType);
            Take("UnitCount", decoration.SpawnerUnitCount);
            Take("SpawnInterval", decoration.SpawnerInterval);
            // The general properties mean something else for each kind: IntProperty is a wave
            // here, but health for a Vault and a number of presses for a WallButton.
            Take("DestroyOnWave", decoration.IntProperty);
            if (kind == "Crypt")
                Take("RouteIndex", decoration.SpawnerRouteIndex); // written from 0
            else
            {
                // Read as a whole number first, so a level of 2.6 is stored as 3.
                int level = 0;
                Take("UnitLevel", level);
                decoration.FloatProperty = static_cast<float>(level);
                takeRoute();
                // From here on the record says "Tomb", and later checks no longer see the name
                // that was drawn.
                decoration.Type = "Tomb";
            }
        }
        else if (kind == "Vault")
        {
            Take("UnlockContent", decoration.UnlockContent);
            Take("Health", decoration.IntProperty);
            Take("IsSecret", decoration.BoolProperty);
        }
        else if (kind == "UnitGroup")
        {
            Take("Count", decoration.Count);
            Take("UnitType", decoration.UnitType);
        }
        else if (kind == "Boulder")
        {
            std::string direction;
            Take("Direction", direction);
            decoration.Rotation = DirectionToRotation(direction);
            Take("AutoActivationDelay", decoration.FloatProperty);
        }
        else if (kind == "Torch")
            decoration.Rotation = TorchRotation();
        else if (kind == "FloorDecal")
        {
            Take("SpriteName", decoration.StringProperty);
            Take("RotateRandomly", decoration.BoolProperty);
        }
        else if (kind == "WallButton")
        {
            Take("MaxPressCount", decoration.IntProperty);
            Take("Cooldown", decoration.FloatProperty);
        }
        else if (kind == "ThirstingObelisk")
        {
            Take("TriggerThreshold", decoration.IntProperty);
            Take("IsInvisible", decoration.BoolProperty);
        }
        else if (kind == "TreasureChest")
            decoration.Type = "Treasure";
        else
            return kind == "Cage" || kind == "ExplosiveBarrel" || kind == "NecromancerStasis" ||
                   kind == "CryptBeamTarget";
        return true;
    }

    static int DirectionToRotation(std::string_view direction)
    {
        // Down, an empty field and an unknown word all give 0.
        return direction == "Up" ? 180 : direction == "Left" ? 90 : direction == "Right" ? 270 : 0;
    }

    int TorchRotation() const // it hangs on the wall beside it
    {
        // Being on the map is asked first, since a torch at the edge has neighbours off it. Only
        // plain walls count, not destroyable or spiked ones.
        const auto isWall = [&](Cell cell) {
            return _cells.Contains(cell) && _cells[cell] == Wall;
        };
        // The wall below comes before the one on the right, and that before the one on the left.
        // Without any of them the torch gets 0.
        if (isWall(_cell - Cell{0, 1}))
            return 180;
        if (isWall(_cell + Cell{1, 0}))
            return 270;
        return isWall(_cell - Cell{1, 0}) ? 90 : 0;
    }

    FieldData& _level;
    Grid<int>& _cells;
    const EntityInstance* _entity = nullptr; // the one that is being read
    Cell _cell;
    OrderedMap<int, Rail> _rails[2]; // for carts and for bison, by the Index of both ends
    std::map<std::pair<std::string, int>, int> _indexes; // how many things of a kind have each
    // How many portals were really drawn into the grid.
    int _finishCount = 0;
    // Has an effect only as long as _finishCount is 0; see Finish.
    bool _isPortalLost = false;
};

// Called for one field after another. Names that are not known are passed over silently, and for
// most settings an empty value leaves the default.
void ReadSetting(FieldData& level, const FieldInstance& field)
{
    const std::string& name = field.Identifier;
    if (name == "Title")
        Take(field.Value, level.Title);
    else if (name == "Tileset")
        Take(field.Value, level.Tileset);
    else if (name == "Tileset_Alternative" || name == "Tileset_Alternative_2")
    {
        // An empty one takes no place in the list: if only the second is filled in, it becomes the
        // first entry.
        std::string tileset;
        Take(field.Value, tileset);
        if (!tileset.empty())
            level.AdditionalTilesets.push_back(tileset);
    }
    else if (name == "PitType")
        Take(field.Value, level.PitType);
    else if (name == "Weather")
        Take(field.Value, level.WeatherEffectType);
    else if (name == "StartGold")
        Take(field.Value, level.StartGold);
    else if (name == "AllowedUnitTypes")
        TakeUnitTypes(field.Value, level.AllowedUnitTypes);
    else if (name == "FreeBarricadeCount")
        Take(field.Value, level.FreeBarricadeCount);
    else if (name == "MaxWaveCount")
        Take(field.Value, level.MaxWaveCount);
    else if (name == "DifficultyFactor")
        Take(field.Value, level.DifficultyFactor);
    else if (name == "EnemyBaseLevel")
        Take(field.Value, level.EnemyBaseLevel);
}

// ------------------------------------------------------------------------------------ the waves

std::string_view Trimmed(std::string_view text)
{
    // Text of nothing but blanks gives an empty view. The result points into the text it was given
    // and must not outlive it.
    const auto begin = text.find_first_not_of(" \t\r\n");
    const auto end = text.find_last_not_of(" \t\r\n");
    return begin == text.npos ? std::string_view() : text.substr(begin, end - begin + 1);
}

std::optional<int> WholeOf(std::string_view text)
{
    text = Trimmed(text);
    // One plus sign is dropped before parsing, so "+5" reads as 5.
    if (text.starts_with('+'))
        text.remove_prefix(1);
    return ParseNumber<int>(text);
}

// "3, Knight, 5, 1": in wave 3 come five knights on the first route.
void ReadWaveOverride(const std::string& text, std::vector<std::shared_ptr<WaveData>>& waves)
{
    if (text.empty())
        return;
    std::vector<std::string_view> parts;
    // A comma at the end yields one more, empty part: "3,Knight,5," has four parts and fails only
    // at the route. The parts are views into text.
    for (std::string_view rest = text;;)
    {
        const auto comma = rest.find(',');
        parts.push_back(rest.substr(0, comma));
        if (comma == rest.npos)
            break;
        rest.remove_prefix(comma + 1);
    }
    // A faulty entry is logged and skipped, and the others still count. All four parts are read
    // before waves is touched, so no empty wave is left behind by a bad one.
    if (parts.size() != 4)
        return LogError("Invalid WaveOverrides format: '{}'. Expected 4 comma-separated values.",
                        text);

    const auto number = WholeOf(parts[0]);
    if (!number)
        return LogError("Invalid wave index in WaveOverrides: '{}' is not an integer.", parts[0]);
    const auto type = FindValue<UnitType>(Trimmed(parts[1]));
    if (!type || *type == NoUnit)
        return LogError("Invalid unit type in WaveOverrides: '{}' is not a recognized UnitType.",
                        parts[1]);
    const auto count = WholeOf(parts[2]);
    if (!count)
        return LogError("Invalid count in WaveOverrides: '{}' is not an integer.", parts[2]);
    const auto route = WholeOf(parts[3]);
    if (!route)
        return LogError("Invalid route in WaveOverrides: '{}' is not an integer.", parts[3]);

    SpawnData spawn;
    spawn.Type = *type;
    spawn.Count = *count;
    // Route 1 becomes 0, while 0 and less become -1. Taking the maximum first also keeps the
    // subtraction from overflowing.
    spawn.Route = std::max(*route, 0) - 1;

    // Entries with the same number add to the same wave. New waves are appended in the order in
    // which they are first named, not sorted.
    auto wave = std::find_if(waves.begin(), waves.end(),
                             [&](const auto& wave) { return wave->Wave == *number; });
    if (wave == waves.end())
    {
        // insert may move the list, so the iterator has to be taken from its result.
        wave = waves.insert(wave, std::make_shared<WaveData>());
        (*wave)->Wave = *number;
    }
    (*wave)->Spawns.push_back(spawn);
}
} // namespace

LDtkProcessor::LDtkRoot LDtkProcessor::ReadJson(std::string text)
{
    LDtkRoot root;
    try
    {
        // The document sits behind a shared pointer, so the root can be copied or moved without
        // the values of its fields losing their ground.
        root.Document = std::make_shared<const JsonDocument>(std::move(text));
    }
    catch (const std::exception& error)
    {
        // Callers then have only one kind of error to expect from text that is no JSON.
        throw LevelError(std::string(error.what()));
    }
    if (root.Document->Root().Is(Json::Type::Map) && root.Document->Root().Find("levels"))
        throw LevelError("this is a whole project: let the editor save its levels as files");
    Reading reading("the level", Reading::Mode::Tolerant);
    Read(root.Document->Root(), root, reading);
    // Only the first error is told.
    if (!reading.Errors().empty())
        throw LevelError(reading.Errors().front());
    return root;
}

FieldData LDtkProcessor::ExtractFieldData(const LDtkRoot& root)
{
    FieldData level;
    level.LDtkUID = root.Iid;
    for (const FieldInstance& field : root.FieldInstances)
        ReadSetting(level, field);
    // Applies only if the field is missing or no list; a list without a known creature stays
    // empty.
    if (!level.AllowedUnitTypes)
        level.AllowedUnitTypes = {UnitType::Warrior};

    // The size comes from the layer 'Entities' and the tiles from others, in whatever order they
    // are listed. So everything is collected first and laid out after the loop.
    int width = 0, height = 0;
    std::vector<int> ground, overlay;
    for (const LayerInstance& layer : root.LayerInstances)
    {
        if (layer.CellSize != CellSize)
            throw LevelError("the layer '{}' has cells of {} pixels, and they need {}",
                             layer.Identifier, layer.CellSize, CellSize);
        // Layers of the same name are strung together, of which CellsOf uses the first width *
        // height values.
        const auto& values = layer.IntGridCsv;
        if (layer.Identifier == "Entities")
            width = layer.Width, height = layer.Height;
        else if (layer.Identifier == "Field")
            ground.insert(ground.end(), values.begin(), values.end());
        else if (layer.Identifier == "TilesetLayer")
            overlay.insert(overlay.end(), values.begin(), values.end());
    }
    if (width <= 0 || height <= 0)
        throw LevelError("Error: mapWidth is 0. The layer 'Entities' is missing or empty");

    Grid<int> cells = CellsOf(ground, width, height, "Field");
    // Has to happen before entities are read, as portals write their own 3 into the grid. The
    // overlay is left alone, where 3 and 8 are not kinds of ground.
    for (int& value : cells.Cells())
        value = value == 8 ? DestroyableFloor : value == 3 ? SpikedWall : value;
    if (!overlay.empty())
        level.AdditionalTilesetOverlayField =
            RowsOf(CellsOf(overlay, width, height, "TilesetLayer"));

    EntityReader entities(level, cells);
    for (const LayerInstance& layer : root.LayerInstances)
        if (layer.Identifier == "Entities")
            for (const EntityInstance& entity : layer.EntityInstances)
                entities.Read(entity);
    entities.Finish();
    // Comes last, since entrances and portals are drawn into the grid while the entities are read.
    level.Field = RowsOf(cells);
    return level;
}

std::optional<StageWaveData> LDtkProcessor::ExtractStageWaveData(const LDtkRoot& root)
{
    StageWaveData waves;
    for (const FieldInstance& field : root.FieldInstances)
        if (field.Identifier == "AllowedUnitTypes")
            TakeUnitTypes(field.Value, waves.AllowedUnitTypes);
        else if (field.Identifier == "MaxWaveCount")
            Take(field.Value, waves.MaxWaveCount);
        else if (field.Identifier == "WaveOverrides")
        {
            const auto texts = TextsOf(field.Value);
            // One such field makes the whole result none, even if the other fields were fine. A
            // single bad entry in a proper list does not.
            if (!texts)
            {
                LogError("WaveOverrides field is not in the expected array format.");
                return std::nullopt;
            }
            // An empty list gives waves without entries, which differs from a level that has no
            // such field at all.
            waves.Waves.emplace();
            for (const auto& text : *texts)
                ReadWaveOverride(text, *waves.Waves);
        }
    if (!waves.AllowedUnitTypes)
        waves.AllowedUnitTypes = {UnitType::Warrior};
    return waves;
}
