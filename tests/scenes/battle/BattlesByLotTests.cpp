/*
 * Fights battles with traps strewn by a seeded dice and checks that each comes to an end.
 * BattleByLot sets up field and managers in a bare world, places portals, then builds; EndsInTime
 * plays in steps of a tenth of a second until the battle is over or too much time has passed. The
 * managers are reached through Instance(), so one battle stands at a time and its order of setup
 * matters. The seed picks the stage as well as the dice, and Story tells both when a run fails.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/control/waves/StageWaves.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/grid/Field.h"
#include "battle/level/LevelSource.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "data/traps/TrapData.h"
#include "engine/core/Format.h"
#include "engine/scene/World.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "ui/battle/menus/TrapOffers.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <sstream>

namespace
{
// Somebody who builds whatever comes to hand wherever it fits, most of all what throws, pulls,
// holds and fences in. His lives don't end. Bosses, and nests after the last wave, he breaks
// himself.
class BattleByLot
{
public:
    // The order matters. The field must stand before the waves are worked out from it, and the
    // portals go in before the traps take up the floor. Story is set before Build, which appends
    // the belt to it. The gold is lent for building only, and what remains is taken away again.
    BattleByLot(const StageData& stage, int seed, std::size_t mostWaves) : _dice(seed)
    {
        UserProfile::SelectedStageData = stage;
        Object& place = _world.Battle().AddChild("Field");
        Battle::Build(place, LevelSource::LevelOf(stage), seed, stage.UniqueID);
        place.Add<TimeManager>();
        auto& spawner = place.Add<SpawnManager>();
        place.Add<GameManager>().Init();
        spawner.Init(LastWavesOf(stage, mostWaves));
        _world.Frame(0.1);
        PlacePortals();
        _world.Frame(0.1);
        GameManager::Instance()->AddGold(1e6f, GoldChangeReason::Cheat);
        Story = Format("{0}, {1}:", stage.UniqueID, seed);
        Build();
        GameManager::Instance()->AddGold(-GameManager::Instance()->Gold(),
                                         GoldChangeReason::Cheat); // which may be the goal
    }

    // Weak machines take their time with the last ones, but not for ever.
    bool EndsInTime()
    {
        constexpr float Enough = 600;      // seconds, once all waves are out
        constexpr float BossShare = 0.01f; // of all hit points, ten times a second
        GameManager& battle = *GameManager::Instance();
        battle.StartBattle();
        // The world steps after the body, so life is filled up and the boss is hurt before every
        // tenth of a second.
        for (; !battle.IsOver(); _world.Frame(0.1))
        {
            battle.SetLife(1000);
            if (Unit* boss = Units::CurrentBoss())
                boss->Damage({.Damage = boss->MaxHP() * BossShare});
            // The time is carried along until the last wave is out and then stands still. If that
            // was at 200 seconds, the battle is given up after 800.
            if (!SpawnManager::Instance()->IsSpawnFinished())
                WavesTook = Battle::Now();
            else if (Battle::Now() > WavesTook + Enough)
                return false;
            else
                BreakNests();
        }
        return true;
    }

    std::string WhoIsLeft() const
    {
        std::string all;
        for (const Ref<Unit>& unit : Units::All(SideType::All))
            if (unit && unit->CountsAsEnemy())
                all += Format(" {0} at {1:0.0}, {2:0.0} ({3})", NameOf(unit->GetType()),
                              unit->Position().X, unit->Position().Y, NameOf(unit->State()));
        return all;
    }

    std::string Story;
    float WavesTook = 0;

private:
    static StageWaves LastWavesOf(const StageData& stage, std::size_t most)
    {
        StageWaves waves =
            StageWaves::Of(stage, Field::Instance()->GetFieldData(), Battle::Stats());
        // Cuts from the front, so the last waves remain: of 20 waves with a limit of 4, the first
        // 16 go. A shorter list stays whole.
        if (auto& all = waves.Played.Waves; all && all->size() > most)
            all->erase(all->begin(), all->end() - static_cast<std::ptrdiff_t>(most));
        return waves;
    }

    void PlacePortals()
    {
        const Field& field = *Field::Instance();
        const auto isFree = [](const TileBase* tile) {
            return tile && tile->GetType() == TileType::Floor && tile->IsPassable() &&
                   !tile->IsStartingPoint;
        };
        // Tries tiles at random until no portal is left to install. The tile and all its
        // neighbours must be free floor, and a missing neighbour counts as not free. The field has
        // to offer such places, for the loop has no other end.
        while (!field.InstallablePortalDatas().empty())
            if (Tile& tile = *_dice.Item(field.Tiles());
                isFree(&tile) && std::ranges::all_of(tile.ConnectedTiles(), isFree))
                GameManager::Instance()->InstallPortal(tile);
    }

    void Build()
    {
        constexpr std::array Holding = {
            TrapType::Push,    TrapType::Wind,         TrapType::Spring, TrapType::Spin,
            TrapType::Chain,   TrapType::Lure,         TrapType::Tar,    TrapType::Blackhole,
            TrapType::Harpoon, TrapType::Spawner_Demon};
        GameManager& battle = *GameManager::Instance();
        std::vector<TrapType> belt = {TrapType::Barricade};
        // Three picks in four come from Holding, the fourth from all traps. A type may come twice
        // and is then built more often.
        for (int i = _dice.Next(1, 5); i > 0; --i)
            belt.push_back(_dice.OneIn(4) ? _dice.Item(GameConstants::OrderedTrapList)
                                          : _dice.Item(Holding));
        for (TrapType type : belt)
            Story += " " + std::string(NameOf(type));
        int left = _dice.Next(8, 48);
        // The tries are limited because a small field may have no room for all that the dice asked
        // for.
        for (int tries = 0; left > 0 && tries < 3000; ++tries)
        {
            const TrapType type = _dice.Item(belt);
            const TrapData& kind = *DataManager::GetTrapData(type);
            Tile& tile = *_dice.Item(Field::Instance()->Tiles());
            if (tile.InstalledTrap() || !TrapOffers::Fits(kind, tile))
                continue;
            const std::vector<Facing> turns = TrapOffers::Turns(kind, tile);
            const Facing turn = turns.empty() ? Facing::Down : _dice.Item(turns);
            // Kinds with UseRotateDirection take the turn as an extra argument and face down
            // otherwise; for the others the turn is the facing itself.
            Trap* trap = kind.UseRotateDirection
                             ? battle.InstallTrap(tile, type, Facing::Down, turn)
                             : battle.InstallTrap(tile, type, turn);
            // Counts only what was really built, since a refused trap comes back as null.
            left -= trap != nullptr;
            // Tiers are bought in order, and before each there is one chance in four to stop. All
            // three are tried for about 42 of 100 traps (27/64).
            for (int tier = 1; trap && tier <= 3 && !_dice.OneIn(4); ++tier)
                battle.BuyTrait(*trap, tier, _dice.Next(3));
        }
    }

    static void BreakNests()
    {
        for (auto* thing :
             Field::Instance()->GetObject().GetAllInChildren<Decoration_Destroyable>())
            if (thing->Data().Type == "Spawner" && !thing->IsDead())
                thing->Hittable().Damage({.Damage = thing->MaxHP()});
    }

    // Every choice draws from this one in turn. One more draw anywhere changes all that follows,
    // and the known seeds then give other battles.
    Random _dice;
    World _world;
};
} // namespace

// However machines stand, nobody is besieged for ever. Without Battle::IsStuck the last one would
// be. Others play all their waves, for a long night: BATTLES_BY_LOT="$(seq 300)".
TEST(BattlesByLot, ComeToAnEnd)
{
    constexpr std::size_t Few = 4, All = 10000; // the strongest waves come last
    const char* wish = std::getenv("BATTLES_BY_LOT");
    SamplePlayer::OpenCampaign();
    std::vector<StageData> stages = DataManager::GetStageDatas();
    // One grows and waits for its rooms, one has a boss whom no blow kills.
    std::erase_if(stages, [](const StageData& stage) {
        return stage.IsRoguelikeExpansionMode || stage.UniqueID == "ThePeak";
    });
    std::istringstream seeds(wish ? wish : "4 17 97 194");
    // Reads numbers until the text ends or something else than a number comes.
    for (int seed; seeds >> seed;)
    {
        // The stage is the remainder of the seed, so adding or removing a stage gives the same
        // seed another battle. Each battle is gone before the next one is set up.
        BattleByLot battle(stages[static_cast<std::size_t>(seed) % stages.size()], seed,
                           wish ? All : Few);
        // The message is put together only on failure and after the battle, so it lists the
        // enemies that were still there at the end.
        EXPECT_TRUE(battle.EndsInTime()) << battle.Story << battle.WhoIsLeft();
        if (wish)
            std::cout << battle.Story << " | " << battle.WavesTook << ", " << Battle::Now() << ", "
                      << NameOf(GameManager::Instance()->State()) << ", stuck " << Battle::IsStuck()
                      << battle.WhoIsLeft() << std::endl;
    }
    UserProfile::InitForTitle();
}
