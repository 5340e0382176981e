/*
 * Parts a text in two steps. FormatText replaces each run of empty lines by a mark while the text
 * is being formatted; DrawLines later asks the finished layout for its separators and lays a thin
 * sprite on each.
 */
#include "ui/framework/widgets/PartedText.h"

#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"

COMPONENT(PartedText, LocalizedTextMesh, _line);

void PartedText::FormatText(std::string& target, const std::string& source)
{
    LocalizedTextMesh::FormatText(target, source);
    // Line breaks at both ends go first, so that no mark stands at an edge and each run below has
    // a character behind it.
    target.erase(0, target.find_first_not_of('\n'));
    target.erase(target.find_last_not_of('\n') + 1);
    // A whole run becomes one mark, however long it is: "a\n\n\n\nb" turns into "a\n^L\nb".
    for (auto at = target.find("\n\n"); at != target.npos; at = target.find("\n\n", at + 1))
        target.replace(at, target.find_first_not_of('\n', at) - at, "\n^L\n");
}

void PartedText::DrawLines(float width)
{
    constexpr int TwoWithOneBetween = 3; // are told apart without it
    const auto& separators = Layout().Separators();
    const std::size_t count = Layout().LineCount() > TwoWithOneBetween ? separators.size() : 0;
    // Copies are made when needed and kept. Those beyond the count are switched off below, ready
    // for a longer text.
    while (_lines.size() < count)
        _lines.emplace_back(Template::Copy(*_line, GetObject()));
    for (std::size_t i = 0; i < _lines.size(); ++i)
    {
        SizedSprite& line = *_lines[i];
        line.GetObject().SetActive(i < count);
        if (i >= count)
            continue;
        line.SetSize({width, line.Size().Y});
        line.GetTransform().SetLocalPosition(Vec2{width / 2, separators[i].Y} / PixelsPerUnit);
    }
}
