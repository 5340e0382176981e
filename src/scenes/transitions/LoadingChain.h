// A chain that flies to a place, hooks in there and stays.
#pragma once

#include "engine/scene/Component.h"

class Sprite;
class TiledSprite;

class LoadingChain : public Component
{
public:
    static void Describe(Fields& field);
    void Init(Vec2 start, Vec2 target); // units

protected:
    void Update() override;

private:
    void Land();

    Ref<Sprite> _chainHook;
    Ref<TiledSprite> _chainTile; // the links

    Vec2 _start, _target;
    float _travelTime = 0.3f, _timer = 0; // seconds
    bool _hasLanded = false;
};
