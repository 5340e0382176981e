// A large line of text over the battle, for a few seconds of real time. A new one takes the place
// of the one that is shown.
#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <string>

class SizedSprite;
class TextMesh;

class GameTextMessage : public Component
{
public:
    struct Manner
    {
        ::Color Color;
        float Duration = 3;                                  // seconds, before it fades
        bool FluctuateColor = false, FluctuateScale = false; // to white, and larger, and back
        bool PulseScale = false;                             // it comes larger than it stays
        float ShakeMagnitude = 0, ShakeDuration = 0;         // units, seconds
        float YOffset = 0;                                   // units
        float Scale = 1;
    };
    void ShowMessage(const std::string& message, const Manner& manner);
    void HideMessage();

    static void Describe(Fields& field);

private:
    Routine Coroutine_ShowMessage(Manner manner);

    Ref<TextMesh> _text;
    Ref<SizedSprite> _board; // small letters stand on one
    Running _showRoutine;
    bool _isPlaceKnown = false;
    Vec2 _originPos;
};
