/*
 * Answers what level conditions ask by looking into the running battle each time, and stores
 * nothing itself. The battle and the field must exist by then; only the spawner may be missing.
 */
#include "battle/control/results/LevelConditions.h"

#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/grid/Field.h"

int LevelConditions::Life() const { return GameManager::Instance()->Life(); }
int LevelConditions::Gold() const { return GameManager::Instance()->WholeGold(); }
int LevelConditions::StartGold() const { return GameManager::Instance()->StartGold(); }
int LevelConditions::WrathLevel() const { return GameManager::Instance()->WrathLevel(); }

// As the player counts them: who plays on after his victory doesn't begin anew.
int LevelConditions::CurrentWave() const
{
    // With an offset of 10, the spawner's wave 3 is reported as 13.
    const SpawnManager* spawner = SpawnManager::Instance();
    return spawner ? spawner->WaveOffset() + spawner->CurrentWave() : 0;
}

std::optional<int> LevelConditions::KillStreakLevel() const
{
    return GameManager::Instance()->KillStreak().Level();
}

std::optional<InGameEventSource::Decoration> LevelConditions::DecorationAt(Cell cell) const
{
    const Tile* tile = Field::Instance()->GetTile(cell);
    // No value means there is no such tile, whereas None is a tile with nothing on it.
    if (!tile)
        return std::nullopt;
    const ITileDecoration* standing = tile->InstalledDecoration();
    if (!standing)
        return Decoration::None;
    // Tombs and vaults crumble for a while.
    if (const auto* thing = dynamic_cast<const Decoration_Destroyable*>(standing);
        thing && thing->IsDead())
        return Decoration::Destroyed;
    // Comes after the check for dead things, so that a broken one isn't reported as activated.
    return standing->IsActivated() ? Decoration::Activated : Decoration::Standing;
}
