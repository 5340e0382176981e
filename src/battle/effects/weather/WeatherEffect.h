// Lets it rain or snow over the whole battlefield, equally dense on large and small ones. The
// templates are made for a standard field.
#pragma once

#include "engine/scene/Component.h"

class WeatherEffect : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void Awake() override;
};
