/*
 * Puts the effects of world map land into words, for a single tile type, for all land together and
 * for the change between two states of it. Numbers come from WorldTerrainEffects or from the tile
 * data; here they are put in a fixed order, worded by TellStat or TellChange and joined by Lines,
 * which drops empty lines so that helpers can return nothing when there is nothing to say. The
 * texts about the player's own land first ask whether effects are unlocked and calculate them anew
 * on each call.
 */
#include "ui/tooltips/texts/LandTexts.h"

#include "data/DataManager.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "data/utilities/Counting.h"
#include "data/world/WorldMapBuildingData.h"
#include "data/world/WorldMapTileData.h"
#include "engine/core/Contains.h"
#include "profile/UserProfile.h"
#include "profile/world/WorldTerrainEffects.h"
#include "ui/tooltips/texts/StatTexts.h"
#include "ui/tooltips/texts/Writing.h"

#include <algorithm>
#include <cmath>

using Source = WorldTerrainEffectResult::SourceContribution;

namespace
{
// In which they are told.
constexpr std::string_view Order[] = {"HPMultiplier",
                                      "PlayerHPMultiplier",
                                      "Armor",
                                      "MoveSpeedMultiplier",
                                      "MireDuration",
                                      "MassMultiplier",
                                      "InstallCostMultiplier:Count",
                                      "DamageMultiplier:Count",
                                      "PoisonDamageMultiplier",
                                      "TrapDebuffDurationMultiplier",
                                      "TrapForceMultiplier:Count",
                                      "Bounty",
                                      "StartingGoldBonus",
                                      "WaveRushGold",
                                      "EXPMultiplier"};
// One past the last rank, which is also what RankOf gives for a key that isn't in the list.
constexpr auto Unlisted = std::ssize(Order);

std::ptrdiff_t RankOf(std::string_view key) { return std::ranges::find(Order, key) - Order; }

// Keys with a value of zero are left out, so callers tell just what has an effect. Unlisted keys
// share the last rank and are sorted among themselves by name, which keeps their order fixed.
std::vector<std::string> OrderedKeys(const StatMap& stats)
{
    std::vector<std::string> keys;
    for (const auto& [key, value] : stats)
        if (value != 0)
            keys.push_back(key);
    std::ranges::sort(keys, {}, [](const std::string& key) { return std::pair(RankOf(key), key); });
    return keys;
}

std::string TellStat(const std::string& key, float value)
{
    return TextManager::Format(WorldMapTileData::GetValueDescString(key),
                               StatTexts::GetLandValue(key, value));
}

// What there wasn't before needs no "0 ›".
std::string Change(const std::string& before, const std::string& after, std::string_view color)
{
    return (before == "0" ? "" : before + " › ") + In(color, after);
}

// Empty: one would read the same number.
std::string TellChange(const std::string& key, const StatMap& before, const StatMap& after)
{
    const float from = ValueIn(before, key), to = ValueIn(after, key);
    const std::string was = StatTexts::GetLandValue(key, from),
                      is = StatTexts::GetLandValue(key, to);
    // Compared as printed, not as floats: a change that is lost in rounding would otherwise read
    // as the same number twice.
    if (was == is)
        return {};
    // The words have a sign for the first number alone, and "−1 › 2" would turn round.
    const std::string words = WorldMapTileData::GetValueDescString(key);
    // With words that hold "−{0", going from 10 to 20 has to read "−10 › −20", so the second
    // number gets a sign of its own. Coming from "0" it needs none, since Change then leaves one
    // number, right behind the sign in the words.
    const bool isLess =
        was != "0" && TextManager::GetLocalizedText(words).find("−{0") != std::string::npos;
    // The colour goes by size without sign: from −10 to −20 is Good, the way back is Bad.
    return TextManager::Format(
        words, Change(was, (isLess ? "−" : "") + is, std::abs(to) > std::abs(from) ? Good : Bad));
}

std::string NameOfUnit(UnitType type)
{
    const EnemyData* unit = DataManager::GetEnemyData(type);
    return unit ? TextManager::GetText(unit->Name.front()) : std::string();
}

// The bonus is told with the name of the first unit that the base tile brings. Without a bonus,
// tile data or such a unit it is empty, and Lines drops it.
std::string TellUnitCap(WorldMapTileType base, int bonus)
{
    const WorldMapTileData* data = DataManager::GetWorldMapTileData(base);
    if (bonus == 0 || !data || data->GlobalAdditionalUnits.empty())
        return {};
    return TextManager::Format("@UI_TerrainEffect_UnitCapBonus", bonus,
                               NameOfUnit(data->GlobalAdditionalUnits.front().UnitType));
}

// Joins lines with a separator that goes before a line, not after it, so the text never ends in
// one. Without isList the first line goes bare: "a" and "b" give "a\nb", while a list with "\n - "
// marks both.
class Lines
{
public:
    explicit Lines(std::string before, bool isList = false)
        : _before(std::move(before)), _isList(isList)
    {}
    void Add(const std::string& line)
    {
        if (!line.empty())
            _all += (_all.empty() && !_isList ? "" : _before) + line;
    }
    const std::string& All() const { return _all; }

private:
    std::string _before, _all;
    bool _isList; // its first line has a mark as well
};

// Enemies that join first, then the stats in their order, then what neighbours have made.
std::ptrdiff_t RankOf(const Source& source)
{
    // Far above the ranks of other sources, which end at Unlisted + 1, so that neighbours' effects
    // stay last however many keys are added to Order.
    constexpr std::ptrdiff_t OfNeighbours = 1000;
    if (source.IsInteraction)
        return OfNeighbours + static_cast<std::ptrdiff_t>(source.TileType);
    // Rank 0 is kept for sources with additional units, which is why the stats are moved up by
    // one. A source with Armor and Bounty gets the smaller of 3 and 12, so 3; one with neither
    // units nor listed stats stays at Unlisted + 1.
    std::ptrdiff_t rank = source.AdditionalUnits.empty() ? Unlisted + 1 : 0;
    for (const auto& [key, value] : source.StatModifiers)
        rank = std::min(rank, RankOf(key) + 1);
    return rank;
}

// What there is most of comes first.
std::vector<Source> InOrder(const WorldTerrainEffectResult& land)
{
    // A copy, since the result handed in is const and has to keep its own order.
    std::vector<Source> sources = land.Sources;
    std::ranges::sort(sources, {}, [](const Source& source) {
        // The count is negated to sort downwards while the rest sorts upwards: of counts 4, 9 and
        // 4 the 9 leads, and the two 4s are settled by RankOf. The tile type comes last to part
        // equals, as the sort isn't stable.
        return std::tuple(-source.Count, RankOf(source), source.TileType);
    });
    return sources;
}
} // namespace

