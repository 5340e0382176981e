/*
 * Plays whole battles without a screen and gathers their results in an Outcome. A game has two
 * halves: Scout runs a battle of its own to learn the ways and to choose a deck, then Fight builds
 * the stage anew and lets the bot play it to the end, while a Ledger listens and notes earnings
 * and wear. An Outcome adds up over the games it is passed to. Practise plays many games to find a
 * good deck, and FindLimit makes the enemies stronger or weaker from game to game until it knows
 * how much the player can bear.
 */
#include "balance/Game.h"

#include "balance/Player.h"
#include "balance/Report.h"
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/expansion/LairGrowth.h"
#include "battle/level/LevelSource.h"
#include "battle/traps/Traps.h"
#include "battle/units/Unit.h"
#include "data/DataManager.h"
#include "data/types/DamageSources.h"
#include "engine/core/Format.h"
#include "engine/scene/World.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "scenes/battle/BattleScene.h"

#include <cmath>

namespace
{
// Notes for whom the dead are thanked.
class Ledger : public Component, public BattleScreen
{
public:
    // Only the address is kept, so the Outcome must outlive the battle.
    void Init(Outcome& outcome) { _outcome = &outcome; }

    void OnUnitDied(const UnitDeath& death) override
    {
        if (death.Who.Side() != SideType::Enemy)
            return;
        // Whoever gets through the portal is counted by wave, from 1, and by type, and is no kill.
        if (death.Reason == UnitDeathReason::EnterPortal)
        {
            ++_outcome->Through[{SpawnManager::Instance()->CurrentWave() + 1, death.Who.GetType()}];
            return;
        }
        ++_outcome->Kills;
        _outcome->Combo += death.Combo;
        // A fall is credited to the trap that last pushed the victim, whatever the damage source
        // says. Without such a trap the source decides, and its index is read as a TrapType only
        // after IsTrap has agreed. A bounty of 5 with a combo of 2 earns the trap 7.
        const Trap* thrower =
            death.Reason == UnitDeathReason::Fall ? death.Who.LastKnockbackTrap() : nullptr;
        if (thrower || DamageSources::IsTrap(death.DamageSourceIndex))
            _outcome
                ->Traps[thrower ? thrower->GetType()
                                : static_cast<TrapType>(death.DamageSourceIndex)]
                .Gold += death.Who.Bounty() + static_cast<float>(death.Combo);
    }
    // A trap that goes during the battle is noted now, since the round at the end finds only those
    // that still stand.
    void OnTrapRemoved(Trap& trap) override { Note(trap); }
    // What traps have counted goes to the profile right after.
    void OnPhaseChanged(BattleState state) override
    {
        if (state == BattleState::Won || state == BattleState::Lost)
            Traps::ForEach([this](const Trap& trap) { Note(trap); });
    }

    // Games is raised only when a fight is over, so it serves here as the index of the running
    // one. Each wave overwrites the entry of the wave before: a thing with 70 of 100 HP has lost
    // 30. Once it is dead, its last entry stays.
    void OnWaveStarted(int, bool) override
    {
        ForEachThing([&](const Decoration_Destroyable& thing, Wear& wear) {
            wear.MaxHP = thing.MaxHP();
            if (!thing.IsDead())
                wear.Lost[_outcome->Games] = thing.MaxHP() - thing.HP();
        });
    }
    void OnDecorationDestroyed(TileBase& tile) override
    {
        ForEachThing([&](const Decoration_Destroyable& thing, Wear& wear) {
            if (thing.InstalledTile() == &tile && thing.IsDead())
                wear.BrokenIn.push_back(SpawnManager::Instance()->CurrentWave() + 1);
        });
    }

    bool ChoosesRooms() const override { return true; }
    // Nobody sits at the screen to choose, so the bot's pick is handed over at once.
    void OnLairOpened() override { LairGrowth::Instance()->Choose(*Bot::ChooseRoom().Room); }

private:
    // Of the level. What came during the battle has no type.
    template <class F> void ForEachThing(F visit)
    {
        // The key is made of type, row and column, such as "Door 3, 5", so the same thing is found
        // again in the next game and its wear is gathered in one place.
        for (const Decoration_Destroyable* thing :
             Field::Instance()->ParentOfDecorations().GetAllInChildren<Decoration_Destroyable>())
            if (const DecorationData& data = thing->Data(); !data.Type.empty())
                visit(*thing,
                      _outcome->Things[Format("{0} {1}, {2}", data.Type, data.Row, data.Col)]);
    }
    void Note(const Trap& trap) const
    {
        if (trap.IsPrebuilt() || !trap.Data())
            return;
        Earnings& kind = _outcome->Traps[trap.GetType()];
        ++kind.Count;
        kind.Price += trap.SpentGold();
        // Both statistics are divided by ten. For kills the rest is dropped, for damage it is
        // kept: 45 gives 4 kills, but 4.5 damage.
        kind.Kills += static_cast<int>(trap.GetStat(TrapCommonStatKey::Kill)) / 10;
        kind.Damage += static_cast<double>(trap.GetStat(TrapCommonStatKey::Damage)) / 10;
    }

