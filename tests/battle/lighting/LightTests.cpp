/*
 * Lights small fields and measures how bright the light map of the controller is at chosen places.
 * LitField brings together window, world, camera and controller; a test adds lights, runs Step so
 * that the map is drawn, and then asks At or IsLit, which see the state of the last step. Further
 * tests count the work of the controller, follow short lights and particles through their time,
 * and check the geometry of shadows without drawing. The torch tests need no light at all and look
 * only at where decorations hang.
 */
#include "../grid/FieldFixture.h"

#include "battle/attic/FieldLightColorAnimator.h"
#include "battle/decorations/Decoration.h"
#include "battle/effects/EffectManager.h"
#include "battle/lighting/Decoration_Torch.h"
#include "battle/lighting/FieldLightController.h"
#include "battle/lighting/FieldLightParticle.h"
#include "battle/lighting/ShadowCaster.h"
#include "data/options/OptionManager.h"
#include "data/stages/TilesetData.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"

#include <gtest/gtest.h>

using GameConstants::TileSize;

namespace
{
// A field whose light can be looked at. Places are cells: (1.5, 1.5) is the middle of the cell
// {1, 1}.
struct LitField
{
    explicit LitField(std::vector<std::string> rows) : Drawn(std::move(rows))
    {
        auto& eye = Drawn.TheWorld.Lasting().AddChild("Eye").Add<Camera>();
        eye.SetBaseSize({20, 20});
        AddController();
    }
    void AddController()
    {
        // Separate from the constructor, so that a test can destroy the controller and make
        // another one in the same field.
        Template::Add("Lights", R"({"components": {"FieldLightController": {}}})"); // as in a scene
        Controller = Spawn<FieldLightController>("Lights", Drawn.TheWorld.Battle());
    }

    FieldLight& AddLight(Vec2 place, float reach = 1)
    {
        Object& object = Drawn.TheWorld.Battle().AddChild("Light");
        object.GetTransform().SetPosition(place * TileSize);
        auto& light = object.Add<FieldLight>();
        // The radius is twice the reach: 1.28 gives 2.56.
        light.SetRadius(2 * reach);
        return light;
    }

    // How bright the ground is there: 0 in the dark, 1 in white light.
    float At(Vec2 place)
    {
        const Pixels map = Controller->LightMap()->Read();
        const Rect area = Controller->LightArea();
        // The scale comes from the width and serves both axes, so it relies on texels that are
        // square.
        const Vec2 texel =
            (place * TileSize - area.Min) * (Controller->LightMap()->Size().X / area.Size().X);
        const Color color =
            Color::FromBytes(map[{static_cast<int>(texel.X), static_cast<int>(texel.Y)}]);
        // Takes out the light that the tileset has everywhere. With an ambient of 0.2, a measured
        // 0.6 gives (0.6 - 0.2) / 0.8 = 0.5. Only red is compared, so a light without red would
        // count as dark.
        const float dark = Drawn.TheField->Tileset().Ambient.R;
        return (color.R - dark) / (1 - dark);
    }
    bool IsLit(Vec2 place) { return At(place) > 0.1f; }

    // Declared before the field, so the window is there before anything that draws and goes after
    // it.
    Window TheWindow{{.Width = 64, .Height = 64, .IsOnScreen = false}};
    FieldFixture Drawn;
    FieldLightController* Controller;
};

// What of the light's square is covered with black, whatever lies over it.
bool IsBlack(const Mesh& mesh, Vec2 point)
{
    for (std::size_t i = 0; i < mesh.Triangles.size(); i += 3)
    {
        // Positive if the point lies to the left of the edge. All three are positive only inside a
        // triangle that runs counterclockwise, and points on an edge don't count.
        const auto side = [&](std::size_t from, std::size_t to) {
            const Vec2 start = mesh.Vertices[mesh.Triangles[i + from]].Place;
            return Cross(mesh.Vertices[mesh.Triangles[i + to]].Place - start, point - start);
        };
        if (mesh.Vertices[mesh.Triangles[i]].Tint == Color{0, 0, 0, 1} && side(0, 1) > 0 &&
            side(1, 2) > 0 && side(2, 0) > 0)
            return true;
    }
    return false;
}

// The first string is the top row, and row 0 is the last one. The lone 1 in the middle is the
// pillar in the cell {3, 3}, which many tests put between a light and a place.
const std::vector<std::string> Room = {"1111111", //
                                       "1A00001", //
                                       "1000001", //
                                       "1001001", //
                                       "1000001", //
                                       "1000091", //
                                       "1111111"};
} // namespace

