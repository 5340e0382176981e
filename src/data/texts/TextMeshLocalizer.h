// Gives the plain text beside it its words once, when the object starts, and goes.
#pragma once

#include "engine/scene/Component.h"

class TextMeshLocalizer : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    std::string _textKey;
};
