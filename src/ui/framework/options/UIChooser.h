// One of several, stepped through with an arrow on each side.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

class TextMesh;
class UIItem;

class UIChooser : public Component
{
public:
    Event<int> Stepped; // -1 or 1

    void Show(std::string text);                      // a key or a plain one
    void ShowEnds(bool isLeftOpen, bool isRightOpen); // else there is an arrow on either side

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Ref<UIItem> _left, _right;
    Ref<TextMesh> _text;
};
