/*
 * Lists what raised or lowered the experience of a battle, and puts each entry into words. The
 * list is filled in a fixed order: runes in force, feats, effects of the land, and a last entry
 * for whatever is left. Shares come from the runes, from the parts of the battle's result and from
 * the world's terrain. The land must be added before the rest is worked out, because its sum is
 * taken off there.
 */
#include "ui/battle/panels/results/gains/EXPBonus.h"

#include "battle/BattleScreen.h"
#include "battle/control/GameManager.h"
#include "battle/control/results/BattleMissions.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/DifficultyData.h"
#include "data/texts/TextManager.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/world/WorldTerrainEffects.h"
#include "ui/tooltips/texts/StatTexts.h"

#include <cmath>

namespace
{
std::string Text(const std::string& key) { return TextManager::GetLocalizedText(key); }

void AddRunes(std::vector<EXPBonus>& all, const UserProfile& profile)
{
    for (const auto& [data, level, bonus] : profile.Stage.RunesInForce())
    {
        // The key also leads to the colour: "Blood" looks up "@Difficulty_Blood_ColorCode".
        const std::string key(NameOf(data->Type));
        all.push_back({.Kind = EXPBonus::Group::Runes,
                       .Key = key,
                       .Name = TextManager::GetText(data->Name()),
                       .Desc = StatTexts::GetDifficultyRuneDesc(*data, level),
                       .ColorCode = Text("@Difficulty_" + key + "_ColorCode"),
                       .Share = bonus});
    }
}

void AddFeats(std::vector<EXPBonus>& all, const GameManager& battle, const UserProfile& profile,
              const BattleResult& result)
{
    constexpr int PeakOfWrath = 6;
    // Without a name of its own a feat takes its title from the key. For a profile that keeps its
    // winnings the shop gold multiplier is 1, which makes Tooltip leave that line out.
    const auto feat = [&](bool isAchieved, const std::string& key, std::string_view color,
                          float paid, float shopGold, const std::string& name = {}) {
        if (isAchieved)
            all.push_back({.Kind = EXPBonus::Group::Feats,
                           .Key = key,
                           .Name = name.empty() ? Text("@UI_FeatTitle_" + key) : name,
                           .Desc = Text("@UI_FeatDesc_" + key),
                           .ColorCode = std::string(color),
                           .Share = paid,
                           .ShopGoldMultiplier = profile.KeepsWinnings() ? 1 : shopGold});
    };
    const EXPParts& paid = result.Parts;
    feat(profile.Game.IsAscended(), "Ascension", "^CFFFFFFFF", paid.Ascension, 1,
         TextManager::Format("@UI_Ascension_Level", profile.Game.AppliedAscensionCount()));
    // This feat and the next pay from the same part, AllGems. They exclude each other, or that
    // share would be listed twice.
    feat(result.IsFlawless, "Flawless", "^CFF8173FF", paid.AllGems,
         GameConstants::FeatFlawlessVictoryMultiplier);
    feat(!result.IsFlawless && paid.AllGems > 0, "AllGems", "^CFF8173FF", paid.AllGems, 1);
    feat(!battle.Record.HasBuiltBarricade, "NoBarricade", "^C66CCFFFF", paid.NoBarricade,
         GameConstants::FeatNoBarricadeMultiplier);
    feat(BattleMissions(battle).AreAllWavesRushed(), "RushAllWaves", "^C44FF66FF",
         paid.RushAllWaves, GameConstants::FeatRushAllWavesMultiplier);
    // This feat and the next have no share in the experience, they raise shop gold alone. Where
    // winnings are kept, their tooltip therefore says that there is no bonus.
    feat(battle.KillStreak().IsAtLastLevel(), "MaxedEngine", "^CFFA844FF", 0,
         GameConstants::FeatMaxedEngineMultiplier);
    feat(battle.Record.HighestWrath >= PeakOfWrath, "MaxedWrath", "^CD0A8FFFF", 0,
         GameConstants::FeatMaxedWrathMultiplier);
}

// Answers what the land has paid together.
float AddLand(std::vector<EXPBonus>& all, UserProfile& profile)
{
    float paid = 0;
    if (!WorldTerrainEffects::EffectsUnlocked(profile))
        return paid;
    // Tiles that don't touch the experience get no entry. These entries have no Desc, so their
    // tooltip begins with the share.
    for (const auto& source : WorldTerrainEffects::Calculate(profile).Sources)
        if (const float* value = source.StatModifiers.Find("EXPMultiplier"))
        {
            all.push_back({.Kind = EXPBonus::Group::Land,
                           .Key = std::string(NameOf(source.TileType)),
                           .Name = Text(DataManager::GetWorldMapTileData(source.TileType)->Name()),
                           .ColorCode = "^CBBAAAAFF",
                           .Share = *value});
            paid += *value;
        }
    return paid;
}
} // namespace

std::vector<EXPBonus> EXPBonus::Of(const GameManager& battle, UserProfile& profile,
                                   const BattleResult& result)
{
    constexpr float Least = 0.001f; // less is a matter of rounding
    std::vector<EXPBonus> all;
    // Without a chosen stage there is nothing to list.
    if (!UserProfile::SelectedStageData)
        return all;
    AddRunes(all, profile);
    AddFeats(all, battle, profile, result);
    const float land = AddLand(all, profile);
    // The land has entries of its own, so it is taken off here and not told twice. With 0.1 for
    // many runes, 0.05 for saved gold, 0.3 for stats and 0.2 from the land, 0.25 is left. The rest
    // can be negative too, which is why its size is compared below.
    const float others =
        result.Parts.ManyRunes + result.Parts.SavedGold + result.Parts.Stats - land;
    if (std::abs(others) > Least)
        all.push_back({.Kind = Group::Others,
                       .Key = "Others",
                       .Name = Text("@UI_Results_Others"),
                       .Desc = Text("@UI_Results_Others_Desc"),
                       .ColorCode = "^CFFFFFFFF",
                       .Share = others});
    return all;
}

std::string EXPBonus::Tooltip() const
{
    std::string text = Desc;
    // The line break goes before a line, and only if there is text already, so an empty Desc
    // leaves no blank line on top.
    const auto add = [&text](const std::string& line) {
        text += (text.empty() ? "" : "\n") + line;
    };
    if (Share != 0)
        add("^CFFCF5CFF" + StatTexts::GetDifficultyModifierDesc("EXPMultiplier", Share));
    // A multiplier of 1.25 reads as 25. Rounding matters, since a float such as 1.15 less 1 can
    // fall just short of 0.15 and would be cut to 14.
    if (ShopGoldMultiplier != 1)
        add("^C7FE3E0FF" + TextManager::Format("@UI_Results_ShopGoldBonus",
                                               std::lround((ShopGoldMultiplier - 1) * 100)));
    if (Share == 0 && ShopGoldMultiplier == 1)
        add(Text("@UI_Results_NoBonus"));
    return text;
}

// Gives the key of the title, not the words. Others is what the default stands for.
const char* EXPBonus::TitleOf(Group group)
{
    switch (group)
    {
    case Group::Runes:
        return "@UI_Runes";
    case Group::Feats:
        return "@UI_Feats";
    case Group::Land:
        return "@UI_WorldMap_LandEffects";
    default:
        return "@UI_Results_Others_Title";
    }
}
