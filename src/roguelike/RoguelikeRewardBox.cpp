/*
 * Shows the parcels and the options of the open one, and lets the player take or reroll them. The
 * window itself remembers only which parcel is open and whether an offer is still flying in; all
 * else is read from RoguelikeRewards at each redraw. Show is the centre: it settles on a parcel
 * and fills both lists, and opening or taking leads back to it. A reroll refills the options
 * alone.
 */
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "roguelike/RoguelikeRewards.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/widgets/UIPrice.h"
#include "ui/framework/widgets/UIRow.h"
#include "ui/tooltips/TrapTooltip.h"
#include "worldmap/bars/WorldMapBottomBar.h"

#include <algorithm>
#include <optional>

// The parcels that a won stage brings, and beside them what lies in the one that is open. The
// window stays until nothing is left to be taken.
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
    Routine Coroutine_BringOffer();

    // Given by the template
    Ref<UILayoutGroup> _parcels, _options;
    Ref<Object> _offer, _openMark;
    Ref<TextMesh> _bonus, _offerTitle;
    Ref<UIButton> _reroll, _done;
    Ref<UIPrice> _rerollPrice;

    std::optional<CheckType> _open;
    Running _coming; // what is offered next: nobody takes what he hasn't seen
};

COMPONENT(RoguelikeRewardBox, UIWindow, _parcels, _options, _offer, _openMark, _bonus, _offerTitle,
          _reroll, _done, _rerollPrice);

namespace
{
// Made anew for each use and dropped at once, so whatever Take and Reroll change has to live on in
// the profile.
RoguelikeRewards Rewards() { return RoguelikeRewards(*UserProfile::Instance()); }

struct Parcel
{
    const char *Icon, *Rarity;
};
// Indexed by the number of a CheckType, so the entries must keep to the order of that enum, and a
// new type needs its own line.
constexpr Parcel Parcels[] = {{"UI/parcel_trap", "legendary"},
                              {"UI/parcel_charm", "epic"},
                              {"UI/parcel_relic", "common"},
                              {"UI/parcel_relic2", "uncommon"}};
} // namespace

void RoguelikeRewardBox::OnInitialize(bool isFirstTime)
{
    // Only the first time, or each further opening would add the handlers again and one click
    // would reroll twice.
    if (isFirstTime)
    {
        _reroll->Clicked.Add(this, [this] { Reroll(); });
        _done->Clicked.Add(this, [this] { TryHandleBack(); });
    }
    Sound::Play("ui_enginelevelup", 0.5f);
    _bonus->SetText(TextManager::Format("@UI_Roguelike_StartingGoldAndGemReward",
                                        GameConstants::RoguelikeStartingGoldPerClear,
                                        Rewards().Gems()));
    Show();
}

bool RoguelikeRewardBox::TryHandleBack()
{
    // While something is pending this says that the wish is dealt with, and the window stays. The
    // done button takes the same way.
    return Rewards().HasPendingRewards() || UIWindow::TryHandleBack();
}

// A parcel that is still closed is opened for him.
void RoguelikeRewardBox::Show()
{
    const RoguelikeRewards rewards = Rewards();
    // A parcel that is still open is kept, so a redraw doesn't jump elsewhere. Otherwise the first
    // open one in the order of Parcels() is chosen, or none if all are finished.
    if (!_open || !rewards.IsOpen(*_open))
    {
        _open.reset();
        for (CheckType parcel : rewards.Parcels())
            if (!_open && rewards.IsOpen(parcel))
                _open = parcel;
    }
    ShowParcels();
    _done->GetObject().SetActive(!_open);
    _offer->SetActive(_open.has_value());
    if (_open)
        ShowOptions();
}

void RoguelikeRewardBox::ShowParcels()
{
    const RoguelikeRewards rewards = Rewards();
    _openMark->SetActive(_open.has_value());
    _parcels->Fill<UIRow>(rewards.Parcels(), [&](UIRow& row, CheckType parcel) {
        // An empty face means that nothing was taken. The row then has three states: taken, open,
        // or neither, which is told as nothing.
        const ItemFace taken = rewards.Taken(parcel).Face();
        const bool isOpen = rewards.IsOpen(parcel);
        const std::string key = Format("@UI_Roguelike_Reward_{0}_", parcel);
        const auto& [icon, rarity] = Parcels[static_cast<std::size_t>(parcel)];
        row.SetPicture(taken ? taken.Picture : SerializedSprite(icon), rarity);
        row.Tell({.Title = key + "Title",
                  .Text = taken    ? taken.Name
                          : isOpen ? key + "Desc"
                                   : "@UI_Roguelike_Reward_Nothing",
                  .TextColor = taken    ? UIColors::Good
                               : isOpen ? UIColors::Soft
                                        : UIColors::Faint});
        row.SetChecked(bool(taken));
        row.SetInteractable(isOpen);
        // The parcel is captured by value, since the click comes long after this call has
        // returned.
        row.Clicked.Set(this, [this, parcel] { Open(parcel); });
        if (_open == parcel)
            _openMark->GetTransform().SetPosition(row.Position());
    });
}

