/*
 * Puts into words what a thing on the battlefield is and does at the moment of the call; nothing
 * is kept between calls. Of() makes one frame for the target and one for each other thing found on
 * its tile. Each frame comes from InfoOf(), which takes title and numbers from the thing's own
 * panel strings and lets Describe() choose the text by its class. OfCopy() and OfPaste() tell what
 * copying and pasting a trap would do, and both get traits and price from LessonOf().
 */
#include "ui/tooltips/ObjectTooltip.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/decorations/rolling/MineCart.h"
#include "battle/grid/Field.h"
#include "battle/grid/Obstacle.h"
#include "battle/grid/Tile.h"
#include "battle/traps/Traps.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/units/PortalGuards.h"
#include "battle/units/Unit.h"
#include "battle/units/heroes/Familiar.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "data/units/EnemyData.h"
#include "engine/core/Contains.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/tooltips/texts/Writing.h"

#include <cmath>

namespace
{
std::string Numbered(std::string_view label, std::int64_t value)
{
    return Format("{0}: {1:#,0}", Text(label), value);
}

// Rounds tenths to whole numbers, halves upwards: 14 gives 1 and 15 gives 2. Integer division cuts
// towards zero, so this holds for values from zero up.
std::int64_t Whole(std::int64_t tenths) { return (tenths + 5) / 10; }

// Skills that count neighbours of a kind, or the lack of them.
std::string DescribeSkills(const Trap& trap)
{
    const GameStats& stats = Battle::Stats();
    std::string text;
    // The line appears only while the skill has an effect: with a bonus of 0 the trap must be the
    // only one of its type, with a bonus of 1 there may be two.
    if (stats.Factor(StatType::SingleTrapCooldown) > 1 &&
        Traps::Count(trap.GetType()) <= stats.Whole(StatType::SingularityTrapRestrictionBonus) + 1)
        AddLine(text, In(Good, Text("@Skill_Elite_1_Name")));
    if (const int neighbours = Traps::NeighborCount(trap);
        neighbours > 0 && stats.Bonus(StatType::AdjacentSameTrapCooldown) > 0)
        AddLine(text, In(Good, Format("{0} ×{1}", Text("@Skill_Brute_1_Name"), neighbours)));
    return text;
}

// Who hasn't mastered it that far gets none, whatever it does for it.
std::string DescribeFreeTrait(const Trap& trap)
{
    // The free upgrade would be the tier after the present one. If the profile's level for this
    // trap is lower than that tier, the mastery needed is told instead, counted in levels: the
    // tier times LevelsPerTier. Without a profile nothing is held back.
    const int next = trap.TraitTier() + 1;
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    if (profile && profile->GetTierLevel(trap.GetType()) < next)
        return TextManager::Format("@UI_Charm_FreeUpgrade_Mastery",
                                   next * UpgradeGroupData::LevelsPerTier);
    return In(Good, trap.GetFreeUpgradeDescription());
}

std::string DescribeTile(const TileBase& tile)
{
    // The branches exclude each other, and the first that fits decides: an entrance is told as an
    // entrance even if the tile is of a type that is named further down.
    std::string text;
    const GameManager* battle = GameManager::Instance();
    if (tile.IsStartingPoint)
        text = Text("@UI_Entrance_Desc") + "\n\n" + Text("@UI_ClickToHighlight_Mobile");
    else if (tile.IsFinishPoint() || tile.GetType() == TileType::Portal)
    {
        text = Text("@UI_Portal_Desc") + "\n\n";
        // The guards' line is left out while there are none, and their damage is rounded to a
        // whole number for display.
        const PortalGuards* guards = PortalGuards::Instance();
        if (guards && guards->Count() > 0)
            text += TextManager::Format("@UI_PortalGuardianInfo", guards->Count(),
                                        static_cast<int>(std::nearbyint(guards->LastDamage()))) +
                    "\n\n";
        text += Text("@UI_ClickToHighlight_Mobile");
    }
    else if (const auto* fixed = dynamic_cast<const Tile*>(&tile);
             fixed && fixed->RailTileType != RailTileType::None)
        text = Text(Format("@UI_{0}_{1}Desc",
                           fixed->RailType == RailType::Bison ? "BisonCave" : "MineCartStation",
                           NameOf(fixed->RailTileType)));
    else if (tile.GetType() == TileType::DestroyableFloor)
        text = Text("@UI_DestroyableFloorDesc");
    else if (tile.GetType() == TileType::DestroyableWall)
        text = Text("@UI_DestroyableWallDesc");
    // Comes after the chain and replaces its text instead of adding to it, so a pit is told as a
    // pit whatever tile it lies on. Without a battle, or if the battle knows no pit of that index,
    // the earlier text stays.
    if (battle && tile.SacrificialPitIndex >= 0)
        if (const SacrificialPit* pit = battle->GetSacrificialPitInfo(tile.SacrificialPitIndex))
            text = Text(pit->WhatItGives() == SacrificialPit::Gift::Gold ? "@UI_SacrificialPit2Desc"
                        : pit->WhatItGives() == SacrificialPit::Gift::Casino
                            ? "@UI_SacrificialPit1Desc"
                        : pit->WhatItGives() == SacrificialPit::Gift::Nothing
                            ? "@UI_SacrificialPitObjectiveDesc"
                            : "@UI_SacrificialPitDesc");
    return text;
}
} // namespace

