/*
 * Holds the one open profile and carries it between memory and the file of its slot. Opening reads
 * the parts, copies what could get lost, makes a backup, and only then migrates and writes. While
 * frames run, Save() merely asks, and EndFrame() does the writing; texts are compared with those
 * last written, so an unchanged profile costs no write. Many answers depend on IsInRun(), which
 * chooses between the run's values and the campaign's. A profile with slot -1 serves the title and
 * never reads a file by itself.
 */
#include "profile/UserProfile.h"

#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/ServiceSettings.h"
#include "data/progress/UserLevelData.h"
#include "data/traps/UpgradeGroupData.h"
#include "engine/core/Format.h"
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "engine/storage/Preferences.h"
#include "profile/attic/ProfileMigration.h"
#include "profile/parts/ProfileParts.h"
#include "profile/slots/SlotRecovery.h"
#include "profile/world/StageCards.h"

#include <algorithm>

namespace
{
constexpr const char* RecentSlot = "RecentSlotIndex";
// The parts without which a slot doesn't open. Statistics are left out, because Load() reads them
// apart and can do without them.
constexpr auto MainParts =
    SavedParts::Game | SavedParts::Stage | SavedParts::Upgrade | SavedParts::World;

std::string FileName(int slotIndex, const char* mark = "")
{
    // Slot 2 gives SaveData_2.dat, and with the mark _R it gives SaveData_2_R.dat.
    return Format("SaveData_{0}{1}.dat", slotIndex, mark);
}
} // namespace

UserProfile& ProfilePart::Slot() const
{
    assert(_slot && "this part belongs to no slot");
    return *_slot;
}
// Unlike Slot(), this may be asked of a part without a slot, which is then in no run.
bool ProfilePart::IsInRun() const { return _slot && _slot->IsInRun(); }

std::unique_ptr<UserProfile> UserProfile::_instance;
std::optional<StageData> UserProfile::SelectedStageData;
UserProfile::~UserProfile() = default;

// ---------------------------------------------------------------------------------- the open slot

RoguelikeRun* UserProfile::RunProfile() { return _instance ? &_instance->Stage.Run : nullptr; }

void UserProfile::WriteInstance()
{
    if (_instance && _instance->_isSaveAsked)
        _instance->WriteChanges();
}

bool UserProfile::Init()
{
    const int slotIndex = RecentSlotIndex();
    // A show keeps whatever profile is open, whichever slot was used last.
    if (_instance && (IsShow || _instance->SlotIndex() == slotIndex))
        return true;
    // The old profile may still have a save waiting, which would be lost when it is replaced.
    WriteInstance();
    DataManager::Init(); // without it, the slot would seem to be a beginner's, and be paid as such
    auto profile = std::make_unique<UserProfile>(slotIndex);
    // A slot that doesn't open leaves the former profile in place; the new one is dropped.
    if (!profile->Problem().empty())
        return false;
    _instance = std::move(profile);
    return true;
}

void UserProfile::InitForTitle() { MakeEmpty(-1); }

void UserProfile::MakeEmpty(int slotIndex)
{
    WriteInstance();
    // The second argument keeps the file from being read, so the parts begin empty even if the
    // slot has a file.
    _instance = std::make_unique<UserProfile>(slotIndex, true);
}

int UserProfile::RecentSlotIndex()
{
    const int slotIndex = Preferences::Whole(RecentSlot);
    // A number outside the slots, say after their count has shrunk, falls back to slot 0.
    return slotIndex >= 0 && slotIndex < GameConstants::MaxSlotCount ? slotIndex : 0;
}
void UserProfile::SetRecentSlotIndex(int slotIndex) { Preferences::Set(RecentSlot, slotIndex); }

void UserProfile::EndFrame()
{
    // From the first frame on, Save() may leave the writing to this method.
    _areFramesRunning = true;
    WriteInstance();
}

void UserProfile::Close()
{
    // Writing needs the profile, so it comes before the reset; the flush comes last, to take in
    // this write too.
    WriteInstance();
    _instance.reset();
    SaveFile::Flush();
}

// ------------------------------------------------------------------------------ opening and saving

