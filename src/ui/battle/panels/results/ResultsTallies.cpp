/*
 * The numbers of a finished battle are counted up, and the bonuses that raised the experience are
 * listed meanwhile. Begin takes the result and resets the texts; Coroutine_Count then starts the
 * plain counts side by side, runs Coroutine_Summary for bonuses and shop gold, and ends with the
 * total, the final multiplier and a new level. ResultsPace does the counting and waiting, so a
 * skip there shortens all of this without changing the final numbers.
 */
#include "ui/battle/panels/results/ResultsTallies.h"

#include "battle/control/GameManager.h"
#include "data/DataManager.h"
#include "data/progress/UserLevelData.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/panels/results/ResultsPace.h"
#include "ui/battle/panels/results/ResultsSummary.h"
#include "ui/battle/panels/results/gains/EXPBonus.h"
#include "ui/battle/panels/results/gains/UnlockBoxes.h"
#include "ui/framework/UIBase.h"

#include <cmath>

COMPONENT(ResultsTallies);

void ResultsTallies::Describe(Fields& field)
{
    field("summary", &ResultsTallies::_summary);
    field("killCountText", &ResultsTallies::_statTotalKillCountText);
    field("maxComboText", &ResultsTallies::_statMaxComboText);
    field("earnedGoldText", &ResultsTallies::_statEarnedGoldText);
    field("damageDealtText", &ResultsTallies::_statTotalDamageDealtText);
    field("expText", &ResultsTallies::_expText);
    field("multiplierText", &ResultsTallies::_multiplierText);
    field("totalText", &ResultsTallies::_totalText);
    field("levelText", &ResultsTallies::_levelText);
    field("gemText", &ResultsTallies::_gemText);
    field("shopGold", &ResultsTallies::_shopGoldUI);
    field("shopGoldText", &ResultsTallies::_shopGoldText);
    field("experience", &ResultsTallies::_experience);
}

void ResultsTallies::Awake()
{
    _pace = GetObject().GetInParents<ResultsPace>();
    _boxes = GetObject().GetInParents<UnlockBoxes>();
    // Built when asked for, so it explains the result of the latest Begin.
    _experience->DescriptionProvider = [this] { return ExplainEXP(); };
}

// Cut before it is formatted, as F2 alone would round up: 1.239 reads 1.23 and not 1.24.
static std::string FactorText(float factor) { return Format("×{0:F2}", Truncate(factor, 2)); }

void ResultsTallies::Begin(const BattleResult& result)
{
    _result = result;
    _record = GameManager::Instance()->Record;
    _stackedMultiplier = 1;
    _currentShopGoldDisplay = 0;
    for (const auto& text :
         {_statTotalKillCountText, _statMaxComboText, _statEarnedGoldText,
          _statTotalDamageDealtText, _expText, _totalText, _gemText, _shopGoldText})
        text->SetText("0");
    _multiplierText->SetText(FactorText(1));
    _levelText->SetText("");
    _summary->Clear();
    const UserProfile* profile = UserProfile::Instance();
    const bool isEndless = GameManager::Instance()->Goal() == VictoryCondition::Endless;
    // Shop gold is shown where winnings are not kept, in endless battles, or once a rune is
    // unlocked. Without a profile it stays hidden.
    _shopGoldUI->SetActive(profile && (!profile->KeepsWinnings() || isEndless ||
                                       profile->Game.GetUnlockedRuneCount() > 0));
}

