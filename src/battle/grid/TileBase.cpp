/*
 * Answers for one cell who may enter it, what may be built there and what its panel shows, judged
 * from its type, its build type and what stands on it. A barricade sits either in the place of the
 * installed trap or, once it may carry a trap, in one of its own, so both places are asked for it.
 * The path search reads neighbour lists that are filled ahead of time and go stale when the ground
 * or the links around the cell change.
 */
#include "battle/grid/TileBase.h"

#include "battle/control/GameManager.h"
#include "battle/grid/Field.h"
#include "battle/pathfinding/PathfindingManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"

namespace
{
constexpr float BarricadeRoom = 0.128f; // units around the centre that a barricade needs free
constexpr int RailCost = 3;             // nobody walks on rails who can walk beside them
} // namespace

void TileBase::SetCell(Cell cell)
{
    _cell = cell;
    SetPosition(PathfindingLibrary::CentreOf(cell));
}

bool TileBase::IsWall() const { return IsStaticWall() || IsDestroyableWall(); }

bool TileBase::IsDestroyable() const
{
    return !_isDestroyed &&
           (_type == TileType::DestroyableFloor || _type == TileType::DestroyableWall);
}

bool TileBase::HasBarricade() const
{
    return _barricade || (_installedTrap && _installedTrap->GetType() == TrapType::Barricade);
}

// Narrower than IsWall, as a spiked wall does not count, but wider in that a barricade does.
bool TileBase::IsBlocked() const
{
    return _type == TileType::Wall || IsDestroyableWall() || HasBarricade();
}

bool TileBase::HasShadow() const
{
    // A trap or barricade casts a shadow only while it closes the cell to walkers.
    return _type == TileType::Wall || IsDestroyableWall() ||
           ((_installedTrap || _barricade) && !IsPassable());
}

void TileBase::LetBarricadeCarryTrap()
{
    // The swap empties the trap's place, which is what lets IsWallTrapInstallable say yes. A
    // second call does nothing, as the barricade has already moved.
    if (!_barricade && HasBarricade())
        std::swap(_barricade, _installedTrap);
}

void TileBase::DestroyAllObjects(bool)
{
    // A trap carried by a barricade goes together with it, so both places are cleared; either may
    // be empty.
    for (ITileTrap* trap : {_installedTrap.Get(), _barricade.Get()})
        if (trap)
            trap->GetTrapObject().Destroy();
    if (_consumable)
        _consumable->Destroy();
}

void TileBase::SetSharedWallCollider(BoxCollider* collider)
{
    _wallCollider = collider;
    // The trap hangs on the wall's box and must follow when that is replaced, also when it becomes
    // null for a while.
    if (_installedTrap)
        _installedTrap->SetParentCollider(collider);
}

// ------------------------------------------------------------------------------------ the way

void TileBase::UpdateOpenNeighbors()
{
    // Index 0 is for walkers, 1 for flyers. Only the four orthogonal sides are asked, so the
    // arrays of four cannot overflow.
    for (int flying : {0, 1})
    {
        _openNeighborCounts[flying] = 0;
        for (Neighbour side : Orthogonal)
            if (TileBase* neighbor = ConnectedTile(side);
                neighbor && neighbor->IsUnitPassable(flying))
                _openNeighbors[flying][_openNeighborCounts[flying]++] = neighbor;
    }
}

int TileBase::GetTileCost(bool flying, int checkPoint) const
{
    const int cost = _type == TileType::Rail && !flying ? RailCost : 1;
    // A check point outside the table, such as -1, adds nothing. With a bonus of 2, a rail costs a
    // walker 5 and a flyer 3.
    return cost + (checkPoint >= 0 && checkPoint < std::ssize(_bonusWeights)
                       ? _bonusWeights[static_cast<std::size_t>(checkPoint)]
                       : 0);
}

// Where a route ends at something that stands in the way, the way ends in front of it.
bool TileBase::StopsFlow(const FlowField& flowField) const
{
    const int route = flowField.RouteIndex();
    if (route == PathfindingManager::SPECIAL_BARRICADE)
        return HasBarricade();
    if (route == PathfindingManager::SPECIAL_DIGGER)
        return IsDestroyableWall();
    // Routes below this mark run through to their end without a stop; the others stop at the first
    // finish point.
    if (route < PathfindingManager::SPECIAL_BISON || flowField.FinishPoints().empty())
        return false;
    const IPathfindingTile& end = *flowField.FinishPoints().front();
    return end.Row() == Row() && end.Col() == Col();
}

Vec2 TileBase::TargetPointOverride() const
{
    // A finish cell points to itself, a neighbour to the finish cell with the same ID. The result
    // counts in columns and rows, not in world units, and is zero if there is no such cell.
    const TileBase* portal = _isFinishPoint ? this : nullptr;
    if (!portal)
        for (const TileBase* neighbor : _connectedTiles)
            if (neighbor && neighbor->IsFinishPoint() && neighbor->_finishPointID == _finishPointID)
                portal = neighbor;
    return portal ? Vec2{static_cast<float>(portal->Col()), static_cast<float>(portal->Row())}
                  : Vec2{};
}

