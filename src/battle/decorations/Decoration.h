// What stands in the dungeon and is neither wall nor trap: doors, vaults, tombs, totems, barrels. A
// kind is named by its template, "Decoration_Vault", and by the levels as "Vault".
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "battle/grid/TileOccupants.h"
#include "battle/grid/VisualObject.h"
#include "data/levels/DecorationData.h"
#include "engine/scene/Time.h"

#include <string>
#include <vector>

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
    Vec2 Center() const; // of all its tiles

    bool IsActivated() const override { return false; } // levels ask it as a condition
    // Answers whether it took the click, which goes no further then.
    virtual bool OnClick() { return false; }
    virtual std::string_view WhyNotClick() const { return {}; } // why it takes none just now
    void OnCursorOver() { _pointedAt = Time::Frame; }           // in each frame anew

    Object& GetDecorationObject() const override { return GetObject(); }
    bool BlocksTile() const override { return _blockTile; }
    bool HasShadow() const override { return _size == 2; } // as tall as a wall
    bool IsStuckIgnored(Vec2 place) const override;        // whoever stands inside may walk out

    bool IsTopPanelDisplayable() const override { return !_name.empty(); }
    std::string GetTopPanelNameString() const override { return _name; }
    std::string GetTopPanelStat1String() const override { return _desc; }
    float GetTopPanelCooldownProgress() const override { return 0; }

protected:
    bool IsPointedAt() const { return _pointedAt == Time::Frame; }
    // What is left of it: one walks over it, and then something else may stand there.
    void OpenGround();
    void LeaveGround();
    // Where creatures come out that a level lets it release.
    Vec2 PlaceOfRelease() const;
    static Vec2 PlaceBeside(Vec2 release); // as several may wait there
    // What helps the player grows with him, and with each stage of a run.
    static float DamageForPlayer(float damage);

    std::string _name, _desc; // keys of texts; without a name the top panel tells nothing
    bool _blockTile = true;
    bool _isHelpfulForPlayer = false;

private:
    std::vector<Tile*> Ground() const;

    int _size = 1; // tiles a side; its own is the upper left one
    Tile* _installedTile = nullptr;
    DecorationData _data;
    long _pointedAt = -1; // the frame
};