// A type with an interaction is told by its own data: its steps, the values of the interaction and
// the unit cap. Other types are told by the data of their group, units first and then steps. If no
// line comes of it, the text says that there is no effect.
std::string LandTexts::GetTerrainStaticEffectDesc(WorldMapTileType type,
                                                  const WorldTerrainEffectResult& land)
{
    Lines lines("\n");
    const WorldMapTileData* own = DataManager::GetWorldMapTileData(type);
    const WorldMapTileData* group =
        DataManager::GetWorldMapTileData(WorldMapTileData::GetTileGroupType(type));
    const auto tellSteps = [&](const WorldMapTileData& data) {
        for (const std::string& key : OrderedKeys(data.GlobalValues))
        {
            // Asked for each key apart, as the limit may differ between the stats of one tile.
            // Zero or less adds no "up to".
            const int most = WorldTerrainEffects::MostTiles(land, data.TileType, key);
            const std::string limit =
                most > 0 ? TextManager::Format("@UI_TerrainEffect_UpTo", most) : std::string();
            // Find can be dereferenced here because the keys were taken from this same map.
            lines.Add(TextManager::Count("@UI_TerrainEffect_PerTiles", data.GlobalStepTiles,
                                         TellStat(key, *data.GlobalValues.Find(key))) +
                      limit);
        }
    };
    if (own && own->Interaction)
    {
        tellSteps(*own);
        for (const std::string& key : OrderedKeys(own->Interaction->Values))
            lines.Add(TellStat(key, *own->Interaction->Values.Find(key)));
        lines.Add(TellUnitCap(own->Interaction->BaseTile, own->Interaction->UnitCapBonus));
    }
    else if (group)
    {
        // A step below one tile is told as one, so the text never speaks of units for every 0
        // tiles.
        for (const GlobalAdditionalUnitData& unit : group->GlobalAdditionalUnits)
            lines.Add(TextManager::Format("@UI_TerrainTileEffect_AdditionalUnitsPerTiles",
                                          std::max(unit.TilesPerStep, 1), unit.Count,
                                          NameOfUnit(unit.UnitType)));
        tellSteps(*group);
    }
    return lines.All().empty() ? TextManager::GetLocalizedText("@No_Effect") : lines.All();
}

