/*
 * Gathers what a battle has opened and words it as news for the results. OfVictory, OfDefeat and
 * OfRun are the ways in: each calls its Add methods, which append to _news, and then moves the
 * list out, so a report serves for one of them, once. The order of the calls is the order of the
 * news, and AddEnigma also depends on it, because it looks at whether a rune was added before.
 * Each entry has a key by which UnlockBoxes leaves out repeats.
 */
#include "ui/battle/panels/results/gains/UnlockNews.h"

#include "battle/control/GameManager.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/TextKeys.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/SigilData.h"
#include "data/roguelike/RelicItemData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"
#include "profile/Belongings.h"
#include "profile/CharmKey.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/ConsumableSlots.h"
#include "ui/battle/panels/news/UnlockWindow.h"
#include "ui/tooltips/texts/StatTexts.h"

#include <algorithm>

// What it is called, what it does, and where the player finds it.
static std::string Words(const std::string& name, const std::string& desc, const char* place)
{
    // An empty description would leave its line break at the end, so breaks are trimmed before the
    // place is put on a line of its own. Without a place that line is left out.
    std::string words = TextManager::GetText(name) + "\n" + TextManager::GetText(desc);
    while (words.ends_with('\n')) // where a weak rune does less
        words.pop_back();
    return place ? words + "\n^CFFCF5CFF" + TextManager::GetLocalizedText(place) : words;
}

std::vector<UnlockNews> UnlockReport::OfVictory(const BattleResult& won)
{
    // The record tells whether the stage was cleared at some earlier time, even if the result
    // calls this a first clear. It may be null, which counts as never cleared.
    const StageClearInfo* record = _profile.Game.GetStageClearInfo(_stage.UniqueID);
    AddTraps(won.NewTraps);
    if (won.IsFirstClear)
    {
        AddStageRunes(record);
        if (_stage.GemBonus > 0)
            _news.push_back({.Key = "Gems",
                             .Message = TextManager::Count("@UI_ClearBonusGem", _stage.GemBonus),
                             .Name = TextManager::GetLocalizedText("@UI_News_FirstVictory"),
                             .Icon = "biggem_0",
                             .Contents = {.Rarity = "rare"},
                             .Played = UnlockNews::Fanfare::Gems});
    }
    // Has to run before AddEnigma, as the stage's runes do above: both can set _hasRune.
    AddRunesOfLevels();
    AddCharms(won.NewCharms);
    AddConsumables(won.NewConsumables);
    AddSecondPlace();
    AddSigils(won.IsFirstClear, record);
    AddHiddenStages();
    AddEnigma();
    // The list is empty after this, as in the other two ways in.
    return std::move(_news);
}

void UnlockReport::AddTraps(const std::vector<TrapType>& traps)
{
    for (const TrapType type : traps)
    {
        // Followed without a check, so every trap of the result must have its data.
        const TrapData& trap = *DataManager::GetTrapData(type);
        _news.push_back({.Key = "Trap_" + std::string(NameOf(type)),
                         .Message = "@UI_NewTrapUnlocked",
                         .Name = Words(trap.Name, trap.Desc, "@UI_News_InLoadout"),
                         .Icon = trap.Icon,
                         .Contents = {.Rarity = "legendary"}});
    }
}

// Those who have been here before an ascension know them.
void UnlockReport::AddStageRunes(const StageClearInfo* record)
{
    if (record && record->FirstCleared)
        return;
    // Goes through all types by number. Some may have no data or no condition and are passed over.
    // Only a condition that names this very stage counts, and the profile's progress must meet it
    // too.
    for (int i = 0; i < static_cast<int>(DifficultyType::Count); ++i)
        if (const auto* rune = DataManager::GetDifficultyData(static_cast<DifficultyType>(i));
            rune && rune->UnlockCondition && rune->UnlockCondition->Stage == _stage.UniqueID &&
            rune->UnlockCondition->IsUnlocked(_profile.Progress()))
            AddRune(*rune);
}

// Runes that this battle has taught something. They must be set above level 0 on this stage, have
// had some experience before, have more now, and not have been at the end already. A rune with its
// very first points is therefore left out. UnlockBoxes shows its bars from the same list.
std::vector<DifficultyType> UnlockReport::LevelledRunes() const
{
    std::vector<DifficultyType> levelled;
    for (const auto& [type, level] : _profile.Game.GetDifficultyRuneLevels(_stage.UniqueID))
        if (const RuneItem* rune = _profile.Game.GetDifficultyRuneItem(type);
            rune && level > 0 && rune->PreviousEXP > 0 && rune->EXP > rune->PreviousEXP &&
            rune->GetNeedExpForNextLevel(rune->PreviousEXP) > 0)
            levelled.push_back(type);
    return levelled;
}

