/*
 * Opens templates in the gallery scene and maps from drawn slots, so that whatever cannot cope
 * with its data shows itself. A test names the template in GalleryShowcase::ShownTemplate and then
 * plays a short script that goes to the scene. Both this name and UserProfile::IsShow are static
 * and outlast a test, so they have to be reset.
 */
#include "../../profile/SpoiltSlots.h"
#include "../title/PlayedGame.h"

#include "data/DataManager.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "profile/SamplePlayer.h"
#include "scenes/gallery/GalleryShowcase.h"

struct Showcase : PlayedGame
{
    // Done here and not at the end of a test, so that it also happens after a failed assertion.
    ~Showcase() override { GalleryShowcase::ShownTemplate.clear(); }
};

TEST_F(Showcase, ShowsEveryTemplateOrSaysWhatItNeeds)
{
    DataManager::Init();
    SamplePlayer::OpenCampaign();
    UserProfile::IsShow = true;
    int shown = 0;
    const std::vector<std::string> scenes = Template::Names("scenes");
    for (const std::string& name : Template::Names())
    {
        if (Contains(scenes, name) || !GalleryShowcase::NeedOf(name).empty())
            continue;
        SCOPED_TRACE(name);
        GalleryShowcase::ShownTemplate = name;
        Play("go to GalleryShowcase\nwait 0.1\n");
        shown += World().Find(name) != nullptr; // some come only when they are asked
    }
    // A template that is not found is no failure by itself; this bound keeps the test from passing
    // with hardly anything shown.
    EXPECT_GT(shown, 400);
    UserProfile::IsShow = false;
}

TEST_F(Showcase, ShowsWindowsWhateverASlotHolds)
{
    DataManager::Init();
    UserProfile::IsShow = true;
    const char* wish = std::getenv("SPOILT_SLOTS"); // for a long night
    int number = 0;
    // The limit is checked only between rounds over all names, so the last round is finished even
    // when the number passes it.
    for (const int last = wish ? std::atoi(wish) : 100; number < last;)
        for (const std::string& name : Template::Names())
        {
            if (!name.ends_with("Window") && !name.ends_with("Menu") && !name.ends_with("Page"))
                continue;
            if (!GalleryShowcase::NeedOf(name).empty())
                continue;
            SCOPED_TRACE(name);
            UserProfile::InitForTitle();
            UserProfile& slot = *UserProfile::Instance();
            if (!slot.Import(SpoiltSlots::Draw(++number), ""))
                continue;
            if (number % 2)
                slot.Stage.Run.Continue();
            GalleryShowcase::ShownTemplate = name;
            Play("go to GalleryShowcase\nwait 0.1\n");
        }
    UserProfile::IsShow = false;
}

TEST_F(Showcase, ShowsMapsWhateverASlotHolds)
{
    DataManager::Init();
    const char* wish = std::getenv("SPOILT_SLOTS"); // for a long night
    for (int number = 0; number < (wish ? std::atoi(wish) : 30); ++number)
    {
        SCOPED_TRACE(number);
        UserProfile::InitForTitle();
        UserProfile& slot = *UserProfile::Instance();
        if (!slot.Import(SpoiltSlots::Draw(number), ""))
            continue;
        // Even numbers go to the campaign's map without touching the run, and so do odd ones whose
        // run cannot be continued.
        const bool isRun = number % 2 && slot.Stage.Run.Continue();
        Play(isRun ? "go to WorldMapRoguelike\nwait 1\n" : "go to WorldMap\nwait 1\n");
    }
}
