/*
 * Rates machines for the bot by two separate scales: Of for those that hurt by themselves, by a
 * table and the difficulty of the stage, and OfHelp for those that help others, by fixed numbers.
 * A type that a scale doesn't know gets 0 there, and no type has a value on both.
 */
#include "balance/Strengths.h"

#include <algorithm>

namespace
{
// Many weak visitors ask for another machine than a few strong ones.
struct Striker
{
    TrapType Type;
    float Early, Late;
};
constexpr float EarlyDifficulty = 4, LateDifficulty = 12;

constexpr Striker Strikers[] = {
    {TrapType::Dart, 4, 3.2f},       {TrapType::Spike, 3.5f, 3.2f}, {TrapType::Push, 2.5f, 1},
    {TrapType::Harpoon, 3.3f, 2.8f}, {TrapType::Spin, 1.5f, 2.5f},  {TrapType::Grind, 1.2f, 2.5f},
    {TrapType::Chain, 1.6f, 1.7f},   {TrapType::Bolt, 3, 3.5f},     {TrapType::Inferno, 3, 3.2f},
    {TrapType::Spawner_Demon, 2, 2}, {TrapType::Axe, 2.6f, 3},      {TrapType::Arcane, 2.6f, 2.4f},
    {TrapType::Beam, 2, 3},          {TrapType::Poison, 2, 2.5f},   {TrapType::Lightning, 3, 3},
    {TrapType::Chakram, 3, 3},       {TrapType::Barrage, 2, 2}};
} // namespace

float Strengths::Of(TrapType type, float difficulty)
{
    const auto* found = std::ranges::find(Strikers, type, &Striker::Type);
    if (found == std::end(Strikers))
        return 0;
    // Goes from 0 at difficulty 4 to 1 at 12 and stays there beyond. At 8 it is 0.5, so a Dart is
    // worth 4 + (3.2 - 4) * 0.5 = 3.6 and a Spin 2.
    const float late =
        std::clamp((difficulty - EarlyDifficulty) / (LateDifficulty - EarlyDifficulty), 0.0f, 1.0f);
    return found->Early + (found->Late - found->Early) * late;
}

float Strengths::OfHelp(TrapType type)
{
    switch (type)
    {
    case TrapType::Harvester:
        return 5;
    case TrapType::Blackhole:
        return 3;
    case TrapType::Tar:
    case TrapType::Wind:
    case TrapType::Spring:
        return 2;
    case TrapType::Lure:
        return 1.2f;
    default:
        return 0;
    }
}