    Outcome* _outcome = nullptr;
};

// Traps by the first two letters of their names.
std::string DrawMap()
{
    std::string map;
    const Field& field = *Field::Instance();
    // The highest row is printed first, and each tile takes two characters, so that the columns
    // stay in line. The first condition that fits wins: a trap hides whatever its tile is
    // otherwise.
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
    Ways::Traffic Traffic, Air;
    std::vector<TrapType> Deck;
    bool ClosesWays = true; // with barricades that are free
};

int CountBarricades()
{
    int count = 0;
    Traps::ForEach([&](const Trap& trap) { count += trap.GetType() == TrapType::Barricade; });
    return count;
}

// Lets the first wave walk through, notes its ways, and chooses what to build there. Where it
// breaks the barricades at once, they aren't worth much: then it comes once more, and finds none.
Scouted Scout(const StageData& stage, const Bot& bot, int seed, std::size_t beltSize,
              float curiosity, bool closesWays = true)
{
    constexpr double FrameTime = 0.1, Length = 45; // seconds
    Scouted scouted;
    scouted.ClosesWays = closesWays;
    bool areBroken = false;
    {
        // This world lives only inside the block, so it is gone before another scouting or the
        // fight builds its own.
        World world;
        BattleScene::BuildRules(world.Battle().AddChild("Field"), LevelSource::LevelOf(stage),
                                stage, seed);
        world.Frame(FrameTime);
        Bot::PlacePortals();
        world.Frame(FrameTime); // ways are found anew
        // What is learnt here stays in the copy; the caller's bot is told separately, in Fight.
        Bot guide = bot;
        if (closesWays)
            guide.CloseWays();
        const int barricades = CountBarricades();
        world.Frame(FrameTime);
        GameManager::Instance()->StartBattle();
        Ways::Traffic walkers;
        int looks = 0;
        while (Battle::Now() < Length && !GameManager::Instance()->IsOver())
        {
            world.Frame(FrameTime);
            looks += Ways::Look(scouted.Traffic);
            Ways::Look(walkers, &scouted.Air);
        }
        // Turns sums into averages for one look: 30 sightings in 60 looks become 0.5. If there
        // were no looks, the divisor is 1.
        for (Ways::Traffic* seen : {&scouted.Traffic, &scouted.Air})
            for (auto& [cell, count] : *seen)
                count /= static_cast<float>(std::max(looks, 1));
        guide.Expect(scouted.Traffic);
        if (curiosity > 1)
            guide.BeExperienced(scouted.Air);
        scouted.Deck = guide.ChooseDeck(beltSize, Random(seed), curiosity);
        areBroken = CountBarricades() < barricades;
    }
    // The second run never calls CloseWays, and its answer carries ClosesWays as false, so that
    // Fight leaves the barricades out as well.
    return areBroken ? Scout(stage, bot, seed, beltSize, curiosity, false) : scouted;
}

// Gives gold for stronger enemies, who are worth more: in the first half of the battle, once he has
// defences. Answers whether he saves for it.
bool SaveForSacrifice(GameManager& battle, int most)
{
    constexpr int Price = 1000;
    const int made = static_cast<int>(battle.SacrificeDifficulty);
    const SpawnManager& spawner = *SpawnManager::Instance();
    // Spreads the sacrifices evenly over the first half. With 20 waves and 4 sacrifices they fall
    // due at waves 2, 5, 7 and 10, as CurrentWave counts them. The divisor is at least 1 because
    // this is reckoned before it is known whether any are wanted.
    const int due = spawner.WaveCount() * (made + 1) / (2 * std::max(most, 1));
    if (made >= most || spawner.CurrentWave() < due)
        return false;
    // True makes Fight skip the bot's turn, so that the gold isn't spent on something else.
    // Exactly 1000 isn't enough yet: some gold has to remain after the payment.
    if (battle.WholeGold() <= Price)
        return true;
    battle.AddGold(-Price, GoldChangeReason::Sacrifice);
    ++battle.SacrificeDifficulty;
    return false;
}

struct Attempt
{
    // Only a reference, so the scouting result must live until the fight is over.
    const Scouted& Seen;
    const StageMissionData* Mission = nullptr;
    bool IsExperienced = false;
};

// To its end, in the profile that is open.
void Fight(const StageData& stage, const Settings& settings, Bot bot, int seed, Outcome& outcome,
           const Attempt& attempt)
{
    constexpr double FrameTime = 0.1, BetweenDeeds = 2, Longest = 3600; // seconds
    World world;
    Object& place = world.Battle().AddChild("Field");
    BattleScene::BuildRules(place, LevelSource::LevelOf(stage), stage, seed);
    // Health is a factor, and the change is what it differs from 1: 1.25 passes 0.25, and 1
    // changes nothing. It is set before the first frame runs.
    Battle::Instance()->ChangeStat(StatType::HP, {settings.Health - 1, 0});
    auto& ledger = place.Add<Ledger>(outcome);
    Battle::Instance()->AddScreen(ledger);
    GameManager& battle = *GameManager::Instance();
    battle.AddGold(static_cast<float>(settings.Gold), GoldChangeReason::StartGold);
    const int waves = SpawnManager::Instance()->WaveCount();
    world.Frame(FrameTime);

    Bot::PlacePortals();
    world.Frame(FrameTime); // ways are found anew
    if (attempt.Seen.ClosesWays)
        bot.CloseWays();
    world.Frame(FrameTime);
    bot.Keep(settings.Pace);
    bot.Expect(attempt.Seen.Traffic);
    if (attempt.Mission)
        bot.TryFor(*attempt.Mission);
    if (attempt.IsExperienced)
        bot.BeExperienced(attempt.Seen.Air);
    double nextDeed = 0;
    // The limit of time ends a battle that neither side can finish. As nextDeed starts at 0, the
    // bot acts before the first frame of this loop.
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

    if (settings.ShowsMap)
        outcome.Map = DrawMap();
    ++outcome.Games;
    outcome.Wins += battle.State() == BattleState::Won;
    outcome.Waves += SpawnManager::Instance()->CurrentWave() + 1;
    // Whatever isn't won is entered as lost, even a battle that was stopped by the limit of time.
    if (battle.State() != BattleState::Won)
        outcome.LostIn.push_back(SpawnManager::Instance()->CurrentWave() + 1);
    outcome.WaveCount += waves;
    outcome.Experience += static_cast<double>(battle.Experience());
    outcome.GoldEarned += battle.Record.GoldEarned;
    outcome.GoldSpent += battle.Record.GoldSpent;
    outcome.GoldLeft += battle.Gold();
    outcome.Purses.push_back(battle.Gold());
    outcome.Lives += std::max(battle.Life(), 0);
    outcome.Seconds += Battle::Now();
}
} // namespace

