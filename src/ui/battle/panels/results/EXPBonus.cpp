/*
 * Lists what multiplies the experience of a battle, with the texts and colours to show it by:
 * first the runes of the stage, then ascension, then the feats that were achieved. It gives the
 * factors one by one and doesn't multiply them. AddRunes relies on Of having checked that a stage
 * is selected.
 */
#include "ui/battle/panels/results/EXPBonus.h"

#include "battle/control/BattleEconomy.h"
#include "battle/control/BattleMissions.h"
#include "battle/control/GameManager.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "profile/UserProfile.h"

static void AddRunes(std::vector<EXPBonus>& all, const UserProfile& profile)
{
    const std::string& stage = UserProfile::SelectedStageData->UniqueID;
    // Set only within a run, and so it also decides below where the bonus comes from.
    const RoguelikeStageInfo* ofRun =
        profile.IsInRun() ? profile.Stage.CurrentRoguelikeStageInfo() : nullptr;
    const auto add = [&](DifficultyType type, int level) {
        const RuneItem* rune = profile.Game.GetDifficultyRuneItem(type);
        const DifficultyData* data = DataManager::GetDifficultyData(type);
        // A rune at level 0 is switched off and gets no entry.
        if (level == 0 || !data)
            return;
        const std::string key(NameOf(type));
        // In a run the bonus is that of a rune generated for the type, whatever he owns himself.
        // Outside, a rune that he doesn't own adds 0. The value comes on top of 1, so 0.25 is told
        // as 1.25.
        const float bonus = ofRun ? RuneItem::GenerateDifficultyRune(type)->GetEXPMultiplier(level)
                            : !rune ? 0
                                    : profile.Game.GetEXPMultiplier(*rune, stage);
        all.push_back(
            {.Kind = EXPBonus::Group::Runes,
             .Key = key,
             .Name = TextManager::GetText(data->Name()),
             .Desc = TextManager::GetText(data->Desc()),
             .ColorCode = TextManager::GetLocalizedText("@Difficulty_" + key + "_ColorCode"),
             .Multiplier = 1 + bonus});
    };
    // A run without stage info adds nothing; it must not fall back on the runes he has set for the
    // stage outside.
    if (ofRun)
        for (const auto& [type, level] : ofRun->DifficultyRunes)
            add(type, level);
    else if (!profile.IsInRun())
        if (const auto* runes = profile.Game.StageDifficultyRunes.Find(stage))
            for (const auto& [type, level] : *runes)
                add(type, level);
}

std::vector<EXPBonus> EXPBonus::Of(const GameManager& battle, const UserProfile& profile,
                                   bool isFlawless)
{
    constexpr int PeakOfWrath = 6;
    std::vector<EXPBonus> all;
    // Without a stage even the feats are left out.
    if (!UserProfile::SelectedStageData)
        return all;
    AddRunes(all, profile);
    // Unlike the feats below, this has no description and doesn't raise the gold of the shop.
    if (profile.Game.IsAscended())
        all.push_back({.Kind = Group::Feats,
                       .Key = "Ascension",
                       .Name = TextManager::GetLocalizedText("@UI_Ascension_Name"),
                       .ColorCode = "^CFFFFFFFF",
                       .Multiplier = BattleEconomy::GetAscensionEXPMultiplier(
                           profile.Game.AppliedAscensionCount())});
    // The key also makes up the names of both texts: "Flawless" reads "@UI_FeatTitle_Flawless" and
    // "@UI_FeatDesc_Flawless", so a new key needs both.
    const auto feat = [&](bool isAchieved, const std::string& key, std::string_view color,
                          float multiplier) {
        if (isAchieved)
            all.push_back({.Kind = Group::Feats,
                           .Key = key,
                           .Name = TextManager::GetLocalizedText("@UI_FeatTitle_" + key),
                           .Desc = TextManager::GetLocalizedText("@UI_FeatDesc_" + key),
                           .ColorCode = std::string(color),
                           .Multiplier = multiplier,
                           .RaisesShopGold = true});
    };
    feat(isFlawless, "Flawless", "^CFF8173FF", GameConstants::FeatFlawlessVictoryMultiplier);
    feat(!battle.Record.HasBuiltBarricade, "NoBarricade", "^C66CCFFFF",
         GameConstants::FeatNoBarricadeMultiplier);
    feat(BattleMissions(battle).AreAllWavesRushed(), "RushAllWaves", "^C44FF66FF",
         GameConstants::FeatRushAllWavesMultiplier);
    feat(battle.KillStreak().IsAtLastLevel(), "MaxedEngine", "^CFFA844FF",
         GameConstants::FeatMaxedEngineMultiplier);
    // Compares the highest wrath of the battle, not the present one; 6 is enough, 5 isn't.
    feat(battle.Record.HighestWrath >= PeakOfWrath, "MaxedWrath", "^CD0A8FFFF",
         GameConstants::FeatMaxedWrathMultiplier);
    return all;
}
