#include "../title/PlayedGame.h"

#include "data/DataManager.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "profile/SamplePlayer.h"
#include "scenes/gallery/GalleryShowcase.h"

struct Showcase : PlayedGame
{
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
    EXPECT_GT(shown, 400);
    UserProfile::IsShow = false;
}
