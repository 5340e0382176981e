/*
 * Turns kills into levels of a chosen track, and levels into rewards. OnUnitDead fills a charge
 * that DoUpdate drains again; when it is full, LevelUp pays the step, applies its lasting bonuses
 * and begins at zero. Gold is held back while it flies over the screen and is booked by
 * PayFlyingGold, together with the message. The bonuses in force follow from _data and _level, so
 * both may change only along with ApplyBonuses.
 */
#include "battle/control/KillStreakController.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"

namespace
{
// "10% more damage": what a bonus changes, in words.
std::string Describe(const KillStreakData::StatBonus& bonus)
{
    // Shares are shown as percent, with a decimal only below one: 0.1 becomes 10, 0.005 becomes
    // 0.5. The sign is dropped, so a reduction reads as a positive number.
    constexpr int IsShare = 0;
    std::string key = "@UI_AnimaTrackMod_" + std::string(NameOf(bonus.StatType));
    if (bonus.ValueType != IsShare)
        return TextManager::Format(key, static_cast<int>(std::abs(bonus.Amount)));
    const float percent = std::abs(bonus.Amount) * 100;
    return TextManager::Format(key + "Multiplier",
                               FormatNumber(percent, percent >= 1 ? "F0" : "F1"));
}

// The first reward of a level in words; only where there is none do its lasting bonuses follow.
std::string DescribeReward(const KillStreakData::LevelData& step)
{
    // The order must match that of the branches in Pay, or the text would name another reward than
    // the one paid. If a step has several amounts, only the first counts, here as there.
    const std::pair<int, const char*> rewards[] = {
        {step.GoldBonus, "@UI_AnimaEngine_Reward_Gold"},
        {step.BountyBonus, "@UI_AnimaEngine_Reward_Bounty"},
        {step.EXPBonus, "@UI_AnimaEngine_Reward_XP"},
        {step.PortalGuardianBonus, "@UI_AnimaEngine_Reward_PortalGuardian"},
    };
    for (const auto& [amount, key] : rewards)
        if (amount > 0)
            return TextManager::Format(key, amount);
    return {};
}

std::string DescribeBonuses(const KillStreakData::LevelData& step, std::string_view separator)
{
    std::string text;
    for (const KillStreakData::StatBonus& bonus : step.StatBonuses)
        text += (text.empty() ? "" : std::string(separator)) + Describe(bonus);
    return text;
}
} // namespace

void KillStreakController::SelectTrack(AnimaTrackType track)
{
    // Must come before _data and _level change, for it takes back the bonuses of the old track by
    // them.
    ApplyBonuses(-1);
    _data = DataManager::GetKillStreakData(track);
    // A track without levels is treated as none, so Step() always has an entry to answer with.
    if (_data && _data->LevelDatas.empty())
        _data = nullptr;
    _level = 0;
    _kills = 0;
    _shownKills = 0;
    Battle::Tell(&BattleScreen::OnKillStreakChanged, 0, 0);
}

const KillStreakData::LevelData& KillStreakController::Step() const
{
    // Needs a track. Should _level equal the count of levels, the last step goes on being used,
    // for its decay and progress too.
    return _data->LevelDatas[static_cast<std::size_t>(std::min(_level, LevelCount() - 1))];
}

float KillStreakController::Progress() const
{
    // 15 kills of 20 give 0.75. At the last level kills go on adding up beyond what is required,
    // hence the clamp.
    return _data ? std::clamp(_kills / static_cast<float>(Step().RequiredKills), 0.0f, 1.0f) : 0;
}

void KillStreakController::OnUnitDead(UnitType type)
{
    if (!_data)
        return;
    // A creature without an entry counts as one kill; others may count for more or less. One death
    // brings at most one level, and what is left over is lost: at 19.5 of 20, a kill worth 3 leads
    // to the next level with 0, not 2.5.
    const float* worth = _data->UnitMultiplier.Find(type);
    _kills += worth ? *worth : 1;
    if (!IsAtLastLevel() && _kills >= static_cast<float>(Step().RequiredKills))
        LevelUp();
}

void KillStreakController::LevelUp()
{
    constexpr float PitchPerLevel = 0.1f;
    const KillStreakData::LevelData& step = Step();
    // Gold of the former level may still be flying. It has to be paid before Pay overwrites the
    // amount, and before _news changes, since its message is told along with it.
    PayFlyingGold();
    const std::string reward = Pay(step);
    _news = "^S3" + TextManager::GetLocalizedText("@UI_AnimaEngine_LevelUp") + "^S0\n" +
            TextManager::Format("@UI_AnimaEngine_LevelReward", _level + 1) + " " + reward;
    // If this level pays gold, the news waits until the gold arrives.
    if (_flyingGold == 0)
        TellNews();
    // _level is still the old one here, so the first level sounds at pitch 1, the fourth at 1.3.
    Sound::Play("ui_enginelevelup", 1, 1 + PitchPerLevel * static_cast<float>(_level));
    StartRoutine(Coroutine_PlayLater(step.SFXName));

    _kills = 0;
    _shownKills = 0;
    ++_level;
    // Bonuses of the step are applied whatever else it pays; Pay itself only puts them into words,
    // and only if there is no other reward.
    ApplyBonuses(step, 1);
    Battle::Tell(&BattleScreen::OnKillStreakChanged, 0, _level);
    if (IsAtLastLevel())
        Battle::Tell(&BattleScreen::OnAchieved, AchievementType::ReachSoulGear6);
}

