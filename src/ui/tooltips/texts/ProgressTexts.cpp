/*
 * Writes the tooltips of upgrades, skills, runes and mission rewards, each as a translated title
 * and a body. The overloads for upgrades and skills combine static data with the player's profile,
 * which they only read, and show the present effect, the next one and its price. Both skill
 * overloads fill a Learning and leave the wording to Tell, while the two bought with gems share
 * AddPriceInGems. Lines are joined by AddLine, which drops empty ones, so a helper may return an
 * empty string for nothing to say. When a type has no data, the result has no title and tests as
 * false.
 */
#include "ui/tooltips/texts/ProgressTexts.h"

#include "battle/control/economy/BattleEconomy.h"
#include "battle/units/PortalGuardian.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/ProgressData.h"
#include "data/progress/RuneItem.h"
#include "data/progress/SkillData.h"
#include "data/stages/StageMissionData.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/tooltips/texts/StatTexts.h"
#include "ui/tooltips/texts/Writing.h"

#include <cmath>

namespace
{
std::string LevelLine(std::string_view label, int level)
{
    return Format("{0}: {1}", Text(label), level);
}

// ------------------------------------------------------------------------------------- for gems

std::string BonusesOf(const ConsumableUpgradeGroupData& mastery, int steps)
{
    // Pairs a value's name in the data with its label. A value whose name isn't listed here is
    // left out of the tooltip without a word.
    constexpr std::pair<std::string_view, std::string_view> Labels[] = {
        {"cooldownBonusPerLevel", "@UI_CooldownReduction"},
        {"damageBonusPerLevel", "@UI_DamageBonus"},
        {"healthAndDamageBonusPerLevel", "@UI_SpawnerHealthAndDamageBonus"}};
    std::string text;
    // The order is that of the data, not of the labels. A value of 0.05 per level over 3 steps
    // makes 0.15, shown as 15%.
    for (const auto& [name, perLevel] : mastery.Values)
        for (const auto& [value, label] : Labels)
            if (name == value)
                AddLine(text,
                        Format("{0}: {1:0.#%}", Text(label), static_cast<float>(steps) * perLevel));
    return text;
}

// The price is told even to a player who can pay it; the second line comes only when there are
// fewer gems than that. Having exactly the price is enough.
void AddPriceInGems(std::string& text, int price)
{
    AddLine(text, In(Gold, TextManager::Count("@UI_MasteryCost", price)));
    if (Profile().Campaign.Gems < price)
        AddLine(text, In(Bad, TextManager::Count("@UI_CannotAfford", price)));
}

// ------------------------------------------------------------------------------------ for points

std::string EffectOf(const SkillData& skill, SkillType type, int level)
{
    // The base values belong to level 1, so increments count from there: a base of 10 with 5 per
    // level gives 10 + 5 * 2 = 20 at level 3. Level 0 reads like level 1 instead of going one
    // increment below the base.
    const int steps = std::max(level - 1, 0);
    const int first = skill.Value1 + skill.Value1IncrementPerLevel * steps;
    const int second = skill.Value2 + skill.Value2IncrementPerLevel * steps;
    // This description takes four arguments instead of two. The second value is divided as an
    // integer, so 25 arrives as 2, and the damage is asked for at level 1 or higher, like the
    // steps above.
    if (type == SkillType::Brute_2)
        return TextManager::Format(skill.Description, first, second / 10,
                                   PortalGuardian::CalcDamage(std::max(level, 1)), 1.0f);
    // The one value is a float here, scaled by the same share that the battle's economy uses, so
    // the text follows when that share changes.
    if (type == SkillType::Greed_8)
        return TextManager::Format(skill.Description,
                                   static_cast<float>(first) * BattleEconomy::InterestShare);
    return TextManager::Format(skill.Description, first, second);
}

// What both kinds of skills have in common.
struct Learning
{
    // Level 0 means not learnt yet, and a MaxLevel of 0 means that there is no limit. Price is
    // that of the level after the present one.
    int Level = 0, MaxLevel = 0, Price = 0;
    // Whether the player owns enough of the currency in question, not whether anything was spent.
    bool IsPaidFor = false;
    // Required levels minus those learnt, so it falls below zero once there are more than enough.
    // Only a value above zero blocks: 10 required and 7 learnt leave 3, but 12 learnt leave -2,
    // which is fine.
    int MissingLevels = 0;     // of all skills of its tree
    std::string MissingSkills; // by name
    // Text keys for the price and for lacking the currency. They are views that own nothing, so
    // whoever fills them must pass keys that outlive the call, such as literals.
    std::string_view PriceText, TooDear;

