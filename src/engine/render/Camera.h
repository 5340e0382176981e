// Shows a part of the world in the window or in a picture.
#pragma once

#include "engine/math/Affine.h"
#include "engine/math/Color.h"
#include "engine/render/gpu/RenderTexture.h"
#include "engine/scene/Component.h"

#include <memory>
#include <optional>

class Canvas;
class Renderer;
class World;

// It stands at the centre of what it shows; turning and scaling its object turns and widens that.
class Camera : public Component
{
public:
    ~Camera() override;

    // What it always shows, in units: a wider or taller picture shows more.
    Vec2 BaseSize() const { return _baseSize; }
    void SetBaseSize(Vec2 size) { _baseSize = size; }

    // None: it shows the world in the window.
    const std::shared_ptr<RenderTexture>& Target() const { return _target; }
    void SetTarget(std::shared_ptr<RenderTexture> picture) { _target = std::move(picture); }
    Vec2 TargetSize() const; // pixels

    int Order() const { return _order; } // smaller ones are drawn first
    void SetOrder(int order) { _order = order; }
    bool Sees(int layer) const;
    void SetBackground(std::optional<Color> color) { _background = color; } // none: keeps the old

    // Pixels are counted from the lower left corner; a share is 0 there and 1 at the other one.
    Vec2 WorldToShare(Vec2 point) const { return View().Apply(point); }
    Vec2 ShareToWorld(Vec2 share) const { return View().Inverse().Apply(share); }
    Vec2 WorldToScreen(Vec2 point) const { return WorldToShare(point) * TargetSize(); }
    Vec2 ScreenToWorld(Vec2 pixel) const;
    Rect VisibleArea() const; // in the world

    // Draws at once, apart from the frame: for pictures that are made now and then.
    void Draw(const std::vector<Renderer*>& inOrder) const;
    void Collect(const std::vector<Renderer*>& inOrder, Canvas& canvas) const; // what it sees

    static std::vector<Camera*> InOrder(const World& world); // those that are on
    static Camera* Showing(const Object& object); // in the window, the last to draw it; or none

    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vec2 Extent() const; // what it shows, in its own space
    Affine View() const; // from the world to a share of the picture

    Vec2 _baseSize = {6.4f, 3.6f};
    int _order = 0;
    std::vector<int> _sees, _hides; // layers; sees none: all
    std::optional<Color> _background;
    std::shared_ptr<RenderTexture> _target;
};
