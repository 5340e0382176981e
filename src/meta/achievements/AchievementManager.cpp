/*
 * Keeps the unlocked achievements in the preferences, decides when one may be added, and evens
 * them out with the game service. Init loads the records and then tries to sign in; once that
 * succeeds, Merge compares both sides. Check runs the table of rules over the profile and hands
 * what is met to SetAchievement, which records it, stores it, queues it as news and reports it.
 * All of them share one static map, in which a missing entry means locked.
 */
#include "meta/achievements/AchievementManager.h"

#include "battle/control/GameManager.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/ProgressData.h"
#include "data/progress/SigilData.h"
#include "engine/core/Contains.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/services/GameService.h"
#include "engine/storage/Files.h"
#include "engine/storage/Preferences.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/UtcTime.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/world/WorldMapSession.h"
#include "profile/world/WorldTerrainEffects.h"

#include <algorithm>

namespace
{
constexpr std::string_view RecordsKey = "AchievementUnlockInfo", ServiceKey = "UseGameService";

int UsedSlots()
{
    int used = 0;
    // Each save file found adds 1, so a slot counts from the moment its file exists.
    for (int slot = 0; slot < GameConstants::MaxSlotCount; ++slot)
        used += Files::Exists(UserProfile::GetSavePath(slot));
    return used;
}

bool HasAllSpecialLand(UserProfile& player)
{
    using enum WorldMapTileType;
    const auto shown = WorldTerrainEffects::Calculate(player).DisplayTypes;
    // Each of the three types must be shown at least once; three oases alone are not enough.
    return std::ranges::all_of(std::array{Oasis, MountainPeak, Meadow}, [&](auto type) {
        return std::ranges::count(shown, type, &WorldTerrainEffectResult::ShownTile::Type) > 0;
    });
}

struct Rule
{
    AchievementType What;
    bool (*IsMet)(UserProfile& player);
    bool CountsInRuns = false; // else it reads what the campaign has brought, and is told there
};

constexpr int ManySockets = 10, ManyLands = 40, ManyEffects = 3;

using enum AchievementType;
// Rules met in the same check become news in the order of this table. The lambdas capture nothing,
// which is what lets them turn into the plain function pointers of Rule.
constexpr Rule Rules[] = {
    {UseTwoSaveSlots, [](UserProfile&) { return UsedSlots() >= 2; }, true},
    {Ascension1, [](UserProfile& player) { return player.Game.AscensionCount > 0; }},
    {UnlockSigil, [](UserProfile& player) { return !player.Upgrade.UnlockedSigils().empty(); },
     true},
    {UnlockAllSigils,
     [](UserProfile& player) {
         return std::ranges::all_of(DataManager::GetSigilDatas(), [&](const auto& sigil) {
             return player.Upgrade.IsSigilUnlocked(sigil.Key);
         });
     },
     true},
    {UnlockAllSigilSlots,
     [](UserProfile& player) { return player.Upgrade.SigilPoints() >= ManySockets; }},
    {UnlockCharm,
     [](UserProfile& player) {
         return std::ranges::any_of(GameConstants::OrderedTrapList, [&](TrapType trap) {
             return player.Upgrade.CheckSomeCharmUnlocked(trap);
         });
     }},
    {UnlockAllCharms,
     [](UserProfile& player) {
         return std::ranges::all_of(GameConstants::OrderedTrapList, [&](TrapType trap) {
             return player.Upgrade.CheckAllCharmUnlocked(trap);
         });
     }},
    {UnlockAllConsumableTraps,
     [](UserProfile& player) {
         return std::ranges::all_of(GameConstants::ValidConsumableTrapSet, [&](auto type) {
             return Contains(player.Game.UnlockedConsumableTrapTypes, type);
         });
     }},
    {UnlockAllRunes, // the last one takes all others
     [](UserProfile& player) {
         return player.Game.IsDifficultyRuneUnlocked(DifficultyType::Enigma);
     }},
    {DiscoverSecretStage,
     [](UserProfile& player) {
         return std::ranges::any_of(DataManager::GetStageDatas(), [&](const StageData& stage) {
             return player.Upgrade.IsHiddenStageUnlocked(stage.UniqueID);
         });
     }},
    {FreeNecromancer,
     [](UserProfile& player) { return player.Stage.IsHeroUnlocked(UnitType::Heroic_Necromancer); }},
    {BuildTiles10,
     [](UserProfile& player) { return std::ssize(WorldMapSession(player).Land()) >= ManyLands; }},
    {PlaceTileWith3Effects,
     [](UserProfile& player) {
         return std::ssize(WorldTerrainEffects::Calculate(player).Sources) >= ManyEffects;
     }},
    {PlaceAllSpecialTiles, HasAllSpecialLand},
};

// "2026-12-24 18:05:00Z"
std::string TextOf(UtcTime time)
{
    // The date takes characters 0 to 9 and the time 11 to 18, so cutting at 19 drops all behind
    // the seconds, and index 10 is the separator that becomes a blank.
    std::string text = time.Text().substr(0, 19) + 'Z';
    text[10] = ' ';
    return text;
}

UtcTime TimeOf(std::chrono::system_clock::time_point time)
{
    // Carries a time from one clock to the other by its age, so their epochs needn't match. What
    // was reported 90 seconds ago becomes the present ticks less 90 * TicksPerSecond; fractions of
    // a second are dropped.
    const auto passed = std::chrono::system_clock::now() - time;
    return {UtcTime::Now().Ticks -
            std::chrono::duration_cast<std::chrono::seconds>(passed).count() *
                UtcTime::TicksPerSecond};
}

bool CanBeHad(AchievementType type)
{
    const AchievementData* data = DataManager::GetAchievementData(type);
    // The pointer itself is the answer here: an unknown type gives false, and one that isn't bound
    // to a battle gives true. The others go on to need a GameManager and, if the data says so, a
    // battle without Breeze in force.
    if (!data || !data->IsIngameAchievement)
        return data;
    const UserStageProfile* battle = UserProfile::StageProfile();
    const bool isEased = battle && battle->IsInForce(DifficultyType::Breeze);
    return GameManager::Instance() && !(data->BreezeRuneIncompatible && isEased);
}
} // namespace

