/*
 * Fills a page with a block of slots for each rarity that has relics, and a card that explains one
 * relic at a time. Show builds the blocks, ShowRelic fills a slot and wires its hovering, and
 * Explain moves the mark and the card's words to the slot pointed at. The slots' handlers keep
 * references to the data of RoguelikeDataManager, which therefore has to stay in place as long as
 * they can be called.
 */
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "ui/framework/UpgradePage.h"
#include "ui/framework/widgets/ItemCard.h"
#include "ui/framework/widgets/UIBlock.h"
#include "ui/framework/widgets/UIStack.h"
#include "ui/tooltips/ItemSlot.h"

#include <algorithm>

// All relics by rarity. What the player can't find yet keeps its secret.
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

COMPONENT(RelicCollectionWindow, UpgradePage, _groups, _stack, _card);

namespace
{
using Relics = std::vector<const RelicItemData*>;

bool IsKnown(const RelicItemData& relic)
{
    // Without a profile nothing counts as known.
    const UserProfile* player = UserProfile::Instance();
    return player && relic.IsCollectionShow(player->Progress());
}

std::string Tally(const Relics& relics)
{
    // With 12 of 40 relics known it reads "12 / 40".
    return Format("{0} / {1}",
                  std::ranges::count_if(relics, [](auto* relic) { return IsKnown(*relic); }),
                  relics.size());
}

Color ColorOf(RuneRarityType rarity)
{
    using enum RuneRarityType;
    return rarity == Common     ? UIColors::Soft
           : rarity == Uncommon ? UIColors::Uncommon
           : rarity == Rare     ? UIColors::Rare
                                : UIColors::Legendary;
}

std::string KeyOf(RuneRarityType rarity, std::string_view family)
{
    return std::string(family) + std::string(NameOf(rarity));
}
} // namespace

UpgradePage::PurseText RelicCollectionWindow::Purse() const
{
    Relics all;
    // Bound by reference, so that the pointers lead to the manager's own entries; a copy would be
    // gone after each turn.
    for (const auto& [key, relic] : *RoguelikeDataManager::GetRelicItemDatas())
        all.push_back(&relic);
    return {.Words = Tally(all)};
}

bool RelicCollectionWindow::IsOffered() const
{
    const UserProfile* player = UserProfile::Instance();
    return player && player->IsInRun();
}

void RelicCollectionWindow::Show()
{
    RoguelikeDataManager::Init();
    // Forgotten before the slots are filled, so that ShowRelic can choose the first known relic
    // again.
    _chosen = nullptr;
    std::vector<RuneRarityType> rarities;
    // The blocks follow the order of the enum.
    for (int i = 0; i < static_cast<int>(RuneRarityType::Count); ++i)
        if (const auto rarity = static_cast<RuneRarityType>(i);
            !RoguelikeDataManager::GetRelicItemDatas(rarity).empty())
            rarities.push_back(rarity);

    _groups->Fill<UIBlock>(rarities, [this](UIBlock& block, RuneRarityType rarity) {
        const Relics relics = RoguelikeDataManager::GetRelicItemDatas(rarity);
        block.Tell(KeyOf(rarity, "@UI_Relic_Rarity_"), Tally(relics), ColorOf(rarity));
        block.Rows().Fill<ItemSlot>(relics, [this](ItemSlot& slot, const RelicItemData* relic) {
            ShowRelic(slot, *relic);
        });
    });
    _stack->Refresh();
}

void RelicCollectionWindow::ShowRelic(ItemSlot& slot, const RelicItemData& relic)
{
    const bool isKnown = IsKnown(relic);
    // An unknown relic gets an empty face, by which Explain later tells that it has to show the
    // lock.
    slot.Show(isKnown ? ItemFace::OfRelic(relic.Index) : ItemFace());
    slot.SetLocked(!isKnown);
    slot.HoverBegan.Set(this, [this, &slot, &relic] { Explain(slot, relic); });
    // Only the first known one comes through here, since Explain sets _chosen. If none is known,
    // the card isn't touched until the player points at a slot.
    if (!_chosen && isKnown)
        Explain(slot, relic);
}

void RelicCollectionWindow::Explain(ItemSlot& slot, const RelicItemData& relic)
{
    if (_chosen)
        _chosen->SetChosen(false);
    _chosen = &slot;
    slot.SetChosen(true);
    const ItemFace& face = slot.Face();
    // The rarity is told even of a secret relic; its block gives that away anyhow.
    if (face)
        _card->Show(face.Picture, face.Rarity,
                    {.Title = face.Name,
                     .Note = KeyOf(relic.RarityType, "@UI_RuneRarity_"),
                     .Text = face.Words()});
    else
        _card->Show(
            SerializedSprite("UI/icon_lock"), "common",
            {.Title = "???", .Note = KeyOf(relic.RarityType, "@UI_RuneRarity_"), .Text = "???"});
}
