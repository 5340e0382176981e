/*
 * Lets the player spend a limited number of sockets on sigils, where a sigil takes as many sockets
 * as it costs. The equipped list in the profile is what everything is worked out from: used cost,
 * free room, both grids and the links are computed anew from it. A click toggles a sigil in that
 * list, then saves, redraws and raises Changed. A redraw first fills the inventory, which settles
 * which sigil is explained, then the card, then the sockets. Hovering joins that path at the card
 * and changes nothing in the profile.
 */
#include "meta/upgrades/SigilWindow.h"

#include "data/DataManager.h"
#include "data/progress/SigilData.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/Refusal.h"
#include "ui/framework/widgets/ItemCard.h"
#include "ui/framework/widgets/UILinks.h"
#include "ui/tooltips/ItemSlot.h"

#include <algorithm>

COMPONENT(SigilWindow, UpgradePage, _inventory, _sockets, _socketRow, _socketFrame, _links,
          _costText, _card);

namespace
{
// A reference into the profile, so erasing, adding or clearing here changes the player's own list
// at once; OnChanged must follow to save it.
std::vector<std::string>& Equipped() { return Profile().Belongings().EquippedSigils; }
int SocketCount() { return Profile().Upgrade.SigilPoints(); }

int CostOf(const std::string& sigil)
{
    const SigilData* data = DataManager::GetSigilData(sigil);
    return data ? data->Cost : 0;
}

int CurrentCost()
{
    int cost = 0;
    for (const std::string& sigil : Equipped())
        cost += CostOf(sigil);
    return cost;
}

// Of the stage that brings it.
std::size_t PlaceInCampaign(const std::string& sigil)
{
    // There is no null check, so only names found in the sigil data may come here, as
    // ShowInventory ensures by taking them from there.
    const auto& condition = DataManager::GetSigilData(sigil)->UnlockCondition;
    const auto& stages = DataManager::GetStageDatas();
    const auto stage = std::ranges::find(stages, condition ? condition->Stage : std::string(),
                                         &StageData::UniqueID);
    // If no stage matches, this is the number of stages: with 40 stages, a sigil of the third
    // gives 2 and one without a match gives 40, behind all others.
    return std::size_t(stage - stages.begin());
}

// Ask only about a sigil that is not equipped, else its cost counts twice. With 7 of 10 sockets
// used, a cost of 3 fits and 4 does not.
bool Fits(const std::string& sigil) { return CurrentCost() + CostOf(sigil) <= SocketCount(); }
} // namespace

bool SigilWindow::HasFirstSigil()
{
    return !Profile().Upgrade.UnlockedSigils().empty() &&
           Profile().Game.IsStandaloneTutorialAvailable(StandaloneTutorialType::Sigil);
}

std::string SigilWindow::WhyLocked() const
{
    return Profile().Upgrade.UnlockedSigils().empty() ? "@UI_Sigil_None" : "";
}

void SigilWindow::Show()
{
    Profile().Upgrade.TakeOutMisfits();
    _isDirty = false;
    Refresh();
}

void SigilWindow::OnClickSigil(const std::string& sigil, ItemSlot& slot)
{
    constexpr float SlotWay = 2 / PixelsPerUnit, TextWay = 10 / PixelsPerUnit;
    // Erasing doubles as the test: a count of 0 means the sigil was not in, so the click wants to
    // put it in. Taking out needs no room.
    if (std::erase(Equipped(), sigil) == 0)
    {
        if (!Fits(sigil))
        {
            Sound::Play("rune_putdown");
            // One shake at a time: further refused clicks still sound, but start no second
            // movement on the same objects.
            if (_shaking)
                return;
            StartRoutine(Coroutine_Refuse(*this, &slot.GetObject(), SlotWay));
            _shaking = StartRoutine(Coroutine_Refuse(*this, &_costText->GetObject(), TextWay));
            return;
        }
        Equipped().push_back(sigil);
        StartRoutine(Coroutine_Flash());
    }
    Sound::Play("ui_equipsigil");
    if (CurrentCost() == SocketCount())
        Sound::Play("ui_chime");
    OnChanged();
}

void SigilWindow::OnChanged()
{
    _isDirty = true;
    Profile().Save();
    Refresh();
    // Raised last, so listeners find the profile saved and this page redrawn.
    Changed.Raise();
}

void SigilWindow::Reset()
{
    Sound::Play("metal_lock");
    const auto reset = [this] {
        Equipped().clear();
        Sound::Play("anvil");
        OnChanged();
    };
    MessageBox::CreateMessageBox("@UI_SigilReset", GetObject(), "@UI_Yes", reset, "@UI_No", {});
}

void SigilWindow::Refresh()
{
    ShowInventory();
    Explain(_explained);
}

