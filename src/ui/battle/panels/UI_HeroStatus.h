// The player's hero: health and skills while he lives, and how long until he is back. A click leads
// to him.
#pragma once

#include "ui/battle/BattlePanel.h"

class Sprite;
class TextMesh;
class UIItem;
class UIProgressBar;

class UI_HeroStatus : public BattlePanel
{
public:
    void OnHeroChanged(Unit* hero) override;
    void OnHeroSent(Vec2 place) override;
    void OnClick();

    const Unit* PointedHero() const; // none: the pointer is elsewhere, or he isn't there
    Rect Area() const;               // of the panel on the screen

    bool TakeCommand(const GameInputManager::Command& command) override;
    static void Describe(Fields& field);

protected:
    void Start() override;
    void LateUpdate() override;

private:
    Routine Coroutine_RallyPoint();

    Ref<Object> _panel, _alive, _dead, _rallyPoint;
    Ref<UIItem> _button;
    Ref<TextMesh> _respawnCounter;
    Ref<Sprite> _portrait;
    Ref<UIProgressBar> _health;
    std::vector<Ref<UIProgressBar>> _skills;

    Ref<Unit> _hero;
    Vec2 _rallyPlace; // of the field
    Running _rallyMotion;
};