    // Without the first test, a skill with no limit would count as finished from the start, since
    // every level is at least 0.
    bool IsFullyLearnt() const { return MaxLevel > 0 && Level >= MaxLevel; }
};

// Puts the body together from top to bottom: level, effect, next level, price, obstacle. `effect`
// turns a level into text and is asked for 1 when nothing is learnt, otherwise for the present
// level and, unless that is the last, the one after it.
template <class Effect> std::string Tell(const Learning& is, Effect effect)
{
    std::string text =
        is.Level == 0     ? Text("@SkillUI_NotLearned")
        : is.MaxLevel > 0 ? Format("{0} {1} / {2}", Text("@UI_CurrentLevel"), is.Level, is.MaxLevel)
                          : Format("{0} {1}", Text("@UI_CurrentLevel"), is.Level);
    // A skill not yet learnt shows its first level in the faint colour, as a preview. That is why
    // the block for the next level is skipped at level 0: it would repeat this line.
    AddLine(text, is.Level > 0 ? effect(is.Level) : In(Faint, effect(1)));
    // AddLine puts its own break before the next line, so this one leaves a blank line between the
    // present and what follows.
    text += "\n";
    // Must come before the next level and the price, as neither exists beyond the last level.
    if (is.IsFullyLearnt())
        return text + "\n" + In(Gold, Text("@SkillUI_MaxLevelReached"));
    if (is.Level > 0)
        AddLine(text,
                In(Faint, LevelLine("@UI_NextLevel", is.Level + 1) + "\n" + effect(is.Level + 1)));
    AddLine(text, In(Gold, TextManager::Count(is.PriceText, is.Price)));
    // Only one kind of obstacle is told at a time. Requirements that aren't met stay hidden until
    // the player can afford the level.
    if (!is.IsPaidFor)
        AddLine(text, In(Bad, Text(is.TooDear)));
    else if (is.MissingLevels > 0 || !is.MissingSkills.empty())
    {
        AddLine(text, In(Bad, Text("@SkillUI_RequirementNotMet")));
        // Levels missing in the tree and missing skills are independent, so both lines may appear
        // under the same heading.
        if (is.MissingLevels > 0)
            AddLine(text,
                    In(Bad, TextManager::Count("@SkillUI_NeedMoreTreePoints", is.MissingLevels)));
        if (!is.MissingSkills.empty())
            AddLine(text,
                    In(Bad, TextManager::Format("@SkillUI_NeedToLearnSkill", is.MissingSkills)));
    }
    return text;
}

void AddName(std::string& names, const std::string& key)
{
    AddToList(names, TextManager::Format("@Quoted", TextManager::GetText(key)));
}
} // namespace

