// Plays stages without a window, far faster than real time, and prints what came of it. The first
// balance sheet: change a number, run it, compare.
#include "balance/Bot.h"
#include "balance/Player.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/PrefabManager.h"
#include "battle/control/SpawnManager.h"
#include "battle/level/LevelCheck.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/DamageSources.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/core/ParseNumber.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"
#include "profile/UserProfile.h"
#include "scenes/battle/BattleScene.h"

#include <cstdio>
#include <stdexcept>

namespace
{
constexpr const char* Help =
    "usage: balance [options] [stage ...]\n"
    "Lets a bot play the named stages, or all there are, in two styles: one piles up the "
    "strongest\n"
    "machine, one combines.\n"
    "  --seed N      chance of the first game; the next ones follow (1)\n"
    "  --games N     games of each style on each stage (3)\n"
    "  --style S     only 'pile' or 'combine'\n"
    "  --level N     the player's level (as one has it who has won all stages before)\n"
    "  --later N     he comes back after winning so many stages more (0), and tries several "
    "belts first\n"
    "  --mastery N   of all his traps (what his gems buy)\n"
    "  --gold N      more to begin with, or less (0)\n"
    "  --sacrifices N  of 1,000 gold, in the first half of the battle (0)\n"
    "  --missions    tries for each mission instead, in games of its own\n"
    "  --traps       also tells what each kind of trap earned, and who got through\n"
    "  --map         also draws what stood where at the end of the last game\n"
    "  --waves       plays nothing, but tells who comes in which wave\n";

struct Settings
{
    int Seed = 1, Games = 3, StagesMore = 0, Level = 0, Mastery = 0, Gold = 0, Sacrifices = 0;
    bool ShowsTraps = false, ShowsMap = false, ShowsWaves = false, TriesMissions = false;
    std::vector<Bot::Style> Styles = {Bot::Style::Pile, Bot::Style::Combine};
    std::vector<std::string> Stages;
};

int ReadNumber(const std::string& option, const std::string& text, int least = 0)
{
    const auto number = ParseNumber<int>(text);
    if (!number || *number < least)
        throw std::runtime_error("'" + text + "' is no number for " + option);
    return *number;
}

Settings ReadSettings(const std::vector<std::string>& arguments)
{
    Settings settings;
    for (std::size_t i = 0; i < arguments.size(); ++i)
    {
        const std::string& option = arguments[i];
        const auto value = [&]() -> const std::string& {
            if (i + 1 == arguments.size())
                throw std::runtime_error("a value is missing after " + option);
            return arguments[++i];
        };
        if (option == "--seed")
            settings.Seed = ReadNumber(option, value());
        else if (option == "--games")
            settings.Games = std::max(ReadNumber(option, value()), 1);
        else if (option == "--level")
            settings.Level = ReadNumber(option, value());
        else if (option == "--later")
            settings.StagesMore = ReadNumber(option, value());
        else if (option == "--mastery")
            settings.Mastery = ReadNumber(option, value());
        else if (option == "--gold")
            settings.Gold = ReadNumber(option, value(), -100'000);
        else if (option == "--sacrifices")
            settings.Sacrifices = ReadNumber(option, value());
        else if (option == "--missions")
            settings.TriesMissions = true;
        else if (option == "--traps")
            settings.ShowsTraps = true;
        else if (option == "--map")
            settings.ShowsMap = true;
        else if (option == "--waves")
            settings.ShowsWaves = true;
        else if (option == "--style")
        {
            const std::string& style = value();
            if (style != "pile" && style != "combine")
                throw std::runtime_error("there is no style '" + style + "'");
            settings.Styles = {style == "pile" ? Bot::Style::Pile : Bot::Style::Combine};
        }
        else if (option.starts_with("-"))
            throw std::runtime_error("there is no option '" + option + "'\n" + Help);
        else
            settings.Stages.push_back(option);
    }
    return settings;
}

// What one kind of trap cost and brought.
struct Earnings
{
    int Count = 0, Kills = 0;
    double Price = 0, Gold = 0, Damage = 0;
};

struct Outcome
{
    int Games = 0, Wins = 0;
    double Waves = 0, WaveCount = 0, GoldEarned = 0, GoldSpent = 0, GoldLeft = 0, Lives = 0,
           Experience = 0, Seconds = 0, Combo = 0;
    int Kills = 0;
    std::map<TrapType, Earnings> Traps;
    std::map<std::pair<int, UnitType>, int> Through; // who reached the portal, and in which wave
    std::vector<int> LostIn;                         // the wave of each defeat
    std::string Map;                                 // of the last game
};

// Notes for whom the dead are thanked.
class Ledger : public Component, public BattleScreen
{
public:
    void Init(Outcome& outcome) { _outcome = &outcome; }

    void OnUnitDied(const UnitDeath& death) override
    {
        if (death.Who.Side() != SideType::Enemy)
            return;
        if (death.Reason == UnitDeathReason::EnterPortal)
        {
            ++_outcome->Through[{SpawnManager::Instance()->CurrentWave() + 1, death.Who.GetType()}];
            return;
        }
        ++_outcome->Kills;
        _outcome->Combo += death.Combo;
        const Trap* thrower = death.Who.LastKnockbackTrap();
        const bool isTrap = DamageSources::IsTrap(death.DamageSourceIndex);
        if (!isTrap && !thrower)
            return;
        Earnings& kind = _outcome->Traps[death.Reason == UnitDeathReason::Fall && thrower
                                             ? thrower->GetType()
                                             : static_cast<TrapType>(death.DamageSourceIndex)];
        ++kind.Kills;
        kind.Gold += death.Who.Bounty() + static_cast<float>(death.Combo);
    }
    void OnTrapRemoved(Trap& trap) override { Note(trap); }
    // What traps have counted goes to the profile right after.
    void OnPhaseChanged(BattleState state) override
    {
        if (state == BattleState::Won || state == BattleState::Lost)
            Traps::ForEach([this](const Trap& trap) { Note(trap); });
    }

private:
    void Note(const Trap& trap) const
    {
        if (trap.IsPrebuilt() || !trap.Data())
            return;
        Earnings& kind = _outcome->Traps[trap.GetType()];
        ++kind.Count;
        kind.Price += trap.SpentGold();
        kind.Damage += static_cast<double>(trap.GetStat(TrapCommonStatKey::Damage)) / 10;
    }

    Outcome* _outcome = nullptr;
};

// Traps by the first two letters of their names.
std::string DrawMap()
{
    std::string map;
    const Field& field = *Field::Instance();
    for (int row = field.Height() - 1; row >= 0; --row)
    {
        map += "    ";
        for (int column = 0; column < field.Width(); ++column)
        {
            const Tile& tile = *field.GetTile(Cell{column, row});
            const auto* trap = dynamic_cast<const Trap*>(tile.InstalledTrap());
            map += trap                               ? NameOf(trap->GetType()).substr(0, 2)
                   : tile.IsStartingPoint             ? "=>"
                   : tile.IsFinishPoint()             ? "()"
                   : tile.IsHole                      ? "~~"
                   : tile.IsPassable()                ? "  "
                   : tile.GetType() == TileType::Wall ? "##"
                                                      : "%%";
        }
        map += "\n";
    }
    return map;
}

struct Scouted
{
    Bot::Traffic Traffic, Air;
    std::vector<TrapType> Deck;
};

// What he who comes back found out: he has tried several belts and choices of runes, and knows
// which ones worked best.
struct Practice
{
    std::vector<TrapType> Deck;
    int Runes = 0;
    float Success = -1;
};

// Lets the first wave walk through, notes its ways, and chooses what to build there.
Scouted Scout(const StageData& stage, Bot bot, int seed, std::size_t beltSize, float curiosity)
{
    constexpr double FrameTime = 0.1, Length = 45; // seconds
    World world;
    BattleScene::BuildRules(world.Battle().AddChild("Field"), BattleScene::ReadLevel(stage), stage,
                            seed);
    world.Frame(FrameTime);
    Bot::PlacePortals();
    world.Frame(FrameTime); // ways are found anew
    bot.CloseWays();
    world.Frame(FrameTime);
    GameManager::Instance()->StartBattle();
    Bot::Traffic traffic, walkers, air;
    int looks = 0;
    while (Battle::Now() < Length && !GameManager::Instance()->IsOver())
    {
        world.Frame(FrameTime);
        looks += Bot::Look(traffic);
        Bot::Look(walkers, &air);
    }
    for (Bot::Traffic* seen : {&traffic, &air})
        for (auto& [cell, count] : *seen)
            count /= static_cast<float>(std::max(looks, 1));
    bot.Expect(traffic);
    if (curiosity > 1)
        bot.BeExperienced(air);
    return {traffic, air, bot.ChooseDeck(beltSize, Random(seed), curiosity)};
}

// How many of each kind come, for each route apart if there are several.
void PrintWaves(const StageData& stage)
{
    World world;
    BattleScene::BuildRules(world.Battle().AddChild("Field"), BattleScene::ReadLevel(stage), stage,
                            1);
    const SpawnManager& spawner = *SpawnManager::Instance();
    std::printf("%s\n", stage.UniqueID.c_str());
    for (const auto& wave : spawner.Waves())
    {
        std::map<UnitType, std::map<int, int>> counts;
        for (const SpawnData& group : wave->Spawns)
            for (UnitType type : group.Types.value_or(std::vector{group.Type}))
                for (int route : group.Routes.value_or(std::vector{group.Route}))
                    counts[type][route] += group.ReleaseCount();
        std::printf("%4d", wave->Wave);
        for (const auto& [type, byRoute] : counts)
        {
            std::printf("  %s", std::string(NameOf(type)).c_str());
            for (const auto& [route, count] : byRoute)
                if (spawner.Played().LandUnitRoutes.size() > 1)
                    std::printf(" %d:%d", route, count);
                else
                    std::printf(" %d", count);
        }
        std::printf("\n");
    }
}

void Introduce(const Player& player)
{
    std::printf("    player of level %d, mastery:", player.Level);
    for (TrapType type : player.Traps)
        std::printf(" %s %d", std::string(NameOf(type)).c_str(),
                    UserProfile::Instance()->Upgrade.GetUpgradeLevel(type));
    std::printf("\n");
}

// Gives gold for stronger enemies, who are worth more: in the first half of the battle, once he has
// defences. Answers whether he saves for it.
bool SaveForSacrifice(GameManager& battle, int most)
{
    constexpr int Price = 1000;
    const int made = static_cast<int>(battle.SacrificeDifficulty);
    const SpawnManager& spawner = *SpawnManager::Instance();
    const int due = spawner.WaveCount() * (made + 1) / (2 * std::max(most, 1));
    if (made >= most || spawner.CurrentWave() < due)
        return false;
    if (battle.WholeGold() <= Price)
        return true;
    battle.AddGold(-Price, GoldChangeReason::Sacrifice);
    ++battle.SacrificeDifficulty;
    return false;
}

void PlayGame(const StageData& stage, const Settings& settings, Bot::Style style, int seed,
              Outcome& outcome, const StageMissionData* mission = nullptr,
              Practice* practice = nullptr)
{
    constexpr double FrameTime = 0.1, BetweenDeeds = 2, Longest = 3600; // seconds
    Player player = Player::Before(stage, settings.StagesMore, settings.Level);
    if (mission)
        player.PrepareFor(*mission, stage, practice ? practice->Runes : 0);
    Bot scout(style, player.Traps);
    if (mission)
        scout.TryFor(*mission);
    constexpr float Curious = 3;
    const bool isTrying = practice && practice->Deck.empty();
    std::size_t beltSize = style == Bot::Style::Pile ? 1 : player.BeltSize;
    if (isTrying) // a few kinds, well chosen, may be worth more than many
        beltSize -= static_cast<std::size_t>(seed) % (beltSize / 2 + 1);
    const Scouted scouted = Scout(stage, scout, seed, beltSize, isTrying ? Curious : 1);
    player.Choose(practice && !isTrying ? practice->Deck : scouted.Deck, settings.Mastery);
    if (settings.ShowsTraps && seed == settings.Seed)
        Introduce(player);
    Bot bot(style, player.Traps);
    World world;
    Object& place = world.Battle().AddChild("Field");
    BattleScene::BuildRules(place, BattleScene::ReadLevel(stage), stage, seed);
    auto& ledger = place.Add<Ledger>(outcome);
    Battle::Instance()->AddScreen(ledger);
    GameManager& battle = *GameManager::Instance();
    battle.AddGold(static_cast<float>(settings.Gold), GoldChangeReason::StartGold);
    const int waves = SpawnManager::Instance()->WaveCount();
    world.Frame(FrameTime);

    Bot::PlacePortals();
    world.Frame(FrameTime); // ways are found anew
    bot.CloseWays();
    world.Frame(FrameTime);
    bot.Expect(scouted.Traffic);
    if (mission)
        bot.TryFor(*mission);
    if (practice)
        bot.BeExperienced(scouted.Air);
    double nextDeed = 0;
    while (!battle.IsOver() && Time::Game.Now < Longest)
    {
        if (Time::Game.Now >= nextDeed)
        {
            if (!SaveForSacrifice(battle, settings.Sacrifices))
                bot.Play();
            nextDeed = Time::Game.Now + BetweenDeeds;
        }
        world.Frame(FrameTime);
    }

    for (int i = 0; i < 50; ++i) // until it is written into the profile
        world.Frame(FrameTime);

    if (isTrying)
        practice->Deck = player.Traps;
    if (settings.ShowsMap)
        outcome.Map = DrawMap();
    ++outcome.Games;
    outcome.Wins += battle.State() == BattleState::Won;
    outcome.Waves += SpawnManager::Instance()->CurrentWave() + 1;
    if (battle.State() != BattleState::Won)
        outcome.LostIn.push_back(SpawnManager::Instance()->CurrentWave() + 1);
    outcome.WaveCount += waves;
    outcome.Experience += static_cast<double>(battle.Experience());
    outcome.GoldEarned += battle.Record.GoldEarned;
    outcome.GoldSpent += battle.Record.GoldSpent;
    outcome.GoldLeft += battle.Gold();
    outcome.Lives += std::max(battle.Life(), 0);
    outcome.Seconds += Battle::Now();
}

void PrintDefeats(const Outcome& outcome)
{
    for (std::size_t i = 0; i < outcome.LostIn.size(); ++i)
        std::printf("%s%d", i == 0 ? "  lost in wave " : " ", outcome.LostIn[i]);
    std::printf("\n");
}

void PrintThrough(const Outcome& outcome)
{
    if (outcome.Through.empty())
        return;
    std::printf("    got through:");
    for (const auto& [who, count] : outcome.Through)
        std::printf("  %d %s %.1f", who.first, std::string(NameOf(who.second)).c_str(),
                    static_cast<double>(count) / outcome.Games);
    std::printf("\n");
}

constexpr float Fulfilled = 1000;

// Missions first, then victory, then lives, then how far he got.
float RateTry(const StageData& stage, const StageMissionData* mission, const Outcome& outcome)
{
    const StageMissionDataGroup* group = DataManager::GetStageMissionData(stage.UniqueID);
    const StageClearInfo* record = UserProfile::GameProfile()->GetStageClearInfo(stage.UniqueID);
    const bool isFulfilled =
        mission && record &&
        record->GetMissionClear(static_cast<int>(mission - group->Datas.data()));
    return Fulfilled * isFulfilled + 100.0f * static_cast<float>(outcome.Wins) +
           static_cast<float>(outcome.Lives + outcome.Waves / outcome.WaveCount);
}

std::optional<Practice> Practise(const StageData& stage, const Settings& settings,
                                 const StageMissionData* mission = nullptr)
{
    constexpr int Tries = 24, FirstSeed = 1000;
    if (settings.StagesMore == 0)
        return {};
    Practice best;
    for (int i = 0; i < Tries && best.Success < Fulfilled; ++i)
    {
        Practice next;
        next.Runes = i % 2 * i; // every other time the mildest
        Outcome outcome;
        PlayGame(stage, settings, Bot::Style::Combine, FirstSeed + settings.Seed + i, outcome,
                 mission, &next);
        next.Success = RateTry(stage, mission, outcome);
        if (next.Success > best.Success)
            best = next;
    }
    return best;
}

// With all that he may do to get it, and nothing that forbids it.
void TryForMissions(const StageData& stage, const Settings& settings)
{
    const StageMissionDataGroup* group = DataManager::GetStageMissionData(stage.UniqueID);
    for (std::size_t i = 0; group && i < group->Datas.size(); ++i)
    {
        const StageMissionData& mission = group->Datas[i];
        if (mission.ObjectiveType == StageMissionObjectiveType::Default)
            continue; // to win
        Outcome outcome;
        int count = 0;
        std::int64_t mostExperience = 0;
        std::optional<Practice> practice = Practise(stage, settings, &mission);
        for (int game = 0; game < settings.Games; ++game)
        {
            PlayGame(stage, settings, Bot::Style::Combine, settings.Seed + game, outcome, &mission,
                     practice ? &*practice : nullptr);
            const StageClearInfo* record =
                UserProfile::GameProfile()->GetStageClearInfo(stage.UniqueID);
            if (!record)
                continue;
            count += record->GetMissionClear(static_cast<int>(i));
            mostExperience = std::max(mostExperience, record->MaxEXP);
        }
        std::printf("    mission %d of %d  won %d  experience %lld  %s", count, settings.Games,
                    outcome.Wins, static_cast<long long>(mostExperience),
                    std::string(NameOf(mission.ObjectiveType)).c_str());
        PrintDefeats(outcome);
        if (settings.ShowsTraps)
            PrintThrough(outcome);
        std::fputs(outcome.Map.c_str(), stdout);
        std::fflush(stdout);
    }
}

void Print(const StageData& stage, Bot::Style style, const Outcome& outcome, bool showsTraps)
{
    const double games = outcome.Games;
    std::printf("%-22s %-8s won %d of %d  wave %4.1f of %4.1f  gold %6.0f earned %6.0f spent "
                "%6.0f left  lives %4.1f  exp %6.0f  %5.0f s  combo %.2f",
                stage.UniqueID.c_str(), style == Bot::Style::Pile ? "pile" : "combine",
                outcome.Wins, outcome.Games, outcome.Waves / games, outcome.WaveCount / games,
                outcome.GoldEarned / games, outcome.GoldSpent / games, outcome.GoldLeft / games,
                outcome.Lives / games, outcome.Experience / games, outcome.Seconds / games,
                outcome.Combo / std::max(outcome.Kills, 1));
    PrintDefeats(outcome);
    if (showsTraps)
        for (const auto& [type, kind] : outcome.Traps)
            std::printf("    %-20s %5.1f built for %6.0f gold  %6.1f kills  %7.0f damage  earned "
                        "%6.0f = %4.2f for each gold\n",
                        std::string(NameOf(type)).c_str(), kind.Count / games, kind.Price / games,
                        kind.Kills / games, kind.Damage / games, kind.Gold / games,
                        kind.Gold / std::max(kind.Price, 1.0));
    if (showsTraps)
        PrintThrough(outcome);
    std::fputs(outcome.Map.c_str(), stdout);
    std::fflush(stdout);
}

bool CanBePlayed(const StageData& stage)
{
    try
    {
        BattleScene::ReadLevel(stage);
        return true;
    }
    catch (const LevelError&)
    {
        return false; // it isn't drawn yet
    }
}
} // namespace

int main(int count, char** arguments)
try
{
    const std::vector<std::string> words(arguments + 1, arguments + count);
    if (std::ranges::count(words, "--help"))
    {
        std::fputs(Help, stdout);
        return 0;
    }
    const Settings settings = ReadSettings(words);
    Template::SetFolders({Resources::Root() / "templates"});
    OptionManager::Init();
    TextManager::Init();
    DataManager::Init();

    std::vector<const StageData*> stages;
    for (const std::string& name : settings.Stages)
    {
        stages.push_back(DataManager::GetStageData(name));
        if (!stages.back())
            throw std::runtime_error("there is no stage '" + name + "'");
    }
    if (stages.empty())
        for (const StageData& stage : DataManager::GetStageDatas())
            if (CanBePlayed(stage))
                stages.push_back(&stage);

    for (const StageData* stage : stages)
    {
        UserProfile::SelectedStageData = *stage;
        if (settings.ShowsWaves)
        {
            PrintWaves(*stage);
            continue;
        }
        if (settings.TriesMissions)
        {
            std::printf("%s\n", stage->UniqueID.c_str());
            TryForMissions(*stage, settings);
            continue;
        }
        for (Bot::Style style : settings.Styles)
        {
            Outcome outcome;
            std::optional<Practice> practice;
            if (style == Bot::Style::Combine)
                practice = Practise(*stage, settings);
            for (int game = 0; game < settings.Games; ++game)
                PlayGame(*stage, settings, style, settings.Seed + game, outcome, nullptr,
                         practice ? &*practice : nullptr);
            Print(*stage, style, outcome, settings.ShowsTraps);
        }
    }
    return 0;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "balance: %s\n", error.what());
    return 2;
}
