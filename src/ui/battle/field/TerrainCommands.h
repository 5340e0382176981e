// What a tap on the field means while the player is busy with nothing else. Mostly it opens the
// ring of what stands there; with Control, Shift or a quick mode it copies, upgrades or sells at
// once.
#pragma once

#include "profile/parts/UserStageProfile.h"
#include "ui/battle/BattlePanel.h"

class UIToggle;

class TerrainCommands : public BattlePanel
{
public:
    bool TakeTap(Vec2 place, TileBase* tile) override;
    bool TryHandleBack() override; // from a quick mode

    const TrapInstallInfo* Copied() const { return _copied ? &*_copied : nullptr; }
    bool WouldPasteOn(const TileBase& tile) const; // a tap builds the copied kind there
    bool IsUpgradeMode() const; // a tap upgrades or sells at once, also without keys
    bool IsSellMode() const;
    void EndModes();

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    bool TakeTrap(Trap& trap);
    bool TakeGround(TileBase& tile);
    void Upgrade(Trap& trap);
    void Copy(const Trap& trap);
    bool Paste(Trap& trap);
    void ShowModes();

    Ref<UIToggle> _upgradeMode, _sellMode;
    double _teachesUntil = 0, _sellsUntil = 0; // real time, to which their buttons stay
    std::optional<TrapInstallInfo> _copied;    // a kind with its traits
    Ref<TileBase> _pastesOn;                   // what is being built there gets them
};
