// Puts all that stands below its object into the drawing order as if it were one sprite. Inside a
// group, everything keeps its own order; a group within a group adds its order to that.
#pragma once

#include "engine/scene/Component.h"

class SortingGroup : public Component
{
public:
    int Order() const { return _order; }
    void SetOrder(int order);

    static const SortingGroup* At(const Object& object); // only one that is on

    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    int _order = 0;
};
