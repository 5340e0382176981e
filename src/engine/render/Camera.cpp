/*
 * Turns a list of renderers into a picture: Collect gathers on a canvas what the camera sees, and
 * Draw hands that canvas to the Painter. The drawing and the conversions of points rest on View,
 * which follows from the object's transform and from Extent. Cameras that are on stand in one list
 * for all worlds, from which InOrder and Showing choose.
 */
#include "engine/render/Camera.h"

#include "engine/core/Contains.h"
#include "engine/render/ClipArea.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/render/gpu/Bloom.h"
#include "engine/render/gpu/Painter.h"
#include "engine/scene/Template.h"

#include <algorithm>

COMPONENT(Camera);

static std::vector<Camera*> Cameras; // that are on

void Camera::Describe(Fields& field)
{
    field.Length("baseSize", &Camera::_baseSize);
    field("order", &Camera::_order);
    field("sees", &Camera::_sees);
    field("hides", &Camera::_hides);
    field("background", &Camera::_background);
}

// Erases nothing if OnDisable has run before; either way no pointer to a dead camera stays in the
// list.
Camera::~Camera() { std::erase(Cameras, this); }
void Camera::OnEnable() { Cameras.push_back(this); }
void Camera::OnDisable() { std::erase(Cameras, this); }

Vec2 Camera::TargetSize() const { return _target ? _target->Size() : Screen::Size; }

bool Camera::Sees(int layer) const
{
    return (_sees.empty() || Contains(_sees, layer)) && !Contains(_hides, layer);
}

// The smaller of the two scales wins, so the base size fits in whole and the other direction shows
// more: 1600 x 720 pixels for 6.4 x 3.6 units give min(250, 200) = 200, thus 8 x 3.6 units.
Vec2 Camera::Extent() const
{
    const Vec2 size = TargetSize();
    return size / std::min(size.X / _baseSize.X, size.Y / _baseSize.Y);
}

Affine Camera::View() const
{
    const Vec2 extent = Extent();
    // Takes a share to the camera's own space, 0 to -extent / 2 and 1 to +extent / 2. The inverse
    // below then leads from the world to a share.
    const Affine fromCorner{{extent.X, 0}, {0, extent.Y}, extent * -0.5f};
    return (GetTransform().Matrix() * fromCorner).Inverse();
}

Vec2 Camera::ScreenToWorld(Vec2 pixel) const
{
    const Vec2 size = TargetSize();
    return ShareToWorld({pixel.X / size.X, pixel.Y / size.Y});
}

Rect Camera::VisibleArea() const
{
    return GetTransform().Matrix().BoundsOf(Rect::Around({}, Extent()));
}

void Camera::Draw(const std::vector<Renderer*>& inOrder) const
{
    static Canvas canvas; // keeps its memory
    Collect(inOrder, canvas);
    if (_background)
        Painter::Fill(_target.get(), *_background);
    Painter::Paint(canvas, View(), _target.get());
    if (auto* bloom = GetObject().GetComponent<Bloom>(); bloom && bloom->IsOn() && _target)
        bloom->Apply(*_target);
}

void Camera::Collect(const std::vector<Renderer*>& inOrder, Canvas& canvas) const
{
    canvas.Clear();
    const Vec2 pixels = TargetSize();
    canvas.SetToPixels(Affine{{pixels.X, 0}, {0, pixels.Y}, {}} * View());
    // One bit a layer, so the lists behind Sees are searched once for each layer and not for each
    // renderer.
    std::uint32_t seenLayers = 0;
    for (int layer = 0; layer < 32; ++layer)
        seenLayers |= std::uint32_t{Sees(layer)} << layer;

    const Rect visible = VisibleArea();
    for (Renderer* renderer : inOrder)
    {
        if (!(seenLayers >> renderer->GetObject().Layer() & 1) || renderer->Alpha() <= 0 ||
            !renderer->Bounds().Meets(visible))
            continue;
        const ClipArea* clip = renderer->GetClipArea();
        const Rect area = clip ? clip->WorldArea() : Rect{};
        canvas.SetClip(clip ? &area : nullptr);
        renderer->Draw(canvas);
    }
}

std::vector<Camera*> Camera::InOrder(const World& world)
{
    std::vector<Camera*> cameras;
    for (Camera* camera : Cameras)
        if (&camera->GetObject().GetWorld() == &world)
            cameras.push_back(camera);
    // Stable, so cameras of equal order stay in the order in which they were switched on.
    std::stable_sort(cameras.begin(), cameras.end(),
                     [](auto* one, auto* other) { return one->Order() < other->Order(); });
    return cameras;
}

Camera* Camera::Showing(const Object& object)
{
    Camera* last = nullptr;
    for (Camera* camera : InOrder(object.GetWorld()))
        if (!camera->Target() && camera->Sees(object.Layer()))
            last = camera;
    return last;
}
