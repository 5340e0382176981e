// Shows one template alone, as the program's option asks: a window at its size, a small thing
// larger. What belongs to a battle stands on a small field, and only looks alive: its behaviour
// expects a maker who has told it more than the template does.
#pragma once

#include "engine/scene/Component.h"

class Camera;

class GalleryShowcase : public Component
{
public:
    static inline std::string ShownTemplate; // by its name

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<Camera> _camera;
};
