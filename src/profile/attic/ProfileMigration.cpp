/*
 * Brings a loaded profile from the data version it was saved with up to the latest one. Run walks
 * a table of steps, and each step changes the parts of the profile in place, so a later one works
 * on what the earlier ones left. Steps that hand out cards also adjust the count of fixed rewards
 * already given, where the map would otherwise give them again. The old key layout is replaced
 * apart from that, by a version of its own in the preferences.
 */
#include "profile/attic/ProfileMigration.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/options/OptionManager.h"
#include "data/stages/StageMissionData.h"
#include "data/world/WorldMapBuildingData.h"
#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "engine/storage/Preferences.h"
#include "profile/Belongings.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/parts/ProfileParts.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <algorithm>

namespace
{
constexpr std::string_view FirstStages[] = {"OriginDepths",  "RuinedPassages", "GroveVault",
                                            "DustfallMines", "ShapersStand",   "GridironFort"};

// What the fixed reward of a stage puts into the hand; nothing for other kinds and unknown names.
void GiveCard(UserWorldProfile& world, const StageMissionRewardData& reward)
{
    if (reward.RewardType == StageMissionRewardType::WorldMapTile)
        if (const auto type = FindValue<WorldMapTileType>(reward.StringValue))
            world.GiveCard({.TileType = *type});
    if (reward.RewardType == StageMissionRewardType::WorldMapBuilding)
        if (const auto type = FindValue<WorldMapBuildingType>(reward.StringValue))
            world.GiveCard({.BuildingType = *type});
    // Unlock takes its text from the catalog of spells, not from the reward; other spells get an
    // empty one. The number comes from the reward either way.
    if (reward.RewardType == StageMissionRewardType::WorldMapSpell)
        if (const auto type = FindValue<WorldMapSpellType>(reward.StringValue))
            world.GiveCard(
                {.SpellType = *type,
                 .IntValue = reward.IntValue,
                 .StringValue = *type == WorldMapSpellType::Unlock
                                    ? DataManager::GetWorldMapSpellData(*type)->StringValue
                                    : ""});
}

int CountLand(UserProfile& profile, WorldMapTileType type)
{
    // Land counts whether it is still a card in the inventory or already laid: one desert card and
    // one desert tile make 2.
    const auto cards =
        std::ranges::count_if(profile.Belongings().TileInventory,
                              [=](const WorldMapCard& card) { return card->TileType == type; });
    return static_cast<int>(cards) + profile.World.GetTileCount(type);
}
} // namespace

bool ProfileMigration::IsModern(const UserGameProfile& game, std::string_view text)
{
    // Both signs are needed: an ID in the parsed profile, and the key with its quotes somewhere in
    // the raw text.
    return !game.ProfileUUID.empty() && text.find("\"firstCleared\"") != text.npos;
}

void ProfileMigration::Run(bool isWrittenByModernVersion)
{
    // The place of a step is the version from which it leads to the next.
    constexpr void (ProfileMigration::*Steps[])() = {
        &ProfileMigration::LayOldWorldMapAnew, &ProfileMigration::GiveCardsBesideFirstStages,
        &ProfileMigration::PayForFirstClears,  &ProfileMigration::GiveCardsOfVaults,
        &ProfileMigration::GiveAnimaLab,       &ProfileMigration::FindBestScore,
        &ProfileMigration::RevertSpecialLand,  &ProfileMigration::GiveAscensionPoints};
    constexpr int Latest = UserProfile::LatestDataTypeVersion;
    // A step added without raising LatestDataTypeVersion, or the other way round, doesn't compile.
    static_assert(std::size(Steps) == Latest);

    // A reference, so the profile itself carries the new version once the loop is through.
    int& version = _profile.Game.DataTypeVersion;
    // Without this, a save with version 0 that is in fact new would run through all steps, and the
    // first of them may empty its world map.
    if (version == 0 && isWrittenByModernVersion)
    {
        LogInfo("[ProfileMigration] DataTypeVersion 0 on a save written by a modern build -> treat "
                "as a freshly reset save, bump to {}",
                Latest);
        version = Latest;
    }
    ResetOldKeys();

    // A negative version starts at 0. One at or above the latest runs no step and is left as it
    // is, so the message below appears for a save with a higher version than this build knows.
    for (version = std::max(version, 0); version < Latest; ++version)
    {
        const auto step = Steps[version]; // the checked build misreads it inside the call
        (this->*step)();
    }
    if (version != Latest)
        LogError("[ProfileMigration] DataTypeVersion after migration ({}) != LatestDataTypeVersion "
                 "({}). Update LatestDataTypeVersion!",
                 version, Latest);
}

