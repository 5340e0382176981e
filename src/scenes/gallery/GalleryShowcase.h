// Shows one template alone, as the program's option asks: a window at its size, a small thing
// larger.
#pragma once

#include "engine/scene/Component.h"

class GalleryShowcase : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void Start() override;
};
