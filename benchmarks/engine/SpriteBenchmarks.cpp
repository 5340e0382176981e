/*
 * Times sprites from animation to pixels: collecting and drawing a wandering crowd, stepping its
 * animators, changing one piece of a large static batch and filling a light atlas. PaintTiles
 * makes the two-frame sheet and its clip, which both the crowd and the static batch use. Tests
 * that reach the graphics card open a window off screen first; collecting and animating do without
 * one.
 */
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/render/gpu/Painter.h"
#include "engine/render/gpu/Projector.h"
#include "engine/scene/World.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/StaticBatch.h"

#include <benchmark/benchmark.h>

namespace
{
Collection& PaintTiles()
{
    CollectionData data;
    for (const char* name : {"left", "right"})
    {
        FrameData& frame = data.Frames.emplace_back();
        frame.Name = name;
        // The frame is already in the list here, so the size is 1 for the left one at x = 0 and 2
        // for the right one at x = 48.
        frame.Place = {data.Frames.size() > 1 ? 48.f : 0.f, 0};
        frame.Size = frame.FullSize = {48, 96};
    }
    auto& walk = data.Libraries["Walker"]["Walk"];
    walk = {8, ClipData::Repeat::Loop, 0, {{"left", "", 0}, {"right", "", 0}}};
    return Collection::Add("Benchmark", data,
                           {std::make_shared<Texture>(Pixels(96, 96, 0x80A0C0FF))});
}

// Two thousand animated sprites that wander about, in the battle.
struct Wanderers
{
    // Stands before Eye, whose initializer adds the camera to it.
    World TheWorld;
    Camera& Eye = TheWorld.Lasting().AddChild("camera").Add<Camera>();
    std::vector<Object*> Walkers;

    Wanderers()
    {
        Collection& tiles = PaintTiles();
        for (int i = 0; i < 2000; ++i)
        {
            Object& walker = TheWorld.Battle().AddChild("walker");
            walker.Add<Sprite>().SetSprite({tiles, 0});
            auto& body = walker.Add<Animator>();
            // Collection and library as named in PaintTiles. Set before Play, which names just the
            // clip.
            body.SetLibrary("Benchmark/Walker");
            body.Play("Walk");
            Walkers.push_back(&walker);
        }
    }

    void Move(int step)
    {
        for (std::size_t i = 0; i < Walkers.size(); ++i)
        {
            // A step moves each walker 0.01 along the curve: after 100 steps walker 0 is where
            // walker 1 was at step 0.
            const float way = static_cast<float>(i) + static_cast<float>(step) * 0.01f;
            const Vec2 place = {std::sin(way) * 3, std::cos(way * 1.3f) * 1.7f};
            Walkers[i]->GetTransform().SetLocalPosition(place);
            // The depth follows the height, so the drawing order keeps changing and sorting has
            // work to do.
            Walkers[i]->GetTransform().SetLocalDepth(place.Y * 0.01f);
        }
    }
};
} // namespace

// Sorting and collecting, all that the graphics card has no part in.
static void CollectMovingSprites(benchmark::State& state)
{
    Wanderers crowd;
    crowd.TheWorld.Frame(0.01);
    Canvas canvas;
    int step = 0;
    for (auto _ : state)
    {
        crowd.Move(++step);
        crowd.Eye.Collect(Renderer::InOrder(crowd.TheWorld), canvas);
        benchmark::DoNotOptimize(canvas.Vertices().data());
    }
}
BENCHMARK(CollectMovingSprites)->Unit(benchmark::kMillisecond);

// 0: plain ones; 1: units, each with a tint of its own.
static void DrawMovingSprites(benchmark::State& state)
{
    // Made first and so destroyed last, after the projector and the crowd.
    Window window({.Width = 1280, .Height = 720, .IsOnScreen = false});
    Wanderers crowd;
    if (state.range(0) == 1)
        for (Object* walker : crowd.Walkers)
        {
            Look& look = walker->GetComponent<Sprite>()->GetLook();
            look = Look("Battlefield");
            look.Set("_TintColor", Color{0.1f, 0, 0, 1});
        }
    Projector projector(crowd.TheWorld);
    int step = 0;
    for (auto _ : state)
    {
        crowd.Move(++step);
        crowd.TheWorld.Frame(1 / 60.0);
        window.Present();
    }
}
// Real time, as waiting for the graphics card may take no processor time.
BENCHMARK(DrawMovingSprites)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

