/*
 * Headings and names are laid out like running text by a cursor that moves right and down, copied
 * from hidden patterns. BeginGroup opens a line for a heading, and Add places names after it,
 * wrapping at the full width.
 */
#include "ui/battle/panels/results/ResultsSummary.h"

#include "data/texts/LocalizedTextMesh.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIScrollArea.h"
#include "ui/framework/UIBase.h"

COMPONENT(ResultsSummary, Component, _title, _entry, _width, _indent, _lineHeight, _gap);

void ResultsSummary::Awake() { _area = GetObject().GetInParents<UIScrollArea>(); }

void ResultsSummary::Clear()
{
    // An entry may already be gone by itself, hence the check.
    for (const auto& object : _shown)
        if (object)
            object->Destroy();
    _shown.clear();
    _cursor = {};
    _isFirstOfGroup = true;
    _area->SetContentLength(0);
    _area->SetValue(0);
}

static Vec2 PlaceOf(Vec2 cursor, float width, float lineHeight)
{
    // Turns the corner-based cursor into a place around the middle, with y upwards. At (48, 15),
    // with width 196 and line height 15, it gives (-50, -22.5).
    return Vec2{cursor.X - width / 2, -cursor.Y - lineHeight / 2} / PixelsPerUnit;
}

void ResultsSummary::BeginGroup(const std::string& title)
{
    if (!_shown.empty())
        BreakLine();
    _cursor.X = 0;
    auto* text = Template::Copy(*_title, GetObject());
    text->SetText(title);
    text->GetTransform().SetLocalPosition(PlaceOf(_cursor, _width, _lineHeight));
    text->GetObject().SetActive(true);
    _shown.push_back(&text->GetObject());
    _cursor.X = _indent;
    _isFirstOfGroup = true;
}

void ResultsSummary::BreakLine() { _cursor = {_indent, _cursor.Y + _lineHeight}; }

UITooltipObject& ResultsSummary::Add(const std::string& name)
{
    auto* text = Template::Copy(*_entry, GetObject());
    text->SetText(name);
    const float width = text->Layout().Width();
    // The first name stays beside its heading however wide it is. Later, a name 50 wide at cursor
    // 150 would reach 200, beyond 196, and goes to the next line.
    if (!std::exchange(_isFirstOfGroup, false) && _cursor.X + width > _width)
        BreakLine();
    text->GetTransform().SetLocalPosition(PlaceOf(_cursor, _width, _lineHeight));
    text->GetObject().SetActive(true);
    _cursor.X += width + _gap;
    _shown.push_back(&text->GetObject());
    _area->SetContentLength(_cursor.Y + _lineHeight);
    _area->SetValue(1);
    // Belongs to the new entry, so the caller must not keep it past Clear.
    return *text->GetObject().GetComponent<UITooltipObject>();
}