// What it has done, and what it has learnt.
static std::string DescribeTrap(const Trap& trap)
{
    const TrapData* data = trap.Data();
    if (!data)
        return {};
    std::string text;
    // Both branches end in a temporary vector, whose life the reference extends to the end of the
    // function. Without a profile the deck is empty, and so the description is shown.
    const auto& deck =
        UserProfile::Instance() ? UserProfile::StageProfile()->Deck() : std::vector<TrapType>();
    if (!Contains(deck, trap.GetType())) // he may not know it
        text = TextManager::GetText(data->Desc) + "\n";

    // Count is no stat here but a mark: the entry then means a stat of this trap's own, given by
    // the second value, and its label is looked up by trap type and stat. Spawner_Demon gets no
    // such line. Stats are held in tenths, so 47 is shown as 5.
    for (const auto& [key, own] : data->TooltipStats)
        if (key != TrapCommonStatKey::Count)
            AddLine(text, Numbered("@Stats_" + std::string(NameOf(key)), Whole(trap.GetStat(key))));
        else if (trap.GetType() != TrapType::Spawner_Demon)
            AddLine(text, Numbered(Format("@Stats_{0}_{1}", NameOf(trap.GetType()), own),
                                   Whole(trap.GetStat(own))));
    if (trap.IsFreeUpgradeAvailable())
        AddLine(text, DescribeFreeTrait(trap));
    AddLine(text, DescribeSkills(trap));
    // Tiers count from 1, and TraitTier() is the last one taken. With 2 the traits of tiers 1 and
    // 2 are listed; one without data is passed over. The line break before the heading sets the
    // section apart.
    if (trap.TraitTier() > 0)
    {
        AddLine(text, "\n" + In(Gold, Text("@UI_TrapTooltip_Traits")));
        for (int tier = 1; tier <= trap.TraitTier(); ++tier)
            if (const TrapTraitData* trait = data->GetTraitData(tier, trap.Trait(tier)))
                AddLine(text, TextManager::GetText(trait->Name));
    }
    // The heading stands inside the condition, so a trap without a known charm gets no empty
    // section. The text of the charm depends on whether the trap has ascended.
    if (const CharmData* charm = data->GetCharmData(trap.Charm()))
    {
        AddLine(text, "\n" + In(Gold, Text("@UI_TrapTooltip_Charm")));
        AddLine(text, TextManager::GetText(charm->Name()));
        AddLine(text, TextManager::GetText(charm->EffectiveDesc(trap.IsAscensionUpgraded())));
    }
    return text;
}