std::string KillStreakController::Pay(const KillStreakData::LevelData& step)
{
    GameManager& manager = *GameManager::Instance();
    if (step.GoldBonus > 0)
    {
        // Nothing is booked yet: DoUpdate counts the flight down, and the screen shows it for the
        // same time.
        _flyingGold = step.GoldBonus;
        _flight = FlightTime;
        Battle::Tell(&BattleScreen::OnKillStreakGold, _flyingGold, FlightTime);
    }
    else if (step.BountyBonus > 0)
        manager.BountyBonus += step.BountyBonus;
    else if (step.EXPBonus > 0)
        manager.AddExperience(step.EXPBonus);
    else if (step.PortalGuardianBonus > 0)
        manager.AddPortalGuardians(step.PortalGuardianBonus);
    else
    {
        std::string bonuses;
        for (const KillStreakData::StatBonus& bonus : step.StatBonuses)
            AddToList(bonuses, ::Describe(bonus));
        return bonuses;
    }
    return DescribeReward(step);
}

void KillStreakController::PayFlyingGold()
{
    // Emptied before it is booked, so the same gold can't be paid twice. With none flying the call
    // does nothing, and LevelUp can make it every time.
    const int gold = std::exchange(_flyingGold, 0);
    if (gold == 0)
        return;
    GameManager::Instance()->AddGold(static_cast<float>(gold), GoldChangeReason::KillStreakBonus);
    TellNews();
}

void KillStreakController::TellNews()
{
    constexpr float MessageTime = 4; // seconds
    Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Reward, _news, MessageTime);
}

void KillStreakController::ApplyBonuses(float sign)
{
    // Goes through the steps already gained: at level 2, those with index 1 and 0. At level 0
    // there is nothing to undo.
    if (_data)
        for (int level = std::min(_level, LevelCount()); level-- > 0;)
            ApplyBonuses(_data->LevelDatas[static_cast<std::size_t>(level)], sign);
}

void KillStreakController::ApplyBonuses(const KillStreakData::LevelData& step, float sign)
{
    // Trap damage is summed up here, where GameManager reads it, and the traps are refreshed to
    // take it in. Everything else goes to the battle's stats, shares as the first part of the
    // change, other amounts as the second. The same step with the opposite sign takes it back.
    for (const KillStreakData::StatBonus& bonus : step.StatBonuses)
        if (bonus.StatType == StatType::TrapDamage)
        {
            _trapDamage += sign * bonus.Amount;
            Traps::Refresh();
        }
        else
            Battle::ChangeStat(bonus.StatType, bonus.ValueType == 0
                                                   ? StatChange{sign * bonus.Amount, 0}
                                                   : StatChange{0, sign * bonus.Amount});
}

// Takes the name by value: the routine outlasts the call, and a reference might not.
Routine KillStreakController::Coroutine_PlayLater(std::string sound)
{
    co_await GameSeconds(1);
    Sound::Play(sound);
}

void KillStreakController::DoUpdate(float seconds)
{
    if (!_data)
        return;
    // Once the battle is over, the gold is paid at once instead of finishing its flight.
    if (_flyingGold > 0 && ((_flight -= seconds) <= 0 || GameManager::Instance()->IsOver()))
        PayFlyingGold();
    const KillStreakData::LevelData& step = Step();
    // The decay is a share of the kills required: 0.02 of 50 costs one kill per second at a factor
    // of 1. Steps that need more kills thus lose more of them.
    _kills -= step.DecayPerSecond * static_cast<float>(step.RequiredKills) * seconds *
              Battle::Stats().Factor(StatType::KillStreakDecay);
    _kills = std::max(_kills, 0.0f);
    // The screen is told only when the rounded number changes, not in every frame.
    const int shown = static_cast<int>(std::nearbyint(_kills));
    if (shown != std::exchange(_shownKills, shown))
        Battle::Tell(&BattleScreen::OnKillStreakChanged, shown, _level);
}

// -------------------------------------------------------------------------------------- to be read

std::string KillStreakController::GetRewardText(const KillStreakData::LevelData& step)
{
    // Bonuses are left out if there is another reward; the tooltip below lists both.
    const std::string reward = DescribeReward(step);
    return reward.empty() ? DescribeBonuses(step, "\n") : reward;
}

std::string KillStreakController::GetRewardTooltipText(bool showsAll) const
{
    return _data ? GetRewardTooltipText(*_data, _level, showsAll) : std::string();
}

std::string KillStreakController::GetRewardTooltipText(const KillStreakData& track, int level,
                                                       bool showsAll)
{
    const int count = static_cast<int>(track.LevelDatas.size());
    std::string text;
    // Without showsAll, the levels gained and the next one: at level 2 of 6 that makes three
    // entries.
    for (int i = 0; i < (showsAll ? count : std::min(level + 1, count)); ++i)
    {
        const KillStreakData::LevelData& step = track.LevelDatas[static_cast<std::size_t>(i)];
        const bool isReached = i < level;
        const std::string color = isReached ? "^C9FE56EFF" : "^CA89DC2FF";
        text += "^CFFCF5CFF" + TextManager::Format("@UI_AnimaEngine_LevelReward", i + 1) + "\n";
        if (const std::string reward = DescribeReward(step); !reward.empty())
            text += color + reward + "\n";
        // The colour is part of the separator, so that each bonus line begins with it anew.
        if (!step.StatBonuses.empty())
            text += color + DescribeBonuses(step, "\n" + color) + "\n";
        if (!isReached)
            text +=
                "^CFF9384FF" +
                TextManager::Count("@UI_AnimaEngine_RequiredKillsPerLevel", step.RequiredKills) +
                "\n";
    }
    return text;
}
