/*
 * Queues records of battles, sends them to the backend once that is allowed, and stores waiting
 * ones in the preferences. Keeping a record only needs that nobody has said no; sending needs a
 * stored yes and an authenticated backend. Battles go from UploadBattleSession through the queue
 * into one JSON map each. Run logs and requests for hints skip the queue and are given up when
 * sending isn't allowed. Init ties the switches to the options menu and the saving to the loss of
 * focus.
 */
#include "online/attic/TelemetryManager.h"

#include "engine/core/Fields.h"
#include "engine/program/Program.h"
#include "engine/services/System.h"
#include "engine/storage/Preferences.h"
#include "online/attic/TelemetryBackend.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/framework/options/OptionsMenu.h"

#include <numeric>

namespace
{
// Keys in the preferences. Under a renamed key an answer already given would look like none.
constexpr std::string_view AllowDataCollection = "Telemetry_AllowDataCollection",
                           AllowHints = "Telemetry_AllowHints", Offline = "Telemetry_OfflineMode",
                           CustomId = "Telemetry_CustomId", PendingData = "Telemetry_PendingData";
constexpr std::size_t MostPending = 20; // battles; each has some thousand bytes
constexpr int VersionOfSender = 6;

template <class T> std::string TextOf(const T& value)
{
    JsonWriter json;
    Write(value, json);
    return std::string(json.Written());
}

// What is sent is one map. Records lie in it as texts.
class Payload
{
public:
    // The map is opened here and closed in Take, so Take comes last and is called once.
    Payload() { _json.BeginMap(); }
    template <class T> void Add(std::string_view name, const T& value)
    {
        _json.Name(name);
        Write(value, _json);
    }
    template <class T> void AddAsText(std::string_view name, const T& value)
    {
        // The value becomes JSON first and then goes in as a string: a list of 1 and 2 arrives as
        // the text [1,2], which the receiver has to parse again.
        Add(name, TextOf(value));
    }
    // The head that battles and run logs have in common.
    void AddSender(const std::string& session, int slotIndex,
                   const std::optional<std::string>& telemetryId,
                   const std::optional<std::string>& profile)
    {
        Add("sessionId", session);
        Add("slotIndex", slotIndex);
        Add("telemetryId", telemetryId);
        Add("profileUUID", profile);
        Add("versionId", VersionOfSender);
    }
    std::string Take()
    {
        _json.EndMap();
        return std::string(_json.Written());
    }

private:
    JsonWriter _json;
};

// Ids and plain numbers go in as values, the composite parts as texts.
std::string PayloadOf(const TelemetryBattleSession& session)
{
    Payload payload;
    payload.AddSender(session.SessionId, session.SlotIndex, session.TelemetryId,
                      session.ProfileUUID);
    payload.Add("schemaVersion", session.SchemaVersion);
    payload.Add("stageId", session.StageId);
    payload.Add("playerLevel", session.PlayerLevel);
    payload.AddAsText("playerActions", session.PlayerActions);
    payload.AddAsText("finalStats", session.FinalStats);
    payload.AddAsText("battleResult", session.Outcome);
    payload.AddAsText("runesUsed", session.RunesUsed);
    payload.AddAsText("sigilsUsed", session.SigilsUsed);
    payload.AddAsText("equippedTraps", session.EquippedTraps);
    payload.AddAsText("masteryLevels", session.MasteryLevels);
    payload.AddAsText("activeCharms", session.ActiveCharms);
    payload.AddAsText("trapTraits", session.TrapTraits);
    payload.AddAsText("startingGold", session.StartingGoldBreakdown);
    return payload.Take();
}

void Send(TelemetryBattleSession session)
{
    // Filled in only now, because a session may have waited in the queue since before the backend
    // knew the player.
    session.TelemetryId = TelemetryBackend::Instance().TelemetryId();
    TelemetryBackend::Instance().Send(TelemetryBackend::Kind::BattleSession, PayloadOf(session));
}
} // namespace

void TelemetryManager::Init(const Living& owner)
{
    // The menu gets HasConsented and not DataCollectionEnabled, which would report a yes before
    // the player has given one.
    OptionsMenu::DataCollection = {HasConsented, SetDataCollectionEnabled};
    if (TelemetryBackend::Instance().IsAuthenticated()) // else nobody has any
        OptionsMenu::Hints = {HintsEnabled, SetHintsEnabled};
    if (Program::Instance())
        Program::Instance()->FocusLost.Add(&owner, SavePendingData);
}

// --------------------------------------------------------------------------------- what is allowed

bool TelemetryManager::OfflineMode() { return Preferences::Flag(Offline, false); }
// Without an answer this is true, but offline mode overrules even a stored yes.
bool TelemetryManager::DataCollectionEnabled()
{
    return Preferences::Flag(AllowDataCollection, true) && !OfflineMode();
}
// Hints depend on data collection, so offline mode switches them off too.
bool TelemetryManager::HintsEnabled()
{
    return Preferences::Flag(AllowHints, true) && DataCollectionEnabled();
}

// Records are kept until he says no, but sharing them takes a yes.
bool TelemetryManager::HasConsented()
{
    // Has tells a stored yes from the default. With nothing stored the first test is true and the
    // second false, so nothing is shared; after a no the first is false.
    return DataCollectionEnabled() && Preferences::Has(AllowDataCollection);
}
bool TelemetryManager::MaySend()
{
    return HasConsented() && TelemetryBackend::Instance().IsAuthenticated();
}

