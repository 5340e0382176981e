// A slot that holds something one owns, and explains it.
#pragma once

#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/ItemFace.h"

#include <vector>

class UILayoutGroup;

class ItemSlot : public UISlot
{
public:
    void Show(ItemFace face); // none: the place is free
    const ItemFace& Face() const { return _face; }

    static void ShowAll(UILayoutGroup& row, const std::vector<ItemFace>& faces);

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Ref<Object> _wings; // of who flies
    ItemFace _face;
};
