/*
 * Keeps the face it was last given, because the tooltip reads name and words from it only when it
 * is asked. The explanation is registered once, during static initialisation, for the whole class.
 */
#include "ui/tooltips/ItemSlot.h"

#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "ui/tooltips/TooltipController.h"

COMPONENT(ItemSlot, UISlot, _wings);

void ItemSlot::Awake()
{
    UISlot::Awake();
    if (auto* mark = GetObject().GetComponent<UIBase>())
        mark->TooltipObject = this;
}

void ItemSlot::Show(ItemFace face)
{
    _face = std::move(face);
    SetIcon(_face.Picture);
    SetRarity(_face.Rarity);
    // Wings are optional: a slot without them still shows its face.
    if (_wings)
        _wings->SetActive(_face.IsFlying);
}

void ItemSlot::ShowAll(UILayoutGroup& row, const std::vector<ItemFace>& faces)
{
    row.Fill<ItemSlot>(faces, [](ItemSlot& slot, const ItemFace& face) { slot.Show(face); });
}

static const bool IsExplained = TooltipController::Explain<ItemSlot>([](const ItemSlot& slot) {
    return TooltipText{slot.Face().Name, slot.Face().Words(), {}};
});
