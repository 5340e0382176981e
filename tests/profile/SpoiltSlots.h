// Slots as a newer game, a damaged disk or somebody who means harm may have written them.
#pragma once

#include "../engine/core/Spoilt.h"
#include "StoredSlots.h"

#include "profile/parts/ProfileParts.h"

#include <span>
#include <string>

namespace SpoiltSlots
{
// The campaign's, and of every second one also a run.
inline SaveFile::Texts Draw(int number)
{
    Random random(number);
    SaveFile::Texts texts;
    const auto spoil = [&](std::span<const StoredText> parts) {
        for (const StoredText& part : parts)
            texts[part.Name] = Spoilt(part.Text, random.Next(0, 6), random);
    };
    spoil(StoredCampaign);
    if (number % 2)
        spoil(StoredRun);
    return texts;
}
} // namespace SpoiltSlots