TEST(FieldLight, FadesWithDistanceAndStopsAtWalls)
{
    LitField lit(Room);
    // One cell to the left of the pillar and at the same height, so the shadow falls straight to
    // the right.
    lit.AddLight({2.5f, 3.5f});
    lit.Drawn.Step();
    EXPECT_GT(lit.At({2.5f, 3.5f}), 0.95f);
    EXPECT_GT(lit.At({2.5f, 2.5f}), lit.At({2.5f, 1.5f}));
    EXPECT_FALSE(lit.IsLit({4.5f, 3.5f})); // behind the pillar
    EXPECT_TRUE(lit.IsLit({3.5f, 4.8f}));  // past it
    // Seen from the side, light enters a wall only a little: 0.08 of a cell deep it is still
    // bright, 0.5 deep it is dark.
    EXPECT_FALSE(lit.IsLit({3.5f, 3.7f})); // its core
    EXPECT_TRUE(lit.IsLit({3.08f, 3.8f})); // its rim
}

TEST(FieldLight, ShinesOnTheFrontOfAWall)
{
    LitField lit(Room);
    // Now the light stands below the pillar. It reaches 0.4 of a cell into the side that faces it,
    // much deeper than a rim, but not past the pillar.
    lit.AddLight({3.5f, 2});
    lit.Drawn.Step();
    EXPECT_TRUE(lit.IsLit({3.5f, 3.4f}));
    EXPECT_FALSE(lit.IsLit({3.5f, 4.5f}));
}

// As a tomb, it is as high as a wall.
TEST(FieldLight, StopsAtAVaultUntilItHasFallen)
{
    LitField lit({"111111111", "100000001", "A00000009", "100000001", "111111111"});
    lit.AddLight({2.5f, 2.5f}, 2);
    DecorationData data;
    data.Type = "Vault";
    // Stands between the light in column 2 and the place in column 5. With a reach of 2 the light
    // would get there, so only the vault can keep it dark.
    Decoration* vault =
        Decoration::Install("Vault", *lit.Drawn.TheField->GetTile(Cell{3, 2}), data);
    lit.Drawn.Step(2);
    EXPECT_FALSE(lit.IsLit({5.5f, 2.5f}));
    vault->OnTileDestroyed();
    // 300 steps of 0.02 seconds are 6 seconds, time for the fall to end.
    lit.Drawn.Step(300);
    EXPECT_TRUE(lit.IsLit({5.5f, 2.5f}));
}

TEST(FieldLight, DoesNotPassBetweenWallsThatTouchWithACorner)
{
    LitField lit({"11111", //
                  "1A101", //
                  "10011", //
                  "11091", //
                  "11111"});
    // The walls in {2, 3} and {3, 2} meet in the single point (3, 3). The light stands before this
    // point and the dark place behind it, while the second place is reached through the open cell
    // {2, 2}.
    lit.AddLight({1.7f, 2.3f});
    lit.Drawn.Step();
    EXPECT_FALSE(lit.IsLit({3.4f, 3.6f}));
    EXPECT_TRUE(lit.IsLit({2.5f, 1.7f}));
}

