// A tooltip that is put together line by line: Clear(), lines and dividers, then Show(...).
#pragma once

#include "engine/core/Format.h"
#include "ui/framework/UITooltipPanel.h"

class UITooltipBase : public UITooltipPanel
{
public:
    std::string Title, Summary;

    virtual void Clear();
    void AppendDesc() { Append(""); } // an empty line
    // In a colour, as UIConstants has them, and perhaps with gaps to fill.
    template <std::convertible_to<FormatArgument>... Args>
    void AppendDesc(std::string_view color, std::string_view format, const Args&... arguments)
    {
        Append(std::string(color) +
               (sizeof...(arguments) > 0 ? Format(format, arguments...) : std::string(format)));
    }
    void AddDivider() { Append("^L"); }
    const std::string& Desc() const { return _desc; }

    int Show(const Rect& beside);

private:
    void Append(const std::string& line);

    std::string _desc;
    bool _isEmpty = true;
};
