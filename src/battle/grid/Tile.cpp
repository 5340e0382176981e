/*
 * Gives a tile the properties of its kind of ground, decides what may be built on it, and breaks
 * it when its hit points run out. Become sets type, ground, height, hit points, build type and
 * collider together. A blow arrives in OnHPChanged, which warns the player and calls Break at 0.
 * Break leaves the type as it is and changes only the destroyed mark and what follows from it, so
 * whoever asks for the type of a broken wall or bridge must look at that mark too.
 */
#include "battle/grid/Tile.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/grid/Obstacle.h"
#include "battle/grid/TileKind.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Sound.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Contacts.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

namespace
{
constexpr float Half = PathfindingLibrary::TileHalfSize;
constexpr float SpikeDepth = 0.08f;    // units of a spiked wall in which one hangs and isn't stuck
constexpr float HoleHeight = -1;       // of what a broken bridge leaves
constexpr float ChaseDistance = 0.22f; // units from the middle, where attackers stand
} // namespace

// An obstacle goes first, unless the tile is to be one again. The build type and the collider come
// last because both are derived from the type set here. A kind without hit points of its own
// leaves the old numbers standing.
void Tile::Become(TileType type)
{
    const TileKind& kind = TileKind::Of(type);
    if (_installedObstacle && type != TileType::Obstacle)
        _installedObstacle->GetObject().Destroy();
    SetType(type);
    SetDestroyed(false);
    SetGround(kind.IsPassable, kind.IsHole);
    _baseHeight = kind.BaseHeight;
    if (kind.MaxHP > 0)
        InitHP(kind.MaxHP);
    InitBuildType();
    UpdateCollider();
}

// Only breakable and spiked walls own a collider; for any other tile WallCollider falls back on
// the base class.
void Tile::UpdateCollider()
{
    const bool isBreakable = IsDestroyableWall();
    if (!isBreakable && GetType() != TileType::SpikedWall)
    {
        if (_collider)
            _collider->Destroy();
        return;
    }
    // Set before the early return, so that a tile changing between spiked and breakable keeps its
    // collider but gets the right layer.
    GetObject().SetLayer(isBreakable ? Layer::BreakableWall : Layer::Wall);
    if (_collider)
        return;
    _collider = &GetObject().Add<BoxCollider>();
    _collider->SetSize({2 * Half, 2 * Half});
}

BoxCollider* Tile::WallCollider() const
{
    return _collider ? _collider.Get() : TileBase::WallCollider();
}

void Tile::InitBuildType()
{
    // Breakable ground takes the same traps as its solid counterpart. Count stands for ground that
    // is none of the three build types.
    switch (GetType())
    {
    case TileType::Floor:
    case TileType::DestroyableFloor:
        return SetBuildType(TileType::Floor);
    case TileType::Wall:
    case TileType::DestroyableWall:
        return SetBuildType(TileType::Wall);
    case TileType::Rail:
        return SetBuildType(TileType::Rail);
    default:
        return SetBuildType(TileType::Count);
    }
}

// --------------------------------------------------------------------------- what stands on it

void Tile::SetInstalledObstacle(Obstacle* obstacle) { _installedObstacle = obstacle; }

void Tile::DestroyAllObjects(bool isGroundGone)
{
    // When the ground goes, the decoration decides for itself what happens to it; otherwise it is
    // simply removed.
    if (_installedDecoration && isGroundGone)
        _installedDecoration->OnTileDestroyed(); // some stay, and some burst
    else if (_installedDecoration)
        _installedDecoration->GetDecorationObject().Destroy();
    TileBase::DestroyAllObjects(isGroundGone);
}

void Tile::DestroyNoneBlockDecoration()
{
    if (_installedDecoration && !_installedDecoration->BlocksTile())
        _installedDecoration->GetDecorationObject().Destroy();
}

// ----------------------------------------------------------------------------------- questions

bool Tile::IsOccupiedBySpawner() const
{
    // With this relic, spawners gather wherever they like.
    const UserProfile* profile = OccupySpawnerCount > 0 ? UserProfile::Instance() : nullptr;
    // The profile is looked up only for a tile that is occupied at all. Without a profile the
    // relic counts as missing, and the tile stays occupied.
    return OccupySpawnerCount > 0 &&
           !(profile && profile->Stage.Run.GetRelicItemLevel("Uncommon_WarlordsCompass") > 0);
}

bool Tile::IsFilled() const
{
    return GetType() == TileType::Obstacle || IsWall() || HasBarricade();
}