// The corner itself has no direction from which it could be seen.
TEST(FieldLight, HidesOneQuarterWhenItStandsOnACorner)
{
    // The wall is the cell {3, 3}, which spans from 3 to 4. Each pair holds one of its corners and
    // the direction from there into the wall: from {4, 3} it lies to the upper left, {-1, 1}.
    const std::pair<Vec2, Vec2> corners[] = {
        {{3, 3}, {1, 1}}, {{4, 3}, {-1, 1}}, {{4, 4}, {-1, -1}}, {{3, 4}, {1, -1}}};
    // The light stands exactly on the corner and a thousandth to either side of it, because
    // rounding may put it on any of these.
    for (const auto& [corner, toWall] : corners)
        for (const float aside : {-0.001f, 0.f, 0.001f})
        {
            LightShadow shadow(1);
            Grid<char> solid(3, 3);
            solid[{1, 1}] = true;
            const Vec2 light = corner * TileSize + Vec2{aside, -aside};
            // The grid is placed relative to the light. Its first cell is {2, 2}, so the solid one
            // in its middle is {3, 3}.
            shadow.Add({Vec2{2, 2} * TileSize - light, solid});
            Mesh mesh;
            shadow.AppendTo(mesh);
            // Looks into the middle of each quarter. The shadow is asked in two ways, by
            // calculation with Hides and by the triangles it draws, and both must hide the same
            // single quarter.
            for (const Vec2 way : {Vec2{1, 1}, {-1, 1}, {-1, -1}, {1, -1}})
            {
                EXPECT_EQ(shadow.Hides(way * 0.7f), way == toWall) << toWall.X << toWall.Y << aside;
                EXPECT_EQ(IsBlack(mesh, way * 0.7f), way == toWall);
            }
        }
}

TEST(FieldLight, IsTheSameAfterItWasSwitchedOffAndOn)
{
    LitField lit(Room);
    FieldLight& light = lit.AddLight({2.5f, 3.5f});
    lit.Drawn.Step();
    const float before = lit.At({2.5f, 2.5f});
    light.SetEnabled(false);
    lit.Drawn.Step();
    EXPECT_FALSE(lit.IsLit({2.5f, 3.5f}));
    // Falls while the light is off, so the light has to notice the change when it comes back.
    lit.Drawn.TheField->RemoveWall(lit.Drawn.At(3, 3));
    FieldLight& other = lit.AddLight({5.5f, 5.5f}); // takes its place in the atlas
    lit.Drawn.Step();
    light.SetEnabled(true);
    lit.Drawn.Step();
    EXPECT_NE(light.Item, other.Item);
    // Exactly equal, not just near: the pillar throws no shadow on this place and the other light
    // doesn't reach it, so the same values must come out.
    EXPECT_EQ(lit.At({2.5f, 2.5f}), before);
    EXPECT_TRUE(lit.IsLit({4.5f, 3.5f})); // the pillar has fallen meanwhile
}

TEST(FieldLight, ShinesAsFarAsTheNextWallWhenOneFalls)
{
    LitField lit({"1111111", //
                  "1A01101", //
                  "1111191"});
    // Two walls stand in a row, in columns 3 and 4. When the first falls, its cell becomes bright
    // and the second one stops the light. A new wall in column 2 then makes everything behind it
    // dark again.
    lit.AddLight({1.5f, 1.5f}, 1.28f);
    lit.Drawn.Step();
    EXPECT_FALSE(lit.IsLit({3.5f, 1.7f}));
    lit.Drawn.TheField->RemoveWall(lit.Drawn.At(3, 1));
    lit.Drawn.Step();
    EXPECT_TRUE(lit.IsLit({3.5f, 1.7f}));
    EXPECT_FALSE(lit.IsLit({4.7f, 1.7f}));
    lit.Drawn.TheField->ChangeTile(lit.Drawn.At(2, 1), TileType::Wall);
    lit.Drawn.Step();
    EXPECT_FALSE(lit.IsLit({3.5f, 1.7f}));
}

TEST(FieldLight, IsSwallowedByPitsUnlessItFliesAboveThem)
{
    // Each 2 is a pit, here in columns 3 and 4. No wall stands between the light and the first
    // pit, so the darkness there comes from the pit alone.
    LitField lit({"1111111", //
                  "1A02291", //
                  "1111111"});
    FieldLight& light = lit.AddLight({2.5f, 1.5f});
    lit.Drawn.Step();
    EXPECT_FALSE(lit.IsLit({3.6f, 1.5f}));
    light.SetVisibleOnAbyss(true);
    lit.Drawn.Step();
    EXPECT_TRUE(lit.IsLit({3.6f, 1.5f}));
}

