/*
 * Fills one card from top to bottom and measures it on the way. Show passes the texts through Put,
 * which places them and answers their height, and moves a cursor down by that; what is left of the
 * cursor at the end gives the size of the frame.
 */
#include "ui/battle/panels/tips/InfoCard.h"

#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "ui/framework/widgets/PartedText.h"
#include "ui/tooltips/ObjectTooltip.h"

COMPONENT(InfoCard, Component, _frame, _title, _level, _stats, _text, _progress, _progressText);

// Empty words switch the mesh off and count as height 0, by which Show knows to leave out the gap
// as well.
float InfoCard::Put(TextMesh& mesh, std::string words, Vec2 corner)
{
    const bool isThere = !words.empty();
    mesh.GetObject().SetActive(isThere);
    if (!isThere)
        return 0;
    mesh.SetText(std::move(words));
    mesh.GetTransform().SetLocalPosition(corner / PixelsPerUnit);
    return mesh.Layout().Height();
}

Vec2 InfoCard::Show(ObjectInfo info)
{
    constexpr float Width = 170, Margin = 9, Gap = 4, BarHeight = 12; // base pixels
    GetObject().SetActive(true);
    // The level comes before the title, whose width depends on it: a level 30 wide leaves it 170 -
    // 30 - 4 = 136.
    const bool hasLevel = Put(*_level, std::move(info.Level), {Margin + Width, -Margin}) > 0;
    _title->ChangeStyle().FitWidth = hasLevel ? Width - _level->Layout().Width() - Gap : Width;
    // Down is negative: a title 12 high puts the cursor at -9 - 12 - 4 = -25.
    float y = -Margin - Put(*_title, std::move(info.Title), {Margin, -Margin}) - Gap;

    _progress->GetObject().SetActive(info.Progress.has_value());
    if (info.Progress)
    {
        _progress->SetValue(*info.Progress, Notify::No);
        _progressText->SetText(std::move(info.ProgressText));
        _progress->GetTransform().SetLocalPosition(Vec2{Margin + Width / 2, y - BarHeight / 2} /
                                                   PixelsPerUnit);
        y -= BarHeight + Gap;
    }
    if (const float height = Put(*_stats, std::move(info.Stats), {Margin, y}); height > 0)
        y -= height + Gap;
    if (const float height = Put(*_text, std::move(info.Text), {Margin, y}); height > 0)
        y -= height + Gap;
    _text->DrawLines(Width);

    // The last part has left a gap below it, which is taken off again: a title of 12 alone gives
    // 25 - 4 + 9 = 30, a margin above and below it.
    const Vec2 size = {Width + 2 * Margin, -y - Gap + Margin};
    _frame->SetSize(size);
    return size / PixelsPerUnit;
}
