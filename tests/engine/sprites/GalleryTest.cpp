// Draws everything once, for looking at: the picture lies beside the program as gallery.png.
#include "../render/DrawnWorld.h"

#include "engine/core/Log.h"
#include "engine/render/gpu/Pictures.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/Line.h"
#include "engine/sprites/particles/ParticleSystem.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/sprites/shapes/TiledSprite.h"
#include "engine/storage/Resources.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>

namespace
{
constexpr int Side = 96; // texels

// A face with an outline, in the manner of the game's figures.
std::uint32_t FaceAt(float x, float y)
{
    const float away = std::sqrt(x * x + y * y);
    if (away > 40)
        return 0;
    if (away > 36.6f)
        return 0x2E1F3EFF;
    if (std::hypot(std::abs(x) - 13, y - 6) < 5)
        return 0x2E1F3EFF;
    if (std::abs(away - 22) < 2.5f && y < -8)
        return 0x2E1F3EFF;
    return x - y > 22 ? 0xD88A3AFF : x - y < -24 ? 0xFFD98AFF : 0xF4B352FF;
}

// A button with round corners, and its height: risen in the middle, sloping at the rim.
float ButtonHeight(float x, float y)
{
    const float right = std::max(std::abs(x) - 26, 0.f), up = std::max(std::abs(y) - 26, 0.f);
    return std::clamp((20 - std::hypot(right, up)) / 8, 0.f, 1.f);
}

template <class F> Pixels PaintPixels(F&& colorAt)
{
    Pixels pixels(Side, Side);
    for (int x = 0; x < Side; ++x)
        for (int y = 0; y < Side; ++y)
            pixels[{x, y}] = colorAt(static_cast<float>(x) - 47.5f, static_cast<float>(y) - 47.5f);
    return pixels;
}

std::uint32_t Grey(float value) { return Color{value, value, value, 1}.ToBytes(); }

Collection& PaintGallery()
{
    const Pixels pictures[] = {
        PaintPixels(FaceAt), PaintPixels([](float x, float y) {
            const float height = ButtonHeight(x, y);
            return height <= 0 ? 0u : height < 0.3 ? 0x2E1F3EFFu : 0x4E7FC4FFu;
        }),
        PaintPixels([](float x, float y) {
            const float glow = std::max(0.f, 1 - std::hypot(x, y) / 46);
            return Color{1, 1, 1, glow * glow}.ToBytes();
        }),
        PaintPixels([](float x, float y) {
            return (static_cast<int>(x + 48) / 48 + static_cast<int>(y + 48) / 48) % 2
                       ? 0x6B5A78FF
                       : 0x62526EFFu;
        }),
        PaintPixels([](float x, float y) {
            const float ring = std::abs(std::hypot(x, y) - 30);
            return Color{1, 1, 1, std::max(0.f, 1 - ring / 14)}.ToBytes();
        })};
    CollectionData data;
    Pixels page(Side * 5 + 40, Side);
    int left = 0;
    for (const char* name : {"face", "button", "glow", "floor", "ring"})
    {
        const Pixels& picture = pictures[data.Frames.size()];
        for (int x = 0; x < Side; ++x)
            for (int y = 0; y < Side; ++y)
                page[{left + x, y}] = picture[{x, y}];
        FrameData& frame = data.Frames.emplace_back();
        frame.Name = name;
        frame.Place = {static_cast<float>(left), 0};
        frame.Size = frame.FullSize = {Side, Side};
        if (frame.Name == "button")
            frame.BorderLeft = frame.BorderTop = frame.BorderRight = frame.BorderBottom = 30;
        left += Side + 8;
    }
    return Collection::Add("Gallery", data,
                           {std::make_shared<Texture>(page, Texture::Filter::Smooth)});
}
} // namespace

