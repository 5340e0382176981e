#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "worldmap/panels/WorldMapShopWindow.h"

// The shop of a run: relics, sigils and charms have shelves of their own. A sigil that is bought is
// worn at once, if there is room.
class RoguelikeWorldMapShopWindow : public WorldMapShopWindow
{
public:
    static void Describe(Fields& field);

private:
    std::vector<Shelf> Shelves() const override;

    Ref<UILayoutGroup> _relics, _sigils, _charms; // given by the template
};

COMPONENT(RoguelikeWorldMapShopWindow, WorldMapShopWindow, _relics, _sigils, _charms);

std::vector<WorldMapShopWindow::Shelf> RoguelikeWorldMapShopWindow::Shelves() const
{
    using enum ShopItemData::CategoryType;
    return {{_relics, {Relic}}, {_sigils, {Sigil}}, {_charms, {Charm}}};
}
