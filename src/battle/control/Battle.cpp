/*
 * Sets up a place to fight on and keeps what one battle shares: numbers, listeners, relics, the
 * queue of deeds after a blow and the times of the last activities. Most calls are static and go
 * through the single instance; some fall back where there is none, while others, as SetStats and
 * QuietTime, need it. Changes of the numbers end in Traps::Refresh, so the traps follow them.
 */
#include "battle/control/Battle.h"

#include "battle/control/GameManager.h"
#include "battle/control/relics/Relic.h"
#include "battle/control/stats/Outlook.h"
#include "battle/decorations/LevelObjects.h"
#include "battle/grid/Field.h"
#include "battle/pathfinding/DynamicObstacleManager.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "engine/scene/World.h"
#include "profile/UserProfile.h"

Battle& Battle::Build(Object& place, FieldData level, std::int32_t seed, const std::string& stage)
{
    auto& battle = place.Add<Battle>(seed);
    place.GetWorld().IsBattleOn = true; // where somebody calls waves, he begins it
    place.Add<DynamicObstacleManager>();
    place.Add<Units>();
    place.Add<Traps>();
    auto& field = place.Add<Field>();
    field.Init(std::move(level), stage);
    InstallLevelObjects(field);
    return battle;
}

void Battle::OnDestroy()
{
    if (UserProfile* profile = UserProfile::Instance())
        profile->ForgetBattle();
}

bool Battle::IsRunning()
{
    const GameManager* manager = GameManager::Instance();
    return Instance() && (!manager || manager->IsStarted());
}

// Without a battle the current Outlook stands in, and without that a GameStats with its defaults.
// The reference may point to another object once a battle begins or ends.
const GameStats& Battle::Stats()
{
    static const GameStats Plain;
    return Instance() ? Instance()->_stats : Outlook::Current() ? *Outlook::Current() : Plain;
}

void Battle::SetStats(GameStats stats)
{
    Instance()->_stats = std::move(stats);
    Traps::Refresh();
}

void Battle::ChangeStat(StatType type, StatChange change)
{
    Instance()->_stats.Add(type, change);
    Traps::Refresh();
}

void Battle::AddRelic(Relic& relic)
{
    _relics.push_back(&relic);
    AddScreen(relic);
    Tell(&BattleScreen::OnRelicsChanged);
}

const std::vector<Ref<Relic>>& Battle::Relics()
{
    static const std::vector<Ref<Relic>> None;
    return Instance() ? Instance()->_relics : None;
}

// After the first yes the remaining screens are passed over without being asked.
bool Battle::Ask(bool (BattleScreen::*what)() const)
{
    bool isSaid = false;
    ForEachScreen([&](const BattleScreen& screen) { isSaid = isSaid || (screen.*what)(); });
    return isSaid;
}

Battle::Blow::Blow()
{
    if (Battle* battle = Instance())
        ++battle->_blowDepth;
}

// The depth stays at 1 while the queue is worked off. A blow struck by a deed thus reaches 2, and
// its end leaves the queue to this loop instead of nesting another.
Battle::Blow::~Blow()
{
    Battle* battle = Instance();
    if (!battle)
        return;
    // What they lead to in turn joins the same queue, so two hundred explosions are a loop.
    while (battle->_blowDepth == 1 && !battle->_afterBlow.empty())
    {
        // Taken out before it runs, since the deed may itself append to the queue.
        const std::function<void()> deed = std::move(battle->_afterBlow.front());
        battle->_afterBlow.pop_front();
        try
        {
            deed();
        }
        catch (const std::exception& error) // which would end the program here
        {
            LogError("[Battle] what followed a blow ended by an error: {}", error.what());
        }
    }
    --battle->_blowDepth;
}

void Battle::AfterBlow(std::function<void()> deed)
{
    if (Battle* battle = Instance(); battle && battle->_blowDepth > 0)
        battle->_afterBlow.push_back(std::move(deed));
    else
        deed();
}

void Battle::NoteActivity(Activity whose)
{
    if (Battle* battle = Instance())
        battle->_lastActivities[static_cast<int>(whose)] = Time::Game.Now;
}

// An activity never noted has the time 0, so its quiet counts from the start of game time.
float Battle::QuietTime(Activity whose)
{
    return static_cast<float>(Time::Game.Now -
                              Instance()->_lastActivities[static_cast<int>(whose)]);
}

bool Battle::IsStuck()
{
    constexpr float Patience = 90; // seconds
    return QuietTime(Activity::Headway) > Patience;
}

Object& Battle::ParentOfShots()
{
    if (!_shots)
        _shots = &GetObject().AddChild("Shots");
    return *_shots;
}
