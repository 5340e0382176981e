/*
 * Makes waves without end, each from an experience budget that grows from the one before. The
 * constructor takes the starting budget and growth from the played stage, or from the generator
 * when play goes on. Each MakeNext then raises the budget, widens the choice of creatures, lets
 * the generator build the groups and adds a filler if they pay too little. The count, the budget
 * and the list of allowed kinds carry over between calls, so waves must be made one after another.
 */
#include "battle/control/waves/EndlessWaves.h"

#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/units/EnemyData.h"
#include "engine/core/Contains.h"

namespace
{
// The order matters: kinds that the stage lacks join later from the front of this list.
constexpr std::array EndlessUnits = {
    UnitType::Warrior,         UnitType::Knight,      UnitType::Berserker,    UnitType::Druid,
    UnitType::Marksman,        UnitType::Orc,         UnitType::Priest,       UnitType::Mauler,
    UnitType::Warrior_Veteran, UnitType::Journeyman,  UnitType::Bandit,       UnitType::Vanguard,
    UnitType::HeavyArmor,      UnitType::Abomination, UnitType::Brute,        UnitType::BlackKnight,
    UnitType::Assassin,        UnitType::Wizard,      UnitType::Sharpshooter, UnitType::Ram,
    UnitType::Sorcerer,        UnitType::Ninja,       UnitType::BlueKnight,   UnitType::MasterThief,
    UnitType::Charger};
constexpr float LeastGrowth = 0.1f;                                  // of each wave
constexpr int MinimumStart = 200, MinimumStep = 100, Most = 2000000; // experience

// Groups added by effects are left out, so that they don't raise the budget of later waves. A kind
// worth 5 that is released 10 times on two routes counts 100.
int ExperienceOf(const WaveData& wave)
{
    int sum = 0;
    for (const SpawnData& group : wave.Spawns)
        for (UnitType type : group.Types.value_or(std::vector{group.Type}))
            if (const EnemyData* data = DataManager::GetEnemyData(type);
                data && !group.IsSpawnAddedByEffects)
                sum +=
                    std::max(data->Exp, 0) * group.ReleaseCount() *
                    (group.Routes ? std::max<int>(1, static_cast<int>(group.Routes->size())) : 1);
    return sum;
}

int GoldOf(UnitType type, int otherwise)
{
    // A kind without data or without gold of its own gets the fallback.
    const EnemyData* data = DataManager::GetEnemyData(type);
    return data && data->Gold > 0 ? data->Gold : otherwise;
}

// Counted on top of each creature's gold, so ten creatures with 2 gold are taken to bring 100.
constexpr int EstimatedBountyBonus = 8;
float BountyOf(const std::vector<SpawnData>& groups)
{
    float sum = 0;
    for (const SpawnData& group : groups)
        for (UnitType type : group.Types.value_or(std::vector{group.Type}))
            if (type != NoUnit)
                sum += static_cast<float>(group.ReleaseCount() *
                                          (GoldOf(type, 1) + EstimatedBountyBonus));
    return sum;
}
} // namespace

EndlessWaves::EndlessWaves(WaveGenerator& generator, const StageWaveData& played,
                           float stageDifficulty, int waveOffset)
    : _generator(generator), _stageDifficulty(stageDifficulty), _waveOffset(waveOffset)
{
    // Bosses are dropped here and so never get into the choice by way of the stage's list.
    for (UnitType type : played.AllowedUnitTypes.value_or(std::vector<UnitType>{}))
        if (!EnemyData::Of(type).IsBoss())
            _allowed.push_back(type);
    for (UnitType type : EndlessUnits)
        if (!Contains(_allowed, type))
            _newcomers.push_back(type);
    // With an offset the waves continue earlier ones, so the generator's last budget counts and
    // not the stage's first waves.
    if (waveOffset == 0)
        SetBaseline(played);
    else // it goes on as it was
    {
        _lastExperience = generator.LastExperience();
        _growth = LeastGrowth;
    }
    // Holds for both ways above, and also when the stage had no waves to measure.
    _lastExperience = std::max<float>(_lastExperience, MinimumStart);
}

// As strong as the stage's own first waves, and growing as they do.
void EndlessWaves::SetBaseline(const StageWaveData& played)
{
    std::vector<float> values;
    // At most five waves are measured. The least value of 1 keeps the division below from meeting
    // a 0.
    for (const auto& wave : played.Waves.value_or(std::vector<std::shared_ptr<WaveData>>{}))
        if (wave && values.size() < 5)
            values.push_back(static_cast<float>(std::max(ExperienceOf(*wave), 1)));
    if (values.empty())
        return;
    _lastExperience = values.front();
    if (values.size() < 2)
        return;
    float product = 1;
    // A wave weaker than the one before counts as slight growth, and a sudden jump as no more than
    // 1.35, so one odd wave can't upset the mean.
    for (std::size_t i = 1; i < values.size(); ++i)
        product *= std::clamp(std::max(values[i - 1] + 1, values[i]) / values[i - 1], 1.05f, 1.35f);
    // This is the geometric mean: 100, 120 and 144 give a product of 1.44 over two steps, thus 1.2
    // and a growth of 0.2.
    const float mean = std::pow(product, 1 / static_cast<float>(values.size() - 1)) - 1;
    _growth = std::clamp(mean, LeastGrowth, 0.25f);
}