// Keys have another layout since; those of former days can't be taken over.
void ProfileMigration::ResetOldKeys() const
{
    // This hangs on the preferences and not on the slot: once the layout is noted there, opening
    // further slots leaves the player's keys alone.
    if (Preferences::Whole(OptionManager::KeyLayout) >= OptionManager::LatestKeyLayout)
        return;
    OptionManager::SetKeySettingData({});
    Preferences::Set(OptionManager::KeyLayout, OptionManager::LatestKeyLayout);
}

bool ProfileMigration::IsCleared(std::string_view stageID) const
{
    return _profile.Game.IsStageCleared(stageID);
}

// ------------------------------------------------------------------------------------------ 0 to 1

// Early world maps gave desert and forest sooner than today's stages do. They are taken back, and
// the first stages give their cards once more.
void ProfileMigration::LayOldWorldMapAnew()
{
    UserWorldProfile& world = _profile.World;
    // Stages count as cleared here by their gems, so entries without any don't raise the number.
    const auto cleared = std::ranges::count_if(
        _profile.Game.StageClearInfo, [](const auto& stage) { return stage.Value.Gem > 0; });
    const int desert = CountLand(_profile, WorldMapTileType::Desert);
    const int forest = CountLand(_profile, WorldMapTileType::Forest);

    // The fewer stages are cleared, the less land is plausible. One desert and one forest mark a
    // map as old after 4 stages, but not after 5. After 6 only a second forest does, and from 7 on
    // no map is laid anew.
    const bool isOld = cleared <= 4   ? desert >= 1 || forest >= 2
                       : cleared == 5 ? desert >= 2 || forest >= 2
                                      : cleared == 6 && forest >= 2;
    LogInfo("[ProfileMigration] Migration {}: {}, Desert: {}, Forest: {}",
            isOld ? "Required" : "Not Required", cleared, desert, forest);
    if (isOld)
    {
        // The copy has to come first, while the file still holds the old map. The world is then
        // emptied and set up before the refund, since cards given earlier would be lost with the
        // old one.
        _profile.KeepCopy(".bak");
        _profile.Parts.TakeOver({}, SavedParts::World);
        world.PostProcess();
        RefundFirstStages();
    }
    constexpr int LastStepThen = 20; // of the tutorial
    int& progress = _profile.Game.TutorialProgress;
    // This applies whether or not the map was laid anew: 20 stays, 21 becomes Count.
    // RevertSpecialLand reads the result later in the same run.
    if (progress > LastStepThen)
        progress = static_cast<int>(TutorialType::Count);
}

// Gives the cards of the cleared first stages again, into a world that was just emptied, and sets
// how many fixed rewards each has paid out. With two fixed rewards, one following stage and a
// sixth mission, that count is 2 + 1 + 1 = 4.
void ProfileMigration::RefundFirstStages()
{
    // These three have a sixth mission since, which counts as done.
    constexpr std::string_view WithSixthMission[] = {"DustfallMines", "ShapersStand",
                                                     "GridironFort"};
    constexpr int SixthMission = 6;

    UserWorldProfile& world = _profile.World;
    for (std::string_view stageID : FirstStages)
    {
        // The list is in order of play: the first stage that isn't cleared ends the refund, even
        // if a later one is.
        if (!IsCleared(stageID))
            break;
        const StageMissionDataGroup* missions = DataManager::GetStageMissionData(stageID);
        if (!missions)
            continue;
        // Those that give no card count as well, or the map would give the last ones again.
        int count = static_cast<int>(missions->FixedRewards.size());
        for (const StageMissionRewardData& reward : missions->FixedRewards)
            GiveCard(world, reward);
        // Stages that name this one as their prerequisite come back as cards too, and each counts
        // as a reward.
        for (const StageData& stage : DataManager::GetStageDatas())
            if (stage.Prerequisite == stageID)
            {
                world.GiveCard({.StageUniqueID = stage.UniqueID});
                ++count;
            }

        StageClearInfo& info = *_profile.Game.GetStageClearInfo(stageID);
        // The new map has no stage laid on it, so the entry must not go on saying that this one
        // is.
        info.Uninstall();
        if (Contains(WithSixthMission, stageID))
        {
            // Cleared and rewarded are set together because the reward, one more on the reclaim
            // stack, is given right here.
            info.SetMissionClear(SixthMission);
            info.SetMissionRewarded(SixthMission);
            ++world.ReclaimSpellCardStack;
            ++count;
        }
        info.SetFixedRewardCount(count);
        ProfileLinks::ShowDemoIncompatibleSaveWarning = true;
    }
}

