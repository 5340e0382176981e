#include "../title/PlayedGame.h"

#include "battle/control/PrefabManager.h"
#include "data/Creatures.h"
#include "scenes/gallery/GalleryShowcase.h"

struct Showcase : PlayedGame
{
    ~Showcase() override { GalleryShowcase::ShownTemplate.clear(); }
};

TEST_F(Showcase, ShowsEveryCreatureAlone)
{
    int shown = 0;
    for (int kind = 0; kind < static_cast<int>(UnitType::Count); ++kind)
    {
        const auto type = static_cast<UnitType>(kind);
        if (!PrefabManager::GetUnitPrefab(type))
            continue;
        GalleryShowcase::ShownTemplate = "Unit_" + std::string(NameOf(type));
        Play("go to GalleryShowcase\nwait 0.05\n");
        ++shown;
    }
    EXPECT_GT(shown, 50);
}
