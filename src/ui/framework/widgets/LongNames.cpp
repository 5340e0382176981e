/*
 * Tries texts out in the mesh that will show them and picks the form that fits better.
 * PartLongName leaves setting the text to its caller, while SetLongText sets it and changes the
 * style as well.
 */
#include "ui/framework/widgets/LongNames.h"

#include "engine/text/TextMesh.h"

std::string PartLongName(TextMesh& mesh, const std::string& name)
{
    constexpr float LeastShare = 0.8f;
    constexpr std::pair<std::string_view, std::string_view> Ends[] = {
        {" ", "\n"}, {"-", "-\n"}, {"\u00AD", "-\n"}};
    // Without a FitWidth the mesh measures the natural width. The old value is put back before the
    // return.
    const float room = std::exchange(mesh.ChangeStyle().FitWidth, 0);
    float width = mesh.Measure(name).Width();
    std::string best = name;
    for (const auto& [mark, end] : Ends)
    {
        // Shrinking to four fifths is accepted: a name 100 wide stays whole in a room of 85. Later
        // marks are tried only while the best width is still too large.
        if (room <= 0 || width * LeastShare <= room)
            break;
        for (auto at = name.find(mark); at != name.npos; at = name.find(mark, at + 1))
        {
            std::string parted = name;
            parted.replace(at, mark.size(), end);
            if (const float other = mesh.Measure(parted).Width(); other < width)
                width = other, best = parted;
        }
    }
    mesh.ChangeStyle().FitWidth = room;
    return best;
}

void SetLongText(TextMesh& mesh, const std::string& text, int mostLines)
{
    // Begins with "body" each time, or a mesh that once took "small" would keep it.
    mesh.ChangeStyle().Take("body");
    if (mesh.Measure(text).LineCount() > mostLines)
        mesh.ChangeStyle().Take("small");
    mesh.SetText(text);
}
