// Leads the player into the shop: past today's gift, if he hasn't had it yet.
#pragma once

#include "engine/scene/Component.h"

class WorldMapShopWindow;
class WorldMapTileHand;

class ShopVisit : public Component
{
public:
    void Open();
    static bool HasGift(); // whoever has read what soul fragments are gets one a day

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    Routine Coroutine_Open();

    Ref<WorldMapShopWindow> _window; // given by the template, as the hand
    Ref<WorldMapTileHand> _hand;
    Running _opening;
};
