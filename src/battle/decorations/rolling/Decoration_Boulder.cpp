/*
 * Turns a standing decoration into a rolling projectile. Init reads the way from the level's
 * rotation, Update shows the arrow while the boulder is pointed at, and both the click and the
 * timed start lead to Roll, which spawns the projectile and removes the decoration. InstallBoulder
 * places one during play: it writes the facing as a rotation, which Init turns back into the same
 * facing.
 */
#include "battle/decorations/rolling/Decoration_Boulder.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/decorations/rolling/Projectile_Boulder.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"

COMPONENT(Decoration_Boulder, Decoration, _arrow, _damage);

// As levels write it: a quarter turn from one to the next.
static constexpr int QuarterTurn = 90;

void Decoration_Boulder::Init(Tile* tile, DecorationData data)
{
    // Only 0, 90, 180 and 270 are taken: 270 / 90 gives facing 3. 45 leaves a remainder and 360
    // gives 4 turns, so either keeps the default, Down.
    if (const int turns = data.Rotation / QuarterTurn;
        data.Rotation % QuarterTurn == 0 && turns >= 0 && turns < 4)
        _facing = static_cast<Facing>(turns);
    data.Rotation = 0; // it looks the same from everywhere
    Decoration::Init(tile, std::move(data));
    // The authored damage is overwritten here, so Init must run once only, or it would be
    // converted twice.
    _damage = DamageForPlayer(_damage);
    if (_arrow)
    {
        _arrow->GetTransform().SetLocalRotation(DirectionVector(_facing).Angle());
        _arrow->SetActive(false);
    }
}

// If a wall hides it, when that has gone.
void Decoration_Boulder::Start()
{
    if (Data().FloatProperty > 0)
        StartRoutine(Coroutine_RollLater(Data().FloatProperty));
}

Routine Decoration_Boulder::Coroutine_RollLater(float seconds)
{
    co_await GameSeconds(seconds);
    Roll();
}

void Decoration_Boulder::Update()
{
    if (_arrow && _arrow->IsSelfActive() != IsPointedAt())
        _arrow->SetActive(IsPointedAt());
}

bool Decoration_Boulder::OnClick()
{
    // Taken before Roll, which leaves the ground and destroys this object; the message below still
    // needs the tile.
    TileBase& tile = *InstalledTile();
    const bool rolls = Roll();
    if (rolls)
        Battle::Tell(&BattleScreen::OnBoulderReleased, tile);
    return rolls;
}

bool Decoration_Boulder::Roll()
{
    const GameManager* manager = GameManager::Instance();
    if (manager && manager->IsOver())
        return false;
    Sound::Play("rune_putdown", Position());
    auto* boulder = SpawnAt<Projectile_Boulder>(
        "Projectile_Boulder", Position(), Battle::Instance()->ParentOfShots(),
        Projectile::Flight{.Direction = DirectionVector(_facing),
                           .Source = EffectSourceContext().WithDamageSourceIndex(
                               GameConstants::DamageSourceIndex_Boulder),
                           .Damage = _damage});
    // Without a projectile the decoration stays on its tile, and a later click can try again.
    if (!boulder)
        return false;
    OpenGround();
    LeaveGround();
    GetObject().Destroy();
    return true;
}

std::string Decoration_Boulder::GetTopPanelStat1String() const
{
    return fmt::format("{}\n\n{}: {}", TextManager::GetText(_desc),
                       TextManager::GetLocalizedText("@UI_Damage"),
                       static_cast<int>(std::nearbyint(_damage)));
}

void InstallBoulder(TileBase& tile, Facing facing)
{
    auto* ground = dynamic_cast<Tile*>(&tile);
    if (!ground)
        return;
    Field::Instance()->RemoveOtherOnTile(*ground);
    DecorationData data;
    data.Rotation = static_cast<int>(facing) * QuarterTurn;
    if (!Decoration::Install("Boulder", *ground, data))
        return;
    constexpr Vec2 Half = {GameConstants::TileHalfSize, GameConstants::TileHalfSize};
    // The box reaches half a tile to each side of the centre, so it covers just this tile. It is
    // searched only after the boulder was really installed; a failed installation kills nobody.
    for (Unit& unit : Hits<Unit>(Physics::InBox(tile.Position() - Half, tile.Position() + Half,
                                                MaskOf(Layer::GroundUnit, Layer::FlyingUnit))))
        if (!unit.IsBossUnit() && !unit.IsImmuneToBarricadeStrike())
            unit.Dead(UnitDeathReason::Damage);
}