Routine ResultsTallies::Coroutine_Count()
{
    // Lasts as long as the longest count below, that of the damage.
    _pace->PlayCountingSound(3, 1);
    const auto count = [this](TextMesh& text, float delay, float duration, double target) {
        _pace->Count(text, delay, duration, 0, static_cast<std::int64_t>(std::nearbyint(target)));
    };
    count(*_statTotalDamageDealtText, 0, 3, _record.DamageDealt);
    count(*_statEarnedGoldText, 0.1f, 2.5f, _record.GoldEarned);
    count(*_statTotalKillCountText, 0.2f, 2, _record.Kills);
    count(*_statMaxComboText, 0.3f, 1, _record.BestCombo);
    count(*_gemText, 0.3f, 0.5f, _result.GainedGems);
    count(*_expText, 0.4f, 2, static_cast<double>(_result.EXP));
    // The counts above are not awaited: the summary begins after one second while the longer ones
    // still run.
    co_await _pace->Coroutine_WaitFixedTime(1);
    co_await Coroutine_Summary();

    // Zero must stay out, for it has no logarithm. The text then keeps the 0 from Begin.
    if (_result.GainedEXP > 0)
    {
        // Larger totals count longer: 50,000 has digits 4 and takes 2 seconds, while anything
        // below 10,000 takes 1.
        const float digits = std::floor(std::log10(static_cast<float>(_result.GainedEXP)));
        const float duration = std::max(digits - 2, 1.f);
        _pace->PlayCountingSound(duration, 1.2f);
        _pace->Count(*_totalText, 0, duration, 0, _result.GainedEXP);
    }
    co_await _pace->Coroutine_WaitFixedTime(1);
    // Replaces the sum that AddBonus has built up with the ratio from the result itself.
    _multiplierText->SetText(FactorText(_result.Parts.Ratio()));
    ShowNewLevel();
}

void ResultsTallies::ShowNewLevel()
{
    const UserGameProfile* game = UserProfile::GameProfile();
    if (!game || !UserProfile::Instance()->KeepsWinnings()) // a run raises no level
        return;
    // The profile already holds the gained experience, so the old level is worked out by taking it
    // off again. Going from level 4 to 6 adds the bonuses of 5 and 6. A rise that brings no gems
    // is not announced.
    int gems = 0;
    for (int level = DataManager::CalcCurrentLevel(game->EXP() - _result.GainedEXP) + 1;
         level <= game->Level(); ++level)
        if (const UserLevelData* data = DataManager::GetUserLevelData(level))
            gems += data->GemBonus;
    if (gems > 0)
    {
        _levelText->SetText(TextManager::Format("@UI_Results_NewLevel", game->Level(), gems));
        Sound::Play("UI_Levelup");
    }
    else if (_result.GainedEXP < _result.TotalEXP && _result.LastEXP > 0) // only what is beyond it
        _levelText->SetText(TextManager::Format("@UI_Results_Best", _result.LastEXP));
}

// In a run, feats have raised the soul fragments as well: first those without them are shown.
Routine ResultsTallies::Coroutine_Summary()
{
    constexpr float Pause = 0.3f, Longer = 0.07f; // seconds; pitch that each rune adds
    UserProfile* profile = UserProfile::Instance();
    if (!profile)
        co_return;
    const std::vector<EXPBonus> bonuses = EXPBonus::Of(*GameManager::Instance(), *profile, _result);
    // Dividing the final gold by the product of all factors gives what there was before the feats.
    // With 90 gained and factors 1.5 and 1.2, the product is 1.8: counting starts towards 50, then
    // goes to 75 and 90.
    float featFactor = 1;
    for (const EXPBonus& bonus : bonuses)
        featFactor *= bonus.ShopGoldMultiplier;
    const int gained = _result.GainedShopGold;
    Running counting; // one at a time, or the first would have the last word
    if (gained > 0)
        counting = CountShopGold(
            std::clamp(static_cast<int>(std::nearbyint(static_cast<float>(gained) / featFactor)), 1,
                       gained),
            0.5f);

    ShowPayOfStage();
    int runes = 0;
    // Empty at first and so unlike any kind, which makes the first bonus open a group. Bonuses of
    // one kind must stand together in the list, or their heading would appear again.
    std::optional<EXPBonus::Group> group;
    for (const EXPBonus& bonus : bonuses)
    {
        // On leaving the runes, the boxes get what is left of TimeOfRunes after the pauses already
        // spent; four runes have used 1.2 seconds. This has to come before the next heading.
        if (group == EXPBonus::Group::Runes && bonus.Kind != EXPBonus::Group::Runes)
            co_await _boxes->Coroutine_LevelledRunes(TimeOfRunes -
                                                     Pause * static_cast<float>(runes));
        if (group != bonus.Kind)
            _summary->BeginGroup(EXPBonus::TitleOf(bonus.Kind));
        group = bonus.Kind;
        if (bonus.Kind == EXPBonus::Group::Runes)
            Sound::Play("shaker", 1, 1 + Longer * static_cast<float>(++runes));
        AddBonus(bonus);
        if (bonus.ShopGoldMultiplier > 1 && gained > 0)
        {
            // The field already holds the goal of the running count, so the next may start from it
            // only when the text has arrived there.
            co_await Ended(counting);
            const float raised =
                bonus.ShopGoldMultiplier * static_cast<float>(_currentShopGoldDisplay);
            // Rounding on the way could overshoot, so no step goes beyond what was really gained.
            counting =
                CountShopGold(std::min(gained, static_cast<int>(std::nearbyint(raised))), 0.2f);
        }
        co_await _pace->Coroutine_WaitFixedTime(Pause);
    }
    // The same wait as in the loop, for when the runes are the last group and no other bonus
    // follows.
    if (group == EXPBonus::Group::Runes)
        co_await _boxes->Coroutine_LevelledRunes(TimeOfRunes - Pause * static_cast<float>(runes));
    co_await Ended(counting);
    // With 10 gained and two factors of 1.5 the steps are 4, 6 and 9, and this call writes the 10.
    // A duration of 0 sets it without counting.
    CountShopGold(gained, 0); // what was rounded
}

