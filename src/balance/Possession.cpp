/*
 * Turns texts into things a player can own, and puts them into his profile. Reading checks each
 * name against the list of its kind, and everything after that relies on it: the usual count and
 * the handing over look names up again without asking whether they exist. So a Possession filled
 * in by hand needs a name from that list, too. Land and buildings become tiles of the world map,
 * while runes are also carried to the given stage.
 */
#include "balance/Possession.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/SigilData.h"
#include "data/progress/SkillData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/world/WorldMapBuildingData.h"
#include "engine/core/Contains.h"
#include "engine/core/ParseNumber.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <stdexcept>

namespace
{
using Kind = Possession::Kind;

// Lists what may follow the colon. Lands, buildings and runes count only if there is data for
// them, which lets UsualCount and GroundOf use that data without a check.
std::vector<std::string> NamesOfAll(Kind kind)
{
    std::vector<std::string> names;
    const auto add = [&](const auto& values) {
        for (auto value : values)
            names.emplace_back(NameOf(value));
    };
    switch (kind)
    {
    case Kind::land:
        for (std::string_view name : NamesOf(WorldMapTileType{}).All())
            if (DataManager::GetWorldMapTileData(*FindValue<WorldMapTileType>(name)))
                names.emplace_back(name);
        break;
    case Kind::building:
        for (std::string_view name : NamesOf(WorldMapBuildingType{}).All())
            if (DataManager::GetWorldMapBuildingData(*FindValue<WorldMapBuildingType>(name)))
                names.emplace_back(name);
        break;
    case Kind::sigil:
        names = DataManager::GetSigilDatas().Keys();
        break;
    case Kind::rune:
        for (std::string_view name : NamesOf(DifficultyType{}).All())
            if (const auto rune = *FindValue<DifficultyType>(name);
                rune != DifficultyType::Infinity && // with which no battle ends
                DataManager::GetDifficultyData(rune))
                names.emplace_back(name);
        break;
    case Kind::skill:
        names = DataManager::GetConquerorSkillDatas().Keys();
        break;
    case Kind::relic:
        names = RoguelikeDataManager::GetRelicItemDatas()->Keys();
        break;
    case Kind::machine:
        add(GameConstants::OrderedTrapList);
        break;
    }
    return names;
}

// The number for a text that gives none: a rune gets level 3, or 2 if its MaxLevel is 2, and a
// skill without a limit gets 20. The name must be a valid one, as its data is looked up here.
int UsualCount(const Possession& thing)
{
    constexpr int Tiles = 30, Buildings = 2, SkillLevel = 20, RuneLevel = 3;
    if (thing.What == Kind::land)
        return Tiles;
    if (thing.What == Kind::building)
        return Buildings;
    if (thing.What == Kind::rune)
        return std::min(
            RuneLevel,
            DataManager::GetDifficultyData(*FindValue<DifficultyType>(thing.Name))->MaxLevel());
    if (thing.What != Kind::skill)
        return 1;
    const ConquerorSkillData& skill = *DataManager::GetConquerorSkillData(thing.Name);
    return skill.HasLevelLimit() ? std::min(SkillLevel, skill.MaxLevel) : SkillLevel;
}

// In a corner of the world of its own, where no stage lies beside it.
void Lay(UserProfile& player, WorldMapTileType land, int count,
         WorldMapBuildingType building = WorldMapBuildingType::Empty)
{
    constexpr int FirstRow = 8, Width = 8;
    auto& tiles = player.Belongings().TileInfos;
    // Counts the tiles from FirstRow on, so that a second call goes on where the first one ended.
    // Thirty tiles fill rows 8 to 10 and six columns of row 11; two buildings laid next take
    // columns 6 and 7 of that row. This holds as long as the tiles there have no gaps.
    int place = 0;
    for (const WorldMapTileInfo& tile : tiles)
        place += tile.Row >= FirstRow;
    for (; count > 0; --count, ++place)
        tiles.push_back({.TileType = land,
                         .Row = FirstRow + place / Width,
                         .Col = place % Width,
                         .Building = building});
    player.World.UpdateWorldStats();
    player.Game.SetStandaloneTutorialState(StandaloneTutorialType::TerrainGroups);
}

// The first land, in the order of the enum, that has data and allows the building; Plains if none
// does.
WorldMapTileType GroundOf(WorldMapBuildingType type)
{
    const WorldMapBuildingData& building = *DataManager::GetWorldMapBuildingData(type);
    for (std::string_view name : NamesOf(WorldMapTileType{}).All())
        if (const auto land = *FindValue<WorldMapTileType>(name);
            DataManager::GetWorldMapTileData(land) && building.CheckAllowedTiles(land))
            return land;
    return WorldMapTileType::Plains;
}
} // namespace

