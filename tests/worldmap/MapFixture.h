// A player who has won the first stage, and a screen of 640 x 360 pixels, 100 to a unit, on which a
// test lays a map.
#pragma once

#include "../profile/SlotsInUse.h"

#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"
#include "engine/ui/UIPointer.h"
#include "worldmap/board/WorldMapCamera.h"

class MapFixture : public Slots
{
protected:
    using Kind = InputEvent::Kind;

    void SetUp() override
    {
        Slots::SetUp();
        Template::SetFolders({Resources::Root() / "templates"});
        Input::Reset();
        TheWorld->IsSeen = false;
        Screen::Size = {640, 360};
        WorldMapCamera::ForgetPlace();
        UserProfile::InitForTitle();
        UserProfile::Instance()->Game.SetStageClearInfo("OriginDepths", {.Gem = 2});
    }
    void TearDown() override
    {
        TheWorld.reset();
        Template::SetFolders({});
        Input::Reset();
        Slots::TearDown();
    }
    void Frames(int count)
    {
        while (count-- > 0)
        {
            Input::BeginFrame();
            UIPointer::Update(*TheWorld);
            TheWorld->Frame(0.02);
        }
    }

    std::unique_ptr<World> TheWorld = std::make_unique<World>();
};
