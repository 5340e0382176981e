/*
 * Shows gold, life and experience while a battle runs. Start fetches the first values from the
 * GameManager, and later ones come in through the three On...Changed methods. Life and experience
 * are written at once, while a new gold sum is just noted and Update rolls the shown number
 * towards it. Update also lets the heart shrink back after a lost life. The two tooltips are given
 * functions that build their text from the battle's record and from the runes in force.
 */
#include "ui/battle/Purse.h"

#include "battle/control/GameManager.h"
#include "data/DataManager.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/framework/UIBase.h"

#include <cmath>

COMPONENT(Purse);

namespace
{
constexpr float RollTime = 0.25f; // seconds
}

void Purse::Describe(Fields& field)
{
    field("gold", &Purse::_goldText);
    field("life", &Purse::_lifeText);
    field("heart", &Purse::_heart);
    field("experience", &Purse::_experienceText);
    field("level", &Purse::_levelText);
    field("levelBar", &Purse::_levelBar);
    field("goldWords", &Purse::_goldWords);
    field("experienceWords", &Purse::_experienceWords);
}

static std::string GoldBreakdown()
{
    using enum GoldChangeReason;
    const BattleRecord& record = GameManager::Instance()->Record;
    // The amounts are summed with their signs, and the sign is dropped at the very end. Opposite
    // amounts within one line therefore cancel: -300 and +100 read as 200.
    const auto line = [&](std::string_view label, std::initializer_list<GoldChangeReason> reasons) {
        double sum = 0;
        for (GoldChangeReason reason : reasons)
            sum += record.GoldByReason[static_cast<std::size_t>(reason)];
        return Format("\n{0}: {1:#,0}", TextManager::GetLocalizedText(label), std::abs(sum));
    };
    return TextManager::GetLocalizedText("@UI_HUD_GoldCounter_Desc") + "\n" +
           line("@UI_StartingGold", {StartGold}) + line("@UI_Bounty", {EnemyKill}) +
           line("@Stats_SpentGold", {BuildTrap, SellTrap, UpgradeTrap, BuyUnit, SkillBribe,
                                     SkillTacticalSpending, Sacrifice}) +
           line("@UI_GoldInterests", {SkillTreasury}) +
           line("@UI_Etc", {WaveRush, KillStreakBonus, SoulHarvester, SkillLooting, Misc,
                            CharmLureStealGold, Loan});
}

// Every rune of this stage adds its share.
static std::string ExperienceMultiplier()
{
    // The shares are added to 1, not multiplied with each other: runes of 0.25 and 0.5 make ×1.75.
    // Without a stage profile the list stays empty and the factor reads ×1.00.
    std::string runes;
    float multiplier = 1;
    if (const UserStageProfile* stage = UserProfile::StageProfile())
        for (const auto& [data, level, more] : stage->RunesInForce())
        {
            const std::string key = "@Difficulty_" + std::string(NameOf(data->Type));
            AddToList(runes, TextManager::GetLocalizedText(key + "_ColorCode") +
                                 TextManager::GetLocalizedText(key + "_Name") +
                                 (level > 1 ? Format(" ({0})", level) : "") + "^R");
            multiplier += more;
        }
    return TextManager::GetLocalizedText("@UI_HUD_XPCounter_Desc") + "\n\n" + runes +
           (runes.empty() ? "" : "\n") +
           Format("{0} ×{1:F2}", TextManager::GetLocalizedText("@UI_XPReward"), multiplier);
}

void Purse::Start()
{
    const GameManager* manager = GameManager::Instance();
    // With both ends equal the first roll has no way to go, and Update simply writes the sum.
    _gold = _goldBefore = manager->WholeGold();
    _rollTime = 0;
    _goldWords->DescriptionProvider = GoldBreakdown;
    _experienceWords->DescriptionProvider = ExperienceMultiplier;
    // _life is still 0 here, so a starting count of 0 or more can't pass for a loss and set off
    // the heart.
    OnLifeChanged(manager->Life());
    OnExperienceChanged(manager->Experience());
}

void Purse::OnGoldChanged(float gold)
{
    // The roll starts from the last sum told, even if the number on show hasn't got there yet.
    _goldBefore = _gold;
    _gold = static_cast<int>(gold);
    _rollTime = 0;
}

void Purse::Update()
{
    constexpr float PainTime = 0.5f, Larger = 0.5f; // seconds of real time; of its size
    if (_pain > 0)
    {
        // The heart jumps to 1.5 of its size and is back after half a second; halfway, _pain is
        // 0.5 and the scale 1.25. Stopping at 0 makes the last scale exactly 1.
        _pain = std::max(_pain - Time::Real.Delta / PainTime, 0.f);
        _heart->GetTransform().SetLocalScale(1 + Larger * _pain);
    }
    // Tested before the time is added, so the frame that passes the end still runs, with a share
    // of 1, and writes the exact sum.
    if (_rollTime > RollTime)
        return;
    _rollTime += Time::Real.Delta;
    const float share = std::min(_rollTime / RollTime, 1.0f);
    const auto way = static_cast<float>(_gold - _goldBefore);
    // From 100 to 180 gold, 0.125 seconds give a share of 0.5 and show 140. When gold is spent the
    // way is negative and the number rolls down.
    _goldText->SetText(Format("{0:#,0}", _goldBefore + static_cast<int>(way * share)));
}

void Purse::OnLifeChanged(int life)
{
    _lifeText->SetText(Format("{0}", std::max(life, 0)));
    // The exchange stores the new count and yields the old one. From 3 to 1 the heart swells, from
    // 1 to 2 it doesn't. _life keeps the count as it came, while the text stops at 0.
    if (life < std::exchange(_life, life))
        _pain = 1;
}

std::string Purse::ShortNumber(std::int64_t value)
{
    constexpr std::int64_t Million = 1'000'000;
    const auto shorten = [](std::int64_t number, const char* unit) {
        return Format("{0:#,0}", number) + unit;
    };
    // A unit comes in when at least four digits are left before it, and the rest is cut off, not
    // rounded: 999,999 stays whole, 1,999,999 becomes "1,999k" and 1,234,567,890 becomes "1,234m".
    // The largest bound has to be asked first.
    return value >= Million * Million ? shorten(value / (Million * 1000), "b")
           : value >= 1000 * Million  ? shorten(value / Million, "m")
           : value >= Million         ? shorten(value / 1000, "k")
                                      : shorten(value, "");
}

void Purse::OnExperienceChanged(std::int64_t sum)
{
    const UserProfile* player = UserProfile::Instance();
    // The battle's sum is laid on top of what the profile holds, so level and bar show where the
    // player would stand with it.
    const auto show = [&](std::int64_t before, auto levelOf, auto progressOf) {
        _levelText->SetText(Format("{0}", levelOf(before + sum)));
        _levelBar->SetValue(progressOf(before + sum), Notify::No);
    };
    _experienceText->SetText(ShortNumber(sum));
    if (player && player->IsInRun()) // which makes a better conqueror, and raises no other level
        show(player->Game.RoguelikeConquerorEXP, DataManager::CalcRoguelikeConquerorLevel,
             DataManager::CalcRoguelikeConquerorLevelProgress);
    else
        show(player ? player->Game.EXP() : 0, DataManager::CalcCurrentLevel,
             [player](std::int64_t exp) {
                 // Only the bar counts former lives; the level above is worked out from the plain
                 // sum. Without a profile both start from 0.
                 return DataManager::CalcCurrentLevelProgress(
                     player ? player->Game.WithFormerLives(exp) : exp);
             });
}
