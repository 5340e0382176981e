/*
 * Keeps a key's label up to date: it is written at the start and again whenever the options
 * change, and the cap below it takes a width that suits it. Write is static, so that a UISlot can
 * label its key in the same way without this component.
 */
#include "ui/framework/widgets/BoundKey.h"

#include "data/options/KeyLabel.h"
#include "data/options/OptionManager.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"

COMPONENT(BoundKey, Component, _type);

void BoundKey::Start()
{
    OptionManager::Changed.Add(this, [this] { Show(); });
    Show();
}

void BoundKey::Show() const
{
    Write(*GetObject().GetComponent<TextMesh>(), KeyLabel(OptionManager::GetKeyCode(_type, 0)));
}

// It grows to the right, as far as the level of a trap on the belt leaves room.
void BoundKey::Write(TextMesh& text, std::string label)
{
    constexpr float Margins = 2, Widest = 18; // base pixels
    Object& place = *text.GetObject().Parent();
    place.SetActive(!label.empty());
    text.SetText(std::move(label));
    text.ChangeStyle().FitWidth = Widest - Margins;

    auto& cap = *place.GetComponent<SizedSprite>();
    const Vec2 before = cap.Size();
    // Never narrower than it is high, so a single letter gets a square cap.
    const float width = std::max(text.Layout().Width() + Margins, before.Y);
    cap.SetSize({width, before.Y});
    // The cap grows on both sides of its middle, so it moves by half the difference and its left
    // edge stays: from 12 to 18 wide it moves 3.
    place.GetTransform().SetLocalPosition(place.GetTransform().LocalPosition() +
                                          Vec2{(width - before.X) / 2, 0} / PixelsPerUnit);
}
