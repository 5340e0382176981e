// One page of help: a picture of its subject, and what there is to know of it.
#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/scene/Component.h"
#include "engine/sprites/SerializedSprite.h"
#include "profile/TutorialTypes.h"

class Sprite;
class TextMesh;

class TutorialPage : public Component
{
public:
    void Show(StandaloneTutorialType page);

    static std::string TitleOf(StandaloneTutorialType page); // the key of a text

    static void Describe(Fields& field);

private:
    Ref<TextMesh> _text;
    Ref<Sprite> _picture;
    OrderedMap<StandaloneTutorialType, SerializedSprite> _pictures;
};
