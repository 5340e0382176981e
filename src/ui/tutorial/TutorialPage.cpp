/*
 * Builds the text keys of a help page from the name of its enum value, and shows its description
 * and picture. Renaming a value changes the keys that are looked up.
 */
#include "ui/tutorial/TutorialPage.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"

#include <algorithm>

COMPONENT(TutorialPage, Component, _text, _picture, _pictures);

static std::string KeyOf(StandaloneTutorialType page, std::string_view part)
{
    return "@Tutorial_Popup_" + std::string(NameOf(page)) + std::string(part);
}

std::string TutorialPage::TitleOf(StandaloneTutorialType page) { return KeyOf(page, "_Title"); }

void TutorialPage::Show(StandaloneTutorialType page)
{
    _text->SetText(KeyOf(page, "_Desc"));
    const SerializedSprite* own = _pictures.Find(page);
    _picture->SetSprite(own ? *own : SerializedSprite("UI/icon_help"));
    constexpr float Room = 0.72f, Largest = 1.8f; // units inside its frame; times
    const Vec2 size = _picture->LocalBounds().Size();
    // Fits the longer side into 0.72 units: a side of 1.44 is halved, while one of 0.36 would
    // double but stops at 1.8. The 0.01 keeps an empty picture from dividing by zero.
    _picture->GetTransform().SetLocalScale(
        std::min(Largest, Room / std::max({size.X, size.Y, 0.01f})));
}
