// The words of a tooltip. Parts of different kind, as what a thing does, what it costs and what a
// click would do, stand apart by an empty line, and here a thin one is drawn in it.
#pragma once

#include "data/texts/LocalizedTextMesh.h"

#include <vector>

class SizedSprite;

class PartedText : public LocalizedTextMesh
{
public:
    void DrawLines(float width); // in base pixels, once the text is set

    static void Describe(Fields& field);

protected:
    void FormatText(std::string& target, const std::string& source) override;

private:
    Ref<SizedSprite> _line; // the pattern of all
    std::vector<Ref<SizedSprite>> _lines;
};
