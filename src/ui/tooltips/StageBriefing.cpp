/*
 * Gathers what can be told of a stage: tier, goal, waves, visitors, facts, prizes, records and a
 * picture. The constructor reads the level and settles goal and tier; the other methods build on
 * these and ask the profile anew at each call. Whether _run is set decides in many places if the
 * records of the run or those of the profile count. A level that can't be read leaves _level
 * empty, and the methods then either tell less or go on with an empty FieldData. Tooltip() joins
 * the parts into one text.
 */
#include "ui/tooltips/StageBriefing.h"

#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/results/BattleMissions.h"
#include "battle/control/waves/EndlessWaves.h"
#include "battle/control/waves/StageWaves.h"
#include "battle/decorations/LevelObjects.h"
#include "battle/level/LevelSource.h"
#include "battle/units/Unit.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/levels/VaultContent.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/SigilData.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "data/units/EnemyData.h"
#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/tooltips/MapPreview.h"
#include "ui/tooltips/texts/StatTexts.h"
#include "ui/tooltips/texts/Writing.h"

#include <cmath>

namespace
{
// In a run, nobody who defends himself holds more than he has brought.
bool IsOutOfReach(const DecorationData& thing, const FieldData& level)
{
    const auto waitsForGold = [](const InGameEventData& condition) {
        return condition.EventCondition == InGameEventData::EventConditionType::GoldGained;
    };
    // One gold condition is enough to rule a thing out, even if the platform lists others as well.
    // Outside a run nothing is ruled out here.
    return Profile().IsInRun() &&
           std::ranges::any_of(level.MovingPlatformDatas, [&](const MovingPlatformData& wall) {
               return wall.CoverObjectsBelow && wall.Covers(thing.Row, thing.Col) &&
                      std::ranges::any_of(wall.UncoverConditions, waitsForGold);
           });
}

std::optional<FieldData> ReadLevel(const StageData& stage, int indexInRun)
{
    // A stage that the run has on record is read with the seed kept there, so that the same level
    // comes out again. Otherwise no seed is handed over.
    const RoguelikeStageInfo* played =
        Profile().IsInRun() ? Profile().Stage.Run.GetStageInfo(stage.UniqueID, indexInRun)
                            : nullptr;
    try
    {
        FieldData level =
            LevelSource::LevelOf(stage, played ? std::optional(played->StageSeed) : std::nullopt);
        // Things that won't be met are taken out once, here. Picture() and HasVault() both work
        // from this level and so agree on what lies there.
        if (level.Decorations)
            std::erase_if(*level.Decorations, [&](const DecorationData& thing) {
                return IsWithheld(thing.Type, level, &stage) || IsOutOfReach(thing, level);
            });
        return level;
    }
    catch (const LevelError& error)
    {
        // Only a LevelError ends here. It is logged, and the briefing goes on without a level;
        // other exceptions pass through to the caller.
        LogWarning("[StageBriefing] {}: {}", stage.UniqueID, error.what());
        return std::nullopt;
    }
}

bool HasFound(const VaultContent& content)
{
    using enum VaultContent::Kind;
    const UserUpgradeProfile& upgrade = Profile().Upgrade;
    // Each kind of content has its own place in the profile. A vault that holds Nothing counts as
    // not found, so HasVault() never calls it empty.
    switch (content.What)
    {
    case Consumable:
        return Profile().Game.IsConsumableTrapUnlocked(content.Consumable);
    case Sigil:
        return upgrade.IsSigilUnlocked(content.Name);
    case Stage:
        return upgrade.IsHiddenStageUnlocked(content.Name);
    case Charm:
        return upgrade.IsCharmUnlocked(content.Trap, content.CharmIndex);
    case Nothing:
        break;
    }
    return false;
}
} // namespace