std::string ObjectTooltip::DescribeUnit(const Unit& unit)
{
    // Collected apart from the description, so that the blank line between them is written only if
    // there are facts.
    std::string facts;
    const auto whole = [](double value) { return std::llround(value); };
    // Rounded before it is compared: armor of 0.4 becomes 0 and is left out rather than shown as
    // zero.
    if (const auto armor = whole(unit.ModifiedArmor()); armor > 0)
        AddLine(facts, Numbered("@UI_Armor", armor));
    if (unit.Shield() > 0)
        AddLine(facts, Numbered("@UI_Shield", unit.Shield()));
    if (unit.Side() == SideType::Enemy)
    {
        // Here the unrounded value is compared, so 0.7 is left out although it would round to 1.
        if (unit.XPValue() >= 1)
            AddLine(facts, Numbered("@UI_Experience", whole(unit.XPValue())));
        const GameManager* battle = GameManager::Instance();
        // The bounty is computed by BattleEconomy from the battle's stats, not just read from the
        // unit. Without a GameManager the bonus counts as 0.
        if (const int bounty =
                BattleEconomy::BountyOf(Battle::Stats(), unit.GetType(), unit.Bounty(), 1,
                                        battle ? battle->BountyBonus : 0);
            bounty > 0)
            AddLine(facts, Numbered("@UI_Bounty", bounty));
    }
    // Tested in whole percent: a resistance of 0.004 would read as 0% and is left out, 0.25 is
    // shown as 25%.
    if (whole(unit.DamageResistance() * 100) > 0)
        AddLine(facts,
                Format("{0}: {1:0%}", Text("@UI_DamageResistance"), unit.DamageResistance()));
    if (unit.IsPhasing())
        AddLine(facts, Text("@UI_UnitState_Phasing"));
    if (unit.IsImmuneToBarricadeStrike())
        AddLine(facts, Text("@UI_UnitState_ImmuneToBarricadeStrike"));
    std::string buffs;
    // Walks the enum by number, which needs its values to run from 0 to Count without gaps.
    // SoulHarvest is left out even when the unit has it.
    for (int i = 0; i < static_cast<int>(BuffType::Count); ++i)
        if (const auto type = static_cast<BuffType>(i);
            type != BuffType::SoulHarvest && unit.HasBuff(type))
            AddToList(buffs, Text("@UI_BuffName_" + std::string(NameOf(type))));
    AddLine(facts, buffs);
    return TextManager::GetText(unit.Data().Desc) + (facts.empty() ? "" : "\n\n") + facts;
}