void TelemetryManager::SetDataCollectionEnabled(bool isEnabled)
{
    // A no is stored as well, as 0, and so stays distinct from no answer.
    Preferences::Set(AllowDataCollection, int(isEnabled));
}
void TelemetryManager::SetHintsEnabled(bool isEnabled)
{
    Preferences::Set(AllowHints, int(isEnabled));
}
void TelemetryManager::SetOfflineMode(bool isOffline) { Preferences::Set(Offline, int(isOffline)); }

std::string TelemetryManager::GetOrCreateCustomId()
{
    // An id once made is used again, so even a random one stays the same from one start to the
    // next.
    std::string id = Preferences::Text(CustomId);
    if (!id.empty())
        return id;
    const std::string device = System::DeviceIdentifier();
    // A device without an identifier gets a random one instead.
    id = "TRN_A_" + (device.empty() ? System::NewUuid() : device);
    Preferences::Set(CustomId, std::string_view(id));
    return id;
}

// ----------------------------------------------------------------------------------------- records

void TelemetryManager::UploadBattleSession(TelemetryBattleSession session)
{
    // Records made while collection is off are dropped, not kept for later.
    if (!DataCollectionEnabled())
        return;
    _pending.push_back(std::move(session));
    // Sending comes before the limit: if 20 wait and a new one arrives, all 21 go out when that is
    // allowed. Otherwise the oldest is dropped and 20 stay.
    ProcessPendingUploads();
    // Each call adds one record, so taking one away is enough to keep the limit.
    if (_pending.size() > MostPending)
        _pending.pop_front();
    // The queue has changed, so the next SavePendingData has to write again.
    _isSaved = false;
}

void TelemetryManager::ProcessPendingUploads()
{
    // Permission is asked anew before each record. The front is moved out first and its empty
    // shell popped afterwards.
    for (; MaySend() && !_pending.empty(); _pending.pop_front())
        Send(std::move(_pending.front()));
}

void TelemetryManager::SavePendingData()
{
    // The exchange marks the queue as saved and gives the former state, so a second loss of focus
    // without a new record writes nothing. An empty queue returns earlier and leaves the mark
    // alone.
    if (_pending.empty() || std::exchange(_isSaved, true))
        return;
    Payload data;
    // Copied, so the records stay in the queue and can still be sent.
    data.Add("battleSessions", std::vector(_pending.begin(), _pending.end()));
    Preferences::Set(PendingData, std::string_view(data.Take()));
}

void TelemetryManager::UploadRoguelikeRunLog(const std::vector<RoguelikeScoreLogItem>* scoreDetails)
{
    UserProfile* profile = UserProfile::Instance();
    if (!MaySend() || !profile)
        return;
    const RoguelikeRun& run = profile->Stage.Run;
    const Belongings& belongings = run.Own; // also of one that is about to be replaced
    int gems = 0, score = 0;
    std::vector<TelemetryRoguelikeStageInfo> stages;
    // Stages are passed on with their positions 0, 1, 2 and so on, because CalcGems takes the
    // position as well as the stage's own gems.
    for (int index = 0; const RoguelikeStageInfo& stage : run.StageInfos)
    {
        gems += RoguelikeRun::CalcGems(stage.Gem, index++);
        stages.push_back({stage});
    }
    // The details may be null; the score is then sent as 0.
    if (scoreDetails)
        for (const RoguelikeScoreLogItem& item : *scoreDetails)
            score += item.Score;

    Payload payload;
    // Each call makes a new session id, so the same run sent twice carries two of them.
    payload.AddSender(System::NewUuid(), profile->SlotIndex(),
                      TelemetryBackend::Instance().TelemetryId(), profile->Game.ProfileUUID);
    payload.Add("gameVersion", std::string(System::Version));
    payload.Add("schemaVersion", 1);
    payload.Add("seed", run.Seed);
    payload.Add("ascension", run.Ascension);
    payload.Add("gem", gems);
    payload.Add("kit", run.SelectedKit);
    payload.AddAsText("deck", belongings.Deck);
    payload.AddAsText("relicItemLevels", run.RelicItemLevels);
    payload.AddAsText("unlockedItems", run.UnlockedItems);
    payload.AddAsText("shopPurchases", belongings.ShopItemPurchaseCounts);
    payload.Add("defeatedRelic", run.ReceivedDefeatRelic);
    payload.AddAsText("stageInfos", stages);
    payload.Add("score", score);
    // TextOf has already made a text of it, hence Add; AddAsText would wrap it twice. Without
    // details the field has no value, unlike an empty list.
    payload.Add("scoreDetails", scoreDetails ? std::optional(TextOf(*scoreDetails)) : std::nullopt);
    TelemetryBackend::Instance().Send(TelemetryBackend::Kind::RunLog, payload.Take());
}

void TelemetryManager::GetTrapPlacementHints(const std::string& stageId, HintAnswer onSuccess,
                                             std::function<void(const std::string&)> onFailure)
{
    // A refusal is answered at once, before this call returns, and the failure handler may be left
    // empty.
    if (!MaySend())
    {
        if (onFailure)
            onFailure("Not authenticated or data collection disabled");
        return;
    }
    const UserGameProfile* game = UserProfile::GameProfile();
    Payload request;
    request.Add("stageId", stageId);
    // Without a profile the request speaks for a player of level 1.
    request.Add("playerLevel", game ? game->Level() : 1);
    TelemetryBackend::Instance().AskForHints(request.Take(), std::move(onSuccess));
}
