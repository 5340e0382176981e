/*
 * Derives a charm's text keys and picture name from its trap and index, and tells whether its
 * conditions are met. Trap and index are not among the described fields: TrapData::NameAfter must
 * have set them before names are asked for.
 */
#include "data/traps/CharmData.h"

#include "data/TextKeys.h"
#include "data/texts/TextManager.h"
#include "engine/core/Fields.h"

#include <algorithm>
#include <cstdlib>

void CharmData::Describe(Fields& field)
{
    field("priceChange", &CharmData::PriceChange);
    field("groupID", &CharmData::GroupID);
    field("unlockConditions", &CharmData::UnlockConditions);
}

std::string CharmData::Name() const { return Format("@{0}_Charm_{1}_Name", TrapType, Index); }
std::string CharmData::Desc() const { return Format("@{0}_Charm_{1}_Desc", TrapType, Index); }
std::string CharmData::EffectiveDesc(bool hasAscensionUpgrade) const
{
    const std::string ascended = Desc() + "_Ascension";
    // The current language is asked, so where it lacks the "_Ascension" text the plain description
    // stays.
    return hasAscensionUpgrade && TextManager::HasLocalizedText(ascended) ? ascended : Desc();
}
std::string CharmData::PriceText() const
{
    if (PriceChange == 0)
        return {};
    // The choice of text carries the sign, so the number goes in without it: -50 is "decreased" by
    // 50.
    return TextManager::Format(PriceChange > 0 ? "@UI_Cost_Increased" : "@UI_Cost_Decreased",
                               std::abs(PriceChange));
}
std::string CharmData::Icon() const
{
    // Pictures count from 1, charms from 0.
    return Format("charm_{0}_{1}", InLowerCase(NameOf(TrapType)), Index + 1);
}

bool CharmData::IsUnlocked(const PlayerProgress& progress) const
{
    // Every condition must hold; a charm without conditions is unlocked from the start.
    return std::ranges::all_of(UnlockConditions, [&](const UnlockCondition& condition) {
        return condition.IsUnlocked(progress);
    });
}