// The goal is computed from _level, so _level has to be declared before _goal in the class:
// members are initialised in the order of their declaration, not in the order of this list.
StageBriefing::StageBriefing(const StageData& stage, int indexInRun)
    : _stage(stage), _run(Profile().IsInRun() ? &Profile().Stage.Run : nullptr),
      _indexInRun(indexInRun), _tier(TierOf(stage)), _level(ReadLevel(stage, indexInRun)),
      _goal(BattleEconomy::GoalOf(_level.value_or(FieldData{}), &stage, &Profile()))
{
    if (!_run)
        return;
    // In a run the tier follows from the place in the run and replaces the one computed above. A
    // negative index means the stage that would come next: with the cursor at 4 that is 5. Hard
    // mode counts only in the shown tier, so the difference between the two can be told.
    const RoguelikeStageInfo* record = _run->GetStageInfo(stage.UniqueID, indexInRun);
    const int index = indexInRun < 0 ? _run->StageCursor() + 1 : indexInRun;
    _tier = {RoguelikeRun::TierOf(index, false),
             RoguelikeRun::TierOf(index, record && record->IsHardMode)};
}

StageBriefing::Tier StageBriefing::TierOf(const StageData& stage)
{
    // The factor is rounded down: 3.7 gives a plain tier of 3, and with a recorded bonus of 2 the
    // shown tier is 5.
    const auto plain = static_cast<int>(
        std::floor(stage.DifficultyFactor(Profile().GetStageCircumstances(stage))));
    const StageClearInfo* record = Profile().Game.GetStageClearInfo(stage.UniqueID);
    return {plain, plain + (record ? record->TierBonus : 0)};
}

std::string StageBriefing::TierText() const
{
    // Blue marks a tier that was raised above the plain one.
    const std::string tier = _tier.Shown > _tier.Plain ? In(Blue, std::to_string(_tier.Shown))
                                                       : std::to_string(_tier.Shown);
    // The special kinds come first and return early, so a seeded stage is told as ethereal and not
    // by its tileset. Without a level or a tileset the tier stands alone.
    if (_stage.IsLabyrinth)
        return TextManager::Format("@UI_MapTier_Labyrinth", tier);
    if (_stage.IsRoguelikeExpansionMode)
        return TextManager::Format("@UI_MapTier_DimensionalDepths", tier);
    if (_stage.BaseRandomSeed != StageData::NotSeeded)
        return TextManager::Format("@UI_MapTier", tier, Text("@MapCategory_Ethereal"));
    if (!_level || _level->Tileset.empty())
        return TextManager::Format("@UI_MapTier_Alone", tier);
    std::string tileset = _level->Tileset;
    // The keys want a capital: "forest" becomes "@Tileset_Forest". The string can't be empty after
    // the test above, and toupper needs the value as an unsigned char, since negative ones aren't
    // allowed.
    tileset[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(tileset[0])));
    return TextManager::Format("@UI_MapTier", tier, Text("@Tileset_" + tileset));
}

std::shared_ptr<const Texture> StageBriefing::Picture() const
{
    const bool isKnown = _level && !_level->Field.empty(); // a lair that grows is dug in the battle
    return isKnown ? MapPreview::Of(*_level) : MapPreview::OfUnknown();
}

// ------------------------------------------------------------------------------------- who comes

std::vector<std::shared_ptr<WaveData>> StageBriefing::Waves() const
{
    // Declared outside the block below because ofRun may point to it until the waves are made.
    RoguelikeStageInfo next;
    const RoguelikeStageInfo* ofRun =
        _run ? _run->GetStageInfo(_stage.UniqueID, _indexInRun) : nullptr;
    if (_run && !ofRun) // it is only offered
    {
        // Stands in for the record that the run doesn't have yet, with the index and the seed that
        // the stage would get as the next one.
        next.StageIndex = _run->StageCursor() + 1;
        next.StageUniqueID = _stage.UniqueID;
        next.StageSeed = _run->PeekNextStageSeed(_stage.UniqueID);
        ofRun = &next;
    }
    StageWaves waves = StageWaves::Of(_stage, _level.value_or(FieldData{}),
                                      GameStats::Compute(&Profile(), &_stage), ofRun);
    // A defence has a fixed list of waves, which can be moved out because the local object ends
    // here.
    if (_goal == VictoryCondition::Defense)
        return std::move(*waves.Played.Waves);
    // The other goals have no last wave, so as many are generated as EndlessWaves::Ahead says, one
    // after the other from the start.
    EndlessWaves endless(waves.Generator, waves.Original, waves.Difficulty, 0);
    std::vector<std::shared_ptr<WaveData>> first;
    while (std::ssize(first) < EndlessWaves::Ahead)
        first.push_back(endless.MakeNext());
    return first;
}

