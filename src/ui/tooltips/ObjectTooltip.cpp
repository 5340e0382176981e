#include "ui/tooltips/ObjectTooltip.h"

#include "battle/control/Battle.h"
#include "battle/control/BattleEconomy.h"
#include "battle/control/GameManager.h"
#include "battle/grid/Obstacle.h"
#include "battle/grid/TileBase.h"
#include "battle/traps/Traps.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/units/PortalGuards.h"
#include "battle/units/Unit.h"
#include "battle/units/heroes/Familiar.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "data/units/EnemyData.h"
#include "profile/UserProfile.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr std::string_view Heading = "^CFFCF5CFF", Good = "^C9FE56EFF";

std::string Text(std::string_view key) { return TextManager::GetLocalizedText(key); }

void AddLine(std::string& text, const std::string& line)
{
    if (!line.empty())
        text += (text.empty() ? "" : "\n") + line;
}

std::string Numbered(std::string_view label, std::int64_t value)
{
    return Format("{0}: {1:#,0}", Text(label), value);
}

std::int64_t Whole(std::int64_t tenths) { return (tenths + 5) / 10; }

// Skills that count neighbours of a kind, or the lack of them.
std::string DescribeSkills(const Trap& trap)
{
    const GameStats& stats = Battle::Stats();
    std::string text;
    if (stats.Factor(StatType::SingleTrapCooldown) > 1 &&
        Traps::Count(trap.GetType()) <= stats.Whole(StatType::SingularityTrapRestrictionBonus) + 1)
        AddLine(text, std::string(Good) + Text("@Skill_Elite_1_Name") + "^R");
    if (const int neighbours = Traps::NeighborCount(trap);
        neighbours > 0 && stats.Bonus(StatType::AdjacentSameTrapCooldown) > 0)
        AddLine(text, Format("{0}{1} ×{2}^R", Good, Text("@Skill_Brute_1_Name"), neighbours));
    return text;
}

std::string DescribeTile(const TileBase& tile)
{
    std::string text;
    const GameManager* battle = GameManager::Instance();
    if (tile.IsStartingPoint)
        text = Text("@UI_Entrance_Desc") + "\n\n" + Text("@UI_ClickToHighlight_Mobile");
    else if (tile.GetType() == TileType::Portal)
    {
        text = Text("@UI_Portal_Desc") + "\n\n";
        const PortalGuards* guards = PortalGuards::Instance();
        if (const int count = Battle::Stats().Whole(StatType::PortalGuardianCount);
            guards && count > 0)
            text += TextManager::Format("@UI_PortalGuardianInfo", count,
                                        static_cast<int>(std::nearbyint(guards->LastDamage())));
        text += Text("@UI_ClickToHighlight_Mobile");
    }
    else if (tile.GetType() == TileType::DestroyableFloor)
        text = Text("@UI_DestroyableFloorDesc");
    else if (tile.GetType() == TileType::DestroyableWall)
        text = Text("@UI_DestroyableWallDesc");
    if (battle && tile.SacrificialPitIndex >= 0)
        if (const SacrificialPit* pit = battle->GetSacrificialPitInfo(tile.SacrificialPitIndex))
            text = Text(pit->WhatItGives() == SacrificialPit::Gift::Gold ? "@UI_SacrificialPit2Desc"
                        : pit->WhatItGives() == SacrificialPit::Gift::Casino
                            ? "@UI_SacrificialPit1Desc"
                            : "@UI_SacrificialPitDesc");
    return text;
}
} // namespace

std::string ObjectTooltip::DescribeTrap(const Trap& trap)
{
    const TrapData* data = trap.Data();
    if (!data)
        return {};
    std::string text;
    const auto& deck =
        UserProfile::Instance() ? UserProfile::StageProfile()->Deck() : std::vector<TrapType>();
    if (std::ranges::find(deck, trap.GetType()) == deck.end()) // he may not know it
        text = TextManager::GetText(data->Desc) + "\n";

    for (const auto& [key, own] : data->TooltipStats)
        if (key != TrapCommonStatKey::Count)
            AddLine(text, Numbered("@Stats_" + std::string(NameOf(key)), Whole(trap.GetStat(key))));
        else if (trap.GetType() != TrapType::Spawner_Demon)
            AddLine(text, Numbered(Format("@Stats_{0}_{1}", NameOf(trap.GetType()), own),
                                   Whole(trap.GetStat(own))));
    if (trap.IsFreeUpgradeAvailable())
        AddLine(text, std::string(Good) + trap.GetFreeUpgradeDescription() + "^R");
    AddLine(text, DescribeSkills(trap));
    if (trap.TraitTier() > 0)
    {
        AddLine(text, "\n" + std::string(Heading) + Text("@UI_TrapTooltip_Traits") + "^R");
        for (int tier = 1; tier <= trap.TraitTier(); ++tier)
            if (const TrapTraitData* trait = data->GetTraitData(tier, trap.Trait(tier)))
                AddLine(text, TextManager::GetText(trait->Name));
    }
    if (const CharmData* charm = data->GetCharmData(trap.Charm()))
    {
        AddLine(text, "\n" + std::string(Heading) + Text("@UI_TrapTooltip_Charm") + "^R");
        AddLine(text, TextManager::GetText(charm->Name()));
    }
    return text;
}

