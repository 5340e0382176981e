/*
 * Packs a profile, its progress numbers and its five part texts into one JSON text and keeps it
 * under a key made from the kind of copy and the slot's number. Automatic and manual copies go to
 * CloudStore, restore copies to Preferences, and the run history lies under a second key beside
 * each. Coming back takes two steps that share state: Import checks a copy and fills _imported and
 * _importedRunLog, then InstallImport puts them into a slot. A change reported by the cloud leads
 * to ExportUnlessBetter.
 */
#include "profile/slots/CloudManager.h"

#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/storage/Preferences.h"
#include "profile/UserProfile.h"
#include "profile/parts/ProfileParts.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/slots/SlotRecovery.h"

#include <algorithm>

namespace
{
constexpr std::string_view AutoSaveSlotKey = "Save_Auto";
constexpr const char* RunLogs = "_RunLogs"; // the history stands beside its copy

// In the order of the parts' names
constexpr std::string CloudSaveData::*PartStrings[] = {
    &CloudSaveData::GameProfileString, &CloudSaveData::StageProfileString,
    &CloudSaveData::UpgradeProfileString, &CloudSaveData::StatProfileString,
    &CloudSaveData::WorldProfileString};
// Both lists are matched by index. This stops the build when their lengths differ, but a wrong
// order would pass.
static_assert(std::size(PartStrings) == std::size(ProfileParts::Names));

std::string TextOf(const CloudSaveData& data)
{
    JsonWriter json;
    Write(data, json);
    return std::string(json.Written());
}

// No history and an empty one both become an empty text.
std::string RunLogOf(const UserProfile& profile)
{
    return profile.Stage.GetRunLogString().value_or("");
}
} // namespace

// Comparison follows the order in which the header declares the members, so moving one there
// changes which copy wins: 100 against 90 in AscensionAccEXP decides, whatever EXP says.
GameProgress::GameProgress(const UserGameProfile& game)
    : AscensionAccEXP(game.AscensionAccEXP), RoguelikeConquerorEXP(game.RoguelikeConquerorEXP),
      BestAscensionCount(game.BestAscensionCount), AscensionStack(game.AscensionStack),
      Ascension(game.AscensionCount), EXP(game.EXP()),
      RoguelikeMaxAscension(game.RoguelikeMaxAscension),
      RoguelikeRunsCompleted(game.RoguelikeRunsCompleted)
{}

CloudSaveData::CloudSaveData(const UserProfile& profile)
    : CloudSaveData(profile.Game, profile.Parts.Write())
{}

CloudSaveData::CloudSaveData(const GameProgress& progress, SaveFile::Texts texts)
    : GameProgress(progress)
{
    // The texts came in by value, so each can be moved out instead of copied.
    for (std::size_t part = 0; part < std::size(PartStrings); ++part)
        this->*PartStrings[part] = std::move(texts[ProfileParts::Names[part]]);
}

void CloudSaveData::Describe(Fields& field)
{
    field("EXP", &CloudSaveData::EXP);
    field("Ascension", &CloudSaveData::Ascension);
    field("AscensionAccEXP", &CloudSaveData::AscensionAccEXP);
    field("RoguelikeConquerorEXP", &CloudSaveData::RoguelikeConquerorEXP);
    field("BestAscensionCount", &CloudSaveData::BestAscensionCount);
    field("AscensionStack", &CloudSaveData::AscensionStack);
    field("RoguelikeMaxAscension", &CloudSaveData::RoguelikeMaxAscension);
    field("RoguelikeRunsCompleted", &CloudSaveData::RoguelikeRunsCompleted);
    field("GameProfileString", &CloudSaveData::GameProfileString);
    field("StageProfileString", &CloudSaveData::StageProfileString);
    field("UpgradeProfileString", &CloudSaveData::UpgradeProfileString);
    field("StatProfileString", &CloudSaveData::StatProfileString);
    field("WorldProfileString", &CloudSaveData::WorldProfileString);
    // Worked out from the strings; LoadSaveData calls IsValid() itself and doesn't go by the
    // stored value.
    field.Computed<&CloudSaveData::IsValid>("IsValid");
}

