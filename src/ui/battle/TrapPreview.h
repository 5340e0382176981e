// The trap in the player's hand: it follows the pointer from tile to tile, shows what it would reach
// there, and a tap builds it. Nothing is chosen but what is seen, so no cancelled trap comes back.
#pragma once

#include "data/TrapTypes.h"
#include "ui/battle/FieldTool.h"

class TileBase;
class TrapPreviewRange;

class TrapPreview : public FieldTool
{
public:
    void Hold(TrapType type);
    TrapType Held() const { return _type; } // Count: none

    bool IsOpen() const override { return _type != TrapType::Count; }
    void Close() override;
    bool TakeTap(Vec2 place, TileBase* tile) override;

protected:
    void Awake() override;

private:
    void ShowOn(TileBase* tile);

    Ref<TrapPreviewRange> _range;
    TrapType _type = TrapType::Count;
};
