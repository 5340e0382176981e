// A battle on a drawn field, in which a rule is tried in five lines:
//
//     BattleFixture battle({"A000 9"});
//     battle.Build(TrapType::Spike, {2, 0});
//     Unit& peasant = battle.Spawn(UnitType::Peasant, {1, 0});
//     battle.Wait(3);
//     EXPECT_LT(peasant.HP(), peasant.MaxHP());
#pragma once

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "grid/FieldFixture.h"

// Owns a world with one battle in it. The constructor only lays out the field and lets one frame
// pass; managers come with Rule or RuleWaves, so units, traps and blows can be tried without them.
class BattleFixture
{
public:
    explicit BattleFixture(std::vector<std::string> rows, Routes routes = {{"A", "9"}})
        : BattleFixture(LevelOf(std::move(rows), std::move(routes)))
    {}
    explicit BattleFixture(FieldData level)
    {
        Place = &TheWorld.Battle().AddChild("Field");
        Battle::Build(*Place, std::move(level), 1);
        Wait(0.02f);
    }

    // Where somebody lets waves in, and the battle is won and lost.
    GameManager& Rule(std::vector<SpawnData> wave = {}) { return RuleWaves({std::move(wave)}); }
    // Turns each group into one wave. Difficulty is read here, so a test has to set it before.
    // Rule passes a single group, so even Rule() without spawns makes one wave, an empty one.
    GameManager& RuleWaves(std::vector<std::vector<SpawnData>> groups, float pause = 0) // seconds
    {
        Place->Add<TimeManager>();
        auto& spawner = Place->Add<SpawnManager>();
        auto& manager = Place->Add<GameManager>();
        manager.Init();
        StageWaves waves = {{}, {}, Difficulty, WaveGenerator(Difficulty, {})};
        waves.Played.Waves.emplace();
        for (auto& spawns : groups)
        {
            auto& wave = *waves.Played.Waves->emplace_back(std::make_shared<WaveData>());
            wave.Spawns = std::move(spawns);
            wave.PostDelay = pause;
            wave.WaveLength();
            wave.GenerateRouteCache();
        }
        waves.Played.GenerateRouteCache();
        spawner.Init(std::move(waves));
        return manager;
    }

    // Cells are {column, row}, and row 0 is the last string of the drawing: {6, 2} in Corridor
    // lies in the upper wall.
    Tile& At(Cell cell) const { return *Field::Instance()->GetTile(cell); }
    // A unit can be gone after its death; whoever asks for it later should hold a Ref, not this
    // reference.
    Unit& Spawn(UnitType type, Cell cell, int route = 0) const
    {
        return *Units::Spawn(type, At(cell).Position(), route);
    }
    Trap& Build(TrapType type, Cell cell, Facing facing = Facing::Down) const
    {
        return *Traps::Install(At(cell), type, facing, {});
    }
    void Wait(float seconds)
    {
        // Frames last 0.02 s. A rest below 0.001 s is only rounding and gets no frame of its own,
        // so Wait(0.1f) makes five.
        for (; seconds > 0.001f; seconds -= 0.02f)
            TheWorld.Frame(0.02);
    }

    World TheWorld;
    Object* Place;
    float Difficulty = 1; // of the stage, before somebody rules
};
