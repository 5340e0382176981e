/*
 * Draws the kinds of creatures for a level from its difficulty and a seed. Plain kinds come first,
 * from tiers whose weights shift with the difficulty, then special ones from a list of their own.
 * Its own Random starts from the seed, so other draws made for the map don't change the list.
 */
#include "battle/level/labyrinth/Map.h"

#include "data/Creatures.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Contains.h"
#include "engine/math/Random.h"

#include <algorithm>
#include <cmath>

namespace
{
const std::vector<UnitType> Tiers[] = {
    {UnitType::Peasant, UnitType::Adventurer, UnitType::Warrior, UnitType::Orc, UnitType::Bloon},
    {UnitType::JungleWarrior, UnitType::Knight, UnitType::Priest, UnitType::Thief,
     UnitType::Berserker, UnitType::Marksman, UnitType::Druid, UnitType::Ballooneer},
    // The bandit stands here twice, and comes twice as often.
    {UnitType::Bandit, UnitType::Wizard, UnitType::HeavyArmor, UnitType::Warrior_Veteran,
     UnitType::Journeyman, UnitType::Bandit, UnitType::Mauler, UnitType::Abomination},
    {UnitType::Brute, UnitType::BlackKnight, UnitType::MasterThief, UnitType::Sharpshooter,
     UnitType::Ninja, UnitType::Assassin, UnitType::Sorcerer}};
const std::vector<UnitType> Special = {UnitType::Digger,      UnitType::Dwarf,    UnitType::Drummer,
                                       UnitType::BridgeSquad, UnitType::Vanguard, UnitType::Ram,
                                       UnitType::Horseman,    UnitType::Charger};
constexpr int MostTries = 10000;

} // namespace

std::vector<UnitType> Map::GenerateAllowedUnitTypes(float difficulty, std::int32_t seed)
{
    const float df = difficulty;
    Random random(seed);
    std::vector<UnitType> types;
    const auto add = [&types](UnitType type) {
        const bool isNew = !::Contains(types, type);
        if (isNew)
            types.push_back(type);
        return isNew;
    };

    int wanted = random.Next(4, 12);
    // Below 2 just the first tier is open, and its five kinds are all wanted.
    if (df < 2)
        wanted = 5;
    else if (df < 6)
        wanted = std::min(wanted, df < 4 ? 13 : 21);
    // The weights peak at 4, 8 and 15 for the later tiers. At difficulty 4 they are 39, 50, 29 and
    // 7, at 15 they are 2, 13, 20 and 33. A draw that falls to a closed tier gives -1 and costs a
    // try.
    const int first = std::max(Round(300 / (df + 3) - df), 0);
    const int second = first + std::max(Round(200 / (std::abs(4 - df) + 4)), 1);
    const int third = second + std::max(Round(200 / (std::abs(8 - df) + 3)), 1);
    const int all = third + std::max(Round(100 / (std::abs(15 - df) + 3)), 1);
    for (int tries = 0; wanted > 0 && tries < MostTries; ++tries)
    {
        const int draw = random.Next(0, all + 1);
        const int tier = draw < first               ? 0
                         : df >= 2 && draw < second ? 1
                         : df >= 4 && draw < third  ? 2
                         : df >= 6                  ? 3
                                                    : -1;
        if (tier >= 0 && add(random.Item(Tiers[tier])))
            --wanted;
    }

    const float more = random.Range(0, 0.6f * df);
    // At most as many as the list holds, or the loop would run through all its tries in search of
    // another new kind.
    int specials = df < 2 ? 1 : std::min(Round(more) + 1, static_cast<int>(Special.size()));
    for (int tries = 0; specials > 0 && tries < MostTries; ++tries)
        specials -= add(random.Item(Special));
    return types;
}
