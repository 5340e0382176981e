// The ring about a thing that sells something: a stronghold its fighters, a den its lessons.
#pragma once

#include "battle/control/economy/ISeller.h"
#include "ui/battle/menus/RingMenu.h"

class SellerMenu : public RingMenu
{
public:
    void Show(ISeller& seller); // who has something to offer

protected:
    void LateUpdate() override;
    Vec2 Place() const override { return _seller->PlaceOfSale(); }
    bool HasTarget() const override { return static_cast<bool>(_seller); }
    void OnPressed(std::size_t button) override;
    void OnPointed(std::size_t button, bool isOver) override;

private:
    void ShowPrices();

    Ref<ISeller> _seller;
};
