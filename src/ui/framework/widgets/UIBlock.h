// A part of a stack: a heading with a note at the right, and rows or a grid below it.
#pragma once

#include "engine/scene/Component.h"
#include "ui/framework/widgets/UIColors.h"

#include <string>

class TextMesh;
class UILayoutGroup;

class UIBlock : public Component
{
public:
    void Tell(const std::string& heading, const std::string& note, Color color = UIColors::Soft);
    UILayoutGroup& Rows() const { return *_rows; }

    static void Describe(Fields& field);

private:
    Ref<TextMesh> _heading, _note;
    Ref<UILayoutGroup> _rows;
};
