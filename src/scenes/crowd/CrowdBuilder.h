// Where the player clicks right on open ground, a barricade rises; the next click takes it away.
// Wisps show the ways that are left.
#pragma once

#include "engine/scene/Component.h"

class CameraManager;
class Tile;

class CrowdBuilder : public Component
{
public:
    static void Describe(Fields& field);

    static void Toggle(Tile& tile);

protected:
    void Update() override;

private:
    Ref<CameraManager> _cameraManager;
};
