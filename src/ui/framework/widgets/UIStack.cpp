/*
 * Places the children from the top down by the bounds of what they show, then gives the scroll
 * area above them, if there is one, the whole length. Children that are gone or switched off take
 * no room.
 */
#include "ui/framework/widgets/UIStack.h"

#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIScrollArea.h"

#include <cmath>

COMPONENT(UIStack, Component, _gap);

void UIStack::Refresh()
{
    float length = 0; // base pixels
    for (std::size_t i = 0; i < GetObject().ChildCount(); ++i)
    {
        Object& block = GetObject().Child(i);
        if (!block.IsLiving() || !block.IsSelfActive())
            continue;
        const Rect shown = BoundsBelow(block, block);
        // A gap goes only between blocks: none stands before the first or after the last.
        length += length > 0 ? _gap : 0;
        // It is the upper edge of what is shown that goes to the current length, not the block's
        // origin.
        block.GetTransform().SetLocalPosition(Vec2{0, -length / PixelsPerUnit - shown.Max.Y});
        // Rounded up to whole base pixels: a height of 40.2 counts as 41, and with a gap of 8 a
        // second block begins at 49.
        length += std::ceil(shown.Size().Y * PixelsPerUnit);
    }
    if (auto* list = GetObject().GetInParents<UIScrollArea>())
        list->SetContentLength(length);
}