SaveFile::Texts CloudSaveData::Texts() const
{
    SaveFile::Texts texts;
    for (std::size_t part = 0; part < std::size(PartStrings); ++part)
        texts[ProfileParts::Names[part]] = this->*PartStrings[part];
    return texts;
}

bool CloudSaveData::IsValid() const
{
    return std::ranges::none_of(PartStrings, [this](auto part) { return (this->*part).empty(); });
}

// ------------------------------------------------------------------------------------------ copies

void CloudManager::Init()
{
    static const Living Listener;
    // A repeated call adds no second handler. Without a cloud the flag stays false, so a later
    // call can still succeed.
    if (_isInitialized || !IsCloudAvailable())
        return;
    CloudStore::Instance().Changed.Add(&Listener, OnSavedDataChange);
    _isInitialized = true;
}

std::string CloudManager::SaveSlotToKey(SaveSlotType type, int slotIndex)
{
    // Automatic slot 0 becomes "Save_Auto0", manual slot 2 "Save_Manual2" and restore slot 1
    // "RestoreBackup1". Existing copies are found by these names, so a changed prefix would lose
    // them.
    const std::string_view prefix = type == SaveSlotType::SlotAuto     ? AutoSaveSlotKey
                                    : type == SaveSlotType::SlotManual ? "Save_Manual"
                                                                       : "RestoreBackup";
    return std::string(prefix) + std::to_string(slotIndex);
}

std::optional<CloudSaveData> CloudManager::LoadSaveData(SaveSlotType type, int slotIndex)
{
    if (!_isInitialized)
        return std::nullopt;
    const std::string key = SaveSlotToKey(type, slotIndex);
    const std::string text = type == SaveSlotType::SlotRestore ? Preferences::Text(key)
                                                               : CloudStore::Instance().Get(key);
    // A key with nothing under it shows as an empty text, which is no error and isn't logged.
    if (text.empty())
        return std::nullopt;
    try
    {
        const JsonDocument document(text);
        Reading reading(key, Reading::Mode::Tolerant);
        CloudSaveData data;
        Read(document.Root(), data, reading);
        // One empty part makes the whole copy count as none, so callers never get half a profile.
        return data.IsValid() ? std::optional(std::move(data)) : std::nullopt;
    }
    catch (const std::exception& error)
    {
        LogWarning("[CloudManager] {} can't be read: {}", key, error.what());
        return std::nullopt;
    }
}

std::string CloudManager::LoadRunLogString(SaveSlotType type, int slotIndex)
{
    const std::string key = SaveSlotToKey(type, slotIndex) + RunLogs;
    return !_isInitialized                     ? ""
           : type == SaveSlotType::SlotRestore ? Preferences::Text(key)
                                               : CloudStore::Instance().Get(key);
}

bool CloudManager::Export(SaveSlotType type, int slotIndex, bool isEndOfRoguelikeRun)
{
    const UserProfile* profile = UserProfile::Instance();
    if (!IsCloudAvailable() || !profile)
        return false;
    CloudStore& cloud = CloudStore::Instance();
    const std::string key = SaveSlotToKey(type, slotIndex);
    bool isTaken = cloud.Set(key, TextOf(CloudSaveData(*profile)));
    // An automatic copy renews the history only when a run has ended or none is stored yet; a
    // manual one always does. With &= the second Set runs even if the first was refused, and
    // either refusal makes the result false.
    if (type == SaveSlotType::SlotManual || !cloud.Has(key + RunLogs) || isEndOfRoguelikeRun)
        isTaken &= cloud.Set(key + RunLogs, RunLogOf(*profile));
    cloud.Synchronize();
    return isTaken;
}

