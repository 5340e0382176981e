/*
 * Describes how a trap's record and its parts are laid out in the data, and gives them their
 * identity. NameAfter needs tiers, traits and charms to be in place already, since it walks
 * through them to hand out names and indices. Statistics have a Read and Write of their own,
 * because one text stands for either a common key or a number.
 */
#include "data/traps/TrapData.h"

#include "data/TextKeys.h"
#include "engine/core/Fields.h"
#include "engine/core/ParseNumber.h"

void TrapTierData::Describe(Fields& field)
{
    field("parentTier", &TrapTierData::ParentTier);
    field("icon", &TrapTierData::Icon);
    field("name", &TrapTierData::Name);
    field("desc", &TrapTierData::Desc);
    field("price", &TrapTierData::Price);
    field("damageBonus", &TrapTierData::DamageBonus);
    field("cooldownBonus", &TrapTierData::CooldownBonus);
    field("perk", &TrapTierData::Perk);
    field("isUltimate", &TrapTierData::IsUltimate);
    field("isDual", &TrapTierData::IsDual);
}

void TraitPrerequisite::Describe(Fields& field)
{
    // Written with capitals, unlike the names in the other records here; they have to stay as the
    // data has them.
    field("Tier", &TraitPrerequisite::Tier);
    field("Index", &TraitPrerequisite::Index);
}

void TrapTraitData::Describe(Fields& field)
{
    // Name and description are left out on purpose of this list, since NameAfter makes them from
    // trap, tier and index.
    field("icon", &TrapTraitData::Icon);
    field("price", &TrapTraitData::Price);
    field("unlockCondition", &TrapTraitData::UnlockCondition);
    field("isUltimate", &TrapTraitData::IsUltimate);
    field("isFinal", &TrapTraitData::IsFinal);
    field("animationIndex", &TrapTraitData::AnimationIndex);
    field("prerequisite", &TrapTraitData::Prerequisite);
}

void TrapData::Describe(Fields& field)
{
    field("index", &TrapData::Index);
    field("name", &TrapData::Name);
    field("desc", &TrapData::Desc);
    field("icon", &TrapData::Icon);
    field("previewSprite", &TrapData::PreviewSprite);
    field("direction", &TrapData::UseDirection);
    field("rotateDirection", &TrapData::UseRotateDirection);
    field("wall", &TrapData::InstallOnWall);
    field("installableOnMovingPlatform", &TrapData::InstallableOnMovingPlatform);
    field("positionInput", &TrapData::RequirePositionInput);
    field("buildContinually", &TrapData::BuildContinually);
    field("price", &TrapData::Price);
    field("tiers", &TrapData::Tiers);
    field("traits", &TrapData::Traits);
    field("parentTrap", &TrapData::ParentTrap);
    field("unlockCondition", &TrapData::UnlockCondition);
    field("unlockCost", &TrapData::UnlockCost);
    field("tooltipStats", &TrapData::TooltipStats);
    field("analysisStats", &TrapData::AnalysisStats);
    field("charms", &TrapData::CharmDatas);
}

void Read(const Json& json, TrapData::Statistic& statistic, Reading& reading)
{
    if (!reading.Expect(json, Json::Type::Text))
        return;
    const std::string_view name = json.Text();
    // Numbers are tried first: "12" gives {Count, 12}, while the name of a common key gives that
    // key with 0. Anything else is reported with the names that are possible, and the statistic
    // stays as it was.
    if (const auto number = ParseNumber<int>(name))
        statistic = {TrapCommonStatKey::Count, *number};
    else if (const auto key = FindValue<TrapCommonStatKey>(name))
        statistic = {*key, 0};
    else
        reading.FailUnknown("statistic", name, NamesOf(TrapCommonStatKey{}).All());
}
void Write(const TrapData::Statistic& statistic, JsonWriter& json)
{
    // The reverse of Read: {Count, 12} is written as "12", in quotes too, because Read accepts
    // nothing but text.
    json.Text(statistic.first == TrapCommonStatKey::Count ? std::to_string(statistic.second)
                                                          : std::string(NameOf(statistic.first)));
}

const TrapTraitData* TrapData::GetTraitData(int tier, int index) const
{
    // The tier is a key of the map, the index a position from 0. An unknown tier or an index out
    // of range gives null. The answer points into this record and is good only until its traits
    // change.
    const auto* traits = Traits.Find(tier);
    return traits && index >= 0 && index < std::ssize(*traits) ? &(*traits)[index] : nullptr;
}

const CharmData* TrapData::GetCharmData(int index) const
{
    // Null if the index is negative or past the end, so callers have to check before use.
    return index >= 0 && index < std::ssize(CharmDatas) ? &CharmDatas[index] : nullptr;
}

void TrapData::NameAfter(TrapType type)
{
    Type = type;
    FillIn(Name, "@{0}_Name", type);
    FillIn(Desc, "@{0}_Desc", type);
    FillIn(Icon, "TrapIcons.{0}.0", type);
    FillIn(PreviewSprite, "Trap_{0}.Idle.0", type);
    for (auto& [number, tier] : Tiers)
    {
        // The number is the tier's key in the map, not its position, so gaps between tiers don't
        // shift the names.
        FillIn(tier.Name, "@{0}_Tier{1}_Name", type, number);
        FillIn(tier.Desc, "@{0}_Tier{1}_Desc", type, number);
    }
    for (auto& [tier, traits] : Traits)
        for (int index = 0; TrapTraitData & trait : traits)
        {
            trait.Name = Format("@{0}_Trait{1}_{2}_Name", type, tier, index);
            // The index goes up only here, after both keys have used it: the first trait of tier 1
            // ends in "_Trait1_0_Name" and "_Trait1_0_Desc". Putting a trait in front of others
            // moves their keys.
            trait.Desc = Format("@{0}_Trait{1}_{2}_Desc", type, tier, index++);
        }
    for (int index = 0; CharmData & charm : CharmDatas)
    {
        // A charm builds its keys from these two. Its index is its place in the list, the same
        // that GetCharmData takes, so reordering charms changes which texts and pictures they get.
        charm.TrapType = type;
        charm.Index = index++;
    }
}
