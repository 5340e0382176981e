// Bars an entrance. Whoever wants in must break it first.
#pragma once

#include "battle/decorations/barriers/Decoration_Destroyable.h"

class Animator;

class Decoration_Door : public Decoration_Destroyable
{
public:
    static void Describe(Fields& field);
    static Decoration_Door* On(const TileBase& tile); // none: no door bars it

    bool IsDoor() const override { return true; }
    void Repair(bool setProtection);
    void Protect(float seconds) { StartRoutine(Coroutine_Protect(seconds)); }

    void OnHPChanged(float currentHP, float lastHP) override;

protected:
    void Start() override;
    void DestroyDecoration() override;

private:
    Routine Coroutine_Protect(float seconds);

    Ref<Animator> _animator;
    int _width = 1;            // tiles
    bool _isProtected = false; // blows are undone
    Vec2 _faceDirection;
};