void RoguelikeRewardBox::Open(CheckType parcel)
{
    Sound::Play("ui_equipsigil");
    _open = parcel;
    Show();
}

void RoguelikeRewardBox::ShowOptions()
{
    const RoguelikeRewards rewards = Rewards();
    // Needs an open parcel; Show calls this only if there is one.
    const CheckType parcel = *_open;
    const std::string title = Format("@UI_Roguelike_Select{0}", parcel);
    _offerTitle->SetText(title);
    _options->Fill<UIRow>(rewards.Options(parcel),
                          [this](UIRow& row, const RoguelikeRewards::Option& option) {
                              ItemFace face = option.Face();
                              // For a trap the note is replaced by the words of its tooltip; other
                              // options keep their own.
                              if (_open == CheckType::Trap)
                                  face.For = TrapTooltip::OfChoice(option.Trap);
                              row.SetPicture(face.Picture, face.Rarity);
                              row.Tell({.Title = face.Name,
                                        .Text = face.Text,
                                        .Note = face.For,
                                        .TextColor = UIColors::Soft,
                                        .NoteColor = UIColors::Good});
                              row.Clicked.Set(this, [this, option] { Take(option); });
                          });
    const int cost = rewards.RerollCost(parcel);
    _rerollPrice->Show(cost, UserProfile::Instance()->Belongings().ShopGold >= cost);
    _reroll->SetText(TextManager::Format("@UI_Roguelike_Others", rewards.OthersFor(parcel)));
    _reroll->SetInteractable(rewards.CanReroll(parcel));
}

void RoguelikeRewardBox::Take(const RoguelikeRewards::Option& option)
{
    // Clicks are dropped while an offer flies in. Otherwise the second half of a double click
    // would take something from the next parcel, unseen.
    if (!_open || _coming)
        return;
    // The option lives in the handler of the clicked row, which Show sets anew. It mustn't be used
    // after that call.
    Rewards().Take(*_open, option);
    Sound::Play("UI_GemImpact");
    if (auto* bar = GetObject().Parent()->GetInChildren<WorldMapBottomBar>())
        bar->ShowGold();
    Show();
    // Show may have moved on to another parcel or found none; only a new offer has something to
    // fly in.
    if (_open)
        _coming = StartRoutine(Coroutine_BringOffer());
}

// It flies in, which takes longer than a double click.
Routine RoguelikeRewardBox::Coroutine_BringOffer()
{
    constexpr float Seconds = 0.5f, Way = 3.8f; // units, from beyond the screen's edge
    Transform& offer = _offer->GetTransform();
    // The place of rest is read from the offer itself, so this mustn't start while another flight
    // is under way: it would take a point on the way for the goal, and the offer would end up too
    // far right. Take and Reroll both check _coming for that.
    const Vec2 place = offer.LocalPosition(), start = place + Vec2{Way, 0};
    offer.SetLocalPosition(start);
    // The time starts after the frame in which the rows were filled, so a slow one doesn't eat up
    // part of the flight.
    co_await NextFrame(); // however long this one takes
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        offer.SetLocalPosition(Lerp(start, place, EaseOut(way)));
}

void RoguelikeRewardBox::Reroll()
{
    // The flight is checked first, so that no reroll is paid for during it. If the reroll is
    // refused, nothing is redrawn.
    if (_coming || !Rewards().Reroll(*_open))
        return;
    Sound::Play("UI_Click");
    if (auto* bar = GetObject().Parent()->GetInChildren<WorldMapBottomBar>())
        bar->ShowSoulFragments(UserProfile::Instance()->Belongings().ShopGold);
    // The same parcel stays open, so the list of parcels needn't be filled again.
    ShowOptions();
    _coming = StartRoutine(Coroutine_BringOffer());
}