TEST(FieldLight, FallsThroughABridgeThatHasBroken)
{
    LitField lit({"1111111", //
                  "1A0#291", //
                  "1111111"});
    lit.AddLight({2.5f, 1.5f});
    lit.Drawn.Step();
    EXPECT_TRUE(lit.IsLit({3.5f, 1.5f}));
    // The bridge carries light as ground does. Once broken, its tile must count as a pit in the
    // next step.
    lit.Drawn.At(3, 1).Break();
    lit.Drawn.Step();
    EXPECT_FALSE(lit.IsLit({3.5f, 1.5f}));
}

// A platform that the test moves by hand. It covers no tiles and blocks none, so it can stop light
// only by its WallPlaces.
class SlidingWall : public IMovingPlatform
{
public:
    const std::vector<Cell>& OverlappedTiles() const override { return Cells; }
    bool IsMoving() const override { return true; }
    bool IsFakeWall() const override { return false; }
    bool IsBlockingFieldTile(Cell) const override { return false; }
    // Worked out from Place at each call, so a new Place holds from the next step on without
    // telling the field.
    std::vector<Vec2> WallPlaces() const override { return {Place * TileSize}; }

    std::vector<Cell> Cells;
    Vec2 Place;
};

TEST(FieldLight, IsStoppedByAWallThatSlidesThrough)
{
    LitField lit({"1111111", //
                  "1A00001", //
                  "1000091", //
                  "1111111"});
    SlidingWall wall;
    wall.Place = {3.7f, 1.5f};
    lit.Drawn.TheField->AddMovingPlatform(wall);
    lit.AddLight({2, 1.5f}, 1.28f);
    lit.Drawn.Step();
    EXPECT_FALSE(lit.IsLit({5, 1.6f}));
    // More than a cell further up, out of the line from the light to the place in column 5.
    wall.Place = {3.7f, 2.9f};
    lit.Drawn.Step();
    EXPECT_TRUE(lit.IsLit({5, 1.6f}));
    // The field was given a reference, and wall is destroyed before lit, so it has to be taken out
    // first.
    lit.Drawn.TheField->RemoveMovingPlatform(wall);
}

TEST(FieldLight, CastsTheShadowsOfTheNearestUnitsAndOfThoseThatHadOne)
{
    LitField lit(Room);
    FieldLight& light = lit.AddLight({2, 4.5f});
    std::vector<ShadowCaster*> units;
    const auto add = [&](float distance) {
        Object& unit = lit.Drawn.TheWorld.Battle().AddChild("Unit");
        unit.GetTransform().SetPosition(Vec2{2 + distance, 4.5f} * TileSize);
        units.push_back(&unit.Add<ShadowCaster>());
    };
    // Twelve units at distances from 0.5 to 1.6 cells, of which the nearest 10 get a shadow.
    for (int i = 0; i < 12; ++i)
        add(0.5f + 0.1f * static_cast<float>(i));
    lit.Drawn.Step();
    EXPECT_EQ(light.UnitShadows().size(), 10u);
    // Nearer than all the others, so it must get a shadow. None of the ten loses its own for it,
    // which would be seen as a jump, and so there are 11.
    add(0.3f);
    lit.Drawn.Step(5);
    EXPECT_EQ(light.UnitShadows().size(), 11u);
    for (ShadowCaster* unit : units) // behind the pillar
        unit->GetTransform().SetPosition(Vec2{4.5f, 3.5f} * TileSize);
    // Left of the pillar, with all units in the cell to the right of it. A unit that the light
    // can't see has no shadow, even if it had one before.
    light.GetTransform().SetPosition(Vec2{2.5f, 3.5f} * TileSize);
    lit.Drawn.Step();
    EXPECT_TRUE(light.UnitShadows().empty());
}

// ------------------------------------------------------------------------------------- controller

TEST(FieldLightController, MayEndBeforeTheLightsAndBeReplaced)
{
    LitField lit(Room);
    FieldLight& light = lit.AddLight({2.5f, 3.5f});
    lit.Drawn.Step();
    // The light lives on without a controller. The wall and the radius then change with nobody to
    // take notice, and the new controller must still show both.
    lit.Controller->GetObject().Destroy();
    EXPECT_EQ(FieldLightController::Instance(), nullptr);
    lit.Drawn.TheField->RemoveWall(lit.Drawn.At(3, 3));
    light.SetRadius(1.8f);
    lit.Drawn.Step();
    lit.AddController();
    lit.Drawn.Step();
    EXPECT_TRUE(lit.IsLit({2.5f, 3.5f}));
    // Lies beyond the pillar that fell in the meantime.
    EXPECT_TRUE(lit.IsLit({4.2f, 3.5f}));
}

