// Who comes in a wave, by which way, and what calling it early brings.
#pragma once

#include "ui/tooltips/texts/TooltipText.h"

struct WaveData;

namespace WaveTooltip
{
// Numbered as the player sees it.
TooltipText Of(const WaveData& wave, int number);
TooltipText ShortOf(const WaveData& wave, int number); // of the present one
} // namespace WaveTooltip
