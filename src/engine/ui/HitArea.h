// Where an object can be pointed at. The area lies as high in the drawing order as what is seen of
// its object, and hides what lies behind it. On an object without an item, or below one, that is
// all it does.
#pragma once

#include "engine/math/Vector.h"
#include "engine/render/SortKey.h"
#include "engine/scene/Component.h"

#include <optional>
#include <vector>

class Renderer;
class UIItem;

class HitArea : public Component
{
public:
    // In the object's own space, in units. Unless it is set, it follows what is seen.
    Rect Area() const;
    void SetArea(std::optional<Rect> area) { _area = area; }

    // Places inside it where it lets the pointer through, in the same space.
    void SetHoles(std::vector<Rect> holes) { _holes = std::move(holes); }

    bool Contains(Vec2 point) const; // in the world; what is cut off by a clip area is not there
    bool IsUnderPointer() const;     // though perhaps behind others
    UIItem* Item() const;            // the nearest one, on the object or above it
    SortKey GetSortKey() const;

    std::optional<Vec2> Pixel() const; // of its middle in the window, if a camera shows it

    // All that are on, in no order that matters.
    static const std::vector<HitArea*>& All();

    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    const Renderer* Seen() const;

    mutable Ref<const Renderer> _seen; // found once, and again when it is gone
    std::optional<Rect> _area;
    std::vector<Rect> _holes;
    Vec2 _size, _offset;       // base pixels; 0: as what is seen
    Vec2 _least;               // base pixels; a smaller area grows to them
    std::optional<int> _order; // none: that of what is seen
    bool _isRound = false;
    bool _isAboveGroups = false; // its order counts among them, and not within that of its object
};
