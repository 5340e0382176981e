#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/input/MovableView.h"

#include <gtest/gtest.h>

using Kind = InputEvent::Kind;

// The eye of a map, as large as the window: the board stands still, and it moves over it.
class EyeOfMap : public MovableView
{
public:
    EyeOfMap() { _zoomMax = 1.5f; }

    Vec2 PlaceAt(Vec2 pixel) const override { return Eye().ScreenToWorld(pixel); }
    float CurrentScale() const override { return Whole.X / Eye().BaseSize().X; }
    void SetZoom(float zoom) override { Eye().SetBaseSize(Whole / zoom); }
    void Move(Vec2 way) override
    {
        const Vec2 place = Position() - way;
        GetTransform().SetPosition({std::clamp(place.X, -Edge, Edge), place.Y});
    }

    static constexpr float Edge = 20;
    Press Last = Press::None;

protected:
    void Update() override { Last = FollowHands(); }

private:
    static constexpr Vec2 Whole = {6.4f, 3.6f};
    Camera& Eye() const { return *GetObject().GetComponent<Camera>(); }
};
COMPONENT(EyeOfMap);

// A window of 640 x 360 pixels, 100 to a unit. A tower stands on layer 6, which the map's camera
// shows, in the middle; a button on layer 5 at the right edge.
class Maps : public testing::Test
{
protected:
    Maps()
    {
        Input::Reset();
        Screen::Size = {640, 360};
        Template::Add("Eye", R"({"components": {"Camera": {"sees": [6]}, "EyeOfMap": {}}})");
        Template::Add("Interface", R"({"components": {"Camera": {"sees": [5], "order": 1}}})");
        for (const auto& [name, layer] : {std::pair("Tower", "6"), std::pair("Knob", "5")})
            Template::Add(name,
                          std::string(R"({"layer": )") + layer +
                              R"(, "components": {"UIItem": {}, "HitArea": {"size": [60, 60]}}})");
        View = Spawn<EyeOfMap>("Eye", TheWorld.Screen());
        Spawn<Camera>("Interface", TheWorld.Screen());
        for (const auto& [name, place] :
             {std::pair("Tower", Vec2{}), std::pair("Knob", Vec2{2.5f, 0})})
        {
            UIItem& item = *SpawnAt<UIItem>(name, place, TheWorld.Screen());
            item.Clicked.Add(&item, [this, name = name] { Clicked += name; });
        }
        Frame({Kind::PointerMoved, {320, 180}});
    }
    ~Maps() override { Input::Reset(); }

    void Frame(InputEvent event, double seconds = 0.02)
    {
        Input::Feed(std::move(event));
        Frames(1, seconds);
    }
    void Frames(int count, double seconds = 0.02)
    {
        while (count-- > 0)
        {
            Input::BeginFrame();
            UIPointer::Update(TheWorld);
            TheWorld.Frame(seconds);
        }
    }
    float Where() const { return View->Position().X; }

    // Pulls the map to the left, three steps of 40 pixels.
    void Pull(Vec2 from, double seconds = 0.02)
    {
        Frame({Kind::PointerPressed, from}, seconds);
        for (int i = 1; i <= 3; ++i)
            Frame({Kind::PointerMoved, from - Vec2{40.f * static_cast<float>(i), 0}}, seconds);
    }

    World TheWorld;
    EyeOfMap* View;
    std::string Clicked;
};

TEST_F(Maps, AreDraggedGlideOnAndComeToRest)
{
    Pull({400, 60});
    EXPECT_NEAR(Where(), 0.8f, 0.01f) << "the first step only began it";
    Frame({Kind::PointerReleased, {280, 60}});
    const float letGo = Where();
    Frames(10);
    EXPECT_GT(Where(), letGo + 0.5f);
    Frames(100);
    const float atRest = Where();
    Frames(10);
    EXPECT_EQ(Where(), atRest);

    // A hand that has come to rest throws nothing.
    Pull({400, 60});
    Frames(20);
    const float held = Where();
    Frame({Kind::PointerReleased, {280, 60}});
    Frames(20);
    EXPECT_NEAR(Where(), held, 0.01f);
}

// Neither one that takes away the whole glide, nor one in which the hand went on for longer than
// the game has counted.
TEST_F(Maps, AreNotFlungByASlowFrame)
{
    const auto glide = [&](double slow) {
        View->Move({Where(), 0});
        Pull({400, 60});
        Frame({Kind::PointerReleased, {280, 60}});
        const float letGo = Where();
        Frames(1, slow);
        Frames(200);
        return Where() - letGo;
    };
    const float usual = glide(0.02);
    EXPECT_NEAR(glide(0.1), usual, 0.05f);
    View->Move({Where(), 0});
    Frame({Kind::PointerPressed, {500, 60}});
    Frame({Kind::PointerMoved, {480, 60}});
    Frame({Kind::PointerMoved, {100, 60}}, 2); // the disk was busy
    Frame({Kind::PointerReleased, {100, 60}});
    const float letGo = Where();
    Frames(200);
    EXPECT_LT(Where() - letGo, usual);
}

// Also when all of it comes between two frames.
TEST_F(Maps, LetADragEndOnATowerWithoutAClick)
{
    Frame({Kind::PointerPressed, {320, 180}});
    Frame({Kind::PointerReleased, {322, 180}});
    EXPECT_EQ(std::exchange(Clicked, {}), "Tower");
    Frames(30);

    Frame({Kind::PointerPressed, {320, 180}});
    Frame({Kind::PointerMoved, {300, 180}});
    Frame({Kind::PointerReleased, {300, 180}});
    EXPECT_EQ(View->Last, MovableView::Press::LetGo);
    Frames(60);
    View->Move({Where(), 0});
    Frame({Kind::PointerPressed, {340, 180}});
    Frame({Kind::PointerReleased, {300, 180}});
    EXPECT_EQ(Clicked, "");

    const float before = Where();
    Pull({570, 180}); // from a button of the interface
    Frame({Kind::PointerReleased, {570, 180}});
    EXPECT_EQ(Where(), before);
    EXPECT_EQ(Clicked, "Knob");
}

TEST_F(Maps, KeepWhatIsUnderThePointerAndSpringBackFromTooClose)
{
    const Vec2 pixel = {500, 300}, place = View->PlaceAt(pixel);
    Frame({Kind::PointerMoved, pixel});
    InputEvent wheel{Kind::WheelTurned};
    wheel.Wheel = 10;
    Frame(wheel);
    Frames(5);
    EXPECT_GT(View->CurrentScale(), 1.5f);
    EXPECT_NEAR(Distance(View->PlaceAt(pixel), place), 0, 0.01f);
    Frames(120);
    EXPECT_EQ(View->CurrentScale(), 1.5f);
    wheel.Wheel = -20;
    Frame(wheel);
    Frames(120);
    EXPECT_EQ(View->CurrentScale(), View->ZoomMin());
}