std::string LandTexts::GetCardDesc(WorldMapTileType type)
{
    // Unknown types and those with an interaction have no short form and get the full description,
    // without regard to the player's other land.
    const WorldMapTileData* data = DataManager::GetWorldMapTileData(type);
    if (!data || data->Interaction)
        return GetTerrainStaticEffectDesc(type);
    Lines lines("\n");
    const std::string steps =
        data->GlobalStepTiles > 1
            ? TextManager::Format("@UI_TerrainTileEffect_EveryTiles", data->GlobalStepTiles)
            : TextManager::GetLocalizedText("@UI_TerrainTileEffect_EachTile");
    std::string stats;
    // All stats share one line, since the same step holds for them and is named once at its end.
    // The units that come along follow with a line each.
    for (const std::string& key : OrderedKeys(data->GlobalValues))
        AddToList(stats, TellStat(key, *data->GlobalValues.Find(key)));
    if (!stats.empty())
        lines.Add(stats + " " + steps);
    for (const GlobalAdditionalUnitData& unit : data->GlobalAdditionalUnits)
        lines.Add("^CA8323AFF" +
                  TextManager::Format("@UI_LandAttracts", NameOfUnit(unit.UnitType)) + "^R");
    return lines.All();
}

// Brings its own blank line in front, so that it can be appended to other text as it is.
std::string LandTexts::OfAllLand(UserProfile& profile)
{
    if (!WorldTerrainEffects::EffectsUnlocked(profile))
        return {};
    const std::string land = GetTerrainEffectsDesc(WorldTerrainEffects::Calculate(profile));
    return land.empty() ? land : "\n\n" + land;
}

std::string LandTexts::OfAllLandInShort(UserProfile& profile)
{
    constexpr std::size_t Most = 2;
    if (!WorldTerrainEffects::EffectsUnlocked(profile))
        return {};
    const WorldTerrainEffectResult land = WorldTerrainEffects::Calculate(profile);
    // Each stat is kept where it first turns up, so the order follows the most common land and not
    // the size of the effect.
    std::vector<std::string> keys;
    for (const Source& source : InOrder(land))
        for (const std::string& key : OrderedKeys(source.StatModifiers))
            if (!Contains(keys, key))
                keys.push_back(key);
    std::string effects;
    // The value is the total over all land, not the share of the source that put the key in the
    // list. Each key of a source must therefore be in land.StatModifiers too. Of five keys two are
    // told, and the dots stand for the other three.
    for (std::size_t i = 0; i < std::min(keys.size(), Most); ++i)
        AddToList(effects, TellStat(keys[i], *land.StatModifiers.Find(keys[i])));
    return effects + (keys.size() > Most ? " …" : "");
}

std::string LandTexts::GetTerrainEffectsDesc(const WorldTerrainEffectResult& land)
{
    const std::vector<Source> sources = InOrder(land);
    std::string text =
        "^CFFFFFFFF" + TextManager::GetLocalizedText("@UI_TerrainEffects") + "^CCCCCCCFF";
    for (const Source& source : sources)
    {
        // Built as a list, so the first effect also starts on a new line with its mark, below the
        // name of the land.
        Lines lines("\n - ", true);
        for (const auto& rule : source.AdditionalUnits)
            lines.Add(TextManager::Format("@UI_WorldMap_Land_AdditionalUnits", rule.Count,
                                          NameOfUnit(rule.UnitType)));
        for (const std::string& key : OrderedKeys(source.StatModifiers))
            lines.Add(TellStat(key, *source.StatModifiers.Find(key)));
        lines.Add(TellUnitCap(source.UnitCapBaseTile, source.UnitCapBonus));
        // Dereferenced at once: each source has to carry a tile type that has data.
        const WorldMapTileData& data = *DataManager::GetWorldMapTileData(source.TileType);
        // The colour code is a text of its own, looked up by a key made from the tile type. The
        // grey after the count sets the colour back for the effects.
        text += "\n" + TextManager::Format(Format("@World_{0}_ColorCode", source.TileType)) +
                TextManager::GetLocalizedText(data.Name()) + " ×" + std::to_string(source.Count) +
                "^CCCCCCCFF" + lines.All();
    }
    return sources.empty() ? text + "\n" + TextManager::GetLocalizedText("@No_Effect") : text;
}

