/*
 * Shows the hero's state in a panel, read afresh each frame from the hero while he lives and from
 * GameManager's respawn timer while he doesn't. OnHeroChanged merely swaps the hero and his
 * portrait; LateUpdate draws the rest. A click and the SelectHero command share OnClick, and an
 * order to move makes a mark pop up at its goal.
 */
#include "ui/battle/panels/UI_HeroStatus.h"

#include "battle/control/GameManager.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIProgressBar.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/companions/MoveCommand.h"
#include "ui/framework/input/CameraManager.h"

#include <cmath>

COMPONENT(UI_HeroStatus, Component, _panel, _alive, _dead, _rallyPoint, _button, _respawnCounter,
          _portrait, _health, _skills);

void UI_HeroStatus::Start()
{
    _button->Clicked.Add(this, [this] { OnClick(); });
    // A hero who is already there is taken up here, so GameManager has to exist by now.
    OnHeroChanged(GameManager::Instance()->Hero());
}

// None: there is no hero in this battle, or he is on his way back.
void UI_HeroStatus::OnHeroChanged(Unit* hero)
{
    _hero = hero;
    // The panel and the old portrait stay as they are, so the time until his return can be shown.
    if (!hero)
        return;
    _panel->SetActive(true);
    _portrait->SetSprite(SerializedSprite("UI/head_" + std::string(NameOf(hero->GetType()))));
}

void UI_HeroStatus::LateUpdate()
{
    if (!_panel->IsSelfActive())
        return;
    const GameManager& battle = *GameManager::Instance();
    const bool isAlive = _hero && !_hero->IsDead();
    _alive->SetActive(isAlive);
    _dead->SetActive(!isAlive);
    if (!isAlive)
    {
        // Rounded up, so 0.2 s left still reads 1, and the number vanishes at zero.
        const int seconds = static_cast<int>(std::ceil(battle.HeroRespawnRemainingTime()));
        // At a progress of 0.25 the bar stands at 0.75. It is set without notice, as nobody has
        // moved it by hand.
        _health->SetValue(1 - battle.HeroRespawnTimerProgress(), Notify::No);
        _respawnCounter->SetText(seconds > 0 ? std::to_string(seconds) : std::string());
        return;
    }
    _health->SetValue(std::clamp(_hero->HP() / _hero->MaxHP(), 0.f, 1.f), Notify::No);
    const auto& skills = _hero->Skills().Special;
    for (std::size_t i = 0; i < _skills.size(); ++i)
    {
        // Bars without a skill are hidden; skills beyond the number of bars don't appear.
        _skills[i]->GetObject().SetActive(i < skills.size());
        if (i < skills.size())
            _skills[i]->SetValue(1 - skills[i].CooldownProgress(), Notify::No);
    }
}

const Unit* UI_HeroStatus::PointedHero() const
{
    return _button->IsOver() && _hero && !_hero->IsDead() ? _hero.Get() : nullptr;
}

Rect UI_HeroStatus::Area() const { return BoundsBelow(*_panel, GetObject().GetWorld().Screen()); }

// The first click asks where he shall go, the next one leads to him.
void UI_HeroStatus::OnClick()
{
    constexpr float Near = 0.16f; // units
    auto* command = GameUIManager::Panel<MoveCommand>();
    // If MoveCommand is already asking for the hero, or there is no such panel, the click goes on
    // to the camera.
    if (command && command->Asked() != MoveCommand::Who::Hero)
        return command->Ask(MoveCommand::Who::Hero);
    auto* camera = dynamic_cast<CameraManager*>(IBattleView::Present.Get());
    // Within 0.16 units of him the camera stays put.
    if (camera && _hero && Distance(camera->RealPosition(), _hero->Position()) > Near)
        camera->FocusPoint(_hero->Position());
}

bool UI_HeroStatus::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What != BattleCommand::SelectHero)
        return false;
    OnClick();
    return true;
}

// Where he was sent, a mark pops up.
void UI_HeroStatus::OnHeroSent(Vec2 place)
{
    if (!IBattleView::Present)
        return;
    // The place is kept in field units and converted each frame, so the mark holds its spot while
    // the view moves.
    _rallyPlace = place;
    // A second order during the motion starts it over at the new place.
    StopRoutine(_rallyMotion);
    _rallyMotion = StartRoutine(Coroutine_RallyPoint());
}

Routine UI_HeroStatus::Coroutine_RallyPoint()
{
    constexpr float Rise = 0.05f, Small = 0.4f, Large = 0.7f; // seconds; scales
    Transform& mark = _rallyPoint->GetTransform();
    _rallyPoint->SetActive(true);
    for (float time = 0; time < 2 * Rise; co_await NextFrame())
    {
        time += Time::Real.Delta;
        mark.SetPosition(IBattleView::Present->FieldToInterface(_rallyPlace));
        // The scale goes from 0.4 to 0.7 at 0.05 s and back by 0.1 s; at 0.025 s it is 0.55. The
        // limit of 1 catches a long last frame, which would otherwise shrink it below 0.4.
        mark.SetLocalScale(Lerp(Large, Small, std::min(std::abs(time - Rise) / Rise, 1.f)));
    }
    _rallyPoint->SetActive(false);
}
