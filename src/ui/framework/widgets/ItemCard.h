// Beside a grid of things: the one that is pointed at or chosen, large and in words, and a golden
// button for what one can do with it.
#pragma once

#include "engine/core/Event.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <string>

class SerializedSprite;
class SizedSprite;
class TextMesh;
class UIButton;
class UISlot;

class ItemCard : public Component
{
public:
    struct Words // keys or plain ones
    {
        std::string Title = {}, Note = {}, Text = {};
        std::string Button = {}; // empty: there is none
        bool CanConfirm = true;
    };
    Event<> Confirmed;

    void Show(const SerializedSprite& picture, std::string_view rarity, const Words& words);

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Vec2 _cardSize = {206, 272}; // base pixels
    Ref<SizedSprite> _frame, _divider;
    Ref<UISlot> _slot;
    Ref<TextMesh> _title, _note, _text;
    Ref<UIButton> _button;
};
