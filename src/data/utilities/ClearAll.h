// Forgets everything among the preferences when its object starts: options, keys, language, the
// last slot. For developers who want to see a first start again.
#pragma once

#include "engine/scene/Component.h"

class ClearAll : public Component
{
protected:
    void Start() override;
};
