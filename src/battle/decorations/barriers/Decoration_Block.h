// Something heavy that doesn't break at once, but crumbles: tombs, crypts, vaults.
#pragma once

#include "battle/decorations/barriers/Decoration_Destroyable.h"

class Animator;

class Decoration_Block : public Decoration_Destroyable
{
public:
    static void Describe(Fields& field);

    // The ground is laid anew when it opens, not when the last stone has fallen.
    bool StopsLight() const override { return !IsDead(); }
    bool HasShadow() const override { return !IsDead(); }

protected:
    void OnHit() override;
    // Smoke and small blasts, which go on in their rhythm from one time to the next.
    Routine Coroutine_Crumble(float seconds, float blastInterval, bool isRealTime = false);
    void Fall(); // the last one

    Ref<Animator> _animator;

private:
    float _sinceBlast = 0; // seconds
};
