// What something costs, in red while the purse doesn't hold as much.
#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

#include <cstdint>

class TextMesh;

class UIPrice : public Component
{
public:
    void Show(std::int64_t price, bool isAffordable); // in the way of the language: "1,200"
    void ShowText(std::string text, bool isAffordable);

    static void Describe(Fields& field);

private:
    Ref<TextMesh> _text;
    std::string _sign; // before the number: "<sprite=0>" is a coin
    Color _affordable, _tooDear;
};
