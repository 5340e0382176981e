/*
 * Maps upgrades, achievements and tips to their field names in the data, and derives text keys for
 * the first two from their enum type.
 */
#include "data/progress/ProgressData.h"

#include "data/TextKeys.h"
#include "engine/core/Fields.h"

void ScalableUpgradeData::Describe(Fields& field)
{
    field("name", &ScalableUpgradeData::Name);
    field("icon", &ScalableUpgradeData::Icon);
    field("desc", &ScalableUpgradeData::Desc);
    field("intValue", &ScalableUpgradeData::IntValue);
    field("floatValue", &ScalableUpgradeData::FloatValue);
}
// The type isn't a field of the record, so the caller has to pass it in.
void ScalableUpgradeData::NameAfter(ScalableUpgradeType type)
{
    FillIn(Name, "@{0}_Name", type);
    FillIn(Desc, "@{0}_Desc", type);
}

void AchievementData::Describe(Fields& field)
{
    field("name", &AchievementData::Name);
    field("desc", &AchievementData::Desc);
    // Some names in the data differ from the members, here and for the code name and a tip's
    // platforms; renaming a member must leave these strings alone.
    field("iconSpriteName", &AchievementData::IconName);
    field("codename", &AchievementData::CodeName);
    field("isIngameAchievement", &AchievementData::IsIngameAchievement);
    field("isHidden", &AchievementData::IsHidden);
    field("breezeRuneIncompatible", &AchievementData::BreezeRuneIncompatible);
    field("valid", &AchievementData::Valid);
}
void AchievementData::NameAfter(AchievementType type)
{
    FillIn(Name, "@Ac_{0}_Name", type);
    FillIn(Desc, "@Ac_{0}_Desc", type);
}

void TipData::Describe(Fields& field)
{
    field("text", &TipData::Text);
    field("mobile", &TipData::VisibleOnMobile);
    field("pc", &TipData::VisibleOnPC);
}
