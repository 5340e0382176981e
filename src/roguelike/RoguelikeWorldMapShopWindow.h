// The shop of a run: relics, sigils and charms have shelves of their own. A sigil that is bought is
// worn at once, if there is room.
#pragma once

#include "worldmap/panels/WorldMapShopWindow.h"

class RoguelikeWorldMapShopWindow : public WorldMapShopWindow
{
public:
    static void Describe(Fields& field);

private:
    std::vector<Shelf> Shelves() const override;

    Ref<UILayoutGroup> _relics, _sigils, _charms; // given by the template
};
