// The campaign is won. Every dungeon on the map salutes, in the order in which it was taken, and
// the keeper gets his crown.
#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

class Fireworks;
class Renderer;
class UIButton;
class UIWindow;
class WorldMapBoard;

class WorldMapEnding : public Component
{
public:
    static bool IsDue();  // it comes once in each slot
    static void Forget(); // a new game begins in this one

    void Init(WorldMapBoard& board);

    static void Describe(Fields& field);

private:
    Routine Coroutine_Celebrate();
    Routine Coroutine_Salute();
    Routine Coroutine_Crown();
    Routine Coroutine_GoOn();

    // Given by the template
    Ref<Fireworks> _fireworks;
    Ref<Renderer> _shade;
    Ref<UIWindow> _window;
    Ref<UIButton> _good;
    Ref<Object> _keeper, _crown;

    Ref<WorldMapBoard> _board;
    Rect _land; // where towers stand
};