void SigilWindow::ShowInventory()
{
    // Free places for those that are still to be found.
    std::vector<std::string> sigils;
    for (const auto& [sigil, data] : DataManager::GetSigilDatas())
        if (Profile().Upgrade.IsSigilUnlocked(sigil))
            sigils.push_back(sigil);
    std::ranges::stable_sort(sigils, {}, &PlaceInCampaign); // a new one comes last
    // Must come before the resize below: the empty names added there would match an empty
    // _explained, and no first sigil would be chosen.
    if (!Contains(sigils, _explained))
        _explained = sigils.empty() ? std::string() : sigils.front();
    sigils.resize(DataManager::GetSigilDatas().Size());

    _inventory->Fill<ItemSlot>(sigils, [this](ItemSlot& slot, const std::string& sigil) {
        const bool isEquipped = Contains(Equipped(), sigil);
        slot.Show(ItemFace::OfSigil(sigil));
        slot.SetInteractable(!sigil.empty());
        slot.IsReachedByKeys = !sigil.empty();
        slot.SetRarity(isEquipped ? "legendary" : "common");
        slot.SetChecked(isEquipped);
        slot.SetCount(sigil.empty() ? std::string() : std::to_string(CostOf(sigil)));
        slot.SetDim(!sigil.empty() && !isEquipped && !Fits(sigil));
        // The name is captured by value because the list it comes from ends with this method,
        // while the handler stays on the slot.
        slot.Clicked.Set(this, [this, sigil, &slot] { OnClickSigil(sigil, slot); });
        slot.HoverBegan.Set(this, [this, sigil] { Explain(sigil); });
    });
}

void SigilWindow::Explain(const std::string& sigil)
{
    if (sigil.empty())
        return;
    _explained = sigil;
    const ItemFace face = ItemFace::OfSigil(sigil);
    const bool isEquipped = Contains(Equipped(), sigil);
    // Follows the same tests as OnClickSigil, so the hint matches what a click would do; keep the
    // two in step.
    const std::string_view click = isEquipped    ? "@UI_Sigil_TakeOut"
                                   : Fits(sigil) ? "@UI_Sigil_PutIn"
                                                 : "@UI_Sigil_NoRoom";
    _card->Show(
        face.Picture, face.Rarity,
        {.Title = face.Name,
         .Note = TextManager::Count("@UI_Sigil_Cost", CostOf(sigil)),
         .Text = Format("{0}\n\n^CFFCF5CFF{1}", face.Text, TextManager::GetLocalizedText(click))});
    for (int i = 0; i < _inventory->RowCount(); ++i)
    {
        auto& slot = _inventory->Row<ItemSlot>(i);
        slot.SetChosen(slot.Face() && slot.Face().Name == face.Name);
    }
    // The preview depends on the explained sigil, so the sockets are redrawn on hovering too.
    ShowSockets();
}

// Those that the explained one would take show it already.
void SigilWindow::ShowSockets()
{
    constexpr float Room = 372; // base pixels
    struct Socket
    {
        std::string Sigil;
        bool IsPreview = false;
    };
    std::vector<Socket> sockets;
    for (const std::string& sigil : Equipped())
        sockets.insert(sockets.end(), static_cast<std::size_t>(CostOf(sigil)), {sigil});
    if (!_explained.empty() && !Contains(Equipped(), _explained) && Fits(_explained))
        sockets.insert(sockets.end(), static_cast<std::size_t>(CostOf(_explained)),
                       {_explained, true});
    // With 10 sockets, equipped costs of 3 and 2 and a preview of 4 fill nine entries, and one
    // empty is added. Entries beyond the count would be cut from the end.
    sockets.resize(static_cast<std::size_t>(SocketCount()));

    _sockets->Fill<ItemSlot>(sockets, [this](ItemSlot& slot, const Socket& socket) {
        const bool isFilled = !socket.Sigil.empty() && !socket.IsPreview;
        slot.Show(ItemFace::OfSigil(socket.Sigil));
        slot.SetRarity(isFilled ? "legendary" : "common");
        slot.SetDim(socket.IsPreview);
        slot.SetChosen(socket.IsPreview);
        slot.SetInteractable(isFilled);
        slot.IsReachedByKeys = isFilled;
        slot.Clicked.Set(this, [this, sigil = socket.Sigil, &slot] { OnClickSigil(sigil, slot); });
        slot.HoverBegan.Set(this, [this, sigil = socket.Sigil] { Explain(sigil); });
    });

    std::vector<UILinks::Link> links;
    // Entries of one sigil stand side by side, so comparing neighbours is enough: a cost of 3
    // gives two links, a cost of 1 none.
    for (int i = 1; i < _sockets->RowCount(); ++i)
        if (const auto at = static_cast<std::size_t>(i);
            !sockets[at].Sigil.empty() && sockets[at].Sigil == sockets[at - 1].Sigil)
            links.push_back({_sockets->Row(i - 1), _sockets->Row(i), !sockets[at].IsPreview});
    _links->Show(links);

    const Vec2 size = _sockets->Extent() + Vec2{20, 12};
    _socketFrame->SetSize(size);
    // Only ever shrinks: a width of 465 gives 372 / 465 = 0.8, while anything up to 372 keeps its
    // size.
    _socketRow->GetTransform().SetLocalScale(std::min(Room / size.X, 1.f));
    _costText->SetText(Format("{0} / {1}", CurrentCost(), SocketCount()));
}

Routine SigilWindow::Coroutine_Flash()
{
    constexpr float Duration = 0.2f, Flash = 3;
    for (Passage way(Time::Real, Duration); way.GoesOn(); co_await NextFrame())
        _socketFrame->SetColor(Lerp(Color{Flash, Flash, Flash, 1}, Color{}, way));
}
