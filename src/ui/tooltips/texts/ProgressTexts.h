// What can be learnt, found or won between battles, in the words of a tooltip: what it does now,
// what the next level would do, and what that takes.
#pragma once

#include "data/types/ProgressTypes.h"
#include "ui/tooltips/texts/TooltipText.h"

struct ConsumableUpgradeGroupData;
struct HeroSkillData;
struct RuneItem;
struct ScalableUpgradeData;
struct StageMissionRewardData;

namespace ProgressTexts
{
// Levels as they were bought.
TooltipText Of(const ConsumableUpgradeGroupData& mastery, int level);
TooltipText Of(const ScalableUpgradeData& upgrade, int level);
TooltipText Of(SkillType skill);
TooltipText Of(const HeroSkillData& skill);

// One that isn't identified keeps its secret, unless it is asked for all.
TooltipText Of(const RuneItem& item, bool tellsAll = false);
TooltipText Of(const StageMissionRewardData& reward);
} // namespace ProgressTexts