UserProfile::UserProfile(int slotIndex, bool skipLoad)
    : _parts(std::make_unique<ProfileParts>()), Parts(*_parts), Campaign(Parts.Campaign),
      Game(Parts.Game), Stage(Parts.Stage), Upgrade(Parts.Upgrade), Stat(Parts.Stat),
      World(Parts.World), _slotIndex(slotIndex), _file(GetSavePath(slotIndex))
{
    // Has to happen before anything below, since the parts find their way to the slot and its run
    // through this pointer. The run is a part of its own within Stage, and needs one as well.
    for (ProfilePart* part :
         std::initializer_list<ProfilePart*>{&Game, &Stage, &Stage.Run, &Upgrade, &Stat, &World})
        part->_slot = this;
    // Nothing to read means a new game. A real slot is marked with the latest version, as its data
    // is in no older form.
    if (slotIndex < 0 || !_file.Exists())
    {
        if (slotIndex >= 0)
            Game.DataTypeVersion = LatestDataTypeVersion;
        FinishOpening(false);
    }
    else if (!skipLoad)
        Load();
}

void UserProfile::Load()
{
    SaveFile::Texts texts;
    bool isWhole = true;
    try
    {
        // If one of the main parts can't be read, the slot keeps its problem and the file is left
        // untouched. Init() sees the problem and doesn't take the profile.
        texts = _file.ReadAll();
        isWhole = Parts.Read(texts, MainParts);
    }
    catch (const std::exception& error)
    {
        _problem = error.what();
        LogError("[UserProfile] slot {} does not open: {}", _slotIndex, _problem);
        return;
    }
    // What the file holds is what WriteChanges() compares with, so it has to be known before the
    // first write.
    _written = texts;
    bool areStatisticsLost = false;
    try
    {
        // Read on their own, so that broken statistics don't keep the rest from opening.
        isWhole &= Parts.Read(texts, SavedParts::Stat);
    }
    catch (const std::exception& error)
    {
        LogWarning("[UserProfile] slot {}: {}", _slotIndex, error.what());
        areStatisticsLost = true;
    }

    if (!isWhole || areStatisticsLost) // the next save would drop for good what could not be read
        KeepCopy(".damaged");
    // Only after the copy was made, because this writes to the file.
    if (areStatisticsLost)
        RescueStatistics();

    // The player may go on with a slot of a newer version. What only that version understands is
    // lost with the next save.
    if (Game.DataTypeVersion > LatestDataTypeVersion && !IsUnderstood(texts))
        KeepCopy(Format(".v{0}", Game.DataTypeVersion));
    // Stands before FinishOpening(), which migrates and writes: the backup keeps the slot as it
    // was before that.
    MakeBackup();
    FinishOpening(ProfileMigration::IsModern(Game, *texts.Find("gameProfile")));
}

// Statistics that can't be read are no reason to keep the player from his game. Those of the last
// backup are better than none, if it is of the same game. They go into the file at once: a backup
// of it has to be whole.
void UserProfile::RescueStatistics()
{
    try
    {
        ProfileParts backup;
        backup.Read(SaveFile(GetBackUpSavePath(_slotIndex)).ReadAll(),
                    SavedParts::Game | SavedParts::Stat);
        // The slot may have held another game when the backup was made, and its statistics would
        // be foreign here.
        if (backup.Game.ProfileUUID == Game.ProfileUUID)
            Parts.TakeOver(backup, SavedParts::Stat);
    }
    catch (const std::exception& error)
    {
        LogWarning("[UserProfile] slot {} begins new statistics: {}", _slotIndex, error.what());
    }
    // The shop waits for one victory more than it remembers.
    Campaign.LastShopUpdate = std::min(Campaign.LastShopUpdate, Stat.GetAllStageClearCount());
    // Only the statistics are turned into text anew. The other parts go out as they were read,
    // since they aren't migrated yet.
    WriteChanges(SavedParts::Stat);
}

bool UserProfile::IsUnderstood(const SaveFile::Texts& texts) const
{
    // Writes out all that was read and compares it. If a text differs or is missing, something in
    // the file found no place in the parts.
    return std::ranges::all_of(Parts.Write(), [&](const auto& part) {
        const std::string* text = texts.Find(part.Key);
        return text && *text == part.Value;
    });
}

void UserProfile::FinishOpening(bool isWrittenByModernVersion)
{
    Postprocess();
    // Also for a profile that can't be saved, which needs its deck size too.
    UpdateLevel();
    if (!CanSave())
        return;
    ProfileMigration(*this).Run(isWrittenByModernVersion);
    ReconcileStageCards(*this);
    // Once more, for whatever the migration and the cards have changed.
    UpdateLevel();
    WriteChanges();
}

void UserProfile::Postprocess()
{
    Game.Postprocess();
    Stage.Postprocess();
    Upgrade.Postprocess();
    World.PostProcess();
}

