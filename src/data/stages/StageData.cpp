/*
 * Works out what a stage's raw fields mean in play: its place on the stage map, its difficulty,
 * the seed of its random draws and its rank in sorted lists. The fields are filled through
 * Describe or, for a map token, by the constructor. Difficulty and seed take the circumstances as
 * an argument, so no state is kept between calls. GetRandomGenerator builds on RandomSeed, and
 * OrderIndex on OrderKey.
 */
#include "data/stages/StageData.h"

#include "data/DataManager.h"
#include "engine/core/Fields.h"
#include "engine/core/Format.h"
#include "engine/core/ParseNumber.h"

namespace
{
constexpr Vec2 BoardCell = {0.49f, 0.49f}, FirstBoardCell = {0.24f, 0.25f}; // on the stage map
constexpr int SeedStepPerAscension = 12345;
// Second parts below 1000 stay within their level, and a secret part comes after those numbered up
// to 98.
constexpr int UnnumberedOrder = 9999999, SecretOrder = 99, OrderPerLevel = 1000;

// Seeds wrap round; C++ leaves the overflow of signed numbers open.
std::int32_t Wrapping(std::int64_t number)
{
    // The step through the unsigned type keeps the low 32 bits: 2147483648 becomes -2147483648.
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(number));
}
} // namespace

void StageData::Describe(Fields& field)
{
    field("uniqueID", &StageData::UniqueID);
    field("name", &StageData::Name);
    field("level", &StageData::Level);
    field("difficultyFactor", &StageData::BaseDifficultyFactor);
    field("iconPosition", &StageData::IconPosition);
    field("prerequisite", &StageData::Prerequisite);
    field("specialRequirement", &StageData::SpecialRequirement);
    field("released", &StageData::Released);
    field("desc", &StageData::Desc);
    field("descInRun", &StageData::DescInRun);
    field("baseEXP", &StageData::BaseEXP);
    field("gemBonus", &StageData::GemBonus);
    field("wave", &StageData::Wave);
    field("freeBarricadeCount", &StageData::FreeBarricadeCount);
    field("isMainLevel", &StageData::IsMainLevel);
    field("stageIconName", &StageData::StageIconName);
    field("gridRow", &StageData::GridRow);
    field("gridCol", &StageData::GridCol);
    field("forceVisible", &StageData::ForceVisible);
    field("randomSeed", &StageData::BaseRandomSeed);
    field("isLabyrinth", &StageData::IsLabyrinth);
    field("isRoguelikeMode", &StageData::IsRoguelikeExpansionMode);
    field("mapMods", &StageData::MapMods);
}

StageData::StageData(const RandomStageInfo& info)
    : UniqueID(info.UniqueID()), BaseDifficultyFactor(static_cast<float>(info.DifficultyFactor)),
      Released(true), StageIconName("ethereal"), GridRow(info.Row), GridCol(info.Col),
      IsGeneratedByToken(true)
{
    // Without a custom map the token brings the seed and Level stays empty. With one it is the
    // reverse: Level is taken from the map found, and the seed stays NotSeeded.
    if (info.CustomMapID.empty())
    {
        BaseRandomSeed = info.RandomSeed;
        Name = "Map Token";
        return;
    }
    const StageData* map = DataManager::GetStageDataForUniqueMapToken(info.CustomMapID);
    if (!map)
        throw std::out_of_range("no map token leads to the stage " + info.CustomMapID);
    Name = info.CustomName;
    Level = map->Level;
}

Vec2 StageData::Position() const
{
    // The column gives x and the row y: row 1, column 2 lies at (1.22, 0.74). Both must be set, or
    // else IconPosition decides, and the origin if that has fewer than two numbers.
    if (GridRow != NotPlaced && GridCol != NotPlaced)
        return Vec2{static_cast<float>(GridCol), static_cast<float>(GridRow)} * BoardCell +
               FirstBoardCell;
    return IconPosition.size() < 2 ? Vec2{} : Vec2{IconPosition[0], IconPosition[1]};
}

float StageData::DifficultyFactor(const StageCircumstances& circumstances) const
{
    float factor = BaseDifficultyFactor;
    // In a run each horn adds 1 on whatever stage. Outside of one, only labyrinths and expansion
    // stages grow, by 1 for each clear: a base of 2 after three clears gives 5.
    if (circumstances.IsRoguelikeMode)
        factor += static_cast<float>(circumstances.QuietHornCount);
    else if ((IsLabyrinth || IsRoguelikeExpansionMode) && UniqueID != "Labyrinth_Lesser")
        factor += static_cast<float>(circumstances.ClearCount);
    return factor;
}

int StageData::RandomSeed(const StageCircumstances& circumstances) const
{
    // This comes first, so a run's stage seed reaches labyrinths only; other stages keep their
    // base seed even in a run.
    if (!IsLabyrinth)
        return BaseRandomSeed;
    if (circumstances.IsRoguelikeMode)
        return circumstances.RoguelikeStageSeed;
    // Summed in 64 bits and wrapped at the end. A base of 100 with 3 clears and 2 ascensions gives
    // 3 + 100 + 24690 = 24793.
    return Wrapping(std::int64_t{circumstances.ClearCount} + BaseRandomSeed +
                    std::int64_t{circumstances.AppliedAscensionCount} * SeedStepPerAscension);
}

Random StageData::GetRandomGenerator(int seedOffset, const StageCircumstances& circumstances) const
{
    const int own = RandomSeed(circumstances);
    // An unseeded stage still needs draws that repeat, so its ID supplies the seed. Changing the
    // ID changes those draws.
    const int seed = own == NotSeeded ? StableStringHash(UniqueID) : own;
    return Random(Wrapping(std::int64_t{seed} + seedOffset));
}

std::string StageData::OrderKey() const
{
    const auto underscore = Level.find('_');
    if (!Level.starts_with('L') || underscore == Level.npos)
        return "X";

    std::string key;
    // Only what stands between the L and the first underscore counts: "12B" becomes "12-2" and
    // "12S" becomes "12-S".
    for (char letter : std::string_view(Level).substr(1, underscore - 1))
        switch (letter)
        {
        case 'A':
        case 'B':
        case 'C':
            (key += '-') += static_cast<char>('1' + (letter - 'A'));
            break;
        case 'S':
            key += "-S";
            break;
        default:
            key += letter;
        }
    return key;
}

int StageData::OrderIndex() const
{
    const std::string key = OrderKey();
    const std::string_view all = key;
    const auto dash = all.find('-');
    // Without a dash, substr takes the whole key. "X" is no number and so sorts behind the
    // numbered levels.
    const auto level = ParseNumber<int>(all.substr(0, dash));
    if (!level)
        return UnnumberedOrder;
    if (dash == all.npos)
        return *level * OrderPerLevel;
    const auto second = all.substr(dash + 1);
    // Only the part up to a further dash counts: "12-2" gives 12002 and "12-S" gives 12099, while
    // a plain "12" gives 12000 and leads them.
    return *level * OrderPerLevel +
           ParseNumber<int>(second.substr(0, second.find('-'))).value_or(SecretOrder);
}