// Keeps two levels apart: `level` was bought and decides the price and the limit, while `now` adds
// what was given for free and decides the effect. With 3 bought and 2 given, the tooltip shows
// level 5 now and level 6 next, but asks the price for 3.
TooltipText ProgressTexts::Of(const ConsumableUpgradeGroupData& mastery, int level)
{
    constexpr int FullyTrained = 10;
    const ConsumableTrapData* trap = DataManager::GetConsumableTrapData(mastery.Type);
    if (!trap)
        return {};
    // There is no entry until such a bonus exists, which counts as 0.
    const int* more = Profile().Game.PermanentBonuses.Find(PermanentBonusType::ConsumableMastery);
    const int given = more ? *more : 0, now = level + given;
    std::string text = LevelLine("@UI_CurrentLevel", now);
    // The first level brings nothing by itself, so level 5 has 4 steps of bonus.
    AddLine(text, now > 1 ? BonusesOf(mastery, now - 1) : Text("@UI_NoBonus"));
    // Given levels count here as well: 8 bought and 2 given are enough for the extra effect of the
    // trap.
    if (now >= FullyTrained)
        AddLine(text, TextManager::GetText(trap->Bonus));
    text += "\n";
    // Compares the bought level alone. If given ones counted too, they would take away levels that
    // can still be bought.
    if (level >= mastery.MaxLevel)
        AddLine(text, Text("@UI_MaxLevelReached"));
    else
    {
        // The next level is now + 1, and its steps are one fewer, hence plain `now`.
        AddLine(text,
                In(Faint, LevelLine("@UI_NextLevel", now + 1) + "\n" + BonusesOf(mastery, now)));
        if (given > 0)
            AddLine(text, TextManager::Count("@UI_MasteryBonus", given));
        AddPriceInGems(text, mastery.GetPrice(level));
    }
    return {TextManager::GetText(trap->Name), std::move(text), {}};
}

// Has no highest level, so a next level and its price are shown each time. With an IntValue of 5,
// level 3 tells of 10 now and 15 next.
TooltipText ProgressTexts::Of(const ScalableUpgradeData& upgrade, int level)
{
    const auto effect = [&](int steps) {
        return TextManager::Format(upgrade.Desc, steps * upgrade.IntValue);
    };
    std::string text = LevelLine("@UI_CurrentLevel", level);
    AddLine(text, level > 1 ? effect(level - 1) : Text("@UI_NoBonus"));
    text += "\n";
    AddLine(text, In(Faint, LevelLine("@UI_NextLevel", level + 1) + "\n" + effect(level)));
    AddPriceInGems(text, upgrade.GetPrice(level));
    return {TextManager::GetText(upgrade.Name), std::move(text), {}};
}

TooltipText ProgressTexts::Of(SkillType type)
{
    const SkillData* skill = DataManager::GetSkillData(type);
    if (!skill)
        return {};
    const UserUpgradeProfile& learnt = Profile().Upgrade;
    const int level = learnt.GetSkillLevel(type), price = SkillData::GetPrice(level + 1);
    // Filled by position, so the order must match the fields of Learning. MissingSkills starts
    // empty here and is filled by the loop below.
    Learning is = {level,
                   skill->MaxLevel,
                   price,
                   Profile().Game.SkillPoint() >= price,
                   skill->GetRequiredTreeSkillPoints() -
                       learnt.GetTotalSkillLevelInSkillTree(skill->TreeType),
                   {},
                   "@SkillUI_NextLevelCost",
                   "@SkillUI_NotEnoughSkillPoint"};
    // A slot whose type has no data is skipped and so can't block the skill. One level in a
    // prerequisite is enough.
    for (const SkillType before : {skill->PrerequisiteSkillType1, skill->PrerequisiteSkillType2})
        if (const SkillData* one = DataManager::GetSkillData(before);
            one && learnt.GetRealSkillLevel(before) < 1)
            AddName(is.MissingSkills, one->Name);
    // The lambda refers to locals, which is sound because Tell calls it before returning and
    // doesn't keep it.
    return {TextManager::GetText(skill->Name),
            Tell(is, [&](int at) { return EffectOf(*skill, type, at); }),
            {}};
}