StageBriefing::Fact StageBriefing::Goal() const
{
    // For these two goals no number of waves is given; Facts() tells what is asked instead.
    if (!_level || _goal == VictoryCondition::CollectGold || _goal == VictoryCondition::Destroy)
        return {};
    if (_goal == VictoryCondition::Endless)
        return {"icon_wave", Text("@UI_WavesWithoutEnd")};
    // The waves are really made in order to be counted, at each call.
    return {"icon_wave", TextManager::Count("@UI_TotalWaves", std::ssize(Waves()))};
}

bool StageBriefing::Flies(UnitType type)
{
    // The layer of the unit's template decides. A type without a template counts as one that
    // walks.
    const Unit* unit = Template::Get<Unit>(Format("Unit_{0}", type));
    return unit && unit->GetObject().Layer() == Layer::FlyingUnit;
}

std::vector<ItemFace> StageBriefing::Visitors() const
{
    return _level ? VisitorsOf(Waves()) : std::vector<ItemFace>();
}

std::vector<ItemFace> StageBriefing::VisitorsOf(std::span<const std::shared_ptr<WaveData>> waves)
{
    std::vector<UnitType> kinds;
    // Keeps the order in which the types first appear and drops repeated ones. Types without enemy
    // data are dropped too, and the loop over kinds relies on that when it uses the data
    // unchecked.
    const auto add = [&](UnitType type) {
        if (DataManager::GetEnemyData(type) && !Contains(kinds, type))
            kinds.push_back(type);
    };
    for (const auto& wave : waves)
        if (wave)
        {
            // A spawn with a list of types brings all of them, one without brings its single type.
            // The boss of the wave passes through the same filter after the spawns.
            for (const SpawnData& spawn : wave->Spawns)
                for (const UnitType type : spawn.Types.value_or(std::vector{spawn.Type}))
                    add(type);
            add(wave->Boss);
        }
    std::vector<ItemFace> faces;
    for (const UnitType type : kinds)
    {
        const EnemyData& enemy = *DataManager::GetEnemyData(type);
        // Either sign is enough for the wings: the mark in the enemy's data or the layer of its
        // template.
        faces.push_back({.Picture = ItemFace::HeadOf(type),
                         .Name = TextManager::GetText(enemy.Name[0]),
                         .Text = TextManager::GetText(enemy.Desc),
                         .For = {},
                         .IsFlying = enemy.IsFlying || Flies(type)});
    }
    return faces;
}

// ------------------------------------------------------------------------------------- the place

bool StageBriefing::HasVault(bool& isEmpty) const
{
    // Set first, so that the caller reads false on each path that finds no vault.
    isEmpty = false;
    if (!_level || !_level->Decorations)
    {
        // Without a level or its decorations, the stage's modifiers are asked whether a vault is
        // added.
        const float* more = _stage.MapMods.Find("AdditionalVault");
        return more && *more > 0 && !IsWithheld("Vault", {}, &_stage);
    }
    // The first vault whose BoolProperty isn't set decides. It is told as empty only if winnings
    // are kept and its content has been found already.
    for (const DecorationData& thing : *_level->Decorations)
        if (thing.Type == "Vault" && !thing.BoolProperty)
        {
            isEmpty = Profile().KeepsWinnings() && HasFound(VaultContent(thing));
            return true;
        }
    return false;
}

