/*
 * Shows the wares of a seller as a ring and buys one at its second press. Button and ware share
 * one index, on which the prices, the words and the purchase rely. Prices are asked for anew in
 * each frame while it is open.
 */
#include "ui/battle/menus/SellerMenu.h"

#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "ui/framework/widgets/UISlot.h"

COMPONENT(SellerMenu);

void SellerMenu::Show(ISeller& seller)
{
    constexpr float Radius = 48; // base pixels
    const int count = seller.WareCount();
    _seller = &seller;
    ClearButtons();
    // Clockwise from the bottom: 4 wares stand below, left, above and right.
    for (int i = 0; i < count; ++i)
        AddButton(Vec2{0, -Radius}.Turned(-360 * static_cast<float>(i) / static_cast<float>(count)),
                  seller.WareOf(i).Icon);
    Open();
}

// Gold comes in, and who was sold is ready again.
void SellerMenu::LateUpdate()
{
    RingMenu::LateUpdate();
    ShowPrices();
}

void SellerMenu::ShowPrices()
{
    if (!IsOpen())
        return;
    for (std::size_t i = 0; i < ButtonCount(); ++i)
    {
        const int choice = static_cast<int>(i), price = _seller->PriceOf(choice);
        // A price below 0 marks what can't be bought: it is locked and shows none. Dimmed is what
        // has a price but isn't ready.
        Button(i).SetLocked(price < 0);
        Button(i).SetDim(price >= 0 && !_seller->IsReady(choice));
        if (price < 0)
            Button(i).HidePrice();
        else
            Button(i).SetPrice(price, GameManager::Instance()->CanPay(price));
    }
}

void SellerMenu::OnPressed(std::size_t button)
{
    if (!IsOpen())
        return;
    GameManager& battle = *GameManager::Instance();
    const int choice = static_cast<int>(button), price = _seller->PriceOf(choice);
    if (price >= 0 && !_seller->IsReady(choice))
        return Warn("@UI_NotReady");
    // The order matters: a first press ends here, then what has no price, then what can't be paid,
    // and BuyFrom comes last. If that fails too, the ring stays open.
    if (!IsPressedAgain(button, price >= 0) || price < 0 ||
        IsRefused(battle.CanPay(price) ? GameManager::WhyNot::Nothing
                                       : GameManager::WhyNot::Gold) ||
        !battle.BuyFrom(*_seller, choice))
        return;
    Sound::Play("metal_lock");
    Close();
}

void SellerMenu::OnPointed(std::size_t button, bool isOver)
{
    if (!IsOpen())
        return;
    // When the pointer leaves, the words return to the button pressed once, if there is one.
    if (!isOver && !PressedButton())
        return StopExplaining();
    const std::size_t told = isOver ? button : *PressedButton();
    const ISeller::Ware ware = _seller->WareOf(static_cast<int>(told));
    ExplainChoice(told, {ware.Name, ware.Text, {}});
}