// Follows the same path as the skills above, but pays in the heroes' own currency and counts
// levels per owner instead of per tree. The data comes from the caller, so there is no empty
// result for an unknown skill.
TooltipText ProgressTexts::Of(const HeroSkillData& skill)
{
    const UserUpgradeProfile& learnt = Profile().Upgrade;
    const int level = learnt.GetHeroSkillLevel(skill.SkillId), price = skill.GetPrice(level + 1);
    Learning is = {level,
                   skill.MaxLevel,
                   price,
                   learnt.GetCurrentHeroSkillCurrency() >= price,
                   skill.GetRequiredTreeSkillPoints() -
                       learnt.GetTotalHeroSkillLevel(skill.OwnerType),
                   {},
                   "@HeroSkillUI_NextLevelCost",
                   "@UI_NotEnoughSoulFragments"};
    for (const std::string& before : skill.Prerequisites())
        if (const HeroSkillData* one = DataManager::GetHeroSkillData(before);
            one && learnt.GetHeroSkillLevel(before) < 1)
            AddName(is.MissingSkills, one->Name);
    return {TextManager::GetText(skill.Name),
            Tell(is,
                 [&](int at) {
                     // The data works out its values for the level itself, so EffectOf isn't
                     // needed.
                     return TextManager::Format(skill.Description, skill.GetValue1(at),
                                                skill.GetValue2(at));
                 }),
            {}};
}

// ----------------------------------------------------------------------------------------- finds

TooltipText ProgressTexts::Of(const RuneItem& item, bool tellsAll)
{
    // Indexed directly by RarityType, so a further rarity needs a further entry. The first is
    // empty and leaves the name in the title's usual colour.
    constexpr std::string_view Colors[] = {"", "^C5DB9FFFF", "^CFFCF5CFF", "^CFFB43AFF"}; // rarity
    const bool isKnown = item.IsIdentified || tellsAll;
    std::string text;
    // Adds a line for each value in the words of `tell`. The experience multiplier is left out
    // because it isn't an ordinary effect; difficulty runes give it a line of its own below. An
    // item without values adds nothing.
    const auto list = [&](auto tell) {
        if (const StatMap* values = item.Values())
            for (const auto& [name, value] : *values)
                if (name != "EXPMultiplier")
                    AddLine(text, tell(name, value));
    };
    switch (item.ActionType())
    {
    case RuneItemActionType::Difficulty:
        // An unidentified rune tells only of the bonus for playing it unknown. Otherwise a text of
        // its own replaces the list of values rather than joining it.
        if (!isKnown)
            AddLine(text,
                    In(Faint, TextManager::Format(
                                  "@UI_RuneUnidentifiedBonus",
                                  GameConstants::UnidentifiedRuneXPMultiplierBonusPercentage)));
        else if (!item.CustomDesc.empty())
            AddLine(text, TextManager::GetText(item.CustomDesc));
        else
            list([](std::string_view name, float value) {
                return StatTexts::GetDifficultyModifierDesc(name, value);
            });
        if (item.IsFixed && !tellsAll)
            AddLine(text, In(Bad, Text("@UI_Rune_Locked")));
        if (item.MaxLevel() > 0)
            AddLine(text, In(Faint, LevelLine("@UI_CurrentLevel", item.MaxLevel())));
        // Only the part above 1 is a bonus: a multiplier of 1.25 reads as 25%, and one of 1 or
        // less adds no line. This is told even of an unidentified rune.
        if (const float more = item.EXPMultiplier() - 1; more > 0)
            AddLine(text, In(Gold, TextManager::Format("@UI_RuneXPBonus", Format("{0:0%}", more))));
        break;
    case RuneItemActionType::Equipment:
        if (isKnown)
            list([](std::string_view name, float value) {
                return StatTexts::GameStatValueToString("RuneEquipment", name, value);
            });
        // The tier is rounded down here, so 2.7 is tier 2, whereas a map of 2.7 below is rounded
        // to tier 3.
        AddLine(text, In(Faint,
                         TextManager::Format("@Equipment_Tier",
                                             static_cast<int>(std::floor(item.DifficultyFactor)))));
        break;
    // A text of its own again goes before the values. If it has no translation, neither is shown,
    // and the usage and tier still follow.
    case RuneItemActionType::MapToken:
        if (isKnown && item.CustomDesc.empty())
            list([](std::string_view name, float value) {
                return StatTexts::GetMapModifierDesc(name, value);
            });
        else if (isKnown && TextManager::HasLocalizedText(item.CustomDesc))
            AddLine(text, TextManager::GetText(item.CustomDesc));
        if (isKnown)
            AddLine(text, In(Faint, Text("@UI_Map_Usage")));
        AddLine(text, In(Faint,
                         TextManager::Format(
                             "@UI_MapTier", static_cast<int>(std::nearbyint(item.DifficultyFactor)),
                             Text("@MapCategory_Ethereal"))));
        break;
    default:
        break;
    }
    // Waits until the body is finished, since the warning goes above it and the advice below.
    if (!isKnown)
        text = In(Bad, Text("@UI_RuneUnidentified")) + "\n" + text + "\n" +
               In(Faint, Text("@UI_RuneIdentifyTip"));
    // The custom name is a secret too: only a caller who asks for all gets it, not one who merely
    // has the item identified.
    const std::string name =
        tellsAll && !item.CustomName.empty() ? TextManager::GetText(item.CustomName) : item.Name();
    return {
        std::string(Colors[static_cast<std::size_t>(item.RarityType)]) + name, std::move(text), {}};
}

