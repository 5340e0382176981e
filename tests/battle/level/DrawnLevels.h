// A level in both forms, with one of everything, for tests that change it.
#pragma once

#include <fmt/ranges.h>

#include <string>
#include <utility>
#include <vector>

namespace DrawnLevels
{
// The JSON form. Its texts run from the top row down, yet row numbers count from the bottom: the
// tomb in row 3 stands in the third string, "1000000391". Field, overlay and weights share 10
// columns and 6 rows, so a change of size concerns all three. Types are given both as numbers and
// as names, to cover either spelling. The second trap counts its row and column within the moving
// platform. The braces in the field are tiles, and fmt::format would take them for a placeholder.
inline const std::string Rows = R"({
    "title": "The Test", "startGold": 250, "tileset": "prison", "pitType": 3,
    "weatherEffectType": "Snow", "maxWaveCount": 12, "allowedUnitTypes": [0, "Knight"],
    "route": [["A", "9"], ["B", "0", "9"]],
    "field": ["1111111111",
              "1A00#@0331",
              "1000000391",
              "1B04566331",
              "1WM{}S^V21",
              "1111111111"],
    "additionalTilesets": ["ice"],
    "additionalTilesetOverlayField": ["0000000000", "0011000000", "0000000000", "0000000000",
                                      "0000000000", "0000000000"],
    "weights": {"0": ["          ", "  !@#$%   ", "          ", "          ", "          ",
                      "          "]},
    "decorations": [{"type": "Torch", "row": 4, "col": 1, "rotation": 180},
                    {"type": "Tomb", "row": 3, "col": 3, "spawnerUnitType": "Skeleton",
                     "spawnerRouteIndex": 1, "spawnerUnitCount": 4}],
    "rails": [{"type": 0, "startRow": 2, "startCol": 5, "endRow": 2, "endCol": 6, "interval": 4}],
    "sacrificialPits": [{"left": 2, "bottom": 2, "right": 3, "top": 3, "sacrificeCount": 5}],
    "movingPlatforms": [{"row": 2, "col": 2, "routeH": [1, 1], "routeV": [0, 0],
                         "moveSpeed": 0.3, "terrain": ["11", "11"],
                         "UncoverConditions": [{"eventConditionType": "Wave", "value": 3}]}],
    "prebuiltTraps": [{"row": 3, "col": 4, "type": "Spike", "tier": 1, "direction": "Up"},
                      {"row": 1, "col": 0, "fieldIndex": 1, "type": 1}],
    "manualSpawnItems": [{"type": "Demon", "price": 50, "cooldown": 3}],
    "victoryParameters": {"gold": 100}
})";

using FieldValues = std::vector<std::pair<std::string, std::string>>; // the values as JSON

// Values are pasted in unchanged, so a string has to bring its own quotes. A pair of Index and 2
// becomes [{"__identifier":"Index","__type":"x","__value":2}], with the same type written for
// every value.
inline std::string FieldsOf(const FieldValues& values)
{
    std::string text;
    // The text is still empty for the first value only, which keeps a comma from leading the list.
    for (const auto& [name, value] : values)
        text += fmt::format(R"({}{{"__identifier":"{}","__type":"x","__value":{}}})",
                            text.empty() ? "" : ",", name, value);
    return "[" + text + "]";
}

// Columns from the left, rows from the top.
inline std::string Entity(const char* kind, int column, int row, const FieldValues& values = {},
                          int width = 32, int height = 32)
{
    // Doubled braces come out as single ones. Width and height are pixels, as usual in LDtk, while
    // column and row count cells.
    return fmt::format(
        R"({{"__identifier":"{}","__grid":[{},{}],"width":{},"height":{},"fieldInstances":{}}})",
        kind, column, row, width, height, FieldsOf(values));
}

// Tiles with walls around them.
struct LDtk
{
    // These have to stand before Ground, which is filled from them when a level is made. Whoever
    // changes them later must fill Ground again with Hall, or the cells no longer fit the size
    // written by Text.
    int Width = 12, Height = 8;