// The belt is given, so the deck that Scout chooses is ignored; only the traffic and the verdict
// on barricades are used. The belt is copied into the bot because its size is still needed
// afterwards.
void PlayWithBelt(const StageData& stage, const Settings& settings, std::vector<TrapType> belt,
                  int seed, Outcome& outcome)
{
    const Bot bot(Bot::Style::Combine, belt);
    const Scouted scouted = Scout(stage, bot, seed, belt.size(), 1);
    Fight(stage, settings, bot, seed, outcome, {scouted});
}

void PlayGame(const StageData& stage, const Settings& settings, Bot::Style style, int seed,
              Outcome& outcome, const StageMissionData* mission, Practice* practice)
{
    Player player = Player::Before(stage, settings, seed);
    if (mission)
        player.PrepareFor(*mission, stage, practice ? practice->Runes : 0);
    Bot scout(style, player.Traps);
    scout.Prefer(player.Favourites);
    if (mission)
        scout.TryFor(*mission);
    constexpr float Curious = 3;
    // An empty deck means that this game has to find one. With a deck already there, Scout still
    // runs for the ways, but its choice is dropped.
    const bool isTrying = practice && practice->Deck.empty();
    std::size_t beltSize = style == Bot::Style::Pile ? 1 : player.BeltSize;
    // The seed takes away up to half of the belt: of 8 places it leaves 4 to 8, and a single place
    // always stays.
    if (isTrying) // a few kinds, well chosen, may be worth more than many
        beltSize -= static_cast<std::size_t>(seed) % (beltSize / 2 + 1);
    const Scouted scouted = Scout(stage, scout, seed, beltSize, isTrying ? Curious : 1);
    player.Choose(practice && !isTrying ? practice->Deck : scouted.Deck, settings.Mastery);
    if (settings.ShowsTraps && seed == settings.Seed)
        Introduce(player);
    // A second bot is needed, because the scout was made with all the player's traps, before the
    // deck was chosen.
    Bot bot(style, player.Traps);
    bot.Prefer(player.Favourites);
    Fight(stage, settings, bot, seed, outcome, {scouted, mission, practice != nullptr});
    if (isTrying)
        practice->Deck = player.Traps;
}

