#include "ui/battle/buttons/UI_TrapSlot.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/results/BattleMissions.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/options/KeyLabel.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/input/Keys.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/TrapPreview.h"
#include "ui/battle/menus/BuildMenu.h"
#include "ui/battle/menus/TrapOffers.h"
#include "ui/framework/widgets/UISlot.h"

#include <utility>

COMPONENT(UI_TrapSlot);

void UI_TrapSlot::Describe(Fields& field) { field("traps", &UI_TrapSlot::_traps); }

namespace
{
int OwnPlaces()
{
    const UserStageProfile* stage = UserProfile::StageProfile();
    return stage ? stage->DeckSize() : UI_TrapSlot::Places;
}
} // namespace

void UI_TrapSlot::Start()
{
    _traps->SetRowCount(Places);
    for (int i = 0; i < Places; ++i)
        _traps->Row<UISlot>(i).Clicked.Add(this, [this, i] { Press(i); });
    ReadDeck();
    ToggleTrapCostVisibility();
    OptionManager::Changed.Add(this, [this] {
        ToggleTrapCostVisibility();
        ShowKeys(_areKeysShown);
    });
}

// As the player left it. What has no place any more is told once.
void UI_TrapSlot::ReadDeck()
{
    if (UserProfile* profile = UserProfile::Instance())
    {
        _deck = _kept = profile->Stage.Deck();
        const TrapType newest = profile->Belongings().LastUnlockedTrap;
        if (newest != TrapType::Count && profile->MayTryAgain()) // a run lives with what fits
            _newest = newest;
    }
    for (TrapType& type : _deck)
        if (type != TrapType::Count && !TrapOffers::IsUnlocked(type))
            type = TrapType::Count;
    std::vector<TrapType> homeless;
    for (auto i = static_cast<std::size_t>(OwnPlaces()); i < _deck.size(); ++i)
        if (_deck[i] != TrapType::Count && !BringsPlace(_deck[i]))
            homeless.push_back(std::exchange(_deck[i], TrapType::Count));
    OpenPlaces();
    for (const TrapType type : homeless)
        if (Add(type) < 0)
            _leftBehind.push_back(type);
    if (!_leftBehind.empty())
        KeepDeck();
    FillIfEmpty();
    AddNewTraps();
    ShowDeck();
}

// Above the belt, nothing covers them: what marks a trap as new or lent changes places with them.
void UI_TrapSlot::ToggleTrapCostVisibility()
{
    constexpr Vec2 Above = {2, 27}, Below = {0, -17}; // base pixels
    const bool arePricesAbove = OptionManager::ShowCostOnTrapBelt();
    for (int i = 0; i < _traps->RowCount(); ++i)
    {
        auto& slot = _traps->Row<UISlot>(i);
        slot.SetPriceAbove(arePricesAbove);
        slot.GetObject().FindChild("New")->GetTransform().SetLocalPosition(
            (arePricesAbove ? Below : Above) / PixelsPerUnit);
    }
}

// What was unlocked last and what the stage lends come along until he leaves them behind.
void UI_TrapSlot::AddNewTraps()
{
    UserProfile* profile = UserProfile::Instance();
    if (!profile)
        return;
    std::vector<TrapType> arrived = {profile->Belongings().LastUnlockedTrap};
    for (const auto& [type, level] : profile->Bonuses.NewTrapLevels)
        arrived.push_back(type);
    for (const TrapType type : arrived)
        if (type != TrapType::Count && type != TrapType::DecorationBoulder &&
            !Contains(profile->Belongings().PutAside, type))
            Add(type);
}

// Who plays on may have learnt more since, or packed anew.
void UI_TrapSlot::OnPhaseChanged(BattleState state)
{
    const UserStageProfile* stage = UserProfile::StageProfile();
    if (std::exchange(_phase, state) == BattleState::Won && stage)
        stage->Deck() != _kept ? ReadDeck() : ShowDeck();
}

// Who has never chosen any begins with what he knows.
void UI_TrapSlot::FillIfEmpty()
{
    if (std::any_of(_deck.begin(), _deck.end(), [](auto type) { return type != TrapType::Count; }))
        return;
    // His own before those that the stage lends him.
    const UserGameProfile* game = UserProfile::GameProfile();
    for (bool isLent : {false, true})
        for (const TrapType type : GameConstants::OrderedTrapList)
            if (TrapOffers::IsUnlocked(type) && (isLent || !game || game->IsTrapUnlocked(type)))
                Add(type);
}

