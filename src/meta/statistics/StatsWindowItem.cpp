/*
 * Lays out one card of facts, with or without a title and picture. HeightOf tells how much room a
 * card needs; the caller may pass a larger height to Init, so that neighbours match. Both work
 * from the same measures and have to be changed together.
 */
#include "meta/statistics/StatsWindowItem.h"

#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "ui/framework/widgets/UIBlock.h"
#include "ui/framework/widgets/UISlot.h"

#include <algorithm>

COMPONENT(StatsWindowItem, Component, _frame, _top, _slot, _title, _facts);

static constexpr float LineHeight = 13, Title = 16, Edge = 7, Picture = 34; // base pixels

StatsWindowItem::Fact StatsWindowItem::Fact::Of(std::string name, std::int64_t value)
{
    return {std::move(name), Format("{0:#,0}", value)};
}

// Three facts without a title need 14 + 39 = 53. With a title, one fact needs 14 + 34 = 48,
// because the picture is higher than 16 + 13.
float StatsWindowItem::HeightOf(const Card& card)
{
    const float facts = LineHeight * static_cast<float>(card.Facts.size());
    return 2 * Edge + (card.Title.empty() ? facts : std::max(Title + facts, Picture));
}

void StatsWindowItem::Init(const Card& card, float height)
{
    const bool isNamed = !card.Title.empty();
    _frame->SetSize({Width, height});
    _top->GetTransform().SetLocalPosition(Vec2{0, height / 2} / PixelsPerUnit);
    _slot->GetObject().SetActive(isNamed);
    _slot->SetIcon(card.Picture);
    _title->SetText(card.Title);
    // Places the middle of the first line: 13.5 below the upper edge, or 29.5 under a title.
    _facts->GetTransform().SetLocalPosition(
        Vec2{0, -Edge - LineHeight / 2 - (isNamed ? Title : 0)} / PixelsPerUnit);
    _facts->Fill<UIBlock>(card.Facts, [isNamed](UIBlock& row, const Fact& fact) {
        constexpr float Left = -130, BesidePicture = -93; // base pixels
        row.Tell(fact.Name, fact.Value);
        row.GetObject().FindChild("Name")->GetTransform().SetLocalPosition(
            Vec2{isNamed ? BesidePicture : Left, 0} / PixelsPerUnit);
    });
}
