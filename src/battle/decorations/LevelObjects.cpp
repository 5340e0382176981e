#include "battle/decorations/LevelObjects.h"

#include "battle/control/BattleEconomy.h"
#include "battle/control/PrefabManager.h"
#include "battle/decorations/Decoration.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"

static void InstallDecorations(Field& field)
{
    const FieldData& level = field.GetFieldData();
    if (!level.Decorations)
        return;
    const bool isHarsh = BattleEconomy::PreventsHelpfulObjects(UserProfile::Instance());
    for (const DecorationData& data : *level.Decorations)
    {
        const Template* prefab = PrefabManager::GetDecorationPrefab(data.Type);
        const Decoration* kind = prefab ? prefab->Prototype().GetComponent<Decoration>() : nullptr;
        Tile* tile = field.GetTile(Cell{data.Col, data.Row});
        if (!kind || !tile || (isHarsh && kind->IsHelpfulForPlayer()))
            continue; // torches and obstacles came with the ground
        if (tile->InstalledDecoration() || tile->InstalledTrap())
            LogWarning("[Level] a {} is left out: something else stands there", data.Type);
        else
            Decoration::Install(data.Type, *tile, data);
    }
}

static void InstallTraps(const Field& field)
{
    for (const PrebuiltTrapData& data : field.GetFieldData().PrebuiltTrapDatas)
    {
        Tile* tile = data.FieldIndex == 0 ? field.GetTile(Cell{data.Col, data.Row}) : nullptr;
        Trap* trap = tile && !tile->InstalledTrap()
                         ? Traps::Install(*tile, data.Type, data.Direction, {.IsPrebuilt = true})
                         : nullptr;
        if (!trap)
            LogWarning("[Level] a trap {} is left out at {}, {}", NameOf(data.Type), data.Col,
                       data.Row);
        for (int tier = 1; trap && tier <= data.Tier; ++tier)
            if (!trap->AddTrait(tier, data.TraitIndex, 0))
                LogWarning("[Level] a {} has no trait {}.{}", NameOf(data.Type), tier,
                           data.TraitIndex);
    }
}

void InstallLevelObjects(Field& field)
{
    InstallDecorations(field);
    InstallTraps(field);
}