    FieldValues Settings{{"Title", "\"Drawn\""}, {"StartGold", "300"}, {"Weather", "\"Rain\""}};
    // The entrance leads to the portal by number: its TargetPortalIndex is the Index of the other.
    // Tests that replace this list lose both.
    std::vector<std::string> Entities{
        Entity("Entrance", 1, 2, {{"TargetPortalIndex", "1"}, {"Index", "2"}}, 32, 64),
        Entity("Portal", 9, 4, {{"Index", "1"}})};
    std::vector<int> Ground = Hall(Width, Height);

    // Gives the cells row by row, 1 for the walls at the edge and 0 inside: 4 by 3 makes 1111,
    // 1001, 1111.
    static std::vector<int> Hall(int width, int height)
    {
        std::vector<int> cells;
        for (int row = 0; row < height; ++row)
            for (int column = 0; column < width; ++column)
                cells.push_back(row == 0 || row == height - 1 || column == 0 ||
                                column == width - 1);
        return cells;
    }

    // Puts the parts together as one line of LDtk's JSON with three layers of the same size.
    // Entities are already finished objects and are only joined by commas.
    std::string Text() const
    {
        const std::string size = fmt::format(R"("__cWid":{},"__cHei":{})", Width, Height);
        // The overlay is all zeros, one for each cell of the ground.
        const std::vector<int> overlay(Ground.size());
        return fmt::format(
            R"({{"identifier":"Level_0","iid":"7d44","worldX":0,"fieldInstances":{},)"
            R"("layerInstances":[{{"__identifier":"Entities",{},"entityInstances":[{}]}},)"
            R"({{"__identifier":"Field",{},"intGridCsv":[{}],"entityInstances":[]}},)"
            R"({{"__identifier":"TilesetLayer",{},"intGridCsv":[{}]}}]}})",
            FieldsOf(Settings), size, fmt::join(Entities, ","), size, fmt::join(Ground, ","), size,
            fmt::join(overlay, ","));
    }
};

// Replaces the settings but keeps the default entrance and portal, to which one or two entities of
// each further kind are added.
inline LDtk WithEverything()
{
    LDtk level;
    level.Settings = {{"Title", "\"Everything\""},
                      {"Tileset", "\"ash\""},
                      {"Tileset_Alternative", "\"ice\""},
                      {"Tileset_Alternative_2", "\"snow\""},
                      {"PitType", "\"Lava\""},
                      {"StartGold", "300"},
                      {"AllowedUnitTypes", R"(["Knight","Nobody","Thief"])"},
                      {"MaxWaveCount", "9"},
                      {"WaveOverrides", R"(["3, Knight, 5, 1"])"}};
    // The two minecart ends belong together by their Index of 2. Each of the traps leaves out a
    // field that the other has, the tier or the direction.
    for (const auto& entity :
         {Entity("Torch", 3, 6), Entity("Cage", 4, 5), Entity("TreasureChest", 5, 5),
          Entity("Spawner", 6, 1,
                 {{"UnitType", "\"Thief\""}, {"RouteIndex", "1"}, {"Interval", "2.5"}}),
          Entity("Prison", 6, 2, {{"UnitLevel", "3"}, {"RouteIndex", "1"}, {"UnitCount", "4"}}),
          Entity("Crypt", 6, 5, {{"RouteIndex", "0"}, {"DestroyOnWave", "6"}}),
          Entity("Vault", 5, 1, {{"UnlockContent", "\"Bomb\""}, {"IsSecret", "true"}}),
          Entity("Boulder", 4, 1, {{"Direction", "\"Left\""}}),
          Entity("MinecartExit", 0, 7, {{"Index", "2"}}),
          Entity("MinecartEntrance", 3, 1, {{"Interval", "99"}, {"Index", "2"}}),
          Entity("MovingPlatform", 3, 4,
                 {{"Route", R"(["Right","Up"])"},
                  {"MoveSpeed", "0.5"},
                  {"UncoverCondition", "\"Wave\""},
                  {"UncoverConditionCoordinate", R"({"cx":2,"cy":3})"},
                  {"UncoverConditionValue", "4"}},
                 64, 64),
          Entity("Trap", 4, 3, {{"TrapType", "\"Dart\""}, {"Direction", "\"Up\""}}),
          Entity("Trap", 2, 5, {{"TrapType", "\"Spike\""}, {"Tier", "1"}})})
        level.Entities.push_back(entity);
    return level;
}
} // namespace DrawnLevels
