// Something to which a crypt is tied by a beam. It goes up with the crypt that holds it.
#pragma once

#include "battle/decorations/Decoration.h"

class Animator;

class Decoration_CryptBeamTarget : public Decoration
{
public:
    static void Describe(Fields& field);
    void PlayExplosionSequence();
    bool IsFree() const { return _isFree; }

private:
    Routine Coroutine_ExplosionSequence();

    Ref<Animator> _animator;
    bool _isFree = false;
};
