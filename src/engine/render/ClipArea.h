// Cuts off all that stands below its object at an upright rectangle, as a scroll area does.
#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

class ClipArea : public Component
{
public:
    Rect Area() const { return Rect::Around(_centre, _size); } // in the object's own space
    void SetArea(const Rect& area)
    {
        _centre = area.Centre();
        _size = area.Size();
    }
    Rect WorldArea() const; // what areas further up leave of it
    bool Shows(Vec2 point) const { return WorldArea().Contains(point); }

    static const ClipArea* Around(const Object& object); // the nearest one, or none
    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vec2 _centre, _size = {1, 1};
};