void UnlockReport::AddRunesOfLevels()
{
    // Worked out once, as the condition of each rune below is checked against it.
    const std::vector<DifficultyType> levelled = LevelledRunes();
    // Only conditions that name neither a stage nor a level are looked at, which keeps the runes
    // of AddStageRunes out. Enigma has a method of its own.
    for (int i = 0; i < static_cast<int>(DifficultyType::Count); ++i)
        if (const auto* rune = DataManager::GetDifficultyData(static_cast<DifficultyType>(i));
            rune && rune->Type != DifficultyType::Enigma && rune->UnlockCondition &&
            rune->UnlockCondition->Stage.empty() && rune->UnlockCondition->Level == 0 &&
            rune->UnlockCondition->CheckRuneLevelUpUnlock(_profile.Progress(), levelled))
            AddRune(*rune);
}

void UnlockReport::AddCharms(const std::vector<CharmKey>& ofStage)
{
    // Charms found in battle and charms of the result are brought together by their text, so one
    // that is in both is told once.
    auto charms = _battle.Found(GameManager::Find::Charm);
    for (const CharmKey& charm : ofStage)
        charms.insert(charm.Text());
    for (const std::string& key : charms)
    {
        // A key that can't be parsed, or that leads to no charm, is passed over.
        const auto known = CharmKey::Parse(key);
        const CharmData* charm =
            known ? DataManager::GetTrapCharmData(known->Trap, known->Index) : nullptr;
        if (!charm)
            continue;
        const TrapData* trap = DataManager::GetTrapData(charm->TrapType);
        // Reads as the trap's name, a colon and the effect, worded for an upgraded trap if it is
        // one. A price is added behind it.
        std::string text = (trap ? TextManager::GetText(trap->Name) + ": " : std::string()) +
                           TextManager::GetText(charm->EffectiveDesc(
                               _profile.Game.IsAscensionUpgraded(charm->TrapType)));
        if (const std::string price = charm->PriceText(); !price.empty())
            text += " " + price;
        // One that is already active is told as worn; otherwise the player is pointed to the
        // mastery.
        const bool isWorn = _profile.Upgrade.GetActiveCharm(charm->TrapType) == charm->Index;
        _news.push_back(
            {.Key = "Charm_" + key,
             .Message = "@UI_NewCharmUnlocked",
             .Name = Words(charm->Name(), text, isWorn ? "@UI_News_Worn" : "@UI_News_InMastery"),
             .Icon = charm->Icon(),
             .Contents = {.CharmData = charm}});
    }
}

// Of several new ones only the first is announced, and none that the battle has celebrated.
void UnlockReport::AddConsumables(std::vector<ConsumableTrapType> fresh)
{
    // The panel may be missing, and then nothing counts as celebrated. Finds go behind those of
    // the result, so the first of the result wins if there is one.
    const auto* celebrated = GameUIManager::Panel<UnlockWindow>();
    for (const std::string& key : _battle.Found(GameManager::Find::Consumable))
        if (const auto type = FindValue<ConsumableTrapType>(key);
            type && !(celebrated && celebrated->HasTold(*type)))
            fresh.push_back(*type);
    // Without any the list has no front, so that is asked first.
    const ConsumableTrapData* first =
        fresh.empty() ? nullptr : DataManager::GetConsumableTrapData(fresh.front());
    if (first)
        _news.push_back({.Key = "Consumable_" + std::string(NameOf(fresh.front())),
                         .Message = "@UI_NewTrapUnlocked",
                         .Name = Words(first->Name, first->Desc, "@UI_News_InLoadout"),
                         .Icon = first->Icon,
                         .Contents = {.Rarity = "legendary"}});
}

// For a consumable. Whoever defends it mostly falls last, and the battle with him.
void UnlockReport::AddSecondPlace()
{
    // No panel, no news: the slots themselves know whether the second one has still to be told.
    const auto* slots = GameUIManager::Panel<ConsumableSlots>();
    if (slots && slots->IsSecondUntold())
        _news.push_back({.Key = "SecondConsumableSlot",
                         .Message = "@UI_UnlockedSecondConsumableSlot",
                         .Name = Words({}, "@UI_SecondConsumableSlot_Desc", nullptr),
                         .Icon = "hud_bottommenu_consumableslot_dual",
                         .Contents = {.Rarity = "legendary"}});
}

