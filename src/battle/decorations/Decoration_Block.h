// A large thing that covers its tile, the one on the right and the two below them: tombs, vaults,
// crypts.
#pragma once

#include "battle/decorations/Decoration_Destroyable.h"

#include <array>

class Animator;

class Decoration_Block : public Decoration_Destroyable
{
public:
    static void Describe(Fields& field);
    void Init(Tile* tile, DecorationData data) override;

    bool HasShadow() const override { return true; }
    Vec2 Center() const { return Position() + Vec2{0.16f, -0.16f}; }

protected:
    void OnOpen() override;                                        // all four tiles
    Routine Coroutine_Crumble(float seconds, float blastInterval); // smoke and small blasts
    void Fall();                                                   // the last one

    Ref<Animator> _animator;
};
