// What stands in the dungeon and is neither wall nor trap: doors, vaults, tombs, totems, barrels. A
// kind is named by its template, "Decoration_Vault", and by the levels as "Vault".
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "battle/grid/TileOccupants.h"
#include "battle/grid/VisualObject.h"
#include "data/levels/DecorationData.h"

#include <string>

class Tile;

class Decoration : public VisualObject, public ITileDecoration, public ITopPanelDisplayable
{
public:
    static void Describe(Fields& field);

    // Makes one of this kind and lets it stand there; none if there is no such kind.
    static Decoration* Install(std::string_view name, Tile& tile, const DecorationData& data = {});
    // It and its tile are ready; kinds call the family's first.
    virtual void Init(Tile* tile, DecorationData data);

    Tile* InstalledTile() const { return _installedTile; }
    const DecorationData& Data() const { return _data; }
    bool IsHelpfulForPlayer() const { return _isHelpfulForPlayer; }

    virtual bool IsActivated() const { return false; } // levels ask it as a condition
    // Answers whether it took the click, which goes no further then.
    virtual bool OnClick() { return false; }
    virtual void OnCursorOver() {}

    Object& GetDecorationObject() const override { return GetObject(); }
    bool BlocksTile() const override { return _blockTile; }

    bool IsTopPanelDisplayable() const override { return !_name.empty(); }
    std::string GetTopPanelNameString() const override { return _name; }
    std::string GetTopPanelStat1String() const override { return _desc; }
    float GetTopPanelCooldownProgress() const override { return 0; }

protected:
    std::string _name, _desc; // keys of texts; without a name the top panel tells nothing
    bool _blockTile = true;
    bool _isHelpfulForPlayer = false;

private:
    Tile* _installedTile = nullptr;
    DecorationData _data;
};
