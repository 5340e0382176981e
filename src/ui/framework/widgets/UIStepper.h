// A level between minus and plus. Held, they go on.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

class TextMesh;
class UIButton;

class UIStepper : public Component
{
public:
    static constexpr int AsFarAsPossible = 1'000'000; // the listener knows how far that is

    // Down or up: one, five with Shift, with Control as far as possible.
    Event<int> Stepped;

    void Show(int level, int limit, bool canLower, bool canRaise); // limit 0: there is none

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Ref<UIButton> _minus, _plus;
    Ref<TextMesh> _level, _limit;
};