TEST(FieldLightController, WorksOnlyWhereSomethingChanges)
{
    LitField lit(Room);
    FieldLight& near = lit.AddLight({1.5f, 1.5f}, 0.3f);
    lit.AddLight({5.5f, 5.5f}, 0.3f);
    lit.Drawn.Step();
    // A reference that shows the numbers of the latest step, so it is fetched once and read after
    // each Step.
    const auto& work = lit.Controller->LastWork();
    EXPECT_EQ(work.RebuiltShadows, 2);
    lit.Drawn.Step();
    EXPECT_EQ(work.Lights, 2);
    // The three are counts, so a sum of 0 means that each of them is 0: where nothing changed,
    // nothing is drawn or sent.
    EXPECT_EQ(work.RebuiltShadows + work.DrawCalls + static_cast<int>(work.Bytes), 0);

    near.GetTransform().Move({0.002f, 0}); // less than a texel
    lit.Drawn.Step();
    EXPECT_EQ(work.RebuiltShadows, 0);
    // Together with the first move it is now 0.012 away from where its shadows were made, and they
    // are made anew. The other light keeps its own.
    near.GetTransform().Move({0.01f, 0});
    lit.Drawn.Step();
    EXPECT_EQ(work.RebuiltShadows, 1);
    // The cell right below the second light. The first one is far away with a reach of 0.3, so one
    // rebuilt shadow is enough.
    lit.Drawn.TheField->ChangeTile(lit.Drawn.At(5, 4), TileType::Wall);
    lit.Drawn.Step();
    EXPECT_EQ(work.RebuiltShadows, 1);
    near.SetColor({1, 0, 0, 1}); // the shadows stay
    lit.Drawn.Step();
    EXPECT_EQ(work.RebuiltShadows, 0);
    EXPECT_EQ(work.DrawCalls, 1);
}

TEST(FieldLightController, GivesPlacesFromTheTopRowOnAndLeavesOutWhatFindsNone)
{
    LitField lit(Room);
    constexpr int Columns = FieldLightController::ItemCountX;
    // Places are numbered row by row from the bottom, so this is the first one of the top row.
    constexpr int Top = FieldLightController::TotalItemCount - Columns;
    std::vector<FieldLight*> lights;
    // The <= makes one light more than there are places, and the last one goes without.
    for (int i = 0; i <= FieldLightController::TotalItemCount; ++i)
        lights.push_back(&lit.AddLight({2.5f, 3.5f}, 0.2f));
    lit.Drawn.Step();
    EXPECT_EQ(lights[0]->Item, Top);
    EXPECT_EQ(lights[15]->Item, Top + 15);
    // The top row is full after 16 lights, and the next one begins the row below.
    EXPECT_EQ(lights[16]->Item, Top - Columns);
    EXPECT_EQ(lit.Controller->LastWork().Lights, FieldLightController::TotalItemCount);
    lights[3]->GetObject().Destroy();
    lit.Drawn.Step();
    // The light that had found no place takes the one that became free, and the others stay where
    // they are.
    EXPECT_EQ(lights.back()->Item, Top + 3);
}

TEST(FieldLightController, LightsAFieldOfAnySize)
{
    // 600 rows of four cells. However tall the field is, its map must fit into TextureSize, and
    // places must still be found on it.
    std::vector<std::string> rows(600, "0000");
    rows[0] = "A009";
    LitField lit(rows);
    lit.AddLight({1.5f, 1.5f});
    lit.Drawn.Step();
    EXPECT_LE(lit.Controller->LightMap()->Height(), FieldLightController::TextureSize);
    EXPECT_TRUE(lit.IsLit({1.5f, 1.5f}));
    EXPECT_FALSE(lit.IsLit({1.5f, 9.5f}));
}

// --------------------------------------------------------------------------------- short lights