// What becomes of them is told as long as a socket is empty: one easily forgets it.
void UnlockReport::AddSigils(bool isFirstClear, const StageClearInfo* record)
{
    std::vector<const SigilData*> fresh;
    // Sigils of the stage come with its first clear ever. One that is tied to a purchase is left
    // out if that purchase has been made.
    if (isFirstClear && !(record && record->FirstCleared))
        for (const auto& [name, sigil] : DataManager::GetSigilDatas())
            if (const auto& condition = sigil.UnlockCondition;
                condition && condition->Stage == _stage.UniqueID &&
                (condition->Purchase.empty() ||
                 !_profile.World.IsShopItemPurchased(condition->Purchase)))
                fresh.push_back(&sigil);
    // What was found in battle needs no condition. Keys without a sigil are passed over.
    for (const std::string& key : _battle.Found(GameManager::Find::Sigil))
        if (const SigilData* sigil = DataManager::GetSigilData(key))
            fresh.push_back(sigil);
    // Starts as told if no socket is empty. Otherwise the exchange below gives the hint to the
    // first sigil alone: of two new ones the second comes without it.
    bool isTold = _profile.Upgrade.GetEmptySigilSockets() <= 0;
    for (const SigilData* sigil : fresh)
        _news.push_back(
            {.Key = "Sigil_" + sigil->SigilType,
             .Message = "@UI_NewSigilUnlocked",
             .Name = Words(sigil->Name(), sigil->Desc(),
                           std::exchange(isTold, true) ? nullptr : "@UI_News_SigilIsFor"),
             .Icon = sigil->SigilSprite,
             .Played = UnlockNews::Fanfare::Find});
}

void UnlockReport::AddHiddenStages()
{
    // Hidden stages are told by what was found in battle, and a key without stage data is dropped.
    for (const std::string& key : _battle.Found(GameManager::Find::Stage))
        if (const StageData* stage = DataManager::GetStageData(key))
            _news.push_back({.Key = "Stage_" + key,
                             .Message = "@UI_NewHiddenLevelUnlocked",
                             .Name = TextManager::GetText(stage->Name),
                             .Icon = "button_mapeditor",
                             .Played = UnlockNews::Fanfare::Find});
}

// It opens when all others are far enough, so it can only come together with one of them.
void UnlockReport::AddEnigma()
{
    const DifficultyData* enigma = DataManager::GetDifficultyData(DifficultyType::Enigma);
    // _hasRune is set by AddRune, so this must be called after every other rune has had its turn.
    if (_hasRune && enigma && enigma->UnlockCondition &&
        enigma->UnlockCondition->CheckRuneLevelUpUnlock(_profile.Progress()))
        AddRune(*enigma);
}

// Whoever has seen it among his runes needn't be told.
void UnlockReport::AddRune(const DifficultyData& rune)
{
    // Leaves before _hasRune is set, so a rune that is already known can't bring Enigma along.
    if (_profile.Game.HasDifficultyRuneHistory(rune.Type))
        return;
    _hasRune = true;
    // Why one would want that; Breeze speaks for itself.
    const char* use = rune.Type != DifficultyType::Breeze ? "@UI_News_RuneIsFor"
                      : _profile.Game.HasReachedRunes()   ? "@UI_News_BreezeIsFor"
                                                          : "@UI_News_BreezeIsForLater";
    // The description is that of level 1, the level at which a new rune starts to do something.
    // The second sound is named like the icon, in lower case.
    _news.push_back({.Key = "Rune_" + std::string(NameOf(rune.Type)),
                     .Message = "@UI_NewRuneUnlockMsg",
                     .Name = Words(rune.Name(), StatTexts::GetDifficultyRuneDesc(rune, 1), use),
                     .Icon = rune.Icon,
                     .Played = UnlockNews::Fanfare::Rune,
                     .SecondSound = InLowerCase(rune.Icon)});
}

// The first defeat brings the rune that makes stages easier.
std::vector<UnlockNews> UnlockReport::OfDefeat()
{
    const DifficultyData* breeze = DataManager::GetDifficultyData(DifficultyType::Breeze);
    // The order matters: the mark of the first defeat is used up only if the defeat was recorded.
    // After that it is gone for good, even if AddRune finds that the player knows Breeze already.
    if (_profile.Stat.StageFailRecorded && std::exchange(_profile.Stat.IsFirstFail, false) &&
        breeze)
        AddRune(*breeze);
    // Nothing else has been added yet, so the last entry is Breeze. Its fanfare has to be set
    // before AddEnigma and AddSecondPlace put theirs behind it.
    if (_hasRune)
    {
        _news.back().Played = UnlockNews::Fanfare::Breeze;
        _news.back().SecondSound = "rune_breeze";
        AddEnigma();
    }
    AddSecondPlace();
    return std::move(_news);
}

std::vector<UnlockNews> UnlockReport::OfRun()
{
    // A run tells of its relics alone. Their keys come from what was found in battle, and those
    // without data are passed over.
    for (const std::string& key : _battle.Found(GameManager::Find::Relic))
        if (const RelicItemData* relic = RoguelikeDataManager::GetRelicItemData(key))
            _news.push_back({.Key = "Relic_" + key,
                             .Message = "@UI_NewRelicGained",
                             .Name = Words(relic->Name(), relic->Desc(), nullptr),
                             .Icon = relic->Icon(),
                             .Contents = {.RelicItemData = relic},
                             .Played = UnlockNews::Fanfare::Find});
    return std::move(_news);
}
