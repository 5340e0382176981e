/*
 * Keeps a tooltip up to date for one target on the field. Show only stores the target and switches
 * the panel on; from then on LateUpdate refills and places it in each frame, so changed numbers
 * and movement appear by themselves. Fill has to run before Place, because the size it returns
 * decides on which side there is room. Hide, the end of the battle or the loss of the object stops
 * this.
 */
#include "ui/battle/panels/InGameTooltip.h"

#include "battle/grid/VisualObject.h"
#include "battle/traps/Trap.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/sprites/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/TerrainCommands.h"
#include "ui/framework/IBattleView.h"
#include "ui/tooltips/ObjectTooltip.h"

#include <algorithm>

COMPONENT(InGameTooltip);

void InGameTooltip::Describe(Fields& field)
{
    field("panel", &InGameTooltip::_panel);
    field("frame", &InGameTooltip::_frame);
    field("title", &InGameTooltip::_title);
    field("level", &InGameTooltip::_level);
    field("stats", &InGameTooltip::_stats);
    field("text", &InGameTooltip::_text);
    field("progress", &InGameTooltip::_progress);
    field("progressText", &InGameTooltip::_progressText);
}

void InGameTooltip::Show(const ITopPanelDisplayable& target, const VisualObject& object,
                         std::optional<Rect> beside)
{
    // Overwritten on each call, so that an area from an earlier target does not hold the next one
    // in place.
    _beside = beside;
    if (!target.IsTopPanelDisplayable())
        return Hide();
    _target = &target;
    _object = &object;
    _panel->SetActive(true);
}

void InGameTooltip::Hide()
{
    _target = nullptr;
    _panel->SetActive(false);
}

void InGameTooltip::OnPhaseChanged(BattleState state)
{
    if (state == BattleState::Won || state == BattleState::Lost)
        Hide();
}

void InGameTooltip::LateUpdate()
{
    if (!_target)
        return;
    // The target is a plain pointer and cannot tell that its object is gone, but the Ref can. This
    // check must therefore come before Fill calls anything on the target.
    if (!_object)
        return Hide();
    Place(Fill());
}

// While Control is held, a trap tells what its copy is worth.
std::string InGameTooltip::Story() const
{
    const auto* trap = dynamic_cast<const Trap*>(_target);
    return trap && trap->Data() && Input::IsControlHeld()
               ? ObjectTooltip::DescribeCopy(*trap,
                                             GameUIManager::Panel<TerrainCommands>()->Copied())
               : ObjectTooltip::Describe(*_target);
}

// All of it stands below each other, and what there isn't takes no room.
Vec2 InGameTooltip::Fill()
{
    constexpr float Width = 170, Margin = 9, Gap = 4, BarHeight = 12; // base pixels
    // Counts downwards from the panel's upper edge, so it is negative throughout; each part lowers
    // it by its height and a gap.
    float y = -Margin;
    // Returns the height used, or 0 for empty words, whose mesh is switched off so that old text
    // does not stay visible.
    const auto put = [&](TextMesh& mesh, std::string words, float indent = 0) {
        const bool isThere = !words.empty();
        mesh.GetObject().SetActive(isThere);
        if (!isThere)
            return 0.f;
        mesh.SetText(std::move(words));
        mesh.GetTransform().SetLocalPosition(Vec2{Margin + indent, y} / PixelsPerUnit);
        return mesh.Layout().Height();
    };
    // The level shares the title's row: its height is dropped, and y only moves on with the title.
    put(*_level, _target->GetTopPanelLevelString(), Width);
    y -= put(*_title, _target->GetTopPanelNameString()) + Gap;

    const bool hasBar = _target->GetTopPanelProgressBarVisible();
    _progress->GetObject().SetActive(hasBar);
    if (hasBar)
    {
        _progress->SetValue(_target->GetTopPanelCooldownProgress(), Notify::No);
        _progressText->SetText(_target->GetTopPanelCooldownString());
        _progress->GetTransform().SetLocalPosition(Vec2{Margin + Width / 2, y - BarHeight / 2} /
                                                   PixelsPerUnit);
        y -= BarHeight + Gap;
    }
    std::string stats;
    if (_target->GetTopPanelStatTextVisible())
        for (const std::string& line :
             {_target->GetTopPanelStat1String(), _target->GetTopPanelStat2String()})
            stats += (stats.empty() || line.empty() ? "" : "\n") + line;
    if (const float height = put(*_stats, stats); height > 0)
        y -= height + Gap;
    if (const float height = put(*_text, Story()); height > 0)
        y -= height + Gap;

    // The gap after the last part is taken back and replaced by the margin. A title 12 high alone
    // leaves y at -25, which gives 25 - 4 + 9 = 30, or 12 with 9 above and below.
    const Vec2 size = {Width + 2 * Margin, -y - Gap + Margin};
    _frame->SetSize(size);
    return size / PixelsPerUnit;
}

// To the lower right of it, unless the screen ends there.
void InGameTooltip::Place(Vec2 size)
{
    constexpr float Offset = 0.18f, Edge = 0.04f; // units
    const Camera* camera = Camera::Showing(GetObject());
    if (!camera || !IBattleView::Present)
        return;
    const Rect screen = camera->VisibleArea().Grown(-Edge);
    if (_beside)
    {
        // The left side is preferred, and the right one is taken if the panel would cross the
        // screen's edge. The corner is the upper left one, hence half the height above the centre.
        const float left = _beside->Min.X - size.X;
        const Vec2 corner = {left < screen.Min.X ? _beside->Max.X : left,
                             _beside->Centre().Y + size.Y / 2};
        return _panel->GetTransform().SetPosition(corner);
    }
    const Vec2 target = IBattleView::Present->FieldToInterface(_object->Position());
    Vec2 corner = {target.X + Offset, target.Y - Offset}; // the upper left one
    // With the screen ending at 5, a target at 4 and a width of 1, the right edge would be at
    // 5.18, so the corner goes to 4 - 0.18 - 1 = 2.82.
    if (corner.X + size.X > screen.Max.X)
        corner.X = target.X - Offset - size.X;
    if (corner.Y - size.Y < screen.Min.Y)
        corner.Y = target.Y + Offset + size.Y;
    // If neither side has room, the upper left corner stays on the screen, and the panel may run
    // out at the right or below.
    corner = {std::max(corner.X, screen.Min.X), std::min(corner.Y, screen.Max.Y)};
    _panel->GetTransform().SetPosition(corner);
}
