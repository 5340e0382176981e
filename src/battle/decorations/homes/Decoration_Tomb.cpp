/*
 * A block whose health and troop grow with the level in its data, and which lets that troop out
 * when it is destroyed. Update empties its health by itself once the wave in _opening has come,
 * and makes it flash before that. DestroyDecoration starts Coroutine_Spawn, which brings the units
 * one by one and only then gives up the ground. Init has to run first, because Update, the routine
 * and the panel text all read what it sets.
 */
#include "battle/decorations/homes/Decoration_Tomb.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"

COMPONENT(Decoration_Tomb, Decoration_Block, _healthPerLevel);

static constexpr float BlinkInterval = 3; // seconds

void Decoration_Tomb::Init(Tile* tile, DecorationData data)
{
    Decoration_Block::Init(tile, std::move(data));
    // A property of 3 gives level 2, and with a share of 0.5 that doubles the health. Anything
    // below 1 counts as level 0.
    const float level = std::max(0.0f, std::nearbyint(Data().FloatProperty) - 1); // from 0
    _maxHP *= 1 + _healthPerLevel * level;
    _troopStats.Add(StatType::UnitLevel, {0, level});
    _untilBlink = BlinkInterval;
    if (Data().IntProperty > 1) // waves are written from 1
    {
        _opening.EventCondition = InGameEventData::EventConditionType::Wave;
        // Held one lower than written: 5 becomes 4, and the panel text adds the 1 again. Update
        // and the panel take a value below 1 as no wave at all.
        _opening.Value = Data().IntProperty - 1;
    }
}

void Decoration_Tomb::Update()
{
    Decoration_Block::Update();
    if (IsDead() || _opening.Value < 1 || !GameManager::Instance())
        return;
    const InGameEventSource& battle = GameManager::Conditions();
    if (_opening.Check(battle))
        return _proxyHittableObject->SetHP(0);
    // One wave before, it begins to tremble.
    if (!_opening.CheckForWarning(battle) || (_untilBlink -= Time::Game.Delta) > 0)
        return;
    // The countdown runs only while the warning holds, so the first flash comes 3 seconds into it.
    _untilBlink = BlinkInterval;
    ShowDamagingEffect(1);
    ShowDamageFlash();
}

Routine Decoration_Tomb::Coroutine_Spawn()
{
    constexpr float ShortestInterval = 0.1f, Finale = 3; // seconds
    Sound::Play("boulder_smash", Center());
    Sound::Play("warcry", Center());
    const float interval = std::max(Data().SpawnerInterval, ShortestInterval);
    // The crumbling precedes each unit, so the first comes one interval after the break. A count
    // of 0 still gives one unit.
    for (int left = std::max(Data().SpawnerUnitCount, 1); left > 0; --left)
    {
        co_await Coroutine_Crumble(interval, 0.66f);
        const GameManager* manager = GameManager::Instance();
        // A battle that is over cuts the troop short, but the last crumbling and the fall still
        // follow.
        if (manager && manager->IsOver())
            break;
        if (Unit* unit =
                Units::Spawn(Data().UnitType, Center(), Data().SpawnerRouteIndex, _troopStats))
            unit->IsRewarded = false;
    }
    co_await Coroutine_Crumble(Finale, 0.2f);
    Fall();
    LeaveGround();
    OnFallen();
}

std::string Decoration_Tomb::GetTopPanelStat1String() const
{
    std::string text = TextManager::GetText(_desc);
    if (const EnemyData* data = DataManager::GetEnemyData(Data().UnitType))
        text += fmt::format("\n\n^CFFFFFFFF{} ^CA89DC2FF×^CFFFFFFFF {}",
                            TextManager::Format("@UI_OfLevel", TextManager::GetText(data->Name[0]),
                                                Unit::LevelOfEnemies(&_troopStats)),
                            std::max(Data().SpawnerUnitCount, 1));
    if (_opening.Value >= 1)
        text += "\n^CFF9384FF" +
                TextManager::Format("@Tooltip_Tomb_DestructionOnWave", _opening.Value + 1);
    return text;
}
