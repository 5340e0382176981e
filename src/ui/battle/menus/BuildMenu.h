// The ring about an empty tile: what may be built there, and then which way it is to look. It also
// builds what was chosen on the belt, since that may need the same answer.
#pragma once

#include "data/types/Directions.h"
#include "ui/battle/menus/RingMenu.h"

class Trap;
class TrapPreviewRange;

class BuildMenu : public RingMenu
{
public:
    bool Show(TileBase& tile); // false: nothing can be done there
    // At once, or after it has asked what it must know. What is refused is told to the player.
    void Build(TileBase& tile, TrapType type);
    // Whoever reaches for the next trap has built the one of which only the way round was missing.
    void StopAsking();
    // For what goes round, the turn is the way round.
    void Install(TileBase& tile, TrapType type, Facing turn);

    bool TakeTap(Vec2 place, TileBase* tile) override;
    void OnGoldChanged(float) override { RefreshPrices(); }
    void OnPricesChanged() override { RefreshPrices(); }

protected:
    void Awake() override;
    Vec2 Place() const override;
    bool HasTarget() const override;
    void OnPressed(std::size_t button) override;
    void OnPointed(std::size_t button, bool isOver) override;
    void OnClosed() override;

private:
    void AskTurn(TrapType type, std::vector<Facing> turns);
    void AskAboutBarricade(TileBase& tile);
    void OfferSale(float away); // from the middle, in base pixels
    void RefreshPrices();
    void ShowPrices();

    Ref<TrapPreviewRange> _preview;

    Ref<TileBase> _tile;
    Ref<Trap> _barricade; // that is to carry what is built; the last button sells it
    bool _isOnBarricade = false;
    std::vector<TrapType> _offers;      // by button
    TrapType _chosen = TrapType::Count; // that waits for its direction
    std::vector<Facing> _turns;         // by button, once a trap is chosen
};