bool Tile::IsFloorOverlayEnabled() const
{
    return GetType() == TileType::Floor && !IsStartingPoint && !IsNearStartPoint &&
           !IsFinishPoint() && !IsNearFinishPoint();
}

bool Tile::IsGrassOverlayEnabled() const
{
    if (GetType() == TileType::SpikedWall || GetType() == TileType::Obstacle)
        return true;
    // A plain wall needs an open neighbour; the remaining types follow the floor's rule, which
    // refuses everything but floor.
    return GetType() == TileType::Wall ? HasOpenNeighbor() : IsFloorOverlayEnabled();
}

bool Tile::IsClutterSpawnable() const
{
    return IsFloorOverlayEnabled() && !_installedDecoration && !InstalledTrap() &&
           !_installedObstacle;
}

bool Tile::HasShadow() const
{
    return TileBase::HasShadow() || (_installedDecoration && _installedDecoration->HasShadow());
}

// The condition that the three checks below add to those of the base class. Where the goal is to
// destroy, only conquered tiles take traps.
bool Tile::IsTrapAllowed() const
{
    const GameManager* battle = GameManager::Instance();
    const bool mustConquer = battle && battle->Goal() == VictoryCondition::Destroy;
    return !IsStartingPoint && !IsNearStartPoint && !IsFinishPoint() &&
           !(_installedDecoration && _installedDecoration->BlocksTile()) &&
           (!mustConquer || IsConquered);
}

bool Tile::IsWallTrapInstallable() const
{
    return IsTrapAllowed() && TileBase::IsWallTrapInstallable();
}
bool Tile::IsFloorTrapInstallable() const
{
    return IsTrapAllowed() && TileBase::IsFloorTrapInstallable();
}
bool Tile::IsDecorationBoulderInstallable() const
{
    return IsTrapAllowed() && TileBase::IsDecorationBoulderInstallable();
}

// A boulder or a directed trap is refused when the simple mask is 15, that is, when all four sides
// are closed. A trap without direction is refused only at 255: with just the upper right corner
// open the full mask is 127, and it may be built.
bool Tile::IsTrapBuildAvailable(const TrapData& trap) const
{
    Field* field = Field::Instance();
    // The member has the same name as its enum and hides it, hence the leading colons.
    const bool isStation = RailTileType != ::RailTileType::None;
    if (InstalledTrap() || !field)
        return false;
    if (trap.Type == TrapType::DecorationBoulder)
        return IsDecorationBoulderInstallable() && !isStation &&
               field->GetWallSimpleState(GetCell()) != FieldGrid::AllSides &&
               field->IsBlockable(GetCell());
    if (!trap.InstallOnWall)
        return TileBase::IsTrapBuildAvailable(trap);

    // A trap that looks somewhere needs an open side, any other at least an open corner.
    return !isStation && IsWallTrapInstallable() &&
           (trap.UseDirection ? field->GetWallSimpleState(GetCell()) != FieldGrid::AllSides
                              : field->GetWallFullState(GetCell()) != FieldGrid::AllNeighbors);
}

// Shifts something that falls into a pit towards the middle, the further the deeper it is. At
// height -0.5 over a base of -1 the share is 0.5, so what is 0.2 left of the middle moves 0.1 to
// the right. An axis isn't shifted if the neighbour on the side where the thing is belongs to a
// pit as well, as the hole goes on there. Both heights are negative, which keeps the share
// positive and the division away from 0.
Vec2 Tile::CalcFallProjectionOffset(Vec2 place, float height) const
{
    if (height >= 0 || _baseHeight >= 0)
        return {};
    const auto isLinked = [this](Neighbour side) {
        const TileBase* next = ConnectedTile(side);
        return next && next->IsPit();
    };
    const Vec2 way = Position() - place;
    const Neighbour across = way.X > 0 ? Neighbour::Left : Neighbour::Right;
    const Neighbour along = way.Y > 0 ? Neighbour::Down : Neighbour::Up;
    const float share = height / _baseHeight;
    return {isLinked(across) ? 0 : way.X * share, isLinked(along) ? 0 : way.Y * share};
}

// Measures from the point of the tile's square that is closest to the centre, not from its middle.
// A centre inside the square has distance 0, and a circle that just touches the edge is in range.
bool Tile::IsInRange(Vec2 centre, float radius) const
{
    const Vec2 way = centre - Position();
    const Vec2 nearest = {std::clamp(way.X, -Half, Half), std::clamp(way.Y, -Half, Half)};
    return (way - nearest).SquaredLength() <= radius * radius;
}