// Often more than all who came have taught.
void ResultsTallies::ShowPayOfStage()
{
    const auto& stage = UserProfile::SelectedStageData;
    // The stage is tested for null before it is read. The profile needs no test, since
    // Coroutine_Summary has returned early without one.
    if (!stage || stage->BaseEXP <= 0 || !UserProfile::Instance()->KeepsWinnings() ||
        GameManager::Instance()->Goal() == VictoryCondition::Endless)
        return;
    // Has a group of its own and leaves the stacked multiplier alone, as it is an amount and no
    // factor.
    _summary->BeginGroup("@UI_Victory");
    _summary->Add(Format("^C8FC2FFFF<sprite=1>{0:#,0}", stage->BaseEXP)).Title = "@UI_Experience";
}

void ResultsTallies::AddBonus(const EXPBonus& bonus)
{
    // Shares are added, not multiplied: 0.5 and 0.25 on top of 1 give 1.75.
    _stackedMultiplier += bonus.Share;
    _multiplierText->SetText(FactorText(_stackedMultiplier));
    UITooltipObject& entry = _summary->Add(bonus.ColorCode + bonus.Name);
    entry.Title = bonus.Name;
    entry.Description = bonus.Tooltip();
}

Running ResultsTallies::CountShopGold(int target, float duration)
{
    // The exchange hands over the old goal as the start and stores the new one at once, before the
    // text has moved. Going from 50 to 75, the field says 75 from the first frame.
    return _pace->Count(*_shopGoldText, 0, duration, std::exchange(_currentShopGoldDisplay, target),
                        target);
}

// Each line brings its own line break in front. Standing alone, the total has it cut off by
// substr; after the rule, the extra break leaves an empty line. The short form serves when the
// whole total was gained, and in a labyrinth.
std::string ResultsTallies::ExplainEXP() const
{
    const auto line = [](std::string_view label, std::int64_t value) {
        return Format("\n{0}: {1:#,0}", TextManager::GetLocalizedText(label), value);
    };
    const auto& stage = UserProfile::SelectedStageData;
    if (_result.GainedEXP == _result.TotalEXP || (stage && stage->IsLabyrinth))
        return line("@UI_TotalXP", _result.TotalEXP).substr(1);
    return TextManager::GetLocalizedText("@UI_XP_Rule") + "\n" +
           line("@UI_TotalXP", _result.TotalEXP) + line("@UI_PreviousXP", _result.LastEXP) +
           line("@UI_EarnedXP", _result.GainedEXP);
}
