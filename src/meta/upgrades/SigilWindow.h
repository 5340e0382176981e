// The sigils that the player has, and the sockets that they take. One is in all its sockets or in
// none.
#pragma once

#include "ui/framework/UpgradePage.h"

class ItemCard;
class ItemSlot;
class SizedSprite;
class TextMesh;
class UILayoutGroup;
class UILinks;

class SigilWindow : public UpgradePage
{
public:
    void Show() override;
    void Reset() override;                  // asks first
    std::string WhyLocked() const override; // until there is a first one
    bool IsDirty() const override { return _isDirty; }

    static bool HasFirstSigil(); // and has never seen this page

    static void Describe(Fields& field);

private:
    void OnClickSigil(const std::string& sigil, ItemSlot& slot);
    void OnChanged();
    void Explain(const std::string& sigil);
    void Refresh();
    void ShowInventory();
    void ShowSockets();
    Routine Coroutine_Flash();

    // Given by the template.
    Ref<UILayoutGroup> _inventory, _sockets;
    Ref<Object> _socketRow; // with frame and links
    Ref<SizedSprite> _socketFrame;
    Ref<UILinks> _links;
    Ref<TextMesh> _costText;
    Ref<ItemCard> _card;

    std::string _explained;
    bool _isDirty = false;
    Running _shaking;
};