// How well the player knows it, in numbers from the second level on, and in gold once it has
// ascended.
static void ShowMastery(UISlot& slot, TrapType type)
{
    const UserProfile* profile = UserProfile::Instance();
    const bool isKnown = profile && type != TrapType::Count;
    const int level = isKnown ? profile->Upgrade.GetUpgradeLevel(type) : 0;
    slot.SetCount(level > 1 ? Format("{0}", level) : "");
    slot.SetRarity(isKnown && profile->Game.IsAscensionUpgraded(type) ? "legendary" : "common");
}

void UI_TrapSlot::ShowDeck()
{
    std::erase_if(_leftBehind, [this](TrapType type) { return IsEquipped(type); });
    for (int i = 0; i < _traps->RowCount(); ++i)
    {
        auto& slot = _traps->Row<UISlot>(i);
        const bool isOpen = i < static_cast<int>(_deck.size());
        const TrapData* trap =
            isOpen ? DataManager::GetTrapData(_deck[static_cast<std::size_t>(i)]) : nullptr;
        slot.SetLocked(!isOpen);
        slot.SetInteractable(trap);
        const bool isOnLoan = isOpen && i >= OwnPlaces();
        Object& mark = *slot.GetObject().FindChild("New");
        mark.SetActive(isOnLoan || (trap && BringsPlace(trap->Type)));
        mark.GetInChildren<TextMesh>(Object::Whose::All)
            ->SetText(isOnLoan ? "@UI_Belt_OnLoan" : "@UI_NewTrapUnlockedDesc");
        ShowMastery(slot, trap && !IsLent(trap->Type) ? trap->Type : TrapType::Count);
        slot.SetIcon(trap ? SerializedSprite("UI/" + trap->Icon) : SerializedSprite());
        if (!trap)
            slot.HidePrice();
    }
    ShowKeys(true);
    ShowPrices();
}

void UI_TrapSlot::ShowKeys(bool areShown)
{
    _areKeysShown = areShown;
    for (int i = 0; i < _traps->RowCount(); ++i)
    {
        const bool hasTrap =
            i < std::ssize(_deck) && _deck[static_cast<std::size_t>(i)] != TrapType::Count;
        _traps->Row<UISlot>(i).SetKey(
            areShown && hasTrap ? KeyLabel(OptionManager::GetKeyCode(GameKeyType::Trap, i)) : "");
    }
}

// ------------------------------------------------------------------------------------- the deck

// What has just been won brings a place of its own until the next victory, and what a stage lends
// while it is there. These places stand behind the player's.
bool UI_TrapSlot::BringsPlace(TrapType type) const
{
    return type != TrapType::Count && (IsLent(type) || type == _newest);
}

std::string UI_TrapSlot::LoanOf(int place) const
{
    if (place < OwnPlaces() || place >= std::ssize(_deck))
        return {};
    // Whoever wins here has one new trap then, and so one such place.
    const bool mayStay =
        place == OwnPlaces() && std::ranges::any_of(_deck, [](TrapType type) {
            return IsLent(type) && !UserProfile::GameProfile()->IsTrapUnlocked(type);
        });
    return TextManager::Format(mayStay ? "@UI_Belt_LoanForStage" : "@UI_Belt_LoanUntilVictory",
                               place + 1);
}

// They are seen as soon as he knows more to pack than has room on his own.
void UI_TrapSlot::OpenPlaces()
{
    const auto own = static_cast<std::size_t>(OwnPlaces());
    _deck.resize(std::max(_deck.size(), own), TrapType::Count);
    _deck.erase(std::remove(_deck.begin() + OwnPlaces(), _deck.end(), TrapType::Count),
                _deck.end());
    const auto isLeft = [this](TrapType type) {
        return !IsEquipped(type) && TrapOffers::IsUnlocked(type);
    };
    if (std::ranges::count_if(GameConstants::OrderedTrapList, isLeft) <=
        std::ranges::count(_deck, TrapType::Count))
        return;
    const auto brought = static_cast<std::size_t>(
        std::ranges::count_if(_deck, [this](TrapType type) { return BringsPlace(type); }));
    _deck.resize(std::max(_deck.size(), std::min<std::size_t>(own + brought, Places)),
                 TrapType::Count);
}

void UI_TrapSlot::SetPlace(int place, TrapType type)
{
    _deck[static_cast<std::size_t>(place)] = type;
    OpenPlaces();
    KeepDeck();
    ShowDeck();
}

void UI_TrapSlot::KeepDeck()
{
    if (UserStageProfile* stage = UserProfile::StageProfile())
    {
        stage->SetDeck(_deck);
        _kept = stage->Deck();
    }
}

static int PlaceOf(TrapType type, const std::vector<TrapType>& deck)
{
    const auto found = std::find(deck.begin(), deck.end(), type);
    return found == deck.end() ? -1 : static_cast<int>(found - deck.begin());
}

bool UI_TrapSlot::IsLent(TrapType type)
{
    const UserProfile* profile = UserProfile::Instance();
    return profile && profile->Bonuses.NewTrapLevels.Contains(type);
}

