/*
 * Joins a family and a kind into a template's name, such as "Trap_Spike", and looks it up. The
 * getters hand on null where nothing is found, though the thief and the obstacles have a second
 * name to try. LoadAll goes through all names once, ahead of the battle.
 */
#include "battle/control/PrefabManager.h"

#include "data/Creatures.h"
#include "data/options/OptionManager.h"
#include "engine/core/Log.h"
#include "engine/core/Missing.h"
#include "engine/scene/Template.h"

static const Template* Find(std::string_view family, std::string_view kind)
{
    return Template::Find(fmt::format("{}_{}", family, kind));
}

const Template* PrefabManager::GetTrapPrefab(TrapType type) { return Find("Trap", NameOf(type)); }

const Template* PrefabManager::GetConsumableTrapPrefab(ConsumableTrapType type)
{
    return Find("Consumable", NameOf(type));
}

const Template* PrefabManager::GetUnitPrefab(UnitType type)
{
    // Without a dressed-up template the thief falls through to his ordinary one, so a missing
    // costume doesn't keep him away.
    if (type == UnitType::Thief && OptionManager::SantaMode())
        if (const Template* dressedUp = Find("Unit", "Thief_Santa"))
            return dressedUp;
    return Find("Unit", NameOf(type));
}

const Template* PrefabManager::GetProjectilePrefab(ProjectileType type)
{
    const Template* prefab = Find("Projectile", NameOf(type));
    // A missing shot is noted, yet the caller still gets null. Count closes the enum and is no
    // shot, so it passes unnoted.
    if (!prefab && type != ProjectileType::Count)
        Missing::Note("shot", NameOf(type));
    return prefab;
}

const Template* PrefabManager::GetMineCartPrefab(MineCartType type)
{
    return Find("MineCart", NameOf(type));
}

const Template* PrefabManager::GetWeatherEffectPrefab(WeatherEffectType type)
{
    return Find("Weather", NameOf(type));
}

const Template* PrefabManager::GetDecorationPrefab(std::string_view name)
{
    return Find("Decoration", name);
}

const Template* PrefabManager::GetObstaclePrefab(std::string_view name)
{
    const Template* own = Find("Obstacle", name);
    return own ? own : Template::Find("Obstacle");
}

void PrefabManager::LoadAll()
{
    // Errors are caught name by name: a template that can't be read is logged, and the rest are
    // still loaded.
    for (const std::string& name : Template::Names())
        try
        {
            Template::Find(name);
        }
        catch (const std::exception& error)
        {
            LogError("[PrefabManager] {}", error.what());
        }
}
