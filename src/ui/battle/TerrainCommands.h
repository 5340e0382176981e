// What a tap on the field means while the player is busy with nothing else: it opens the ring of
// what stands there, or of the empty tile.
#pragma once

#include "ui/battle/BattlePanel.h"

class TerrainCommands : public BattlePanel
{
public:
    bool TakeTap(Vec2 place, TileBase* tile) override;
};