std::shared_ptr<WaveData> EndlessWaves::MakeNext()
{
    const int index = _count++, number = index + 1;
    const auto n = static_cast<float>(index);
    // Waves 3, 6, 9 and so on each bring one new kind, until none is left. It goes to the end of
    // the list, behind those already allowed.
    if (number % 3 == 0 && !_allowed.empty() && !_newcomers.empty())
    {
        _allowed.push_back(_newcomers.front());
        _newcomers.pop_front();
    }
    // The first wave uses the starting budget as it is.
    if (index > 0)
    {
        constexpr float LateGrowth = 0.12f;
        // Growth moves from the stage's own at the second wave to 0.12 thirty waves later.
        const float late = std::clamp((n - 1) / 30, 0.0f, 1.0f);
        const float proposed =
            std::nearbyint(_lastExperience * (1 + Lerp(_growth, LateGrowth, late)));
        // A budget of 200 that grows by 0.1 would reach only 220, so the least step makes it 300.
        // The upper bound comes last and wins over that step.
        _lastExperience = std::min<float>(
            std::max(proposed, std::nearbyint(_lastExperience) + MinimumStep), Most);
    }

    const WaveConditions& at = _generator.Conditions();
    // The first wave draws on a tenth of the kinds and the tenth on all of them. Of 25 kinds, the
    // first wave gets 3, since 2.5 is rounded up. They are taken from the front of the list.
    const float share = std::min(n / 9, 1.0f) * 0.9f + 0.1f;
    const auto kinds =
        std::min(static_cast<std::size_t>(std::ceil(share * static_cast<float>(_allowed.size()))),
                 _allowed.size());
    auto wave = std::make_shared<WaveData>();
    // The spawn multiplier enters only the budget handed over here. Were it kept in
    // _lastExperience, it would be multiplied again with each wave.
    wave->Spawns = _generator.GenerateWave(
        {.Number = number,
         .LastNumber = 10,
         .Difficulty = 0.004f * n * n + 0.05f * n + _stageDifficulty,
         .BattleDifficulty = _stageDifficulty,
         .Experience = static_cast<int>(_lastExperience * at.SpawnCountMultiplier),
         .AllowedUnits = {_allowed.begin(), _allowed.begin() + static_cast<std::ptrdiff_t>(kinds)},
         .IsEndless = true});
    AddFiller(wave->Spawns, index);
    wave->Wave = number + _waveOffset;
    wave->AdditionalUnitLevel = RollAdditionalLevel(number);

    const float length = wave->WaveLength();
    // Shortens the pauses in proportion and removes nobody. The filler is already in and is
    // hurried as well, but the additional units below come later and keep their intervals.
    if (length > GameConstants::TimePerWave)
        for (SpawnData& group : wave->Spawns)
        {
            group.Interval *= GameConstants::TimePerWave / length;
            group.TypeInterval *= GameConstants::TimePerWave / length;
        }
    for (const auto& [type, units] : at.AdditionalUnits)
        wave->Spawns.push_back(
            MakeAdditionalGroup(type, units, BusiestRoute(wave->Spawns, at.MainRoute())));
    wave->GenerateRouteCache();
    // Must come before the next line, which needs the length with the new intervals and groups.
    wave->OriginalWaveLength = -1;
    wave->PostDelay = std::max(3.0f, GameConstants::InterWaveGap - wave->WaveLength());
    return wave;
}

// Early waves must feed the player: whoever is missing comes with a purse.
void EndlessWaves::AddFiller(std::vector<SpawnData>& groups, int index)
{
    constexpr float Minimum = 400, Decay = 0.9f; // gold
    Random& random = _generator.GetRandom();
    const float variance = 0.8f + 0.4f * static_cast<float>(random.NextDouble());
    // The floor falls by a tenth with each wave: between 320 and 480 gold at first, and about 236
    // on average at index 5.
    const float floor = variance * std::pow(Decay, static_cast<float>(index)) * Minimum;
    const float bounty = BountyOf(groups);
    if (bounty >= floor)
        return;
    UnitType filler = UnitType::King;
    int gold = GoldOf(UnitType::King, 20);
    const auto ordinary = std::ranges::find_if(_allowed, [](UnitType type) {
        return type != UnitType::King && !EnemyData::Of(type).HasOwnWaveRule;
    });
    const double chance = random.NextDouble();
    // Only the later half of each ten waves can have another filler than the king. The chance
    // rises from 0.45 at index 5 to 0.75 at index 9, and an ordinary kind must be allowed.
    if (index % 10 >= 5 && chance < (index % 10 + 1) / 10.0 * 0.75 && ordinary != _allowed.end())
    {
        filler = *ordinary;
        gold = GoldOf(filler, 1);
    }
    const auto each = static_cast<float>(gold + EstimatedBountyBonus);
    // Each route is listed once, so a crowded one is no likelier to be drawn. Without any route
    // from 0 up the filler takes route 0.
    std::vector<int> routes;
    for (const SpawnData& group : groups)
        for (int route : group.Routes.value_or(std::vector{group.Route}))
            if (route >= 0 && !Contains(routes, route))
                routes.push_back(route);
    SpawnData group(-1, filler, routes.empty() ? 0 : random.Item(routes));
    group.Routes = {group.Route};
    // Rounded up, so that the floor is reached: 280 gold missing at 28 each makes 10 creatures.
    group.Count = static_cast<int>(std::ceil((floor - bounty) / each));
    group.Interval = 0.2f;
    groups.push_back(std::move(group));
}

int EndlessWaves::RollAdditionalLevel(int number)
{
    Random& random = _generator.GetRandom();
    // The chance is one in a hundred for each wave number: 0.25 at wave 25, and certain from wave
    // 100.
    if (random.NextDouble() >= std::min(static_cast<double>(number) * 0.01, 1.0))
        return 0;
    // Only rolls that succeed raise _levelPicks, so the upper bound passed here grows with past
    // successes and not with the wave. It stops at 4.
    return random.Next(1, std::min(_levelPicks++, 2) + 2);
}