TooltipText ProgressTexts::Of(const StageMissionRewardData& reward)
{
    using enum StageMissionRewardType;
    const int count = reward.IntValue;
    // The same count picks the form of the title and fills the text, so singular and plural agree
    // in both. `what` is the name of the thing won, or empty where the text needs none.
    const auto tell = [&](std::string_view title, std::string_view text, const std::string& what) {
        return TooltipText{
            TextManager::GetCountedText(title, count), TextManager::Count(text, count, what), {}};
    };
    // Builds three keys from naming rules: for a tile these are "@UI_Reward_WorldMapTile", the
    // same with "_Desc", and "@Tile_" + StringValue + "_Name". Renaming any of them in the texts
    // breaks this without a compile error.
    const auto card = [&](std::string_view kind, std::string_view folder) {
        const std::string key = "@UI_Reward_" + std::string(kind);
        return tell(key, key + "_Desc",
                    Text("@" + std::string(folder) + "_" + reward.StringValue + "_Name"));
    };
    switch (reward.RewardType)
    {
    case TrapPermanentUpgrade:
    {
        // Without data for the trap, the reward is still told, only with an empty name.
        const TrapData* trap = DataManager::GetTrapData(reward.TrapType);
        return tell("@UI_UpgradeTabName_Mastery", "@UI_Reward_MasteryPointForTrapType",
                    trap ? TextManager::GetText(trap->Name) : std::string());
    }
    case Gem:
        return tell("@UI_RewardGem", "@UI_Reward_Gems", {});
    case SkillPoint:
        return tell("@UI_SkillPoint", "@UI_Reward_SkillPoint", {});
    case ItemQuantity:
        return tell("@UI_Reward_ItemQuantity", "@UI_RuneEquipment_ItemDropProbabilityMultiplier",
                    {});
    case ItemRarity:
        return tell("@UI_Reward_ItemRarity", "@UI_RuneEquipment_ItemRarityMultiplier", {});
    case GoldMultiplier:
        return tell("@UI_Reward_GoldMultiplier", "@UI_Reward_GoldMultiplier_Desc", {});
    case ConsumableMastery:
        return tell("@UI_Reward_ConsumableMastery", "@UI_Reward_ConsumableMastery_Desc", {});
    case WorldMapTile:
        return card("WorldMapTile", "Tile");
    case WorldMapBuilding:
        return card("WorldMapBuilding", "Building");
    case WorldMapSpell:
        return card("WorldMapSpell", "Spell");
    // The amount itself is the text, with separators: 1500 becomes "+1,500".
    case ShopGold:
        return {Text("@UI_ShopGold"), Format("+{0:#,0}", count), {}};
    default: // what is drawn only when it is won
        return {Text("@UI_Reward"), {}, {}};
    }
}
