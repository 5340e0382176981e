/*
 * Keeps one hero in the battle. Bring decides who comes and clears what is left of the former one;
 * Update then waits for the timer and for a portal and calls Spawn. While _hero holds a unit,
 * Update does nothing, so the time to its return runs only once it is gone.
 */
#include "battle/control/HeroKeeper.h"

#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "battle/units/heroes/HeroicUnit.h"
#include "data/Creatures.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

UnitType HeroKeeper::ChooseHero()
{
    UserStageProfile* profile = UserProfile::StageProfile();
    return profile ? profile->ChooseHero() : NoUnit;
}

void HeroKeeper::Bring(UnitType type, std::optional<Vec2> place)
{
    if (Unit* former = _hero.Get())
    {
        // Let go first, so that Hero() is already empty while the death is told. That death writes
        // _fallen through the Died handler, which is why _fallen is cleared only afterwards.
        _hero = nullptr;
        former->Dead(UnitDeathReason::StuckInWall);
    }
    _timeLeft = 0;
    _fallen = {};
    _place = place;
    _choice = ChooseHero();
    _type = type == NoUnit ? _choice : type;
    Battle::Tell(&BattleScreen::OnHeroChanged, nullptr);
}

void HeroKeeper::FollowChoice()
{
    const UnitType choice = ChooseHero();
    // The new choice is noted in any case. A hero brought by other means stays until the choice
    // itself changes, and also if it changes to just him.
    if (choice != std::exchange(_choice, choice) && choice != _type)
        Bring(choice, {});
}

void HeroKeeper::Update()
{
    if (_type == NoUnit || _hero)
        return;
    if (_timeLeft > 0)
        _timeLeft -= static_cast<float>(Time::Game.Delta);
    else
        for (const Tile* tile : Field::Instance()->Tiles())
            if (tile->IsPortal()) // none yet, where the player puts it
                return Spawn(tile->Position());
}

// To the right of it, if there is room.
static Vec2 PlaceBeside(Vec2 portal)
{
    const Field& field = *Field::Instance();
    for (Vec2 step : {Vec2{1, 0}, Vec2{-1, 0}, Vec2{0, -1}, Vec2{0, 1}})
        if (const Tile* tile = field.GetTile(portal + step * TileSize);
            tile && field.HasRoom(tile->GetCell()))
            return tile->Position();
    return portal;
}

void HeroKeeper::Spawn(Vec2 portal)
{
    // A given place serves once; later returns are beside the portal.
    const Vec2 place = _place ? *_place : PlaceBeside(portal);
    _place = {};
    _hero = Units::Spawn(_type, place);
    // Set even if the spawn fails, so the next try comes only after the full time.
    _timeLeft = RespawnTime; // from its next death on
    if (!_hero)
        return;
    EffectManager::SpawnTeleporterFlash(_hero->Position());
    // Kept until the next Spawn, which takes it out, so each place of death is used once.
    _hero->Died.Add(this, [this](Unit& hero, UnitDeathReason) { _fallen = hero.Position(); });
    // The necromancer goes back to where he fell.
    const std::optional<Vec2> fallen = std::exchange(_fallen, {});
    if (auto* hero = dynamic_cast<HeroicUnit*>(_hero.Get());
        hero && fallen && _type == UnitType::Heroic_Necromancer)
        hero->SetMoveTarget(*fallen);
    Battle::Tell(&BattleScreen::OnHeroChanged, _hero.Get());
}