namespace
{
// What LessonOf() finds out. HasAny is kept apart from Price, because a lesson may have lines to
// show and yet teach nothing.
struct Lesson
{
    std::string Traits; // a line for each; grey ones can't be had, or are known already
    int Price = 0;
    bool HasAny = false; // that it would learn
};

// What a trap with so many traits would learn from the copied one.
Lesson LessonOf(const TrapInstallInfo& copied, int known, int passedWaves)
{
    const TrapData* data = DataManager::GetTrapData(copied.Type);
    // Taken once before the loop, so the tiers are judged and priced under the same circumstances.
    // This needs a GameManager, as the instance is used at once.
    const PriceCircumstances at = GameManager::Instance()->GetPriceCircumstances(copied.Type);
    Lesson lesson;
    for (int tier = 1; tier <= std::ssize(copied.Traits); ++tier)
    {
        // Tier 1 lies at index 0. A negative index or an unknown trait ends the list, and tiers
        // after it are neither shown nor priced.
        const int index = copied.Traits[static_cast<std::size_t>(tier - 1)];
        const TrapTraitData* trait = index < 0 || !data ? nullptr : data->GetTraitData(tier, index);
        if (!trait)
            break;
        // Taught are only tiers above those known, and an ultimate only while the battle has one
        // left. If one tier is known and three were copied, the first is grey, and the price is
        // the sum of the second and the third.
        const bool isTaught = tier > known && !(trait->IsUltimate && at.UltimatesLeft() <= 0);
        const std::string name = TextManager::GetText(trait->Name);
        AddLine(lesson.Traits, isTaught ? name : In(Faint, name));
        lesson.HasAny |= isTaught;
        if (isTaught)
            lesson.Price +=
                TrapPrices::GetTrapTraitPrice(copied.Type, tier, index, passedWaves, at);
    }
    return lesson;
}

std::string PriceLine(int price)
{
    // The colour tells whether the price can be paid at this moment; the amount is shown either
    // way.
    const bool isPayable = GameManager::Instance()->CanPay(price);
    return In(isPayable ? Gold : Bad, Format("${0:#,0}", price));
}

// Whether there is a place from which it would strike what lies there.
bool IsReached(const Trap& trap, const TrapData& data, const Rect& thing)
{
    // The field must have at least one tile, since the first serves to measure the range.
    const std::vector<Tile*>& tiles = Field::Instance()->Tiles();
    const Rect any = trap.RangeAt(*tiles.front(), Facing::None).Hit;
    // The longest reach in any direction widens the target on all sides: a range from -0.5 to 2.5
    // widens it by 2.5. Tiles outside that area are passed over before the four facings are tried.
    const Rect near = thing.Grown(std::max({-any.Min.X, -any.Min.Y, any.Max.X, any.Max.Y}));
    for (const Tile* tile : tiles)
    {
        // A tile that already carries a trap of this type counts as a place for it, even if
        // nothing can be built there now.
        const auto* built = dynamic_cast<const Trap*>(tile->InstalledTrap());
        const bool isThere = built && built->GetType() == data.Type;
        if (!near.Contains(tile->Position()) || (!isThere && !tile->IsTrapBuildAvailable(data)))
            continue;
        // The range is relative to the trap, so it is moved to the tile before it is compared. A
        // trap without direction is tried with Facing::None in each round, with the same result.
        for (const Facing facing : {Facing::Down, Facing::Left, Facing::Up, Facing::Right})
            if (trap.RangeAt(*tile, data.UseDirection ? facing : Facing::None)
                    .Hit.Moved(tile->Position())
                    .Meets(thing))
                return true;
    }
    return false;
}

// Which of his traps aim at a thing that is to be broken, and can stand where they reach it.
std::string DescribeBreakers(const ITopPanelDisplayable& target)
{
    const auto* thing = dynamic_cast<const ITileDecoration*>(&target);
    const auto* hit =
        thing ? thing->GetDecorationObject().GetInChildren<HittableObject>() : nullptr;
    const UserGameProfile* game = UserProfile::GameProfile();
    // Only what can be hit and stands on the enemy's side is to be broken. For anything else the
    // text stays empty, and Describe() can append it without asking.
    if (!hit || !game || hit->Side() != SideType::Enemy)
        return {};
    constexpr float Hem = 0.02f; // units
    const auto* shape = hit->GetObject().GetComponent<Collider>();
    // Slightly smaller than the collider, so that a range which merely touches its border isn't
    // taken for a hit. Without a collider the position alone has to lie in reach.
    const Rect area = shape ? shape->Bounds().Grown(-Hem) : Rect{hit->Position(), hit->Position()};
    std::string names;
    for (const TrapType type : GameConstants::OrderedTrapList)
    {
        const TrapData& data = *DataManager::GetTrapData(type);
        // The template is fetched only for unlocked traps, so locked ones are never named as a
        // help. The names follow the order of OrderedTrapList.
        const Trap* trap =
            game->IsTrapUnlocked(type) ? Template::Get<Trap>(Format("Trap_{0}", type)) : nullptr;
        if (trap && trap->StrikesObjects() && IsReached(*trap, data, area))
            AddToList(names, TextManager::GetText(data.Name));
    }
    return names.empty() ? names : "^R\n\n" + TextManager::Format("@UI_BrokenBy", names);
}

// The first cast that fits decides, so a class that derives from another one tested here has to
// stand before it. What fits none of them is told by its own first stat string, followed by the
// traps that can break it.
std::string Describe(const ITopPanelDisplayable& target)
{
    if (const auto* consumable = dynamic_cast<const ConsumableTrap*>(&target))
        return consumable->GetTopPanelStat1String();
    if (const auto* trap = dynamic_cast<const Trap*>(&target))
        return DescribeTrap(*trap);
    if (const auto* tile = dynamic_cast<const TileBase*>(&target))
        return DescribeTile(*tile);
    if (const auto* unit = dynamic_cast<const Unit*>(&target))
        return ObjectTooltip::DescribeUnit(*unit);
    if (dynamic_cast<const Obstacle*>(&target))
        return Text("@Obstacle_Desc");
    if (dynamic_cast<const Familiar*>(&target))
        return Text("@Familiar_Desc");
    if (dynamic_cast<const MineCart*>(&target))
        return target.GetTopPanelStat2String();
    // Things of the level tell it there.
    return TextManager::GetText(target.GetTopPanelStat1String()) + DescribeBreakers(target);
}

ObjectInfo InfoOf(const ITopPanelDisplayable& target)
{
    ObjectInfo info = {.Title = TextManager::GetText(target.GetTopPanelNameString()),
                       .Level = target.GetTopPanelLevelString(),
                       .Stats = {},
                       .Text = Describe(target)};
    // Leaves before the stats and the bar: its first stat string is already the text and would
    // otherwise appear twice.
    if (dynamic_cast<const ConsumableTrap*>(&target)) // it tells all in its text
        return info;
    if (target.GetTopPanelStatTextVisible())
    {
        AddLine(info.Stats, target.GetTopPanelStat1String());
        if (!dynamic_cast<const MineCart*>(&target)) // there it is the description
            AddLine(info.Stats, target.GetTopPanelStat2String());
    }
    // Progress stays unset when the bar is hidden. Setting it to 0 instead would show an empty
    // bar.
    if (target.GetTopPanelProgressBarVisible())
    {
        info.Progress = target.GetTopPanelCooldownProgress();
        info.ProgressText = target.GetTopPanelCooldownString();
    }
    return info;
}
} // namespace