// Those that the player has taken on there.
std::string StageBriefing::RunesOfRun() const
{
    std::string names;
    // Outside a run, or before the stage is on the run's record, the list stays empty, and Facts()
    // then leaves the line out.
    if (const auto* record = _run ? _run->GetStageInfo(_stage.UniqueID, _indexInRun) : nullptr)
        for (const auto& [type, level] : record->DifficultyRunes)
            if (const DifficultyData* rune = DataManager::GetDifficultyData(type))
                AddToList(names, TextManager::GetText(rune->Name()));
    return names;
}

BattleEconomy::StartGold StageBriefing::StartGold() const
{
    // A named copy, because StartGoldOf() takes its address. An unreadable level counts as an
    // empty one.
    const FieldData level = _level.value_or(FieldData{});
    return BattleEconomy::StartGoldOf(GameStats::Compute(&Profile(), &_stage), &Profile(), &level,
                                      _goal);
}

// What a victory opens is told in grey to whoever has it.
std::vector<StageBriefing::Fact> StageBriefing::Facts() const
{
    // The order of the steps below is the order of the lines in the tooltip: first the goal and
    // the gold, then what a victory opens, then the peculiarities of the place.
    const BattleEconomy::StartGold gold = StartGold();
    std::vector<Fact> facts;
    // Needs the level, since the text is made from it. The line about the most start gold further
    // down does without.
    if (_level && _goal == VictoryCondition::CollectGold)
        facts.push_back({"coin", GetGoldObjectiveDesc(*_level)});
    if (_goal == VictoryCondition::Destroy)
        facts.push_back({"icon_flag", Text("@UI_Mission_Objective_Destroy")});
    // Start gold is of no use for a stage that the run has already won.
    if (!IsWonInRun())
        facts.push_back(
            {"coin", In(Gold, TextManager::Format("@UI_StageStartGold", gold.AtOpening()))});
    const UserGameProfile& game = Profile().Game;
    // Adds a line only if the condition exists and names this very stage. The three loops below
    // share it for traps, consumables and runes, so that they are worded and coloured alike.
    const auto opens = [&](const std::optional<TrapUnlockCondition>& condition,
                           const std::string& name, bool isKnown) {
        if (condition && condition->Stage == _stage.UniqueID)
            facts.push_back(
                {"icon_open",
                 In(isKnown ? Faint : Good,
                    TextManager::Format(isKnown ? "@UI_UnlocksKnown" : "@UI_Unlocks", name))});
    };
    // Where winnings aren't kept, a victory opens nothing, and the promises are left out.
    if (Profile().KeepsWinnings())
    {
        for (const TrapType type : GameConstants::OrderedTrapList)
            if (const TrapData* trap = DataManager::GetTrapData(type))
                opens(trap->UnlockCondition, TextManager::GetText(trap->Name),
                      game.IsTrapUnlocked(type));
        for (const ConsumableTrapType type : GameConstants::ValidConsumableTrapSet)
            if (const auto* trap = DataManager::GetConsumableTrapData(type))
                opens(trap->UnlockCondition, TextManager::GetText(trap->Name),
                      game.IsConsumableTrapUnlocked(type));
        for (const DifficultyType type : AllOf<DifficultyType>())
            if (const auto* rune = DataManager::GetDifficultyData(type))
                opens(rune->UnlockCondition,
                      TextManager::Format("@UI_UnlocksRune", TextManager::GetText(rune->Name())),
                      game.IsDifficultyRuneUnlocked(type));
    }
    if (_stage.IsLabyrinth && !_run) // whose labyrinths stay as they are
        facts.push_back({"icon_map", In(Soft, Text(_stage.UniqueID == "Labyrinth_Lesser"
                                                       ? "@UI_Labyrinth_Lesser_Desc"
                                                       : "@UI_Labyrinth_Desc"))});
    if (const std::string runes = RunesOfRun(); !runes.empty())
        facts.push_back({"icon_runes", In(Soft, runes)});
    if (_goal == VictoryCondition::CollectGold)
        facts.push_back({"coin", In(Soft, TextManager::Format("@UI_MostStartGold", gold.Most))});
    if (_goal == VictoryCondition::Destroy)
        facts.push_back({"icon_wave", In(Soft, Text("@UI_WavesNeverStop"))});
    // HasVault() fills isEmpty before the colour and the text are chosen from it.
    if (bool isEmpty = false; HasVault(isEmpty))
        facts.push_back({"icon_vault", isEmpty ? In(Faint, Text("@UI_MapMod_VaultEmpty"))
                                               : In(Gold, Text("@UI_MapMod_AdditionalVault"))});
    if (_stage.IsRoguelikeExpansionMode)
        facts.push_back({"coin", In(Soft, Text("@UI_LairGrows"))});
    if (const int free =
            BattleEconomy::FreeBarricades(_level.value_or(FieldData{}), &_stage, &Profile());
        free > 0)
        facts.push_back(
            {"icon_palisade", In(Soft, TextManager::Format("@UI_FreeBarricade", free))});
    // A plain tier of 3 and a shown one of 5 give a line for 2; equal tiers give none.
    if (const int more = _tier.Shown - _tier.Plain; more > 0)
        facts.push_back({"icon_arrow_up", TextManager::Count("@UI_MapMod_IncreasedTier", more)});
    return facts;
}