void UserProfile::Save()
{
    if (!CanSave())
        return;
    UpdateLevel();
    _isSaveAsked = true;
    // Before the first frame nobody would come back for the request, and WriteInstance() only
    // looks at the open profile. Any other one has to write at once.
    if (!_areFramesRunning || this != _instance.get())
        WriteChanges();
}

void UserProfile::WriteChanges() { WriteChanges(SavedParts::All); }

// All parts go to the file together, also those that are as they were: should somebody have put
// another file in its place meanwhile, they would not fit those of that one.
void UserProfile::WriteChanges(SavedParts parts)
{
    // Withdrawn before the check, so that a profile that can't be saved doesn't ask again each
    // frame.
    _isSaveAsked = false;
    if (!CanSave())
        return;
    bool hasChanged = false;
    Parts.Write(parts, _json, [&](const char* name, std::string_view text) {
        // A name that isn't there yet gets an empty entry, so a part that was never written counts
        // as changed.
        std::string& written = _written[name];
        hasChanged |= written != text;
        written = text;
    });
    if (!hasChanged && SaveFile::Problem().empty()) // what a full disk refused is tried again
        return;
    std::vector<std::pair<std::string, std::string>> state;
    // Takes the texts in the fixed order of the names, and passes over those that were neither
    // read nor written so far.
    for (const char* name : ProfileParts::Names)
        if (const std::string* text = _written.Find(name))
            state.emplace_back(name, *text);
    _file.Write(std::move(state));
}

void UserProfile::ForgetBattle()
{
    // Nothing of this may reach the next battle: neither its bonuses nor the relics that were
    // switched off or had a next status waiting.
    Bonuses = {};
    for (RelicItem& relic : Stage.Run.RelicItems)
    {
        relic.IsDisabledInBattle = false;
        relic.NextStatus.reset();
    }
}

bool UserProfile::IsInRun() const { return Stage.Run.IsOn; }
// The one place where run and campaign part. Whoever changes gold, deck or skills through it
// needn't ask which of them is on.
Belongings& UserProfile::Belongings() { return IsInRun() ? Stage.Run.Own : Campaign; }
bool UserProfile::CountsForRecords() const { return !IsInRun() && !Stage.IsEndless; }

void UserProfile::CountGems()
{
    // In the campaign the gems are always reckoned anew, so a sum that has gone astray is put
    // right here.
    if (IsInRun())
        Stage.Run.ResetGems();
    else
        Campaign.Gems = Game.CalcRemainGemCount();
}

// Without its laboratory, the one that was chosen waits.
AnimaTrackType UserProfile::AnimaTrack() const
{
    if (IsInRun())
        return Stage.Run.SelectedAnimaTrack;
    return Campaign.HasBuilding(WorldMapBuildingType::AnimaLab) ? Game.SelectedAnimaTrack
                                                                : AnimaTrackType::Apprentice;
}

int UserProfile::HelperLevel() const
{
    constexpr int PerStage = 5, Most = 50;
    // In a run it is five levels for each step of the cursor: 3 gives 15, and 10 or more give 50.
    // A cursor below zero gives 0.
    return IsInRun() ? std::clamp(Stage.Run.StageCursor() * PerStage, 0, Most) : Game.Level();
}

float UserProfile::ObjectStrength() const
{
    using namespace GameConstants;
    // The first level and the first stage add nothing. Level 11 makes ten steps, hence 1 plus ten
    // times the bonus; levels past MaxLevel add no more.
    const int steps = IsInRun() ? Stage.Run.StageCursor() : std::min(Game.Level(), MaxLevel) - 1;
    return 1 + static_cast<float>(std::max(steps, 0)) *
                   (IsInRun() ? RoguelikeHelpfulObjectDamageBonusPerLevel
                              : HelpfulObjectDamageBonusPerLevel);
}

int UserProfile::EnemyBaseLevel(int ofStage) const
{
    return IsInRun() ? Stage.Run.UnitBaseLevel() : ofStage;
}

int UserProfile::ExpansionWaveInterval()
{
    // Can be asked without an open profile, which counts as not being in a run.
    return GameConstants::RoguelikeExpansionWaveInterval(_instance && _instance->IsInRun());
}

int UserProfile::ConquerorLevel() const
{
    return IsInRun() ? Game.RoguelikeConquerorLevel() : Game.CalcCurrentConquerorLevel();
}

