#include "engine/input/WindowEvents.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

using Kind = InputEvent::Kind;

class InputTest : public testing::Test
{
protected:
    void SetUp() override { Input::Reset(); }

    static void Frame(std::initializer_list<InputEvent> events)
    {
        for (const InputEvent& event : events)
            Input::Feed(event);
        Input::BeginFrame();
    }
    static InputEvent Key(Kind what, KeyCode key)
    {
        InputEvent event{what};
        event.Key = key;
        return event;
    }
};

TEST_F(InputTest, PressesLastOneFrame)
{
    Frame({{Kind::PointerPressed, {10, 20}}, Key(Kind::KeyPressed, KeyCode::Q)});
    EXPECT_TRUE(Input::IsPressed(PointerButton::Left) && Input::IsHeld(PointerButton::Left));
    EXPECT_TRUE(Input::IsPressed(KeyCode::Q) && Input::PressedKey() == KeyCode::Q);
    Frame({Key(Kind::KeyPressed, KeyCode::Q)}); // a repeat
    EXPECT_FALSE(Input::IsPressed(PointerButton::Left) || Input::IsPressed(KeyCode::Q));
    EXPECT_TRUE(Input::IsHeld(PointerButton::Left) && Input::IsHeld(KeyCode::Q));
    Frame({{Kind::FocusLost}});
    EXPECT_TRUE(Input::IsReleased(PointerButton::Left) && !Input::IsHeld(KeyCode::Q));
    Frame({});
    EXPECT_FALSE(Input::IsReleased(PointerButton::Left) || Input::IsHeld(KeyCode::Q));
}

// Or whoever asks what is held would miss a quick click, a tapped key, or where a drag has ended.
TEST_F(InputTest, WhatGoesDownStaysDownForAFrameAndIsLetGoWhereItWasSeen)
{
    Frame({{Kind::PointerPressed, {1, 1}}, {Kind::PointerReleased, {1, 1}}});
    EXPECT_TRUE(Input::IsPressed(PointerButton::Left) && Input::IsHeld(PointerButton::Left));
    EXPECT_EQ(Input::Touches().at(0).State, Input::Touch::Phase::Began);
    Frame({});
    EXPECT_TRUE(Input::IsReleased(PointerButton::Left) && !Input::IsHeld(PointerButton::Left));
    EXPECT_EQ(Input::Touches().at(0).State, Input::Touch::Phase::Ended);

    Frame({Key(Kind::KeyPressed, KeyCode::D), Key(Kind::KeyReleased, KeyCode::D)});
    EXPECT_TRUE(Input::IsHeld(KeyCode::D));
    Frame({});
    EXPECT_FALSE(Input::IsHeld(KeyCode::D));

    Frame({{Kind::PointerPressed, {1, 1}}});
    Frame({{Kind::PointerMoved, {90, 1}}, {Kind::PointerReleased, {90, 1}}});
    EXPECT_TRUE(Input::IsHeld(PointerButton::Left));
    EXPECT_EQ(Input::PointerPosition(), (Vec2{90, 1}));
    Frame({});
    EXPECT_TRUE(Input::IsReleased(PointerButton::Left));
}

TEST_F(InputTest, SeesEachClickWhereItWasThoughAFrameTookLong)
{
    const std::vector<Vec2> places = {{10, 10}, {90, 10}, {90, 10}};
    for (Vec2 place : places)
        for (Kind kind : {Kind::PointerMoved, Kind::PointerPressed, Kind::PointerReleased})
            Input::Feed({kind, place});
    std::vector<Vec2> clicks, taps;
    for (int frame = 0; frame < 10; ++frame)
    {
        Input::BeginFrame();
        ASSERT_LE(Input::Touches().size(), 1u) << "two fingers are no tap";
        if (Input::IsPressed(PointerButton::Left))
            clicks.push_back(*Input::PointerPosition());
        if (!Input::Touches().empty() && Input::Touches()[0].State == Input::Touch::Phase::Ended)
            taps.push_back(Input::Touches()[0].Position);
    }
    EXPECT_EQ(clicks, places);
    EXPECT_EQ(taps, places);
}

TEST_F(InputTest, TheMouseIsAFingerAndItsWheelThePinch)
{
    Frame({{Kind::PointerMoved, {5, 5}}});
    EXPECT_TRUE(Input::Touches().empty());
    Frame({{Kind::PointerPressed, {5, 5}}});
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].State, Input::Touch::Phase::Began);
    Frame({{Kind::PointerMoved, {8, 5}}, {Kind::PointerMoved, {9, 6}}});
    EXPECT_EQ(Input::Touches()[0].Change, (Vec2{4, 1}));
    Frame({{Kind::PointerReleased, {9, 6}}});
    EXPECT_EQ(Input::Touches()[0].State, Input::Touch::Phase::Ended);
    InputEvent wheel{Kind::WheelTurned};
    wheel.Wheel = 2;
    Frame({wheel});
    EXPECT_TRUE(Input::Touches().empty());
    EXPECT_GT(Input::Pinch(), 1.2f);
}

TEST_F(InputTest, StoredKeysKeepTheirNumbers)
{
    const std::pair<KeyCode, int> stored[] = {
        {KeyCode::Tab, 9},         {KeyCode::Escape, 27},     {KeyCode::Space, 32},
        {KeyCode::Alpha9, 57},     {KeyCode::BackQuote, 96},  {KeyCode::Z, 122},
        {KeyCode::UpArrow, 273},   {KeyCode::DownArrow, 274}, {KeyCode::RightArrow, 275},
        {KeyCode::LeftArrow, 276}, {KeyCode::Insert, 277},    {KeyCode::F10, 291}};
    for (const auto& [key, number] : stored)
        EXPECT_EQ(static_cast<int>(key), number) << NameOf(key);
    EXPECT_EQ(LabelOf(KeyCode::Alpha1), "1");
    EXPECT_EQ(LabelOf(KeyCode::PageUp), "Page Up");
}

TEST_F(InputTest, TellsWhichSignsStandOnTheKeyboard)
{
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_VIDEO), 0); // without a screen it is an American one
    EXPECT_EQ(SignOn(KeyCode::BackQuote), "~");
    EXPECT_EQ(SignOn(KeyCode::Semicolon), ";");
    for (KeyCode key : {KeyCode::None, KeyCode::Space, KeyCode::Alpha1, KeyCode::Q, KeyCode::Delete,
                        KeyCode::KeypadMinus})
        EXPECT_EQ(SignOn(key), "") << NameOf(key) << " has a name of its own";
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

TEST_F(InputTest, ReadsWhatTheWindowTells)
{
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {SDL_SCANCODE_Q, 0x439, 0, 0}; // types a Cyrillic letter
    EXPECT_EQ(ReadWindowEvent(event, {640, 360})->Key, KeyCode::Q);
    event.key.keysym = {SDL_SCANCODE_A, SDLK_q, 0, 0}; // stands where others have an A
    EXPECT_EQ(ReadWindowEvent(event, {640, 360})->Key, KeyCode::Q);
    event = {};
    event.type = SDL_MOUSEBUTTONDOWN;
    event.button.button = SDL_BUTTON_RIGHT;
    event.button.x = 10;
    const auto press = ReadWindowEvent(event, {640, 360});
    EXPECT_EQ(press->Button, PointerButton::Right);
    EXPECT_EQ(press->Position, (Vec2{10.5f, 359.5f}));
}
