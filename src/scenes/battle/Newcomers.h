// Has the pictures of those who come next ready before they do, those of blows, and of what the
// player may build, so that no frame waits for them.
#pragma once

#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"
#include "engine/scene/Component.h"

class Newcomers : public Component
{
public:
    static void Expect(UnitType type);
    static void Expect(TrapType type);

protected:
    void Start() override;

private:
    Routine Coroutine_Expect();
    static void ExpectWave(int number);
};
