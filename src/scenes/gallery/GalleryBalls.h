// Throws balls into the room beside it: some by itself, and one from wherever the player clicks.
#pragma once

#include "engine/core/Random.h"
#include "engine/scene/Template.h"

class GalleryRoom;
class TextMesh;

class GalleryBalls : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void Throw(Vec2 from);

    std::vector<Ref<const Template>> _balls; // one of them by chance
    int _count = 12, _most = 60;
    float _speed = 1.6f; // units a second
    Ref<GalleryRoom> _room;
    Ref<TextMesh> _number;
    int _thrown = 0;
    Random _random{0};
};
