// The parcels that a won stage brings, and beside them what lies in the one that is open. The
// window stays until nothing is left to be taken.
#pragma once

#include "roguelike/RoguelikeRewards.h"
#include "ui/framework/UIWindow.h"

#include <optional>

class TextMesh;
class UIButton;
class UILayoutGroup;
class UIPrice;

class RoguelikeRewardBox : public UIWindow
{
public:
    bool TryHandleBack() override;
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    using CheckType = RoguelikeRewards::CheckType;

    void Show();
    void ShowParcels();
    void ShowOptions();
    void Open(CheckType parcel);
    void Take(const RoguelikeRewards::Option& option);
    void Reroll();

    // Given by the template
    Ref<UILayoutGroup> _parcels, _options;
    Ref<Object> _offer, _openMark;
    Ref<TextMesh> _bonus, _offerTitle;
    Ref<UIButton> _reroll, _done;
    Ref<UIPrice> _rerollPrice;

    std::optional<CheckType> _open;
    double _takesFrom = 0; // in real time: nobody takes what he hasn't seen
};