bool UI_TrapSlot::IsEquipped(TrapType type) const { return PlaceOf(type, _deck) >= 0; }

const Object* UI_TrapSlot::SlotOf(TrapType type) const
{
    const int place = PlaceOf(type, _deck);
    return place >= 0 ? &_traps->Row(place) : nullptr;
}

// Folded up, it lies lower.
float UI_TrapSlot::UpperEdge() const
{
    constexpr float Height = 0.6f; // units
    return GetTransform().Position().Y + Height;
}

bool UI_TrapSlot::HasRoomFor(TrapType type) const
{
    return IsEquipped(TrapType::Count) || (BringsPlace(type) && _deck.size() < Places);
}

int UI_TrapSlot::Add(TrapType type)
{
    if (IsEquipped(type) || !HasRoomFor(type))
        return -1;
    if (!IsEquipped(TrapType::Count))
        _deck.push_back(TrapType::Count);
    int place = PlaceOf(TrapType::Count, _deck);
    if (place >= OwnPlaces() && !BringsPlace(type))
    {
        // It gets one that stays his, and the new trap there moves to the place that it brought.
        const auto guest =
            std::ranges::find_if(_deck, [this](TrapType other) { return BringsPlace(other); });
        std::swap(_deck[static_cast<std::size_t>(place)], *guest);
        place = static_cast<int>(guest - _deck.begin());
    }
    if (UserProfile* profile = UserProfile::Instance())
        std::erase(profile->Belongings().PutAside, type);
    SetPlace(place, type);
    return place;
}

int UI_TrapSlot::Remove(TrapType type)
{
    const int place = PlaceOf(type, _deck);
    if (place < 0)
        return place;
    // What only makes room for a loan comes along again once that has gone.
    const auto isWaiting = [this](TrapType lent) { return !IsEquipped(lent) && !HasRoomFor(lent); };
    if (UserProfile* profile = UserProfile::Instance();
        profile && BringsPlace(type) &&
        std::ranges::none_of(profile->Bonuses.NewTrapLevels.Keys(), isWaiting))
        profile->Belongings().PutAside.push_back(type);
    SetPlace(place, TrapType::Count);
    return place;
}

void UI_TrapSlot::Reset()
{
    for (const TrapType type : std::vector(_deck))
        if (type != TrapType::Count)
            Remove(type);
}

// -------------------------------------------------------------------------------------- presses

void UI_TrapSlot::ShowPrices()
{
    const GameManager& battle = *GameManager::Instance();
    for (int i = 0; i < static_cast<int>(_deck.size()) && i < _traps->RowCount(); ++i)
        if (const TrapType type = _deck[static_cast<std::size_t>(i)]; type != TrapType::Count)
            _traps->Row<UISlot>(i).SetPrice(battle.PriceOf(type), battle.WhyNotBuild(type) ==
                                                                      GameManager::WhyNot::Nothing);
}

// Many of a kind cost more; that is said once, while the next one still has the old price.
void UI_TrapSlot::OnTrapBuilt(Trap& trap)
{
    constexpr float Seconds = 4;
    ShowPrices();
    const int threshold = GameManager::Instance()->TrapCountThreshold();
    if (_hasToldOfRise || !trap.Data() || Traps::Count(trap.GetType()) < threshold - 1)
        return;
    _hasToldOfRise = true;
    Battle::Tell(&BattleScreen::ShowMessage, Message::Hint,
                 TextManager::Format("@UI_TrapBeltTooltip_PricePenaltyDesc", threshold), Seconds);
}

// A second press keeps it; it is put away like anything else in the hand.
void UI_TrapSlot::Press(int place)
{
    if (place >= static_cast<int>(_deck.size()))
        return;
    const TrapType type = _deck[static_cast<std::size_t>(place)];
    auto* hand = GameUIManager::Panel<TrapPreview>();
    if (type == TrapType::Count || !hand || !MayBuildNow(type))
        return;
    if (auto* ring = GameUIManager::Panel<BuildMenu>())
        ring->StopAsking();
    const GameManager::WhyNot why = GameManager::Instance()->WhyNotBuild(type);
    if (IsRefused(why) && why != GameManager::WhyNot::Gold) // which may come while he aims
        return;
    hand->Hold(type);
    constexpr float Seconds = 4;
    if (const std::string objective = BattleMissions::ObjectiveAgainst(type); !objective.empty())
        Battle::Tell(&BattleScreen::ShowMessage, Message::Hint,
                     TextManager::Format("@UI_ObjectiveAgainst", objective), Seconds);
}

bool UI_TrapSlot::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What != BattleCommand::Trap)
        return false;
    Press(command.Index);
    return true;
}
