// Tells who made all this, line by line, until somebody has seen enough.
#pragma once

#include "engine/scene/Component.h"

class Sprite;
class TextMesh;

class CreditsScene : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    Routine Coroutine_FadeIn();

    Ref<TextMesh> _text;
    Ref<TextMesh> _handle;         // of the author, in ever other colours
    Ref<Sprite> _screen;           // black, over all
    float _scrollingSpeed = 0.15f; // units a second
    float _longest = 100;          // seconds
};