std::vector<ObjectInfo> ObjectTooltip::Of(const ITopPanelDisplayable& target)
{
    std::vector<ObjectInfo> all = {InfoOf(target)};
    const auto* trap = dynamic_cast<const Trap*>(&target);
    // A trap stands on its parent tile, a tile is its own ground. Anything else has no ground
    // here, and its own frame remains the only one.
    const auto* ground = trap ? &trap->ParentTile() : dynamic_cast<const TileBase*>(&target);
    // Passes over null, and over the target, which has its frame already: a barricade under the
    // pointer may be the very one that its tile names.
    const auto add = [&](const ITopPanelDisplayable* other) {
        if (other && other != &target)
            all.push_back(InfoOf(*other));
    };
    if (!ground)
        return all;
    if (trap)
    {
        // Asked only for a trap: the barricade on the same tile, and the tile itself if it can be
        // destroyed. When the target is the tile, its frame is the first one anyway.
        add(dynamic_cast<const Trap*>(ground->TrapInstallableBarricade()));
        add(ground->IsDestroyable() ? ground : nullptr);
    }
    if (const Object* lying = ground->InstalledConsumableTrap())
        add(lying->GetComponent<Trap>());
    return all;
}

ObjectInfo ObjectTooltip::OfCopy(const Trap& trap, const TrapInstallInfo* copied)
{
    ObjectInfo info = {.Title = TextManager::GetText(trap.GetTopPanelNameString()),
                       .Level = trap.GetTopPanelLevelString(),
                       .Stats = {},
                       .Text = Text("@UI_TrapCopy")};
    // With nothing copied, or a trap of another type, a click can only copy.
    if (!copied || copied->Type != trap.GetType())
        return info;
    const Lesson lesson = LessonOf(*copied, trap.TraitTier(), trap.PassedWaves());
    // If no trait can be taught, the text about copying stays, and no price is shown.
    if (lesson.HasAny)
        info.Text =
            Text("@UI_TrapPaste_Trait") + "\n" + lesson.Traits + "\n\n" + PriceLine(lesson.Price);
    return info;
}

ObjectInfo ObjectTooltip::OfPaste(const TrapInstallInfo& copied)
{
    const TrapData* data = DataManager::GetTrapData(copied.Type);
    // A new trap knows no traits and has seen no waves, hence the two zeros. The price joins
    // traits and trap: with traits for 50 and 80 and a trap for 100 the line says 230.
    const Lesson lesson = LessonOf(copied, 0, 0);
    ObjectInfo info = {.Title = Text("@UI_TrapPaste_Title"),
                       .Level = {},
                       .Stats = TextManager::GetText(data->Name),
                       .Text = lesson.Traits};
    AddLine(info.Text,
            "\n" + PriceLine(lesson.Price + GameManager::Instance()->PriceOf(copied.Type)));
    AddLine(info.Text, Text("@UI_TrapPaste"));
    return info;
}
