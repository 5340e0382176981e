// Something that can be seen. Kinds say how they draw themselves and how large they are.
#pragma once

#include "engine/math/Color.h"
#include "engine/render/Canvas.h"
#include "engine/render/SortKey.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

class ClipArea;
class World;

class Renderer : public Component, private Transform::Listener
{
public:
    ~Renderer() override;

    int Order() const { return _order; }
    void SetOrder(int order);
    const SortKey& GetSortKey() const; // who has the greater one lies on top

    Color GetColor() const { return _color; }
    float Alpha() const { return _color.A; }
    void SetColor(Color color) { _color = color; } // parts may exceed 1
    void SetAlpha(float alpha) { _color.A = alpha; }

    Look& GetLook() { return _look; }
    const Look& GetLook() const { return _look; }

    virtual Rect LocalBounds() const = 0; // in the object's own space; empty: nothing to see
    Rect Bounds() const;                  // in the world

    // Puts what is to be seen on the canvas: Use(canvas, texture), then quads in the world.
    virtual void Draw(Canvas& canvas) = 0;

    // The area that cuts it off, if it is inside one.
    const ClipArea* GetClipArea() const;

    // All that can be seen in a world, from back to front. Valid until the next call.
    static const std::vector<Renderer*>& InOrder(const World& world);

    // For sorting groups and clip areas: those below have a new one.
    static void SeekPlacesBelow(const Object& object);

    static void Describe(Fields& field);

protected:
    // Overrides call these first.
    void OnEnable() override;
    void OnDisable() override;

    void Use(Canvas& canvas, const Texture& texture) const { canvas.Use(_look, texture); }

private:
    void OnMoved() override { ForgetSortKey(); }
    void ForgetSortKey() const { _isKeyKnown = false; }
    void FindPlace() const;
    void Leave();
    static void CloseGaps();

    int _order = 0;
    Color _color;
    Look _look;
    std::size_t _place = 0; // in the list of all; 0: not in it
    mutable bool _isKeyKnown = false;
    mutable SortKey _key;
    mutable Ref<const ClipArea> _clipArea;
};

// The bounds of all that is on below an object, itself included, in the space of another object.
Rect BoundsBelow(const Object& object, const Object& seenFrom);

// Adds to the order of all renderers below an object whose order is above a limit.
void RaiseOrders(const Object& object, int limit, int by);