int UserProfile::ConquerorPoints() const
{
    return IsInRun() ? Game.CalcRemainRoguelikeConquerorSkillPoint()
                     : Game.CalcRemainConquerorSkillPoint();
}

// -------------------------------------------------------------------------------------- the rules

StageCircumstances UserProfile::GetStageCircumstances(const StageData& stage) const
{
    StageCircumstances at;
    at.IsRoguelikeMode = IsInRun();
    at.ClearCount = Game.GetStageClearCount(stage.UniqueID);
    at.AppliedAscensionCount = Game.AppliedAscensionCount();
    if (IsInRun())
    {
        const RoguelikeStageInfo* current = Stage.Run.CurrentStageInfo();
        at.QuietHornCount = Stage.Run.GetRelicItemCount("Rare_QuietHorn");
        // A stage that isn't cleared yet keeps the seed it was given. Otherwise the seed is the
        // one that this stage would get as the next, so that what is shown beforehand fits what is
        // played.
        at.RoguelikeStageSeed = current && !current->IsCleared()
                                    ? current->StageSeed
                                    : Stage.Run.PeekNextStageSeed(stage.UniqueID);
    }
    return at;
}

PriceCircumstances UserProfile::GetPriceCircumstances(TrapType trap) const
{
    PriceCircumstances at;
    at.UpgradeLevel = std::max(Upgrade.GetUpgradeLevel(trap), 1); // also before one has it
    at.ActiveCharm = Upgrade.GetActiveCharm(trap);
    at.SeasonedPartsCount = Stage.Run.GetRelicItemCount("Common_SeasonedParts");
    return at;
}

void UserProfile::UpdateLevel()
{
    const int level = Game.Level();
    if (const UserLevelData* data = DataManager::GetUserLevelData(level))
        Stage.SetDeckSize(data->SlotCount);
    // Pays each level since the last reward once: from 3 to 5 it adds the gems of 5 and of 4. The
    // floor of 0 keeps a negative mark from asking for levels that don't exist.
    for (int gained = level; gained > std::max(0, Game.LastRewardedLevel); --gained)
        if (const UserLevelData* data = DataManager::GetUserLevelData(gained))
            Campaign.Gems += data->GemBonus;
    // Noted after the loop, so a second call at the same level adds nothing.
    Game.LastRewardedLevel = level;
}

void UserProfile::Reset()
{
    Parts = {};
    // Empty parts don't know their version, and without this the slot would look old when it is
    // next opened.
    Game.DataTypeVersion = LatestDataTypeVersion;
    Postprocess();
    Save();
}

bool UserProfile::Import(const SaveFile::Texts& texts, const std::string& runLog)
{
    // Read into parts of their own first, so a copy that fails leaves the open profile as it was.
    ProfileParts parts;
    try
    {
        parts.Read(texts);
    }
    catch (const std::exception& error)
    {
        LogWarning("[UserProfile] a copy can't be imported: {}", error.what());
        return false;
    }
    Parts = parts;
    if (!runLog.empty() && CanSave())
        RoguelikeRunLog::Replace(UserStageProfile::GetRunLogPath(_slotIndex), runLog);
    // Forgets what the file was known to hold, so that the imported parts count as changed and are
    // written.
    _written.Clear();
    FinishOpening(ProfileMigration::IsModern(Game, *texts.Find("gameProfile")));
    return true;
}

