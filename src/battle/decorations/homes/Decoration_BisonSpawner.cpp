#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/decorations/Decoration.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

// A gong beside the cave from which bison run. One stroke calls the whole herd; after that, none
// comes any more.
class Decoration_BisonSpawner : public Decoration
{
public:
    static void Describe(Fields& field)
    {
        Decoration::Describe(field);
        field("animator", &Decoration_BisonSpawner::_animator);
    }

    bool IsActivated() const override { return _isStruck; }
    bool BlocksTile() const override { return true; } // one walks past it, but builds nothing there

    bool OnClick() override
    {
        if (std::exchange(_isStruck, true))
            return false; // one stroke is all it has
        Sound::Play("gong_big", Position());
        _animator->PlayFromStart("Skill");
        StartRoutine(Coroutine_Stampede());
        return true;
    }

protected:
    void Start() override
    {
        if (FlowField* ways = Ways())
        {
            ways->Enabled = true;
            ways->Recompute();
            StartRoutine(Coroutine_Run());
        }
    }

private:
    FlowField* Ways() const
    {
        return Field::Instance()->Paths().GetFlowField(Data().SpawnerRouteIndex);
    }

    float Interval() const // seconds; a missing one is the usual one
    {
        constexpr float Shortest = 0.1f, Usual = 4;
        return Data().SpawnerInterval < Shortest ? Usual : Data().SpawnerInterval;
    }

    void Release() const
    {
        constexpr float Spread = 0.06f; // units
        Random& random = Battle::Random();
        const Vec2 offset = {random.Range(-Spread, Spread), random.Range(-Spread, Spread)};
        Units::Spawn(UnitType::Bison, Position() + offset, Data().SpawnerRouteIndex);
    }

    Routine Coroutine_Run()
    {
        for (;;)
        {
            const GameManager* manager = GameManager::Instance();
            const SpawnManager* spawner = SpawnManager::Instance();
            if (!manager || (manager->IsStarted() && !manager->IsOver() && spawner &&
                             !spawner->IsSpawnFinished()))
                Release();
            co_await GameSeconds(Interval());
        }
    }

    // It has as many as would come in its time.
    Routine Coroutine_Stampede()
    {
        constexpr float Shortest = 10, Between = 0.5f, Afterwards = 5; // seconds
        for (float left = std::max(Data().FloatProperty, Shortest); left > 0; left -= Interval())
        {
            Release();
            co_await GameSeconds(Between);
        }
        co_await GameSeconds(Afterwards);
        // One that a level puts there without rails runs the way of its visitors.
        if (FlowField* ways = Ways();
            ways && Data().SpawnerRouteIndex >= PathfindingManager::SPECIAL_BISON)
            ways->Enabled = false;
        GetObject().Destroy();
    }

    Ref<Animator> _animator;
    bool _isStruck = false;
};
COMPONENT(Decoration_BisonSpawner);