TEST(DynamicFieldLight, FlashesAndEnds)
{
    LitField lit(Room);
    OptionManager::SetParticleLevel(2);
    // With steps of 0.02 seconds, the brightness is taken after 0.02, 0.1 and 0.18 seconds, while
    // it rises, stands and fades. After 0.24 seconds the light must be gone.
    EffectManager::SpawnFieldLight(Vec2{2.5f, 3.5f} * TileSize, 0.6f, {0.2f, 0.08f, 0.1f},
                                   {.Additive = {}, .Intensity = 0.3f});
    lit.Drawn.Step();
    const float rising = lit.At({2.5f, 3.5f});
    lit.Drawn.Step(4);
    const float full = lit.At({2.5f, 3.5f});
    lit.Drawn.Step(4);
    const float fading = lit.At({2.5f, 3.5f});
    EXPECT_LT(rising, full);
    EXPECT_GT(full, 0.9f);
    EXPECT_LT(fading, full);
    lit.Drawn.Step(3);
    EXPECT_TRUE(FieldLight::All().empty());
    EXPECT_EQ(lit.At({2.5f, 3.5f}), 0);

    // At this level no light is made and the result is null. The option is global, so it is set
    // back for the tests that follow.
    OptionManager::SetParticleLevel(1);
    EXPECT_FALSE(EffectManager::SpawnFieldLightParticle({}, 1, {{}, 0.3f}));
    OptionManager::SetParticleLevel(2);
}

TEST(DynamicFieldLight, IsBrightEvenIfItRisesFasterThanAStep)
{
    LitField lit(Room);
    OptionManager::SetParticleLevel(2);
    // The rise of 0.01 seconds is over within the first step of 0.02, so no step falls into it.
    // The light must not stay dark for that.
    EffectManager::SpawnFieldLight(Vec2{2.5f, 3.5f} * TileSize, 0.6f, {0.4f, 0.01f, 0.1f},
                                   {.Additive = {}, .Intensity = 0.3f});
    lit.Drawn.Step(5);
    EXPECT_GT(lit.At({2.5f, 3.5f}), 0.9f);
}

TEST(FieldLightParticle, CarriesLightThroughTheShadowsOfItsParent)
{
    LitField lit(Room);
    DynamicFieldLight* parent =
        EffectManager::SpawnFieldLightParticle(Vec2{2.5f, 3.5f} * TileSize, 1, {{}, 0.3f});
    Object& flame = lit.Drawn.TheWorld.Battle().AddChild("Flame");
    flame.GetTransform().SetPosition(Vec2{3, 4.5f} * TileSize);
    auto& particle = flame.Add<FieldLightParticle>(parent->GetFieldLight());
    // The particle enters itself with the parent when it is made, so adding it again is refused.
    EXPECT_FALSE(parent->GetFieldLight().AddLightParticle(particle)); // it has that one already
    lit.Drawn.Step();
    EXPECT_TRUE(lit.IsLit({3, 4.5f}));
    EXPECT_FALSE(lit.IsLit({2.5f, 2}));     // the parent itself doesn't shine
    EXPECT_FALSE(lit.IsLit({3.8f, 3.75f})); // a wall between the parent and this place
    // The parent lives on and must let go of the particle by itself.
    flame.Destroy();
    lit.Drawn.Step();
    EXPECT_FALSE(lit.IsLit({3, 4.5f}));
}

TEST(FieldLightParticle, FadesNearTheEdgeAndAtTheEndOfItsLife)
{
    FieldFixture drawn(Room);
    // The parent stands at {1, 1} with a radius of 1, so the distance is also the share of the
    // radius: 0.5 is well inside and 0.9 near the edge.
    const auto spawn = [&](float distance) -> FieldLightParticle& {
        DynamicFieldLight* parent = EffectManager::SpawnFieldLightParticle({1, 1}, 1, {{}, 0.3f});
        Object& flame = drawn.TheWorld.Battle().AddChild("Flame");
        flame.GetTransform().SetPosition({1 + distance, 1});
        return flame.Add<FieldLightParticle>(parent->GetFieldLight());
    };
    const FieldLightParticle &inner = spawn(0.5f), &outer = spawn(0.9f);
    // 19 steps are 0.38 seconds, just before the fading begins, and 21 are 0.42, just after it.
    // After 31 steps the outer one is gone.
    drawn.Step(19);
    EXPECT_EQ(outer.Alpha(), 1); // before 0.4 seconds, nothing fades
    drawn.Step(2);
    EXPECT_NEAR(outer.Alpha(), 0.45f, 0.06f);
    drawn.Step(10);
    EXPECT_EQ(outer.Alpha(), 0);
    EXPECT_EQ(inner.Alpha(), 1); // one that doesn't vanish, for as long as it flies inside
}