bool Tile::IsStuckIgnored(Vec2 place) const
{
    if (_installedDecoration && _installedDecoration->IsStuckIgnored(place))
        return true;
    if (GetType() != TileType::SpikedWall || Direction == Facing::None)
        return false;
    // Measured along the way the spikes face: 0.05 units inside the face is ignored, 0.1 units
    // inside is not. Any place in front of the face passes too.
    return Dot(place - Position(), DirectionVector(Direction)) >= Half - SpikeDepth;
}

// Whoever is flung against spikes knows best whether that hurts.
void Tile::OnContactBegins(Collider&, const Contact& contact)
{
    // Runs again for as long as the contact lasts, since OnContactLasts hands on to it, so the
    // object must cope with repeated calls.
    if (GetType() == TileType::SpikedWall)
        if (auto* hit = contact.Owner<HittableObject>())
            hit->OnSpikesTouched(*this);
}
void Tile::OnContactLasts(Collider& own, const Contact& contact) { OnContactBegins(own, contact); }

// ----------------------------------------------------------------------------- what it is called

bool Tile::IsTopPanelDisplayable() const
{
    return RailTileType != ::RailTileType::None || TileBase::IsTopPanelDisplayable();
}

std::string Tile::GetTopPanelNameString() const
{
    if (RailTileType == ::RailTileType::None)
        return TileBase::GetTopPanelNameString();
    // Makes keys such as "@UI_BisonCave_" followed by the name of the RailTileType; each
    // combination in use needs a text.
    return TextManager::GetLocalizedText(
        fmt::format("@UI_{}_{}", RailType == ::RailType::Bison ? "BisonCave" : "MineCartStation",
                    NameOf(RailTileType)));
}

// ---------------------------------------------------------------------------- what can be broken

Vec2 Tile::GetChasePoint(Vec2 from) const
{
    // One list serves all tiles, as the places are relative to the tile's own position.
    static const std::vector<Vec2> beside = {
        {-ChaseDistance, 0}, {ChaseDistance, 0}, {0, -ChaseDistance}, {0, ChaseDistance}};
    return IsDestroyable() ? NearestAround(beside, from) : Position();
}

void Tile::OnHPChanged(float currentHP, float lastHP)
{
    if (!IsDestroyable() || currentHP >= lastHP)
        return;
    constexpr float AlarmTime = 3; // seconds
    if (IsDestroyableWall() && Battle::IsRunning())
    {
        // Only the blow that ends full health shows the message, while the notice comes with every
        // loss. A wall healed to the full warns again.
        if (lastHP >= MaxHP())
            Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                         TextManager::GetLocalizedText("@UI_WallGivesWay"), AlarmTime);
        Battle::Tell(&BattleScreen::ShowNotice, BattleScreen::Notice::Door, Position(), AlarmTime);
    }
    if (currentHP <= 0)
    {
        // Asked before Break, which marks the tile as destroyed.
        const bool wasWall = IsDestroyableWall();
        Break();
        if (GameManager* battle = GameManager::Instance(); wasWall && battle && Battle::IsRunning())
        {
            Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                         TextManager::GetLocalizedText("@UI_WallIsDown"), AlarmTime);
            battle->ShowAllWays();
        }
    }
    EffectManager::SpawnStoneFragments(Position(), 5, 1);
    EffectManager::SpawnRadialSmoke(Position(), 16, 0.13f);
}

void Tile::Break()
{
    if (!IsDestroyable())
        return;
    // Marked first, so that the clearing and the collider update below already find a broken tile.
    SetDestroyed(true);
    Field* field = Field::Instance();
    if (field)
        field->ClearTile(*this, Field::Leaving::Fallen);

    // A broken bridge becomes a hole that can't be walked on or built on; a broken wall becomes
    // passable ground at height 0 that builds like floor. The field hears of it only after all
    // this is set, so that it works with the new ground.
    const bool isBridge = GetType() == TileType::DestroyableFloor;
    SetGround(!isBridge, isBridge);
    _baseHeight = isBridge ? HoleHeight : 0;
    SetBuildType(isBridge ? TileType::Count : TileType::Floor);
    UpdateCollider();
    if (field)
        field->OnTerrainUpdate(*this);

    EffectManager::SpawnRubble(Position());
    Sound::Play("boulder_smash", Position());
}