Possession Possession::Read(const std::string& text)
{
    const std::size_t colon = text.find(':'), equals = text.find('=');
    const auto kind = FindValue<Kind>(text.substr(0, colon));
    Possession thing;
    if (kind && colon != std::string::npos)
    {
        thing.What = *kind;
        // In "land:Forest=30" the colon is at 4 and the equals sign at 11, so 11 - 5 = 6 letters
        // are taken. Without an equals sign the length is huge and substr stops at the end. The
        // minimum keeps the difference from wrapping below zero.
        thing.Name = text.substr(colon + 1, equals - std::min(equals, colon + 1));
    }
    if (!kind || !Contains(NamesOfAll(*kind), thing.Name))
        throw std::runtime_error("nobody can own '" + text + "'");
    // Only after the name has been checked, since UsualCount looks it up. What isn't a number
    // becomes 0 and is refused below like a 0 that was written out. A written number isn't held to
    // the maximum level.
    thing.Count = equals == std::string::npos
                      ? UsualCount(thing)
                      : ParseNumber<int>(text.substr(equals + 1)).value_or(0);
    if (thing.Count < 1)
        throw std::runtime_error("'" + text + "' has no number");
    return thing;
}

std::vector<Possession> Possession::ReadAll(const std::string& text)
{
    std::vector<Kind> kinds;
    // A bare kind such as "sigil" stands for all of its things. Anything else but "all" has to be
    // a single thing, and Read throws if it isn't.
    if (const auto kind = FindValue<Kind>(text))
        kinds = {*kind};
    else if (text == "all") // relics are worth something in runs only
        kinds = {Kind::machine, Kind::sigil, Kind::rune, Kind::land, Kind::building, Kind::skill};
    else
        return {Read(text)};
    std::vector<Possession> things;
    for (Kind kind : kinds)
        for (std::string& name : NamesOfAll(kind))
        {
            Possession& thing = things.emplace_back(Possession{kind, std::move(name)});
            // The name has been moved into the new entry by now, so the count is worked out from
            // there.
            thing.Count = UsualCount(thing);
        }
    return things;
}

// A count of 1 is left out. TryPromises compares these texts with fixed ones such as
// "sigil:Choice", so a change of form has to be made there as well.
std::string Possession::Text() const
{
    return std::string(NameOf(What)) + ":" + Name + (Count > 1 ? "=" + std::to_string(Count) : "");
}

void Possession::GiveTo(UserProfile& player, const StageData& stage) const
{
    switch (What)
    {
    case Kind::land:
        Lay(player, *FindValue<WorldMapTileType>(Name), Count);
        break;
    case Kind::building:
    {
        const auto building = *FindValue<WorldMapBuildingType>(Name);
        Lay(player, GroundOf(building), Count, building);
        break;
    }
    case Kind::sigil:
        player.Upgrade.UnlockSigil(Name);
        player.Upgrade.SetSigil(Name);
        break;
    case Kind::rune:
    {
        const auto type = *FindValue<DifficultyType>(Name);
        if (!player.Game.GetDifficultyRuneItem(type)) // it is found in runs only
            player.Game.AddRuneItem(RuneItem::GenerateDifficultyRune(type));
        // Looked up again, as the rune may have been added just now. Its experience is raised to
        // what the level needs, but never lowered.
        if (RuneItem* rune = player.Game.GetDifficultyRuneItem(type))
            rune->EXP = std::max(rune->EXP, rune->GetNeedExp(Count));
        player.Game.GetDifficultyRuneLevels(stage.UniqueID)[type] = Count;
        break;
    }
    case Kind::skill:
        player.Upgrade.SetConquerorSkillLevel(Name, Count);
        break;
    case Kind::relic:
        for (int i = 0; i < Count; ++i)
            player.Stage.Run.AddRelicItem(Name);
        break;
    case Kind::machine:
        player.Game.UnlockTrap(*FindValue<TrapType>(Name));
        break;
    }
}