// ------------------------------------------------------------------------------------------ 1 to 5

void ProfileMigration::GiveCardBeside(std::string_view clearedStage, std::string_view stage)
{
    // The first name is the condition, the second the card. Both are plain text, so swapped
    // arguments would compile.
    if (IsCleared(clearedStage))
        _profile.GrantStageCardIfMissing(stage);
}

void ProfileMigration::GiveCardsBesideFirstStages()
{
    GiveCardBeside("GroveVault", "Respite");
    GiveCardBeside("DustfallMines", "DangerZone");
    GiveCardBeside("GridironFort", "BubblePop");
}

void ProfileMigration::PayForFirstClears()
{
    // Paid once for each stage, however often it was cleared. Stages that the catalog no longer
    // knows pay nothing.
    for (const auto& [stageID, info] : _profile.Game.StageClearInfo)
        if (info.Gem >= 1 && DataManager::GetStageData(stageID))
            _profile.World.EarnShopGold(GameConstants::ShopGoldForFirstClear);
    GiveCardBeside("Octarium", "TheBurrow");
}

void ProfileMigration::GiveCardsOfVaults()
{
    GiveCardBeside("CryptOfTheNecromancer", "Ironclad");
    GiveCardBeside("SecretVault", "Triarch");
}

void ProfileMigration::GiveAnimaLab()
{
    if (!IsCleared("Versura"))
        return;
    StageClearInfo& info = *_profile.Game.GetStageClearInfo("Versura");
    // The lab counts as one more fixed reward that was given, even if the player has it unlocked
    // already and gets no card below.
    if (info.ClearCount > 0)
        info.SetFixedRewardCount(info.GetFixedRewardCount() + 1);
    if (!_profile.World.HasBuildingUnlock(WorldMapBuildingType::AnimaLab))
        _profile.World.GiveCard({.BuildingType = WorldMapBuildingType::AnimaLab});
}

// ------------------------------------------------------------------------------------------ 5 to 8

void ProfileMigration::FindBestScore()
{
    // The logs have to be loaded before they are searched. Lost runs don't count: a defeat with
    // 900 and a victory with 700 give 700, and no victory gives 0.
    _profile.Stage.LoadRunLogsFromFile();
    int best = 0;
    for (const RoguelikeRunLogEntry& run : _profile.Stage.RoguelikeRunLogs())
        if (run.Victory)
            best = std::max(best, run.TotalScore);
    _profile.Stat.RoguelikeMaxScore = best;
}

// Meadows and peaks are made by neighbours now, and no longer laid.
void ProfileMigration::RevertSpecialLand()
{
    constexpr int StepBeforeTerrain = 23; // of the tutorial
    constexpr int TilesAtFirst = 13;
    auto& tiles = _profile.Belongings().TileInfos;
    // Either sign is enough: progress of 24 or more, or a 14th tile.
    if (_profile.Game.TutorialProgress > StepBeforeTerrain || std::ssize(tiles) > TilesAtFirst)
        _profile.Game.SetStandaloneTutorialState(StandaloneTutorialType::TerrainGroups);

    for (WorldMapTileInfo& tile : tiles)
    {
        if (tile.TileType == WorldMapTileType::Meadow)
            tile.TileType = WorldMapTileType::Plains;
        else if (tile.TileType == WorldMapTileType::MountainPeak)
            tile.TileType = WorldMapTileType::Mountain;
        else
            continue;
        const WorldMapTileData* data = DataManager::GetWorldMapTileData(tile.TileType);
        // The new type may have fewer pictures than the old one: index 5 with three textures
        // becomes 2. Without textures the upper bound would be -1, below the lower one, which
        // clamp doesn't allow.
        if (data && !data->Textures.empty())
            tile.VisualIndex =
                std::clamp(tile.VisualIndex, 0, static_cast<int>(data->Textures.size()) - 1);
    }
}

void ProfileMigration::GiveAscensionPoints()
{
    UserGameProfile& game = _profile.Game;
    game.EnsureAscensionUpgradeLevelKeys();
    int points = game.BestAscensionCount;
    // One point for each ascension, and one more if the last stage is cleared at the highest one
    // reached. Best 3 and current 3 with that stage cleared give 4; with current 2 it stays at 3.
    // Who never ascended gets none.
    if (points > 0 && game.AscensionCount == points && IsCleared(GameConstants::Stage_Last))
        ++points;
    // Points are only ever raised here, so a profile that holds more keeps them.
    game.AscensionUpgradePoint = std::max(game.AscensionUpgradePoint, points);
}
