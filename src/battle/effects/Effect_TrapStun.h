// Sparks that crackle here and there around a trap as long as it is stunned.
#pragma once

#include "engine/scene/Component.h"

#include <vector>

class Sprite;
class Trap;

class Effect_TrapStun : public Component
{
public:
    static void Describe(Fields& field);
    void Init(const Trap& trap);

protected:
    void Update() override;

private:
    Routine Coroutine_Spark(std::size_t index);
    float GetRandomRadian() const; // far from where the others sparked last, if that can be

    std::vector<Ref<Sprite>> _sprites;
    std::vector<float> _lastAngles;
    Ref<const Trap> _trap;
};
