// What is drawn over the battlefield, but sharp and never dark: whatever stands below it has its
// place and its size on the field, however far one looks.
#pragma once

#include "engine/scene/Component.h"

class FieldOverlay : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void LateUpdate() override;
};
