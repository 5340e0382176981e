// A stronghold of one of both sides. Creatures march from one to the other, and the player's sells
// him fighters; whoever loses his last one has lost the battle.
#pragma once

#include "battle/control/ISeller.h"
#include "battle/decorations/ConqueredLand.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"

class Animator;

class Decoration_Building : public Decoration_Destroyable, public ISeller
{
public:
    static void Describe(Fields& field);
    void Init(Tile* tile, DecorationData data) override;

    bool IsActivated() const override { return !IsDead(); }
    void OnCursorOver() override { _isPointedAt = true; }

    // The level lists whom it sells.
    int WareCount() const override { return IsOurs() ? static_cast<int>(_nextSales.size()) : 0; }
    Ware WareOf(int choice) const override;
    int PriceOf(int choice) const override;
    bool IsUnitForSale(int) const override { return true; }
    void Hand(int choice) override;
    Vec2 PlaceOfSale() const override { return Position(); }

protected:
    void Update() override;
    void OnHit() override;
    void DestroyDecoration() override;

private:
    bool IsOurs() const { return _proxyHittableObject->Side() == SideType::Player; }

    Ref<Animator> _animator;
    Ref<Object> _marks;
    float _range = 1.5f; // units
    ConqueredLand _land;
    bool _isPointedAt = false;
    std::vector<double> _nextSales; // by choice, in game time
};
