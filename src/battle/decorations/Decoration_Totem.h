// Strengthens every enemy near it, again and again, until somebody breaks it.
#pragma once

#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/units/Units.h"

class Animator;

class Decoration_Totem : public Decoration_Destroyable
{
public:
    static void Describe(Fields& field);
    void Init(Tile* tile, DecorationData data) override;

    TotemType Kind() const { return _kind; }
    bool IsActivated() const override { return !IsDead(); }
    bool CountsAsHeadway() const override { return false; } // it bars nobody's way

protected:
    void Start() override;
    void Update() override;
    void OnHit() override;
    void DestroyDecoration() override;

    void SetKind(TotemType kind);
    // What makes immortal is at work as long as it stands, if it leaves no pause.
    virtual bool Pauses() const { return true; }

private:
    Hits<Unit> Around() const;
    void Pulse();
    void Strengthen(Unit& unit) const;
    Routine Coroutine_Flash();

    Ref<Animator> _animator;
    Ref<Sprite> _lightSprite;            // shows the range
    float _range = 0.35f, _cooldown = 2; // units, seconds
    TotemType _kind = TotemType::Haste;
    std::string _suffix; // of its clips
    float _untilPulse = 0;
};