TEST(Gallery, ShowsEverything)
{
    DrawnWorld world(1280, 720);
    world.Eye.SetBaseSize({6.4f, 3.6f});
    Collection& pictures = PaintGallery();
    const auto show = [&]<class T = Sprite>(const char* name, Vec2 place, T* = nullptr)->T&
    {
        T& sprite = world.Add<T>(place);
        sprite.SetSprite({pictures, name});
        return sprite;
    };
    auto& floor = show("floor", {}, static_cast<TiledSprite*>(nullptr));
    floor.SetSize({640, 360});
    floor.SetOrder(-1);

    // Units: plain, tinted, half dissolved, outlined, with another hue, faded.
    for (int i = 0; i < 8; ++i)
    {
        Sprite& face = show("face", {-2.8f + 0.45f * static_cast<float>(i), 1.4f});
        face.GetLook() = Look("Battlefield");
        Look& look = face.GetLook();
        switch (i)
        {
        case 1:
            look.Set("_TintColor", Color{0.6f, 0, 0, 1});
            break;
        case 2:
            look.Set("_DissolveProgress", 0.3f);
            break;
        case 3:
            look.Set("_DissolveProgress", 0.6f);
            break;
        case 4:
            look.Set("_OutlineThickness", 1.f);
            break;
        case 5:
            look.Set("_HueShiftAmount", 0.4f);
            break;
        case 6:
            look.Set("_TintColor", Color{0, 0, 0, 0.4f});
            break;
        case 7:
            face.SetScale(2);
            break;
        }
    }

    // Buttons: plain, risen, bright, grey, glowing, outlined.
    auto heights = std::make_shared<Texture>(
        PaintPixels([](float x, float y) { return Grey(ButtonHeight(x, y)); }));
    for (int i = 0; i < 6; ++i)
    {
        Sprite& button = show("button", {-2.8f + 0.45f * static_cast<float>(i), 0.8f});
        button.GetLook() = Look("Relief");
        Look& look = button.GetLook();
        if (i > 0)
            look.Set("_HeightMap", heights);
        switch (i)
        {
        case 2:
            look.Set("_Brightness", 1.6f);
            break;
        case 3:
            look.Set("_Saturation", 0.f);
            break;
        case 4:
            look.Set("_GlowIntensity", 0.8f);
            break;
        case 5:
            look.Set("_OutlineThickness", 1.f);
            break;
        }
    }
    auto& window = show("button", {1.6f, 0.9f}, static_cast<SlicedSprite*>(nullptr));
    window.SetSize({200, 90});

    for (int i = 0; i < 4; ++i)
    {
        Sprite& light = show("glow", {-2.6f + 0.6f * static_cast<float>(i), 0});
        light.SetScale(3);
        light.GetLook() = Look("AdditiveLight");
        light.GetLook().Set("_Color", Color{1, 0.3f * static_cast<float>(i), 0.2f, 0.8f});
    }
    for (int i = 0; i < 3; ++i)
    {
        show("face", {0.4f + 0.5f * static_cast<float>(i), -0.1f});
        Sprite& ring = show("ring", {0.5f + 0.5f * static_cast<float>(i), -0.1f});
        ring.SetScale(1.5f);
        ring.GetLook() = Look("Distortion");
        ring.GetLook().Set("_BumpAmt", 2.5f * static_cast<float>(i + 1));
    }

    auto& beam = world.Add<Line>({-2.8f, -0.8f});
    for (std::size_t i = 0; i <= 24; ++i)
    {
        const float x = static_cast<float>(i) * 0.08f;
        beam.SetPoint(i, {x, std::sin(x * 6) * 0.15f});
    }
    beam.SetWidth({{0, 0.02f}, {0.5f, 0.1f}, {1, 0.02f}});
    beam.SetColors({{0, Color{1, 0.9f, 0.3f, 1}}, {1, Color{1, 0.2f, 0.4f, 0.3f}}});
    Template::Add("Star", R"({"components": {"Line": {"closed": true}}})");
    auto& star = *SpawnAt<Line>("Star", {-0.3f, -0.8f}, world.TheWorld.Screen());
    for (int i = 0; i < 5; ++i)
        star.SetPoint(static_cast<std::size_t>(i),
                      Vec2{0, 0.25f}.Turned(144 * static_cast<float>(i)));
    star.SetWidth(0.03f);
    star.SetColor({0.4f, 1, 0.8f, 1});

    auto& fire = world.Add<ParticleSystem>({0.8f, -1.1f});
    Emitter& flames = fire.GetEmitter();
    flames.Rate = 80;
    flames.Loops = true;
    flames.Lifetime = {0.5f, 0.9f};
    flames.Speed = {0.4f, 0.8f};
    flames.SpreadAngle = 30;
    flames.Size = {0.5f, 0.9f};
    flames.Sprites = {{pictures, "glow"}};
    flames.SizeOverLife = {{0, 1}, {1, 0.2f}};
    flames.ColorOverLife = {{0, Color{1, 0.8f, 0.3f, 1}}, {1, Color{1, 0.1f, 0.1f, 0}}};
    fire.GetLook() = Look("AdditiveLight");

    auto& cover = world.AddSquare({2.3f, -0.9f}, 1.2f, {0.05f, 0.02f, 0.1f, 0.8f});
    cover.GetLook() = Look("RoundHole");
    cover.GetLook().Set("_CenterX", 2.3f);
    cover.GetLook().Set("_CenterY", -0.9f);
    cover.GetLook().Set("_Radius", 0.35f);
    world.AddSquare({-2.6f, -1.5f}, 0.4f, {0.1f, 0.05f, 0.2f, 1}).GetLook() =
        Look("ScreenDissolve");
    world.TheWorld.Screen().GetAllInChildren<TextureRenderer>().back()->GetLook().Set(
        "_DissolveProgress", 0.8f);
    show("lost treasure", {-1.9f, -1.4f});

    std::string errors;
    ListenToLog([&](LogLevel, std::string_view line) { errors += line; });
    for (int i = 0; i < 10; ++i)
        world.TheWorld.Frame(0.1);
    world.Draw();
    ListenToLog(nullptr);
    EXPECT_EQ(errors, "");
    WritePicture(world.Seen, Resources::Root().parent_path() / "gallery.png");
}