static void StepAnimators(benchmark::State& state)
{
    Wanderers crowd;
    for (auto _ : state)
        crowd.TheWorld.Frame(0.01);
}
BENCHMARK(StepAnimators)->Unit(benchmark::kMillisecond);

static StaticBatch::Piece TileAt(Collection& tiles, int number)
{
    // 200 pieces a row, 100 rows for 20,000: number 7919 is column 119 of row 39 and lies at
    // (0.608, -0.396).
    const Vec2 place{static_cast<float>(number % 200) * 0.032f - 3.2f,
                     static_cast<float>(number / 200) * 0.036f - 1.8f};
    return {{tiles, number % 2}, {{0.1f, 0}, {0, 0.1f}, place}, {}, 0};
}

// Twenty thousand pieces of ground; 0: one changes its colour in each frame, 1: one is taken away
// and another one added.
static void ChangeStaticBatch(benchmark::State& state)
{
    Window window({.Width = 1280, .Height = 720, .IsOnScreen = false});
    World world;
    world.Lasting().AddChild("camera").Add<Camera>();
    Collection& tiles = PaintTiles();
    auto& floor = world.Screen().AddChild("floor").Add<StaticBatch>();
    std::vector<StaticBatch::Entry> entries;
    for (int i = 0; i < 20000; ++i)
        entries.push_back(floor.Add(TileAt(tiles, i)));
    Canvas canvas;
    // The first Draw and Prepare take in all pieces and are left out of the time.
    floor.Draw(canvas);
    floor.GetMeshBuffer().Prepare();
    int step = 0;
    for (auto _ : state)
    {
        // 7919 shares no factor with 20000, so 20,000 steps visit each piece once: 7919, 15838,
        // 3757 and so on.
        const int changed = ++step * 7919 % 20000;
        auto& entry = entries[static_cast<std::size_t>(changed)];
        auto piece = TileAt(tiles, changed);
        piece.Tint.R = static_cast<float>(step % 2);
        if (state.range(0) == 0)
            floor.Set(entry, piece);
        else
        {
            floor.Remove(entry);
            // The removed entry is spent; the new one takes its slot, so a later round finds a
            // piece that exists.
            entry = floor.Add(piece);
        }
        canvas.Clear();
        floor.Draw(canvas);
        floor.GetMeshBuffer().Prepare();
    }
}
BENCHMARK(ChangeStaticBatch)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// 200 lights in an atlas of 4096 x 4096, each with two shadows and a cut.
static void DrawLightAtlas(benchmark::State& state)
{
    Window window({.Width = 1280, .Height = 720, .IsOnScreen = false});
    RenderTexture atlas(4096, 4096);
    const Look light("AdditiveLight"), shadow("Multiply"), cut("Erase");
    Canvas canvas;
    for (auto _ : state)
    {
        canvas.Clear();
        // Look by look rather than light by light: 800 quads with four changes of look.
        for (const Look* look : {&light, &shadow, &shadow, &cut})
        {
            canvas.Use(*look, Texture::White());
            for (int i = 0; i < 200; ++i)
            {
                const float size = look == &light ? 2.56f : 0.8f;
                // 16 lights of 2.56 units fill the 40.96 units of a row; 200 need 13 rows, which
                // fit as well.
                const Vec2 place{static_cast<float>(i % 16) * 2.56f,
                                 static_cast<float>(i / 16) * 2.56f};
                canvas.AddQuad(Affine{}, {place, place + Vec2{size, size}}, Canvas::WholeTexture,
                               {0.5f, 0.5f, 0.5f, 0.5f});
            }
        }
        // Emptied each round, or the light would add up from one round to the next.
        Painter::Fill(&atlas, {0, 0, 0, 0});
        Painter::Paint(canvas, Painter::ViewOf({{0, 0}, {40.96f, 40.96f}}), &atlas);
        window.Present();
    }
}
BENCHMARK(DrawLightAtlas)->Unit(benchmark::kMillisecond)->UseRealTime();
