#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/expansion/LairGrowth.h"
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
#include "scenes/battle/BattleScene.h"
#include "ui/battle/menus/TrapOffers.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>

namespace
{
// Somebody who builds whatever comes to hand wherever it fits, also what only throws, pulls, holds
// and fences in. He breaks nests when he is told to, and his portal lets everybody pass.
class BattleByLot
{
public:
    BattleByLot(const StageData& stage, int seed) : _dice(seed)
    {
        UserProfile::SelectedStageData = stage;
        Object& place = _world.Battle().AddChild("Field");
        BattleScene::BuildRules(place, LevelSource::LevelOf(stage), stage, seed);
        Battle::Instance()->AddScreen(place.Add<FirstRoom>());
        _world.Frame(0.1);
        PlacePortals();
        _world.Frame(0.1);
        GameManager::Instance()->AddGold(1e6f, GoldChangeReason::Cheat);
        Story = Format("{0}, {1}:", stage.UniqueID, seed);
        Build();
    }

    // Whether it was over in twice the time that its waves took.
    bool EndsInTime()
    {
        constexpr float LastWalk = 150; // seconds; the way of those who came last
        GameManager& battle = *GameManager::Instance();
        const SpawnManager& spawner = *SpawnManager::Instance();
        battle.StartBattle();
        for (; !battle.IsOver(); _world.Frame(0.1))
        {
            battle.SetLife(1000);
            if (!spawner.IsSpawnFinished())
                WavesTook = Battle::Now();
            else if (Battle::Now() > 2 * WavesTook + LastWalk)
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
    struct FirstRoom : Component, BattleScreen
    {
        bool ChoosesRooms() const override { return true; }
        void OnLairOpened() override
        {
            LairGrowth& lair = *LairGrowth::Instance();
            lair.Choose(lair.Options()[0].Candidates[0]);
        }
    };

    void PlacePortals()
    {
        const Field& field = *Field::Instance();
        const auto isFree = [](const TileBase* tile) {
            return tile && tile->GetType() == TileType::Floor && tile->IsPassable() &&
                   !tile->IsStartingPoint;
        };
        while (!field.InstallablePortalDatas().empty())
            if (Tile& tile = *_dice.Item(field.Tiles());
                isFree(&tile) && std::ranges::all_of(tile.ConnectedTiles(), isFree))
                GameManager::Instance()->InstallPortal(tile);
    }

    void Build()
    {
        GameManager& battle = *GameManager::Instance();
        std::vector<TrapType> belt = {TrapType::Barricade};
        for (int i = _dice.Range(2, 6); i > 0; --i)
            belt.push_back(_dice.Item(GameConstants::OrderedTrapList));
        for (TrapType type : belt)
            Story += " " + std::string(NameOf(type));
        for (int tries = _dice.Range(500, 3000); tries > 0; --tries)
        {
            const TrapType type = _dice.Item(belt);
            const TrapData& kind = *DataManager::GetTrapData(type);
            Tile& tile = *_dice.Item(Field::Instance()->Tiles());
            if (tile.InstalledTrap() || !TrapOffers::Fits(kind, tile))
                continue;
            const std::vector<Facing> turns = TrapOffers::Turns(kind, tile);
            const Facing turn = turns.empty() ? Facing::Down : _dice.Item(turns);
            Trap* trap = kind.UseRotateDirection
                             ? battle.InstallTrap(tile, type, Facing::Down, turn)
                             : battle.InstallTrap(tile, type, turn);
            for (int tier = 1; trap && tier <= _dice.Next(4); ++tier)
                battle.BuyTrait(*trap, tier, _dice.Next(3));
        }
    }

    static void BreakNests()
    {
        for (auto* thing : Field::Instance()->GetObject().GetAllInChildren<Decoration_Destroyable>())
            if (thing->Data().Type == "Spawner" && !thing->IsDead())
                thing->Hittable().Damage({.Damage = 1e6f});
    }

    Random _dice;
    World _world;
};
} // namespace

// However machines stand, nobody is besieged for ever.
TEST(BattlesByLot, ComeToAnEnd)
{
    const char* wish = std::getenv("BATTLES_BY_LOT"); // for a long night
    const int count = wish ? std::atoi(wish) : 6;
    const char* first = std::getenv("FIRST_BATTLE");
    SamplePlayer::OpenCampaign();
    const auto& stages = DataManager::GetStageDatas();
    for (int seed = first ? std::atoi(first) : 1, last = seed + count; seed < last; ++seed)
    {
        BattleByLot battle(stages[static_cast<std::size_t>(seed) % stages.size()], seed);
        const bool isInTime = battle.EndsInTime();
        EXPECT_TRUE(isInTime) << battle.Story << battle.WhoIsLeft();
        if (wish)
            std::cout << battle.Story << " | " << battle.WavesTook << " " << Battle::Now()
                      << std::endl;
    }
    UserProfile::InitForTitle();
}
