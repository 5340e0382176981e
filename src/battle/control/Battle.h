// The battle that is being fought; there is one at most. What belongs to a battle and to no part of
// it stands here.
#pragma once

#include "battle/BattleScreen.h"
#include "battle/control/stats/GameStats.h"
#include "engine/math/Random.h"
#include "engine/scene/Single.h"

#include <deque>
#include <functional>

struct FieldData;

class Battle : public Component, public Single<Battle>
{
public:
    // A place to fight on: the field with its ways, the crowd, creatures and traps. Whoever wants
    // a battle to be seen, timed, won and lost adds what does that.
    static Battle& Build(Object& place, FieldData level, std::int32_t seed,
                         const std::string& stage = {});
    void Init(std::int32_t seed) { _random = ::Random(seed); }

    // For what changes hit points, gold, targets, drops or places.
    static ::Random& Random() { return Instance()->_random; }
    static float Now() { return static_cast<float>(Time::Battle.Now); } // since the first wave
    // Whether the battle has begun. Where nobody calls waves, it always has.
    static bool IsRunning();

    // ------------------------------------------------------------------------------- numbers

    static const GameStats& Stats(); // plain ones where there is no battle
    static void SetStats(GameStats stats);
    static void ChangeStat(StatType type, StatChange change); // while the battle lasts

    // ----------------------------------------------------------------------------- listeners

    void AddScreen(BattleScreen& screen) { _screens.push_back(&screen); }
    void AddRelic(Relic& relic); // it is a screen as well
    static const std::vector<Ref<Relic>>& Relics();

    // Battle::Tell(&BattleScreen::OnGoldChanged, gold)
    template <class... Parameters, class... Args>
    static void Tell(void (BattleScreen::*what)(Parameters...), Args&&... args)
    {
        ForEachScreen([&](BattleScreen& screen) { (screen.*what)(args...); });
    }
    // Whether any of them says so.
    static bool Ask(bool (BattleScreen::*what)() const);

    // --------------------------------------------------------------------------------- blows

    // As long as one lasts, a creature is being hurt. HittableObject holds it.
    class Blow
    {
    public:
        Blow();
        ~Blow();
        Blow(const Blow&) = delete;
    };
    // What a blow leads to, as the bursting of the dead, comes when the outermost blow is over,
    // first come, first served; outside a blow at once. It may hold only numbers and Refs.
    static void AfterBlow(std::function<void()> deed);

    // What one activation lays upon a creature counts once, however often it hits.
    static int NextActivation() { return ++Instance()->_lastActivation; }

    // --------------------------------------------------------------------------------- quiet

    enum class Activity { Traps, Creatures, Headway, Count };
    static void NoteActivity(Activity whose); // a strike, or a step forward
    static float QuietTime(Activity whose);   // seconds since the last one
    // Machines may fire in vain, and people walk up and down, for ever. So it counts when the
    // battle last made headway: an enemy was gone, hurt as never before or nearer to his goal than
    // ever, or a thing that can break had suffered as never before.
    static bool IsStuck();

    Object& ParentOfShots();

protected:
    void Awake() override { Claim(*this); }
    void OnDestroy() override; // what it added to the player's levels ends with it

private:
    template <class F> static void ForEachScreen(F tell)
    {
        Battle* battle = Instance();
        if (!battle)
            return;
        // Those that come meanwhile are told from the next time on.
        for (std::size_t i = 0, count = battle->_screens.size(); i < count; ++i)
            if (BattleScreen* screen = battle->_screens[i].Get())
                tell(*screen);
    }

    ::Random _random = ::Random(0);
    GameStats _stats;
    std::vector<Ref<BattleScreen>> _screens;
    std::vector<Ref<Relic>> _relics;
    int _lastActivation = 0;
    int _blowDepth = 0;
    std::deque<std::function<void()>> _afterBlow;
    double _lastActivities[static_cast<int>(Activity::Count)] = {}; // in game time
    Ref<Object> _shots;
};
