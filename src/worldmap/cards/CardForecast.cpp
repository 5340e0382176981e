/*
 * Tells what a card would change by working out the state before and after it and setting one
 * beside the other. Of picks the case: a spell lists what lies on the cell, a building adds its
 * share to the sum of one stat over the standing buildings, and land or a stage runs the terrain
 * calculation twice, without the card and with it. The card is tried out on a copy of the map, so
 * asking changes nothing that has been played.
 */
#include "worldmap/cards/CardForecast.h"

#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "data/world/WorldMapBuildingData.h"
#include "data/world/WorldMapTileData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/WorldMapSession.h"
#include "profile/world/WorldTerrainEffects.h"
#include "ui/tooltips/texts/LandTexts.h"
#include "ui/tooltips/texts/StatTexts.h"
#include "worldmap/cards/CardFace.h"

namespace
{
// Land and stages as a copy that may be altered, in the form the terrain calculation takes them.
struct Map
{
    std::vector<WorldMapTileInfo> Land;
    std::vector<Cell> Stages;

    // Calculates anew at each call and keeps nothing, so a result taken earlier stays as it was
    // when the map changes.
    WorldTerrainEffectResult Effects() const
    {
        return WorldTerrainEffects::Calculate(Land, Stages);
    }
};

std::string NameOfLand(WorldMapTileType type)
{
    return TextManager::GetLocalizedText(DataManager::GetWorldMapTileData(type)->Name());
}

// Puts a break only between two texts that both say something: "a" and "b" become two lines, while
// "a" and an empty line stay "a".
void AddLine(std::string& text, const std::string& line)
{
    text += (text.empty() || line.empty() ? "" : "\n") + line;
}

// What becomes of the land that lies there already.
std::string TellTurned(const WorldTerrainEffectResult& before,
                       const WorldTerrainEffectResult& after)
{
    // Goes by the places that were shown before the card, so a cell that was empty until now isn't
    // listed as turned.
    std::string text;
    for (const auto& shown : before.DisplayTypes)
        if (const auto type = after.GetDisplayType(shown.GridPos, shown.Type); type != shown.Type)
            AddLine(text, NameOfLand(shown.Type) + " › ^C9FE56EFF" + NameOfLand(type) + "^R");
    return text;
}

// What a building does for a stat at a place: some do more for certain land under and beside them.
float ValueAt(const WorldMapBuildingData& building, const std::string& key, Cell place)
{
    // A stat that the building lacks counts as 0, so buildings of all kinds can be summed.
    const auto in = [&](const StatMap& values) {
        const float* value = values.Find(key);
        return value ? *value : 0;
    };
    // With a value of 5, an adjacent bonus of 2 and three fitting tiles this makes 5 + 2 × 3 = 11.
    const int more = UserProfile::Instance()->World.CountAdjacentBonusTiles(place, building);
    return in(building.Values) + in(building.AdjacentBonusValues) * float(more);
}

// All buildings that change the same stat count together.
TooltipText OfBuilding(const WorldMapSession& session, const WorldMapBuildingData& building,
                       Cell place)
{
    TooltipText is = {TextManager::GetLocalizedText(building.Name()), {}, {}};
    // Without values there is nothing to compare, and begin() below would have no element to read.
    if (building.Values.Size() == 0)
    {
        is.Text = TextManager::GetLocalizedText(building.Description());
        return is;
    }
    // The first stat stands for the building; further ones aren't compared.
    const std::string key = building.Values.begin()->Key;
    const auto number = [&](float value) { return StatTexts::GetLandValue(key, value); };
    float before = 0;
    for (const WorldMapTileInfo& tile : session.Land())
        if (tile.HasBuilding())
            before +=
                ValueAt(*DataManager::GetWorldMapBuildingData(tile.Building), key, tile.GridPos());
    // If those that stand give 6 together and this one 4, it reads 6 › 10.
    const float after = before + ValueAt(building, key, place);
    is.Text = StatTexts::GetBuildingDesc(building, true,
                                         number(before) + " › ^C9FE56EFF" + number(after) + "^R");
    return is;
}

TooltipText OfReclaim(const WorldMapSession& session, Cell place)
{
    std::string cards;
    const auto add = [&](const WorldMapTileItem& card) {
        AddLine(cards, CardFace::Of(card).Title);
    };
    // Listed from top to bottom: the building, the stage, and the land beneath them.
    for (const WorldMapTileInfo& tile : session.Land())
        if (tile.GridPos() == place)
        {
            if (tile.HasBuilding())
                add({.BuildingType = tile.Building});
            for (const auto& stage : session.Stages())
                if (stage.Place == place)
                    add({.StageUniqueID = stage.Stage->UniqueID});
            add({.TileType = tile.TileType});
        }
    return {TextManager::GetLocalizedText("@UI_BackToHand"), cards, {}};
}
} // namespace

TooltipText CardForecast::Of(const WorldMapTileItem& card, Cell place)
{
    const WorldMapSession session;
    if (card.SpellType != WorldMapSpellType::Empty)
        return OfReclaim(session, place);
    if (const auto* building = DataManager::GetWorldMapBuildingData(card.BuildingType))
        return OfBuilding(session, *building, place);

    // What is neither spell nor building is land or a stage from here on. Of a stage the
    // calculation needs just its place.
    Map map = {session.Land(), {}};
    for (const auto& stage : session.Stages())
        map.Stages.push_back(stage.Place);
    // Has to be taken before the card is added below, or both results would be the same.
    const WorldTerrainEffectResult before = map.Effects();
    if (card.IsTile())
        map.Land.push_back({card.TileType, place.Row, place.Column});
    else
        map.Stages.push_back(place);
    const WorldTerrainEffectResult after = map.Effects();

    TooltipText is;
    // Land is named by what it would be shown as there, which may differ from the type on the
    // card.
    is.Title = card.IsTile() ? NameOfLand(after.GetDisplayType(place, card.TileType))
                             : CardFace::Of(card).Title;
    if (WorldTerrainEffects::EffectsUnlocked(*UserProfile::Instance()))
    {
        const auto type = after.GetDisplayType(place, card.TileType);
        if (!card.IsTile())
            is.Text = TextManager::GetLocalizedText("@UI_TerrainTileEffect_DungeonBonusDesc");
        const std::string change = LandTexts::GetChangeDesc(before, after);
        // If the effects stay as they are, the next step is told instead.
        AddLine(is.Text, change.empty() ? LandTexts::GetNextStepDesc(after, type) : change);
    }
    // Stands outside the condition: turned land is told even while the effects are locked.
    AddLine(is.Text, TellTurned(before, after));
    return is;
}
