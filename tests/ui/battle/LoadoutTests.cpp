#include "../../engine/video/OwnFilms.h"
#include "InterfaceFixture.h"

#include "engine/sprites/Sprite.h"
#include "engine/video/VideoPlayer.h"
#include "profile/UserProfile.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/battle/panels/loadout/LoadoutPreview.h"

#include <gtest/gtest.h>

TEST(Loadout, ShowsAFilmOrAStillPicture)
{
    UserProfile::InitForTitle();
    const OwnFilms films;
    Interface battle;
    auto& menu = *GameUIManager::Panel<LoadOutMenu>();
    menu.ShowWithoutTransition();
    auto& preview = *menu.GetObject().GetInChildren<LoadoutPreview>(Object::Whose::All);
    const auto& film = *preview.GetObject().FindChild("Screen/Film")->GetComponent<VideoPlayer>();
    const auto& picture = *preview.GetObject().FindChild("Screen/Picture")->GetComponent<Sprite>();
    films.Add("Preview_Push");
    films.Add("Preview_Dart", "no film");
    for (const auto& [trap, hasFilm] : {std::pair{TrapType::Push, true},
                                        {TrapType::Spike, false},
                                        {TrapType::Push, true},
                                        {TrapType::Dart, false}}) // which turns out to be broken
    {
        preview.Show(trap, false);
        battle.Wait(0.5f);
        EXPECT_EQ(film.GetTexture() != nullptr, hasFilm) << NameOf(trap);
        EXPECT_EQ(picture.GetSprite().IsNonEmpty(), !hasFilm) << NameOf(trap);
    }
}
