// A square for something that one owns, builds or buys: a picture in a rim that tells the rarity,
// and whatever else is told about it. What isn't set isn't there.
#pragma once

#include "engine/ui/UIButton.h"

#include <cstdint>

class SizedSprite;
class TextMesh;
class UIPrice;
class UIProgressBar;

class UISlot : public UIButton
{
public:
    void SetRarity(std::string_view rarity); // "common", "uncommon", "rare", "epic", "legendary"
    void SetPrice(std::int64_t price, bool isAffordable); // too dear: the picture is dim as well
    void HidePrice();
    void SetPriceAbove(bool isAbove);    // else it stands at the lower edge
    void SetKey(std::string_view label); // empty: it has none
    void SetCount(std::string_view text);
    void SetLocked(bool isLocked); // a padlock hides the picture, and mostly the price
    void SetCooldown(float share, float seconds = 0); // 1: just begun, 0: over
    void SetChecked(bool isChecked);
    void SetNew(bool isNew);
    void SetDim(bool isDim); // it can't be used now
    // Keeps the ring that it has when it is pointed at: what is told beside is about it.
    void SetChosen(bool isChosen);

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void ShowPicture();
    static void SetText(const Ref<TextMesh>& text, std::string_view words);

    Ref<Renderer> _picture;
    Ref<UIPrice> _price;
    Ref<TextMesh> _key, _count, _seconds;
    Ref<Object> _padlock, _check, _newMark;
    Ref<SizedSprite> _chosen;
    Ref<UIProgressBar> _cooldown;
    float _lockedAlpha = 0.45f; // of the picture
    bool _isLocked = false, _isAffordable = true, _isDim = false;
    bool _isLockedPriced = false; // what is locked can be bought
};