// ---------------------------------------------------------------------------------------- records

AchievementManager::Records& AchievementManager::All()
{
    // Made at the first call, so it exists whenever another static asks for it during startup.
    static Records records;
    return records;
}

void AchievementManager::Load()
{
    // Emptied first, so that loading again doesn't mix old and new. A failure is logged and goes
    // no further, and the records then hold what was read up to that point.
    All().Clear();
    const std::string stored = Preferences::Text(RecordsKey, "{}");
    try
    {
        Reading reading("achievements", Reading::Mode::Tolerant);
        Read(JsonDocument(stored).Root(), All(), reading);
    }
    catch (const std::exception& error)
    {
        LogWarning("[AchievementManager] what was achieved can't be read: {}", error.what());
    }
}

void AchievementManager::Store()
{
    if (UserProfile::IsShow) // he is never saved
        return;
    JsonWriter json;
    Write(All(), json);
    Preferences::Set(RecordsKey, json.Written());
}

void AchievementManager::Keep(AchievementType type, UtcTime since)
{
    // Changes memory only; the caller has to call Store. That lets Merge keep many and write once.
    All()[type] = {.IsUnlocked = true, .UnlockTime = TextOf(since)};
}

const AchievementUnlockInfo* AchievementManager::GetAchievementUnlockInfo(AchievementType type)
{
    // An entry can exist without a value, hence the two tests. The result points into the shared
    // records, so don't hold it across a change to them.
    const auto* record = All().Find(type);
    return record && *record ? &**record : nullptr;
}

bool AchievementManager::IsUnlocked(AchievementType type)
{
    const AchievementUnlockInfo* record = GetAchievementUnlockInfo(type);
    return record && record->IsUnlocked;
}

void AchievementManager::SetAchievement(AchievementType type)
{
    // What is already unlocked ends here, so callers may repeat themselves freely: the first
    // unlock time stays, and there is no second news or report.
    if (IsUnlocked(type) || !CanBeHad(type))
        return;
    Keep(type, UtcTime::Now());
    Store();
    News.push_back(type);
    // Without a sign-in nothing is reported now; Merge catches up on it after the next one. The
    // data can't be null here, as CanBeHad has already looked it up.
    if (GameService::Instance().IsSignedIn())
        GameService::Instance().ReportProgress(DataManager::GetAchievementData(type)->CodeName,
                                               100);
}

// A rule without CountsInRuns waits until the profile keeps its winnings. The body of a rule is
// called last, so the costlier ones, such as those that calculate the terrain, run only for what
// is still locked.
void AchievementManager::Check()
{
    // Who is only shown has come into all he owns at once.
    if (UserProfile* player = UserProfile::Instance(); player && !UserProfile::IsShow)
        for (const Rule& rule : Rules)
            if (!IsUnlocked(rule.What) && (rule.CountsInRuns || player->KeepsWinnings()) &&
                rule.IsMet(*player))
                SetAchievement(rule.What);
}

// ---------------------------------------------------------------------------------------- service

void AchievementManager::Init()
{
    // Must come before the sign-in, since Merge compares the service with these records and would
    // otherwise take all of them for locked.
    Load();
    ProfileLinks::HasAchieved = IsUnlocked;
    InitGameService(false);
}

void AchievementManager::InitGameService(bool force)
{
    GameService& service = GameService::Instance();
    // A missing preference reads as 1, so the first start tries to sign in. A stored 0 stops that,
    // unless the call is forced.
    if (service.IsSignedIn() || !service.IsAvailable() ||
        (!force && Preferences::Whole(ServiceKey, 1) == 0))
        return;
    service.SignIn([](GameService::Status status, const std::string& error) {
        // Only an interim state: returning keeps it from being stored as a failed sign-in.
        if (error.empty() && status == GameService::Status::Authenticating)
            return;
        const bool isSignedIn = error.empty() && status == GameService::Status::Authenticated;
        // A success is always stored, a failure only if nothing was stored before. So a first
        // attempt that fails stores 0 and ends the automatic ones, while somebody who has 1 keeps
        // it through a later failure.
        if (isSignedIn || !Preferences::Has(ServiceKey))
            Preferences::Set(ServiceKey, int(isSignedIn));
        if (isSignedIn)
            Merge();
    });
}

// Each side learns what only the other one knows.
void AchievementManager::Merge()
{
    GameService::Instance().LoadAchievements([](const auto& loaded, const std::string& error) {
        if (!error.empty())
            return;
        DataManager::Init();
        for (const auto& [type, data] : DataManager::GetAchievementDictionary())
        {
            const auto there =
                std::ranges::find(loaded, data.CodeName, &GameService::Achievement::Id);
            // An achievement that the service lists but hasn't completed counts as not there, and
            // is reported if it is unlocked here.
            const bool isThere = there != loaded.end() && there->IsCompleted;
            // Kept with the service's date and without news. What both sides have, or neither,
            // stays untouched.
            if (isThere && !IsUnlocked(type))
                Keep(type, TimeOf(there->LastReported));
            else if (!isThere && IsUnlocked(type))
                GameService::Instance().ReportProgress(data.CodeName, 100);
        }
        Store();
    });
}
