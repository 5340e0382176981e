#include "roguelike/RoguelikeWorldMapShopWindow.h"

#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"

COMPONENT(RoguelikeWorldMapShopWindow, WorldMapShopWindow, _relics, _sigils, _charms);

std::vector<WorldMapShopWindow::Shelf> RoguelikeWorldMapShopWindow::Shelves() const
{
    using enum ShopItemData::CategoryType;
    return {{_relics, {Relic}}, {_sigils, {Sigil}}, {_charms, {Charm}}};
}