TEST(FieldLightColorAnimator, RunsThroughItsColoursOnceOrAgainAndAgain)
{
    FieldFixture drawn(Room);
    const auto spawn = [&](const std::string& loop) {
        // Each kind needs a name of its own, because both templates exist at the same time.
        const std::string name = "Light_" + loop;
        Template::Add(name, R"({"components": {"FieldLight": {}, "FieldLightColorAnimator": {
            "color": [[0, "#FF0000"], [1, "#0000FF"]], "duration": 0.1, "loop": )" +
                                loop + "}}}");
        return Spawn<FieldLight>(name, drawn.TheWorld.Battle());
    };
    const FieldLight *once = spawn("false"), *again = spawn("true");
    drawn.Step(3);
    // Three steps are 0.06 of 0.1 seconds, so the colour is 0.6 of the way from red to blue.
    EXPECT_NEAR(once->GetColor().B, 0.6f, 0.01f);
    // After 0.14 seconds the first has stopped at blue. The other began again at 0.1 and is 0.4 of
    // the way through.
    drawn.Step(4);
    EXPECT_EQ(once->GetColor(), (Color{0, 0, 1, 1}));
    EXPECT_NEAR(again->GetColor().B, 0.4f, 0.01f);
}

// -------------------------------------------------------------------------------------- pictures

TEST(ShadowSprite, FollowsTheShapeOfAPit)
{
    struct Case
    {
        int State;
        std::string_view Picture;
        float Turn;
    };
    // Shapes that differ only by a turn share a picture: 5 and 10 both use recover_2, and 10 turns
    // it by 90 degrees.
    for (const auto& [state, picture, turn] : {Case{0, "recover_0", 0},
                                               {4, "recover_1", 90},
                                               {10, "recover_2", 90},
                                               {5, "recover_2", 0},
                                               {9, "recover_3", 90},
                                               {7, "recover_4", 0},
                                               {14, "recover_4", 270},
                                               {15, "recover_5", 0}})
    {
        const ShadowSprite shadow = ShadowSprite::OfPit(state, {}, {});
        EXPECT_EQ(shadow.Frame->Name, picture) << state;
        // The direction from the first corner to the second points right in a picture that isn't
        // turned, so it shows the angle.
        const Vec2 side = (shadow.Corners[1] - shadow.Corners[0]).Normalized();
        EXPECT_NEAR(Distance(side, Vec2{1, 0}.Turned(turn)), 0, 1e-4f) << state;
    }
}

TEST(ShadowSprite, IsPushedAwayFromTheLight)
{
    SpriteFrame frame;
    frame.Place = {{-0.1f, -0.1f}, {0.1f, 0.1f}};
    // Returns how far each corner was pushed, as a share of 0.12. The corners come relative to the
    // light, so the light is added before they are compared with the still frame.
    const auto pushes = [&](Vec2 light) {
        const ShadowSprite shadow = ShadowSprite::Thrown(frame, light, {}, 1, 0.24f);
        std::vector<float> lengths;
        for (std::size_t i = 0; i < 4; ++i)
        {
            const Vec2 still[] = {{-0.1f, -0.1f}, {0.1f, -0.1f}, {0.1f, 0.1f}, {-0.1f, 0.1f}};
            lengths.push_back(Distance(shadow.Corners[i] + light, still[i]) / 0.12f);
        }
        return lengths;
    };
    const auto expect = [](const std::vector<float>& lengths, std::vector<float> wanted) {
        for (std::size_t i = 0; i < 4; ++i)
            EXPECT_NEAR(lengths[i], wanted[i], 1e-4f) << i;
    };
    // Lower left, lower right, upper right, upper left; at half the radius half the length.
    expect(pushes({0, -0.5f}), {0.5f, 0.5f, 1, 1});
    expect(pushes({-0.5f, 0}), {0.5f, 1, 1, 0.5f});
    // Also 0.5 away, but diagonally: the corner nearest to the light stays and the other three get
    // the full push.
    expect(pushes({-0.3f, -0.4f}), {0, 1, 1, 1});
    // Beyond the radius of 1, nothing is pushed.
    expect(pushes({0, -1.2f}), {0, 0, 0, 0});
}