std::string ObjectTooltip::DescribeUnit(const Unit& unit)
{
    std::string text = TextManager::GetText(unit.Data().Desc) + "\n";
    const auto whole = [](double value) { return std::llround(value); };
    if (unit.ModifiedArmor() > 0)
        AddLine(text, Numbered("@UI_Armor", whole(unit.ModifiedArmor())));
    if (unit.Shield() > 0)
        AddLine(text, Numbered("@UI_Shield", unit.Shield()));
    if (unit.Side() == SideType::Enemy)
    {
        if (unit.XPValue() >= 1)
            AddLine(text, Numbered("@UI_Experience", whole(unit.XPValue())));
        const GameManager* battle = GameManager::Instance();
        if (const int bounty = BattleEconomy::BountyOf(
                Battle::Stats(), unit.GetType(), unit.Bounty(), battle ? battle->BountyBonus : 0);
            bounty > 0)
            AddLine(text, Numbered("@UI_Bounty", bounty));
    }
    if (unit.DamageResistance() > 0)
        AddLine(text, Format("{0}: {1} %", Text("@UI_DamageResistance"),
                             whole(unit.DamageResistance() * 100)));
    if (unit.IsPhasing())
        AddLine(text, Text("@UI_UnitState_Phasing"));
    if (unit.IsImmuneToBarricadeStrike())
        AddLine(text, Text("@UI_UnitState_ImmuneToBarricadeStrike"));
    std::string buffs;
    for (int i = 0; i < static_cast<int>(BuffType::Count); ++i)
        if (const auto type = static_cast<BuffType>(i);
            type != BuffType::SoulHarvest && unit.HasBuff(type))
            buffs +=
                (buffs.empty() ? "" : ", ") + Text("@UI_BuffName_" + std::string(NameOf(type)));
    AddLine(text, buffs);
    return text;
}

// Its traits, each as it would be laid upon the trap; answers what they cost.
static int ListTraits(std::string& text, const TrapInstallInfo& copied, const Trap& trap)
{
    constexpr std::string_view Grey = "^CA89DC2FF";
    const TrapData* data = DataManager::GetTrapData(copied.Type);
    const GameManager* battle = GameManager::Instance();
    int sum = 0;
    for (int tier = 1; tier <= std::ssize(copied.Traits); ++tier)
    {
        const int index = copied.Traits[static_cast<std::size_t>(tier - 1)];
        const TrapTraitData* trait = index < 0 || !data ? nullptr : data->GetTraitData(tier, index);
        if (!trait)
            break;
        const PriceCircumstances at = battle->GetPriceCircumstances(copied.Type);
        const int room = at.UltimateTrapLimit + (at.AdditionalUltimateUpgradeCost > 0 ? 1 : 0);
        const bool isBlocked = trait->IsUltimate && at.UltimateTrapCount >= room;
        const bool isOwned = tier <= trap.TraitTier();
        AddLine(text, std::string(isBlocked || isOwned ? Grey : "") +
                          TextManager::GetText(trait->Name) + (isBlocked || isOwned ? "^R" : ""));
        if (!isBlocked && !isOwned)
            sum += TrapPrices::GetTrapTraitPrice(copied.Type, tier, index, trap.PassedWaves(), at);
    }
    return sum;
}

static std::string PriceLine(int price)
{
    const bool isTooDear = GameManager::Instance()->WholeGold() < price;
    return Format("\n{0}${1:#,0}^R", isTooDear ? "^CFF9384FF" : "^CFFCF5CFF", price);
}

std::string ObjectTooltip::DescribeCopy(const Trap& trap, const TrapInstallInfo* copied)
{
    std::string text = Text("@UI_TrapCopy");
    if (!copied || copied->Type != trap.GetType())
        return text;
    AddLine(text, Text("@UI_TrapPaste_Trait"));
    const int price = ListTraits(text, *copied, trap);
    return text + PriceLine(price);
}

std::string ObjectTooltip::Describe(const ITopPanelDisplayable& target)
{
    if (const auto* consumable = dynamic_cast<const ConsumableTrap*>(&target))
        return consumable->GetTopPanelStat1String();
    if (const auto* trap = dynamic_cast<const Trap*>(&target))
        return DescribeTrap(*trap);
    if (const auto* tile = dynamic_cast<const TileBase*>(&target))
        return DescribeTile(*tile);
    if (const auto* unit = dynamic_cast<const Unit*>(&target))
        return DescribeUnit(*unit);
    if (dynamic_cast<const Obstacle*>(&target))
        return Text("@Obstacle_Desc");
    if (dynamic_cast<const Familiar*>(&target))
        return Text("@Familiar_Desc");
    return target.GetTopPanelStat1String(); // things of the level tell it there
}