std::string LandTexts::GetChangeDesc(const WorldTerrainEffectResult& before,
                                     const WorldTerrainEffectResult& after)
{
    Lines lines("\n");
    StatMap all = after.StatModifiers; // what goes altogether is told as well
    // OrderedKeys looks at one map alone, so stats that are missing afterwards are put in with
    // their old value. That value just keeps the key in the list; the numbers told are read from
    // before and after.
    for (const auto& [key, value] : before.StatModifiers)
        if (!all.Find(key))
            all[key] = value;
    for (const std::string& key : OrderedKeys(all))
        lines.Add(TellChange(key, before.StatModifiers, after.StatModifiers));
    // A unit without a rule counts as 0, and Change then shows the new number without a "0 ›".
    const auto countIn = [](const WorldTerrainEffectResult& land, UnitType type) {
        const auto rule = std::ranges::find(
            land.AdditionalUnits, type, &WorldTerrainEffectResult::AdditionalUnitRule::UnitType);
        return rule == land.AdditionalUnits.end() ? 0 : rule->Count;
    };
    for (const auto& rule : after.AdditionalUnits)
        if (const int was = countIn(before, rule.UnitType); was != rule.Count)
            lines.Add(TextManager::Format("@UI_WorldMap_Land_AdditionalUnits",
                                          Change(std::to_string(was), std::to_string(rule.Count),
                                                 was < rule.Count ? Bad : Good),
                                          NameOfUnit(rule.UnitType)));
    return lines.All();
}

std::string LandTexts::GetNextStepDesc(const WorldTerrainEffectResult& land, WorldMapTileType type)
{
    // Whether a kind has stats that rise with the number of tiles.
    const auto grows = [](WorldMapTileType kind) {
        const WorldMapTileData* data = DataManager::GetWorldMapTileData(kind);
        return data && data->GlobalValues.Size() > 0;
    };
    // A type without such stats is counted by its group. If the group has none either, there is no
    // next step to tell and the text is empty.
    if (!grows(type))
        type = WorldMapTileData::GetTileGroupType(type);
    if (!grows(type))
        return {};
    const WorldTerrainStep step = WorldTerrainEffects::NextStep(land, type);
    // Nothing missing means that more tiles add nothing. Otherwise the one stat that grows next is
    // told as a change, with the number of tiles still needed.
    return step.Missing == 0
               ? TextManager::GetLocalizedText("@UI_LandIsAtMost")
               : TextManager::Format("@UI_LandNextStep",
                                     TellChange(step.Grows, step.Now, step.Then), step.Missing);
}

// What is said of a place, below what it does.
static void AddFlavor(TooltipText& text, const std::string& words)
{
    // The blank line parts it from text above; with none there, the tooltip begins with these
    // words.
    text.Text += (text.Text.empty() ? "" : "\n\n") + In(Faint, Text(words));
}

TooltipText LandTexts::OfLand(WorldMapTileType type, bool carriesStage)
{
    const WorldMapTileData* data = DataManager::GetWorldMapTileData(type);
    UserProfile* profile = UserProfile::Instance();
    if (!data)
        return {};
    TooltipText is = {TextManager::GetLocalizedText(data->Name()), {}, {}};
    // Before effects are unlocked only the name and the description are shown, with no count and
    // no hint of what the land does.
    if (profile && WorldTerrainEffects::EffectsUnlocked(*profile))
    {
        const WorldTerrainEffectResult land = WorldTerrainEffects::Calculate(*profile);
        // No entry for the type leaves the title without a count.
        if (const int* count = land.TerrainCounts.Find(type))
            is.Title += " ×" + std::to_string(*count);
        // Given the calculated land, so that the "up to" limits fit what the player has.
        is.Text = GetTerrainStaticEffectDesc(type, land);
        if (carriesStage)
            is.Text += "\n\n^C89DA7BFF" +
                       TextManager::GetLocalizedText("@UI_TerrainTileEffect_DungeonBonus") +
                       "^R\n" +
                       TextManager::GetLocalizedText("@UI_TerrainTileEffect_DungeonBonusDesc");
    }
    AddFlavor(is, data->Description());
    return is;
}

TooltipText LandTexts::OfBuilding(WorldMapBuildingType type)
{
    const WorldMapBuildingData* data = DataManager::GetWorldMapBuildingData(type);
    if (!data)
        return {};
    TooltipText is = {
        TextManager::GetLocalizedText(data->Name()), StatTexts::GetBuildingDesc(*data, true), {}};
    AddFlavor(is, data->FlavorText());
    return is;
}
