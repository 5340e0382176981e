/*
 * Loads named parts from SVG files and writes them out again with real colours and outlines. The
 * first word of a shape's class is looked up in the paint, and the words "line" and "flat" choose
 * how it is drawn. Only the children of a part are drawn, not its own element.
 */
#include "pictures/recipes/Parts.h"

#include "pictures/Files.h"
#include "pictures/drawing/Svg.h"

#include <stdexcept>

namespace
{
std::string Tag(const Element& element, std::string_view more)
{
    std::string tag = "<" + element.Tag;
    // Class and width are replaced by the paint in more, and an id would occur twice if a part is
    // drawn twice.
    for (const auto& [name, value] : element.Attributes)
        if (name != "class" && name != "id" && name != "stroke-width")
            tag += " " + name + "=\"" + value + "\"";
    return tag + std::string(more) + "/>";
}

std::string Shapes(const Element& parent, const Paint& paint, float outline)
{
    std::string drawn;
    for (const Element& shape : parent.Children)
    {
        if (shape.Tag == "g")
        {
            // A group keeps its attributes, such as a transform, but its class gives no colour to
            // the shapes in it.
            std::string group = "<g";
            for (const auto& [name, value] : shape.Attributes)
                group += " " + name + "=\"" + value + "\"";
            drawn += group + ">" + Shapes(shape, paint, outline) + "</g>";
            continue;
        }
        // The spaces around let whole words be found: "skin flat" gives the colour skin and
        // matches " flat ", while "flatter" would not.
        const std::string words = " " + std::string(shape.Attribute("class")) + " ";
        const std::string colour = paint(words.substr(1, words.find(' ', 1) - 1));
        const bool isOutlined = outline > 0 && words.find(" flat ") == words.npos;
        if (words.find(" line ") != words.npos)
        {
            // The leading 0 turns a missing width into 0 and leaves 2.5 as it is.
            const float width = std::stof("0" + std::string(shape.Attribute("stroke-width")));
            const auto line = [&](const std::string& stroke, float wide) {
                return " fill=\"none\" stroke-linecap=\"round\" stroke-linejoin=\"round\" "
                       "stroke=\"" +
                       stroke + "\" stroke-width=\"" + Digits(wide) + "\"";
            };
            // The ink goes below as a wider line: width 4 with outline 1.5 makes 7, which shows
            // 1.5 on each side.
            if (isOutlined)
                drawn += Tag(shape, line(paint("ink"), width + 2 * outline));
            drawn += Tag(shape, line(colour, width));
        }
        else
        {
            std::string fill = " fill=\"" + colour + "\"";
            // A stroke lies half inside the shape, and the fill is painted over that half, so
            // twice the width leaves one outline outside.
            if (isOutlined)
                fill += " stroke=\"" + paint("ink") + "\" stroke-width=\"" + Digits(2 * outline) +
                        "\" stroke-linejoin=\"round\" paint-order=\"stroke\"";
            drawn += Tag(shape, fill);
        }
    }
    return drawn;
}
} // namespace

Parts::Parts(const std::filesystem::path& folder)
{
    for (const auto& file : FilesIn(folder, ".svg"))
        WithFile(file, [&] {
            for (Element& part : ReadMarkup(ReadFile(file)).Children)
            {
                std::string name(part.Attribute("id"));
                // Names must differ across all files of the folder, not just within one.
                if (name.empty() || _all.Contains(name))
                    throw std::runtime_error("'" + name + "' is no name for a further part");
                _all[name] = std::move(part);
            }
        });
}

std::string Parts::Draw(std::string_view name, const Paint& paint, float outline) const
{
    const Element* part = _all.Find(name);
    if (!part)
        throw std::runtime_error("no part is called '" + std::string(name) + "'");
    return Shapes(*part, paint, outline);
}