// The same runes as in RunesOfRun(), but one entry for each, with its icon, its name in the colour
// of its type, and what it does at the level taken. Runes without data are passed over.
std::vector<StageBriefing::Fact> StageBriefing::TakenRunes() const
{
    std::vector<Fact> runes;
    if (const auto* record = _run ? _run->GetStageInfo(_stage.UniqueID, _indexInRun) : nullptr)
        for (const auto& [type, level] : record->DifficultyRunes)
            if (const DifficultyData* rune = DataManager::GetDifficultyData(type))
                runes.push_back({rune->Icon, Text(Format("@Difficulty_{0}_ColorCode", type)) +
                                                 Text(rune->Name()) + "^R: " +
                                                 StatTexts::GetDifficultyRuneDesc(*rune, level)});
    return runes;
}

// ------------------------------------------------------------------------------- what one reaches

const StageMissionDataGroup* StageBriefing::Missions() const
{
    // The second argument asks for the missions of a run, which may differ from those outside.
    return DataManager::GetStageMissionData(_stage.UniqueID, _run != nullptr);
}

const StageClearInfo* StageBriefing::Record() const { return Profile().Game.RecordOf(_stage); }

bool StageBriefing::IsDone(int mission) const
{
    const StageClearInfo* record = Record();
    // A cleared mission counts only where winnings are kept; elsewhere it reads as open even if
    // the record has it.
    return record && Profile().KeepsWinnings() && record->GetMissionClear(mission);
}

// Each victory in a labyrinth pays in full, elsewhere only what is more than the record.
std::int64_t StageBriefing::TotalEXP() const
{
    const StageClearInfo* record = Record();
    const std::int64_t best = record ? record->MaxEXP + record->MaxEndlessEXP : 0;
    // The larger value is taken, so the total never falls below the record. With 500 and 200
    // endless on record and 650 earned, 700 is told; with 1900 earned, 1900.
    return _stage.IsLabyrinth
               ? std::max<std::int64_t>(Profile().Stat.GetStageTotalEarnedXP(_stage.UniqueID), best)
               : best;
}

