// All relics by rarity. What the player can't find yet keeps its secret.
#pragma once

#include "ui/framework/UpgradePage.h"

class ItemCard;
class ItemSlot;
class UILayoutGroup;
class UIStack;
struct RelicItemData;

class RelicCollectionWindow : public UpgradePage
{
public:
    void Show() override;
    PurseText Purse() const override; // how many are known
    bool IsOffered() const override;  // in a run: nowhere else are there any

    static void Describe(Fields& field);

private:
    void ShowRelic(ItemSlot& slot, const RelicItemData& relic);
    void Explain(ItemSlot& slot, const RelicItemData& relic);

    Ref<UILayoutGroup> _groups; // a block for each rarity
    Ref<UIStack> _stack;        // of them
    Ref<ItemCard> _card;
    Ref<ItemSlot> _chosen;
};
