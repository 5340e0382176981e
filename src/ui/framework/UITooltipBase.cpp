/*
 * Gathers the text of a tooltip line by line and shows it, below the summary if there is one.
 */
#include "ui/framework/UITooltipBase.h"

#include "engine/scene/Template.h"

COMPONENT(UITooltipBase);

void UITooltipBase::Clear()
{
    _desc.clear();
    _isEmpty = true;
}

void UITooltipBase::Append(const std::string& line)
{
    // The flag tells the first line, not an empty _desc: an empty first line still gets its break
    // when the next one comes.
    if (!std::exchange(_isEmpty, false))
        _desc += '\n';
    _desc += line;
}

int UITooltipBase::Show(const Rect& beside)
{
    return UITooltipPanel::Show(Title, Summary.empty() ? _desc : Summary + "\n" + _desc, beside);
}
