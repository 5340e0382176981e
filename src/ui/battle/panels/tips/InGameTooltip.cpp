#include "ui/battle/panels/tips/InGameTooltip.h"

#include "battle/decorations/Decoration.h"
#include "battle/grid/TileBase.h"
#include "battle/traps/Trap.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/TerrainCommands.h"
#include "ui/battle/panels/tips/InfoCard.h"
#include "ui/framework/input/IBattleView.h"
#include "ui/tooltips/ObjectTooltip.h"

#include <algorithm>

COMPONENT(InGameTooltip, Component, _panel, _cards);

void InGameTooltip::Show(const ITopPanelDisplayable& target, const VisualObject& object,
                         std::optional<Rect> beside, bool leavesRoomAbove)
{
    _beside = beside;
    _leavesRoomAbove = leavesRoomAbove;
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
    if (!_object)
        return Hide();
    Place(_size = Fill());
}

// While Control is held, it tells what a click would copy, or build after the copy.
std::vector<ObjectInfo> InGameTooltip::Contents() const
{
    const auto& commands = *GameUIManager::Panel<TerrainCommands>();
    const auto* trap = dynamic_cast<const Trap*>(_target);
    if (trap && trap->Data() && Input::IsControlHeld())
        return {ObjectTooltip::OfCopy(*trap, commands.Copied())};
    const auto* tile = dynamic_cast<const TileBase*>(_target);
    if (tile && commands.WouldPasteOn(*tile))
        return {ObjectTooltip::OfPaste(*commands.Copied())};
    return ObjectTooltip::Of(*_target);
}

bool InGameTooltip::IsLeftOf(Vec2 place) const
{
    return _panel->GetTransform().Position().X < place.X;
}

Rect InGameTooltip::Area() const
{
    const Vec2 corner = _panel->GetTransform().Position(); // the upper left one
    return {corner - Vec2{0, _size.Y}, corner + Vec2{_size.X, 0}};
}

// One card below the other. What has no card any more, or no room on the screen, isn't told.
Vec2 InGameTooltip::Fill()
{
    constexpr float Gap = 0.02f; // units
    const Camera* camera = Camera::Showing(GetObject());
    std::vector<ObjectInfo> contents = Contents();
    Vec2 size;
    for (std::size_t i = 0; i < _cards.size(); ++i)
    {
        InfoCard& card = *_cards[i];
        card.GetObject().SetActive(i < contents.size());
        if (i >= contents.size())
            continue;
        const float top = i > 0 ? size.Y + Gap : 0;
        card.GetTransform().SetLocalPosition({0, -top});
        const Vec2 own = card.Show(std::move(contents[i]));
        if (i > 0 && camera && top + own.Y > camera->VisibleArea().Size().Y)
        {
            card.GetObject().SetActive(false);
            contents.resize(i);
            continue;
        }
        size = {std::max(size.X, own.X), top + own.Y};
    }
    return size;
}

// To the lower right of it, unless the screen ends there; or at the left of an area, unless it
// does.
void InGameTooltip::Place(Vec2 size)
{
    constexpr float Offset = 0.18f, Edge = 0.04f; // units
    const Camera* camera = Camera::Showing(GetObject());
    if (!camera || !IBattleView::Present)
        return;
    const Rect screen = camera->VisibleArea().Grown(-Edge);
    Vec2 corner; // the upper left one
    if (_beside)
    {
        const Rect area = _beside->Grown(Edge);
        const float left = area.Min.X - size.X;
        constexpr float Words = 1.1f; // units that they need above it
        corner = {left < screen.Min.X ? area.Max.X : left, area.Centre().Y + size.Y / 2};
        if (_leavesRoomAbove)
            corner.Y = std::min(corner.Y, screen.Max.Y - Words);
    }
    else
    {
        const IBattleView& view = *IBattleView::Present;
        const Vec2 place = _object->Position(); // of its upper left tile, and that of the last one:
        const auto* large = dynamic_cast<const Decoration*>(_object.Get());
        const Vec2 first = view.FieldToInterface(place),
                   last = view.FieldToInterface(large ? large->Center() * 2 - place : place);
        corner = {last.X + Offset, last.Y - Offset};
        if (corner.X + size.X > screen.Max.X)
            corner.X = first.X - Offset - size.X;
        if (corner.Y - size.Y < screen.Min.Y)
            corner.Y = first.Y + Offset + size.Y;
    }
    corner = {std::max(corner.X, screen.Min.X),
              std::min(std::max(corner.Y, screen.Min.Y + size.Y), screen.Max.Y)};
    _panel->GetTransform().SetPosition(corner);
}