// Also the mark at which Practise stops trying.
static constexpr float Fulfilled = 1000;

// Missions first, then victory, then lives, then how far he got.
static float RateTry(const StageData& stage, const StageMissionData* mission,
                     const Outcome& outcome)
{
    const StageMissionDataGroup* group = DataManager::GetStageMissionData(stage.UniqueID);
    const StageClearInfo* record = UserProfile::GameProfile()->GetStageClearInfo(stage.UniqueID);
    // The mission must point into the data of this very stage, because its distance from the first
    // entry is its index: the third one gives 2. Without a mission or a record nothing counts as
    // fulfilled.
    const bool isFulfilled =
        mission && record &&
        record->GetMissionClear(static_cast<int>(mission - group->Datas.data()));
    return Fulfilled * isFulfilled + 100.0f * static_cast<float>(outcome.Wins) +
           static_cast<float>(outcome.Lives + outcome.Waves / outcome.WaveCount);
}

std::optional<Practice> Practise(const StageData& stage, const Settings& settings,
                                 const StageMissionData* mission)
{
    constexpr int Tries = 24, FirstSeed = 1000;
    if (settings.StagesMore == 0 && settings.Lives == 0)
        return {};
    Practice best;
    for (int i = 0; i < Tries && best.Success < Fulfilled; ++i)
    {
        Practice next;
        // Gives 0, 1, 0, 3, 0, 5 and so on, so that later tries carry more runes, but every second
        // one none.
        next.Runes = i % 2 * i; // every other time the mildest
        Outcome outcome;
        // The seeds start far above settings.Seed, so the tries never introduce the player. Each
        // try has an Outcome of its own, or its rating would include the games before.
        PlayGame(stage, settings, Bot::Style::Combine, FirstSeed + settings.Seed + i, outcome,
                 mission, &next);
        next.Success = RateTry(stage, mission, outcome);
        if (next.Success > best.Success)
            best = next;
    }
    return best;
}

// Whoever wins meets stronger visitors next time, and whoever loses weaker ones: soon the games lie
// on both sides of what he can bear.
std::pair<float, Outcome> FindLimit(const StageData& stage, Settings settings)
{
    constexpr float Wide = 0.25f, Narrow = 0.1f, Most = 3; // steps and end of the scale, as powers
    std::optional<Practice> practice = Practise(stage, settings);
    Outcome outcome;
    float power = 0, sum = 0, step = Wide;
    int counted = 0;
    for (int game = 0; counted < settings.Games; ++game)
    {
        const int winsBefore = outcome.Wins;
        // The power is a logarithm, so equal steps multiply the health by equal factors: 0 means
        // 1, 0.25 about 1.28, and 3 about 20.
        settings.Health = std::exp(power);
        PlayGame(stage, settings, Bot::Style::Combine, settings.Seed + game, outcome, nullptr,
                 practice ? &*practice : nullptr);
        const bool hasWon = outcome.Wins > winsBefore;
        power += hasWon ? step : -step;
        // Counting begins once there has been both a victory and a defeat. If one of them never
        // comes, leaving the scale starts it instead, or the loop wouldn't end. Games before that
        // add to the outcome, but not to the limit.
        if ((outcome.Wins > 0 && !outcome.LostIn.empty()) || std::abs(power) > Most)
        {
            step = Narrow;
            sum += power;
            ++counted;
        }
    }
    // The mean is taken of the powers and only then turned back into a factor. For two counted
    // games, win, win, loss, win leads to 0.25, 0.5, 0.25 and 0.35; the last two count, their mean
    // is 0.3, and the limit about 1.35. At least one game must be asked for, as the sum is divided
    // by their number.
    return {std::exp(sum / static_cast<float>(counted)), outcome};
}