ItemFace StageBriefing::PrizeOf(std::string_view stage, int mission)
{
    if (!Profile().KeepsWinnings())
        return {};
    // Charms are searched before sigils, and the first match ends the search, so one prize at most
    // is told for a mission. If nothing matches, the face is empty and converts to false.
    for (const TrapType type : GameConstants::OrderedTrapList)
        for (const CharmData& charm : DataManager::GetTrapData(type)->CharmDatas)
            if (charm.CheckStageClearUnlock(stage, mission))
            {
                ItemFace face = ItemFace::OfCharm(type, charm.Index);
                face.IsOwned = Profile().Upgrade.IsCharmUnlocked(type, charm.Index);
                return face;
            }
    for (const auto& [key, sigil] : DataManager::GetSigilDatas())
        if (sigil.CheckStageClearUnlock(stage, mission))
        {
            // The sigil is asked for with its cost, unlike one that sits in a socket.
            ItemFace face = ItemFace::OfSigil(key, true);
            face.IsOwned = Profile().Upgrade.IsSigilUnlocked(key);
            return face;
        }
    return {};
}

// It never comes back there.
bool StageBriefing::IsWonInRun() const
{
    const auto* played = _run ? _run->GetStageInfo(_stage.UniqueID, _indexInRun) : nullptr;
    return played && played->IsCleared();
}

bool StageBriefing::HasGemsLeft() const
{
    constexpr int All = 3;
    // In a run the profile's record isn't looked at; there only a victory in this run uses the
    // gems up. Outside, they are used up once the record holds three.
    const StageClearInfo* record = _run ? nullptr : Record();
    return _stage.GemBonus > 0 && !IsWonInRun() && !(record && record->Gem >= All);
}

void StageBriefing::AddRecords(std::string& text) const
{
    // Values of zero are left out, so a stage without results adds no lines.
    const auto add = [&](std::string_view key, std::int64_t value) {
        if (value > 0)
            AddLine(text, Format("{0}{1}: {2:#,0}^R", Gold, Text(key), value));
    };
    if (_run)
    {
        // A run tells one record only, and just after the stage is cleared; what the profile holds
        // isn't mixed in.
        const auto* record = _run->GetStageInfo(_stage.UniqueID, _indexInRun);
        return add("@UI_XPRecord", record && record->IsCleared() ? record->EXP : 0);
    }
    const StageClearInfo* record = Record();
    if (!record)
        return;
    if (record->ClearRuneCount > 0)
        AddLine(text,
                In(Gold, TextManager::Count("@UI_StageClearRuneCount", record->ClearRuneCount)));
    add("@UI_XPRecord", record->MaxEXP);
    add("@UI_EndlessRecord_NoLinebreak", record->MaxEndlessEXP);
    // The total is told only beside a record of ordinary experience, not beside an endless one
    // alone.
    if (record->MaxEXP > 0)
        add("@Stats_Stage_TotalEXPGain", TotalEXP());
}

TooltipText StageBriefing::Tooltip() const
{
    std::string text = In(Soft, TierText());
    if (!_stage.SpecialRequirement.empty())
        AddLine(text, In(Bad, Text("@UI_SecretLevel")));
    for (const Fact& fact : Facts())
        AddLine(text, fact.Text);
    if (HasGemsLeft())
        AddLine(text, In(Soft, Text("@UI_GemReward")));

    // Without kept winnings the pointer is null, and the whole section is left out along with its
    // heading.
    if (const StageMissionDataGroup* missions = Profile().KeepsWinnings() ? Missions() : nullptr)
    {
        text += "\n\n" + In(Gold, Text("@UI_Mission_Objectives"));
        // The counter moves along with the missions and is their index for IsDone(), starting at
        // 0. It must go up once for each mission, or the colours would slip to the wrong lines.
        for (int i = 0; const StageMissionData& mission : missions->Datas)
            AddLine(text, In(IsDone(i++) ? Good : Faint, GetMissionObjectiveDesc(mission, false)));
    }
    // Collected on their own first, so that the blank line before them is written only if there
    // are any.
    std::string records;
    AddRecords(records);
    if (!records.empty())
        text += "\n\n" + records;
    // The picture is drawn anew at each call, as Picture() keeps nothing.
    return {TextManager::GetText(_stage.Name), std::move(text), {}, Picture()};
}