// --------------------------------------------------------------------------------------- torches

static void AddTorch(FieldData& level, Cell cell, int rotation = 0)
{
    // The list must exist already, so callers emplace Decorations first.
    DecorationData& torch = level.Decorations->emplace_back();
    torch.Type = "Torch";
    torch.Row = cell.Row;
    torch.Col = cell.Column;
    torch.Rotation = rotation;
}

TEST(Torches, HangWhereTheLevelSays)
{
    FieldData level = LevelOf({"1111111", //
                               "1000001", //
                               "1000009", //
                               "11AA111"});
    level.Decorations.emplace();
    AddTorch(level, {4, 2});
    // Column 40 is outside the map. This torch is left out without harm to the first one.
    AddTorch(level, {40, 2});
    FieldFixture drawn(level);
    for (const Tile* tile : drawn.TheField->Tiles()) // no wall stands beside the gate's ground
        EXPECT_EQ(tile->InstalledDecoration() != nullptr, tile == &drawn.At(4, 2));
}

TEST(Torches, HangBesideGates)
{
    FieldData level = LevelOf({"1111111", //
                               "1100119", //
                               "11AA111"});
    level.Decorations.emplace();
    FieldFixture drawn(level);
    const auto* left = drawn.At(2, 1).InstalledDecoration();
    const auto* right = drawn.At(3, 1).InstalledDecoration();
    ASSERT_TRUE(left && right);
    // Each torch belongs to the ground tile above the gate but hangs on the wall beside it: the
    // left one before column 2 begins, the right one after column 3 ends.
    EXPECT_LT(left->GetDecorationObject().GetTransform().Position().X, 2 * TileSize);
    EXPECT_GT(right->GetDecorationObject().GetTransform().Position().X, 4 * TileSize);
}

TEST(Torches, LeaveGatesToWhatTheLevelPutsThere)
{
    FieldData level = LevelOf({"1111111", //
                               "1100119", //
                               "11AA111"});
    level.Decorations.emplace();
    World world;
    auto& field = world.Battle().AddChild("Field").Add<Field>();
    field.Init(level);
    // Put in after Init and before the first frame. The gate torches must therefore wait for that
    // frame, and then pass over a tile that is taken, while its neighbour still gets one.
    auto& cage = world.Battle().AddChild("Cage").Add<Decoration_Torch>(); // comes later
    field.GetTile(Cell{2, 1})->SetInstalledDecoration(&cage);
    world.Frame(0.02);
    EXPECT_EQ(field.GetTile(Cell{2, 1})->InstalledDecoration(), &cage);
    EXPECT_TRUE(field.GetTile(Cell{3, 1})->InstalledDecoration());
}

TEST(Torches, FallWithTheWallTheyHangOn)
{
    FieldData level = LevelOf({"01@10", //
                               "A0009"});
    level.Decorations.emplace();
    // These three hang on the upper row: on a wall that stays, on the '@' that breaks, and on a
    // wall that is removed.
    for (const int column : {1, 2, 3})
        AddTorch(level, {column, 0});
    AddTorch(level, {4, 0}, 180); // on the rock outside
    FieldFixture drawn(level);
    drawn.At(2, 1).Break();
    drawn.TheField->RemoveWall(drawn.At(3, 1));
    // Announces a change at the last torch although its rock still stands. A torch has to look at
    // its own wall and not fall at every message.
    drawn.TheField->TerrainChanged.Raise(drawn.At(4, 0));
    drawn.Step();
    EXPECT_TRUE(drawn.At(1, 0).InstalledDecoration());
    EXPECT_FALSE(drawn.At(2, 0).InstalledDecoration());
    EXPECT_FALSE(drawn.At(3, 0).InstalledDecoration());
    EXPECT_TRUE(drawn.At(4, 0).InstalledDecoration());
}