void UserProfile::ApplyPreset(const GamePresetData& preset)
{
    if (IsInRun()) // it would give the run what it has not won, and take levels from the campaign
        return;
    auto& traps = Belongings().Deck;
    // Places for which the preset has no trap are emptied; Count stands for an empty one. The deck
    // keeps its size.
    for (std::size_t place = 0; place < traps.size(); ++place)
        traps[place] = place < preset.TrapDeck.size() ? preset.TrapDeck[place] : TrapType::Count;
    auto& consumables = Belongings().ConsumableDeck;
    std::copy_n(preset.ConsumableDeck.begin(),
                std::min(preset.ConsumableDeck.size(), consumables.size()), consumables.begin());
    Stage.Postprocess(); // old presets may hold what a deck can't

    // Whoever has unlocked traps since has fewer gems, and gets what they still pay.
    Upgrade.ResetUpgradeLevel();
    for (const auto& [trap, learnt] : preset.UpgradeLevel)
        if (const UpgradeGroupData* group = DataManager::GetUpgradeGroupData(trap))
        {
            int level = std::clamp(learnt, 1, group->MaxLevel);
            // Steps down from the level wished for until the gems suffice. A wish of 9 with a
            // highest level of 7 starts at 7, then tries 6, 5 and so on, and stops at 1 in any
            // case. Traps that come earlier in the preset are paid first.
            for (Upgrade.SetUpgradeLevel(trap, level); level > 1 && Game.CalcRemainGemCount() < 0;)
                Upgrade.SetUpgradeLevel(trap, --level);
        }
    // The two lists may differ in length, and the index has to fit both.
    const auto masteries =
        std::min(preset.ConsumableDeck.size(), preset.ConsumableMasteryLevel.size());
    for (std::size_t place = 0; place < masteries; ++place)
        if (preset.ConsumableDeck[place] != ConsumableTrapType::Count)
            Upgrade.SetUpgradeLevel(preset.ConsumableDeck[place],
                                    preset.ConsumableMasteryLevel[place]);
    for (const auto& [trap, traits] : preset.TraitSelections)
        for (int tier = 0; tier < std::ssize(traits); ++tier)
            Upgrade.SetSelectedTrait(trap, tier, traits[static_cast<std::size_t>(tier)]);
    for (const auto& [trap, charm] : preset.ActiveCharms) // what was won since stays on
        if (charm < 0 || Upgrade.IsCharmUnlocked(trap, charm))
            Upgrade.SetActiveCharm(trap, charm);
    using enum UnitType;
    // Other units in a preset are ignored, and so is a hero that this player may not choose; the
    // present one then stays.
    if ((preset.HeroUnit == Heroic_Necromancer || preset.HeroUnit == Heroic_Fisherman) &&
        Stage.MayChooseHero(preset.HeroUnit))
        Stage.HeroUnit = preset.HeroUnit;
    Campaign.EquippedSigils = preset.EquippedSigils;
    Upgrade.TakeOutMisfits(); // sockets, too, may have been more

    // Reckoned last, when all upgrades are settled.
    Campaign.Gems = Game.CalcRemainGemCount();
    Save();
}

void UserProfile::Ascension(int targetAscensionLevel)
{
    // The order matters: the backup copies the file, which therefore has to be up to date, and the
    // dump takes the parts as they are, before Ascension() changes them.
    WriteChanges();
    MakeBackup();
    DumpProfile(Game.BestAscensionCount == 0 ? 0 : 1); // the first life is kept for good
    Game.Ascension(targetAscensionLevel);
    Stage.Ascension();
    Upgrade.Ascension();
    World.Ascension();
    Campaign.Ascension();
    Postprocess();
    UpdateLevel();
    // Set after UpdateLevel(), and so replaces whatever that has added to the gems.
    Campaign.Gems = Game.CalcRemainGemCount();
    Save();
}

bool UserProfile::IsStageCardInHand(std::string_view stageID) const
{
    // Looks at the campaign's hand even while a run is on.
    return std::ranges::any_of(Campaign.TileInventory, [=](const WorldMapCard& card) {
        return card->StageUniqueID == stageID;
    });
}
bool UserProfile::IsStageInstalledOnBoard(std::string_view stageID) const
{
    const StageClearInfo* info = Game.GetStageClearInfo(stageID);
    return info && info->IsInstalled();
}
void UserProfile::GrantStageCardIfMissing(std::string_view stageID)
{
    // A stage lies on the map or is in the hand, not both. Calling this twice gives no second
    // card.
    if (!IsStageInstalledOnBoard(stageID) && !IsStageCardInHand(stageID))
        World.GiveCard({.StageUniqueID = std::string(stageID)});
}

// ------------------------------------------------------------------------------------------ files

void UserProfile::SetEncryption(bool isEnabled)
{
    SaveFile::SetPassword(ServiceSettings::Get().SavePassword);
    SaveFile::SetEncryption(isEnabled);
}

UserProfile::Path UserProfile::GetSavePath(int slotIndex)
{
    return Files::PersistentFolder() / FileName(slotIndex);
}
UserProfile::Path UserProfile::GetBackUpSavePath(int slotIndex)
{
    return Files::PersistentFolder() / "backup" / FileName(slotIndex);
}
UserProfile::Path UserProfile::GetRestoreBackUpSavePath(int slotIndex)
{
    // Lies under the working directory, not in the persistent folder like the other two.
    return std::filesystem::current_path() / "backup" / FileName(slotIndex, "_R");
}

