// A world with one camera, whose picture can be looked at.
#pragma once

#include "engine/render/Camera.h"
#include "engine/render/TextureRenderer.h"
#include "engine/render/Window.h"
#include "engine/render/gpu/Projector.h"
#include "engine/scene/World.h"

class DrawnWorld
{
public:
    // One unit is a hundred pixels wide; the middle of the picture is the origin.
    explicit DrawnWorld(int width = 100, int height = 100)
        : _window({.Width = width, .Height = height, .IsOnScreen = false}), _projector(TheWorld),
          Eye(TheWorld.Lasting().AddChild("camera").Add<Camera>())
    {
        Eye.SetBaseSize({static_cast<float>(width) / 100, static_cast<float>(height) / 100});
    }

    template <class T> T& Add(Vec2 place = {}, Object* parent = nullptr)
    {
        Object& object =
            (parent ? *parent : TheWorld.Screen()).AddChild(std::string(NameOfClass<T>()));
        object.GetTransform().SetLocalPosition(place);
        return object.Add<T>();
    }

    // A square of one colour.
    TextureRenderer& AddSquare(Vec2 place, float size, Color color, Object* parent = nullptr)
    {
        auto& square = Add<TextureRenderer>(place, parent);
        square.SetTexture(std::make_shared<Texture>(Pixels(1, 1, 0xFFFFFFFF)));
        square.SetSize({size, size});
        square.SetColor(color);
        return square;
    }

    void Draw(double seconds = 0)
    {
        TheWorld.Frame(seconds);
        Seen = _window.Screenshot();
    }

    // The colour at a place in the world, as 0xRRGGBB.
    std::uint32_t At(Vec2 place) const
    {
        const Vec2 pixel = Eye.WorldToScreen(place);
        return Seen[{static_cast<int>(pixel.X), static_cast<int>(pixel.Y)}] >> 8;
    }

private:
    Window _window;

public:
    World TheWorld;

private:
    Projector _projector;

public:
    Camera& Eye;
    Pixels Seen;
};
