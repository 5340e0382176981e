// Where a level leaves its portals to the player, he places them before anything else: the portal
// follows his pointer until one tap picks its tile, and a second one on the same tile builds it.
#pragma once

#include "ui/battle/field/FieldTool.h"

class Renderer;
class Tile;
class UIButton;

class UI_PortalPreview : public FieldTool
{
public:
    bool IsWaiting() const; // for the player to place one
    bool IsOpen() const override { return _preview->IsSelfActive(); }
    void Open();                 // for the next portal
    static bool MustComeFirst(); // whether one is waiting; then the player is told
    void Close() override;
    bool TakeTap(Vec2 place, TileBase* tile) override;
    bool TakeCommand(const GameInputManager::Command& command) override;
    void OnPortalInstalled(TileBase&) override { ShowState(); }
    void OnPhaseChanged(BattleState) override { ShowState(); }

    static bool IsPlaceFor(const Tile& tile); // it needs room, and a way that leads there

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Start() override;

private:
    void MoveTo(Tile& tile);
    void ShowState();
    Routine Coroutine_Shake();

    Ref<UIButton> _button;
    Ref<Object> _preview; // on the field
    Ref<Tile> _tile;
    bool _isPicked = false; // by a tap, not only pointed at
    Running _shaking;
};