void UserProfile::MakeBackup() const
{
    if (!CanSave() || !_file.Exists())
        return;
    const Path backup = GetBackUpSavePath(_slotIndex);
    if (SlotRecovery::IsOfErasedGame(backup, Game)) // who erased it may want it back
        return;
    try
    {
        Files::MakeFolder(backup.parent_path());
        // If this fails, the method ends before the log is touched, so that an older backup keeps
        // the log that belongs to it.
        _file.CopyTo(SaveFile(backup));
    }
    catch (const std::exception& error)
    {
        LogWarning("[UserProfile] Failed to backup: {}", error.what());
        return;
    }
    try
    {
        const Path log = UserStageProfile::GetRunLogPath(_slotIndex),
                   copy = RoguelikeRunLog::PathBeside(backup);
        // Save and log are copied apart: if the log fails, the backup of the save still stands.
        if (Files::Exists(log))
            Files::Copy(log, copy);
        else
            Files::Delete(copy); // it told of a game that was erased
    }
    catch (const std::exception& error)
    {
        LogWarning("[UserProfile] Failed to backup RunLogs: {}", error.what());
    }
}

void UserProfile::KeepCopy(const std::string& ending) const
{
    try
    {
        // Puts the ending after the whole name, as in SaveData_0.dat.damaged. A failure is only
        // logged, and the opening goes on without the copy.
        _file.CopyTo(SaveFile(GetSavePath(_slotIndex) += ending));
    }
    catch (const std::exception& error)
    {
        LogWarning("[UserProfile] slot {} is not copied: {}", _slotIndex, error.what());
    }
}

void UserProfile::DumpProfile(int dumpIndex)
{
    if (!CanSave())
        return;
    UpdateLevel();
    std::vector<std::pair<std::string, std::string>> dump;
    // Goes into the slot's own file under names such as gameProfile_0, which don't clash with
    // those of the living game. Statistics aren't among the main parts, and so not in the dump.
    for (auto& [name, text] : Parts.Write(MainParts))
        dump.emplace_back(Format("{0}_{1}", name, dumpIndex), std::move(text));
    if (auto log = Stage.GetRunLogString())
        dump.emplace_back(Format("runLogs_{0}", dumpIndex), std::move(*log));
    _file.Write(std::move(dump));
}

std::optional<UserProfile::SlotInfo> UserProfile::GetSlotInfoFromFile(const Path& file)
{
    SlotInfo info;
    // No file means no info at all, while a file that can't be read gives one marked as broken. An
    // empty slot can thus be told from a damaged one.
    if (!HasSlotInfoFromFile(file))
        return std::nullopt;
    try
    {
        ProfileParts parts;
        // The Game part is enough for a slot's entry; the others are neither read nor able to make
        // it look broken.
        parts.Read(SaveFile(file).ReadAll(), SavedParts::Game);
        info.Level = parts.Game.Level();
        info.LastEXP = parts.Game.EXP();
        info.AscensionLevel = parts.Game.AscensionCount;
        info.TutorialType = static_cast<::TutorialType>(parts.Game.TutorialProgress);
    }
    catch (const std::exception&)
    {
        info.IsBroken = true;
    }
    return info;
}

bool UserProfile::HasSlotInfoFromFile(const Path& file) { return SaveFile(file).Exists(); }

void UserProfile::LoadTitleProfilesFromFile(int slotIndex)
{
    if (!_instance || _instance->SlotIndex() >= 0) // another slot's own must not get into its file
        InitForTitle();
    UserProfile& title = *_instance;
    // Emptied first, so that nothing of the slot shown before remains if this one has no file or
    // can't be read.
    title.Parts.TakeOver({}, SavedParts::Game | SavedParts::Stat);
    const SaveFile file(GetSavePath(slotIndex));
    if (!file.Exists())
        return;
    // A helper for the Stage part alone. Reading it into the title would change the title's own
    // deck and run.
    UserProfile slot(-1, true); // of its runs, the title knows how high the last one was
    // Each part is read in its own try, so one that is damaged doesn't keep the others from the
    // title.
    for (const auto& [profile, part] : {std::pair(&title, SavedParts::Game),
                                        {&title, SavedParts::Stat},
                                        {&slot, SavedParts::Stage}})
        try
        {
            profile->Parts.Read(file.ReadAll(), part);
        }
        catch (const std::exception&)
        {} // the slot's entry tells that it is broken
    title.Game.Postprocess();
    // If the Stage part couldn't be read, this is the value of a run in an empty profile.
    title.Stage.Run.Ascension = slot.Stage.Run.Ascension;
}