// --------------------------------------------------------------------------------- may be built

bool TileBase::IsWallTrapInstallable() const
{
    // A barricade in its own place serves as a wall for traps, even on floor.
    return (_buildType == TileType::Wall || _barricade) && !_installedTrap;
}

bool TileBase::IsFloorTrapInstallable() const
{
    return _buildType == TileType::Floor && !_barricade && IsPassable() && !_installedTrap;
}

bool TileBase::IsDecorationBoulderInstallable() const
{
    return (_buildType == TileType::Wall || _type == TileType::SpikedWall ||
            (_buildType == TileType::Floor && IsPassable())) &&
           !_installedTrap && !_barricade;
}

bool TileBase::IsConsumableInstallEnabled() const
{
    // Traps do not matter here, as a consumable has a place of its own beside them.
    return !_consumable && (_buildType == TileType::Floor || _buildType == TileType::Rail ||
                            (_type == TileType::Portal && _isNearFinishPoint));
}

bool TileBase::IsTrapBuildAvailable(const TrapData& trap) const
{
    if (_installedTrap)
        return false;
    if (trap.InstallOnWall)
        return IsWallTrapInstallable();
    if (!IsFloorTrapInstallable())
        return false;
    // Other floor traps need no more than the cell; a barricade also needs its middle free of
    // objects, though a door may stand there.
    if (trap.Type != TrapType::Barricade)
        return true;
    const Contact found =
        Physics::InCircle(Position(), BarricadeRoom, MaskOf(Layer::Object)).First();
    const auto* decoration = found.Owner<ITileDecoration>();
    return !found || (decoration && decoration->IsDoor());
}

int TileBase::GetLavaState() const
{
    int state = 0;
    for (Neighbour side : Orthogonal)
    {
        const TileBase* next = ConnectedTile(side);
        // Each side moves the earlier ones up by one bit, so the order of Orthogonal fixes the
        // values. Pits to the right and left give 1, 2, 5, then 10. A missing neighbour counts as
        // 0.
        state = state << 1 | (next && next->IsPit());
    }
    return state;
}

// --------------------------------------------------------------------------- what the player reads

bool TileBase::IsTopPanelDisplayable() const
{
    return IsStartingPoint || _isFinishPoint || _type == TileType::Portal ||
           SacrificialPitIndex >= 0 || IsDestroyable();
}

std::string TileBase::GetTopPanelNameString() const
{
    const auto numbered = [](std::string_view name, int point) {
        // Without a field the number shown is 0.
        const Field* field = Field::Instance();
        return TextManager::Format(name, field ? field->RoutePointIndex(point) : 0);
    };
    if (IsStartingPoint)
        return numbered("@UI_EntranceNumber", StartPointID);
    if (_isFinishPoint || _type == TileType::Portal)
        return numbered("@UI_PortalNumber", _finishPointID);
    if (SacrificialPitIndex >= 0)
        return TextManager::GetLocalizedText("@UI_SacrificialPit");
    // Asks for the type and not for IsDestroyable, so the name stays when the thing is already
    // broken.
    if (_type == TileType::DestroyableFloor || _type == TileType::DestroyableWall)
        return TextManager::GetLocalizedText(fmt::format("@UI_{}", NameOf(_type)));
    return {};
}

// Null when there is no manager, no pit of this index or the pit is not available, so callers fall
// back to what can be broken.
static const SacrificialPit* OpenPit(int index)
{
    const GameManager* manager = GameManager::Instance();
    const SacrificialPit* pit = manager ? manager->GetSacrificialPitInfo(index) : nullptr;
    return pit && pit->IsAvailable() ? pit : nullptr;
}

bool TileBase::GetTopPanelProgressBarVisible() const
{
    return OpenPit(SacrificialPitIndex) || IsDestroyable();
}

// A pit tells how many have fallen, a wall how much of it stands.
std::string TileBase::GetTopPanelCooldownString() const
{
    // Count is what the pit still takes: with 3 left of 5 the text is "2 / 5".
    if (const SacrificialPit* pit = OpenPit(SacrificialPitIndex))
        return fmt::format("{} / {}", pit->MaxCount() - pit->Count(), pit->MaxCount());
    return IsDestroyable() ? HPText() : std::string();
}

float TileBase::GetTopPanelCooldownProgress() const
{
    // The same 3 left of 5 fill the bar to 0.4. The casts keep the division from being done in
    // whole numbers.
    if (const SacrificialPit* pit = OpenPit(SacrificialPitIndex))
        return 1 - static_cast<float>(pit->Count()) / static_cast<float>(pit->MaxCount());
    return IsDestroyable() ? HP() / MaxHP() : 1;
}
