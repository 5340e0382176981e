// What a machine blows out: a clip before its mouth, which is seen only as long as it lasts.
#pragma once

#include "engine/scene/Component.h"

class Animator;
class Sprite;

class Breath : public Component
{
public:
    static void Describe(Fields& field);

    // Clips are drawn as blown down; the turn is in degrees.
    void Blow(std::string_view clip, Vec2 from, float turn);

protected:
    void Awake() override;

private:
    Ref<Sprite> _sprite;
    Ref<Animator> _animator;
};