void CloudManager::ExportUnlessBetter(int slotIndex, bool isEndOfRoguelikeRun)
{
    const UserGameProfile* game = UserProfile::GameProfile();
    const auto copy = LoadSaveData(SaveSlotType::SlotAuto, slotIndex);
    // CompareProfiles is true only when the copy is farther, so equal progress is written again. A
    // copy that can't be read counts as missing and is replaced.
    if (game && (!copy || !CompareProfiles(*game, *copy)))
        Export(SaveSlotType::SlotAuto, slotIndex, isEndOfRoguelikeRun);
}

void CloudManager::BackupCurrentProgress(int slotIndex)
{
    const UserProfile* profile = UserProfile::Instance();
    if (!profile)
        return;
    const std::string key = SaveSlotToKey(SaveSlotType::SlotRestore, slotIndex);
    Preferences::Set(key, TextOf(CloudSaveData(*profile)));
    Preferences::Set(key + RunLogs, RunLogOf(*profile));
}

void CloudManager::BackupSlot(int slotIndex)
{
    try
    {
        // Both reads come before the first Set, so an exception here leaves the earlier backup
        // whole. The parts are parsed just for the progress numbers and the history; the copy
        // holds the file's own texts, which may be moved away only after parts.Read.
        SaveFile::Texts texts = SaveFile(UserProfile::GetSavePath(slotIndex)).ReadAll();
        ProfileParts parts;
        parts.Read(texts);
        const std::string key = SaveSlotToKey(SaveSlotType::SlotRestore, slotIndex);
        Preferences::Set(key, TextOf(CloudSaveData(parts.Game, std::move(texts))));
        Preferences::Set(key + RunLogs, parts.Stage.GetRunLogString(slotIndex).value_or(""));
    }
    catch (const std::exception& error)
    {
        LogWarning("[CloudManager] slot {} can't be kept: {}", slotIndex, error.what());
    }
}

bool CloudManager::Import(SaveSlotType type, int slotIndex)
{
    // Emptied first, so that after a failed Import InstallImport finds nothing and returns false
    // instead of installing an earlier copy.
    _imported.Clear();
    _importedRunLog.clear();
    const auto data = LoadSaveData(type, slotIndex);
    if (!data)
        return false;
    try
    {
        // A trial on a temporary: the parsed parts are thrown away, and only whether reading
        // throws counts. The open profile isn't touched.
        ProfileParts().Read(data->Texts());
    }
    catch (const std::exception& error)
    {
        LogWarning("[CloudManager] the copy can't be used: {}", error.what());
        return false;
    }
    _imported = data->Texts();
    _importedRunLog = LoadRunLogString(type, slotIndex);
    return true;
}

bool CloudManager::InstallImport(int slotIndex, bool isDataBroken)
{
    // Size 0 means that no Import has succeeded since the last one began. The texts aren't cleared
    // after installing; the next Import does that.
    if (_imported.Size() == 0)
        return false;
    if (slotIndex >= 0)
    {
        // The broken file must be out of the way before MakeEmpty. If it can't be set aside, the
        // slot is left as it is.
        if (isDataBroken && !SlotRecovery::SetAside(slotIndex))
            return false;
        UserProfile::MakeEmpty(slotIndex);
    }
    // The instance is asked for only now, after MakeEmpty; with -1 it is the profile already open.
    // If there is none, the result is false.
    return UserProfile::Instance() && UserProfile::Instance()->Import(_imported, _importedRunLog);
}

// Only automatic copies of the open slot matter; "Save_Auto0_RunLogs" is none.
void CloudManager::OnSavedDataChange(CloudStore::Reason reason,
                                     const std::vector<std::string>& keys)
{
    const UserProfile* profile = UserProfile::Instance();
    if (!profile || profile->SlotIndex() < 0 ||
        (reason != CloudStore::Reason::ServerChange && reason != CloudStore::Reason::AccountChange))
        return;
    // The whole key is compared, so a change to the history alone does nothing. A cloud copy that
    // is farther stays; otherwise the open slot is written over it. With false, the stored history
    // is kept if there is one.
    for (const std::string& key : keys)
        if (key == SaveSlotToKey(SaveSlotType::SlotAuto, profile->SlotIndex()))
            ExportUnlessBetter(profile->SlotIndex(), false);
}
