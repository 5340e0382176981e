#include "ui/tutorial/TutorialPage.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"

COMPONENT(TutorialPage);

void TutorialPage::Describe(Fields& field)
{
    field("text", &TutorialPage::_text);
    field("picture", &TutorialPage::_picture);
    field("pictures", &TutorialPage::_pictures);
}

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
}
