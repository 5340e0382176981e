/*
 * Lets the player fill the trap belt, the consumable places and the hero's place before a battle.
 * OnInitialize hooks up the lasting buttons on the first opening and fills in their contents on
 * every one. The belt lives in UI_TrapSlot and the consumable deck in the stage profile; clicks
 * change them at once, and UpdateHighlight or ShowConsumables draws them again from there. Explain
 * puts what is hovered or clicked into the preview and decides what the equip button acts on. The
 * battle gets the consumables and a changed hero in OnHideStarted, when the window closes.
 */
#include "ui/battle/panels/loadout/LoadOutMenu.h"

#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/options/KeyLabel.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/panels/OtherWindows.h"
#include "ui/battle/panels/loadout/AvailableTrapButton.h"
#include "ui/battle/panels/loadout/LoadoutPreview.h"
#include "ui/battle/panels/news/UIImpact.h"
#include "ui/tooltips/ItemSlot.h"
#include "ui/tooltips/StageBriefing.h"
#include "ui/tutorial/TutorialManager.h"

#include <algorithm>
#include <cmath>

COMPONENT(LoadOutMenu, UIWindow, _trapButtons, _slotButtons, _visitors, _consumableGroups,
          _heroGroup, _heroButtons, _preview, _beltText, _equipButton, _resetButton, _masteryButton,
          _doneButton);

namespace
{
constexpr std::array Heroes = {UnitType::Heroic_Necromancer, UnitType::Heroic_Fisherman};
} // namespace

bool LoadOutMenu::IsLoadOutEnabled()
{
    const GameManager* battle = GameManager::Instance();
    return battle && battle->IsLoadoutOpen();
}

std::vector<TrapType> LoadOutMenu::ListedTraps()
{
    std::vector<TrapType> listed;
    const UserProfile* profile = UserProfile::Instance();
    // Only traps without a parent are listed. A locked one leaves Count in its place, so the
    // length of the list doesn't depend on the player's progress: with the second of three locked
    // it is {first, Count, third}. Without a profile each entry is Count.
    for (const TrapType type : GameConstants::OrderedTrapList)
        if (const TrapData* trap = DataManager::GetTrapData(type);
            trap && trap->ParentTrap == TrapType::Count)
            listed.push_back(
                profile && (profile->Game.IsTrapUnlocked(type) ||
                            profile->Game.IsTrapUnlocked(type, UserProfile::SelectedStage()))
                    ? type
                    : TrapType::Count);
    return listed;
}

void LoadOutMenu::OnInitialize(bool isFirstTime)
{
    UserProfile* profile = UserProfile::Instance();
    if (!profile)
        return;
    if (GameManager* battle = GameManager::Instance())
        battle->OnMasteryChanged(); // its window leads back here
    const std::vector<TrapType> listed = ListedTraps();
    _moved = TrapType::Count;

    _trapButtons->SetRowCount(static_cast<int>(listed.size()));
    _slotButtons->SetRowCount(UI_TrapSlot::Places);
    // These handlers are added on the first opening only. They hold for later ones because the
    // list of traps keeps its length and so its rows.
    if (isFirstTime)
    {
        _rest = ContentsWindow()->GetTransform().LocalPosition();
        // Both start equal, so closing without another choice leaves the battle's hero alone.
        _hero = _heroInBattle = profile->Stage.ChooseHero();
        for (int i = 0; i < _trapButtons->RowCount(); ++i)
        {
            auto& button = _trapButtons->Row<AvailableTrapButton>(i);
            // The trap is asked of the button at the click, not captured: a row may show another
            // one by then. A locked row gives Count, which both handlers ignore.
            button.Clicked.Add(this, [this, &button] { OnClickTrapButton(button.GetTrapType()); });
            button.HoverBegan.Add(this, [this, &button] { Explain(button.GetTrapType()); });
        }
        for (int i = 0; i < UI_TrapSlot::Places; ++i)
        {
            auto& button = _slotButtons->Row<AvailableTrapButton>(i);
            button.Clicked.Add(this, [this, &button] { OnClickTrapButton(button.GetTrapType()); });
            button.HoverBegan.Add(this, [this, &button] { Explain(button.GetTrapType()); });
        }
        for (int slot = 0; slot < static_cast<int>(_consumableGroups.size()); ++slot)
        {
            const Object& group = *_consumableGroups[static_cast<std::size_t>(slot)];
            group.FindChild("Before")->GetComponent<UIButton>()->Clicked.Add(
                this, [this, slot] { OnClickConsumable(slot, -1); });
            group.FindChild("After")->GetComponent<UIButton>()->Clicked.Add(
                this, [this, slot] { OnClickConsumable(slot, 1); });
            // Reads the deck at the moment of hovering, as the arrows may have changed it since; a
            // group beyond its end has nothing to explain.
            group.FindChild("Chosen")->GetComponent<UIButton>()->HoverBegan.Add(this, [this, slot] {
                const auto& deck = UserProfile::StageProfile()->CurrentConsumableDeck();
                if (slot < static_cast<int>(deck.size()))
                    Explain(deck[static_cast<std::size_t>(slot)]);
            });
        }
        _equipButton->Clicked.Add(this, [this] { OnClickTrapButton(_currentTrapType); });
        _resetButton->Clicked.Add(this, [this] { OnClickResetButton(); });
        _masteryButton->SetInteractable(OtherWindows::Exists(OtherWindows::Mastery));
        // The mastery window has to wait until this one is hidden; the flag carries the wish over
        // to OnHideFinished.
        _masteryButton->Clicked.Add(this, [this] {
            _openUpgradeWindow = true;
            HideWindow();
        });
        _doneButton->Clicked.Add(this, [this] { HideWindow(); });
    }
    for (int i = 0; i < _trapButtons->RowCount(); ++i)
    {
        const TrapType type = listed[static_cast<std::size_t>(i)];
        auto& button = _trapButtons->Row<AvailableTrapButton>(i);
        button.Show(type);
        button.SetNew(profile->Bonuses.NewTrapLevels.Contains(type));
        button.SetLevel(type == TrapType::Count ? 0 : profile->Upgrade.GetUpgradeLevel(type));
    }
    if (const SpawnManager* spawner = SpawnManager::Instance())
    {
        constexpr float Room = 264, Largest = 0.5f; // base pixels, and their scale
        ItemSlot::ShowAll(*_visitors, StageBriefing::VisitorsOf(spawner->Waves()));
        // A narrow row keeps half size, a wide one shrinks to fit: an extent of 400 would allow
        // 0.66 and gets 0.5, one of 1056 gets 0.25. The floor of 1 keeps an extent of 0 from
        // dividing by zero.
        _visitors->GetTransform().SetLocalScale(
            std::min(Room / std::max(_visitors->Extent().X, 1.f), Largest));
    }
    ShowConsumables();
    ShowHeroes();
    // Explain does this too, but returns early for Count, so it can't be left to the call below.
    UpdateHighlight();
    // What he takes along already; anything else would have to tell that there is no room for it.
    const std::vector<TrapType>& belt = GameUIManager::Panel<UI_TrapSlot>()->Deck();
    const bool hasBelt = !belt.empty() && belt.front() != TrapType::Count;
    if (hasBelt || !listed.empty())
        Explain(hasBelt ? belt.front() : listed.front());
}

// -------------------------------------------------------------------------------------- the belt

void LoadOutMenu::OnClickTrapButton(TrapType type)
{
    // The list, the belt's slots and the equip button all end here, and the same click puts a trap
    // on or takes it off. Count comes from a locked or empty slot.
    if (type == TrapType::Count)
        return;
    Sound::Play("Dart_hit_1");
    Explain(type);
    UI_TrapSlot& belt = *GameUIManager::Panel<UI_TrapSlot>();
    if (belt.IsEquipped(type))
    {
        if (!TutorialManager::IsWatchingTutorial()) // the lesson needs it
        {
            // The belt may lose a place together with the trap, so its size is compared before and
            // after: 5 places turning into 4 sets the flag, 5 staying 5 clears it. UpdateHighlight
            // picks its text by that.
            const std::size_t places = belt.Deck().size();
            _moved = belt.Remove(type) >= 0 ? type : _moved;
            _leftWithPlace = belt.Deck().size() < places;
        }
    }
    else if (const int place = belt.Add(type); place >= 0)
    {
        _moved = type;
        Sound::Play("UI_IngameUpgrade");
        StartRoutine(UIImpact::Coroutine_Land(*this, &_slotButtons->Row(place), ContentsWindow(),
                                              _rest,
                                              {.Puffs = 21,
                                               .PuffSpread = 0.1f,
                                               .PuffSize = 0.4f,
                                               .FlashSize = 0.75f,
                                               .Shaking = 0.03f}));
    }
    // Explain has already drawn the belt, but as it was before the change.
    UpdateHighlight();
}

void LoadOutMenu::OnClickResetButton()
{
    Sound::Play("Dart_hit_1");
    GameUIManager::Panel<UI_TrapSlot>()->Reset();
    // Otherwise the text would go on about a move that the reset has overtaken.
    _moved = TrapType::Count;
    UpdateHighlight();
}

void LoadOutMenu::UpdateHighlight()
{
    const auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
    const auto& taken = belt.Deck();
    // Empty places in the deck are Count, and so are locked rows; without the first check one
    // empty place would highlight each locked trap.
    const auto isTaken = [&](TrapType type) {
        return type != TrapType::Count && Contains(taken, type);
    };
    for (int i = 0; i < _trapButtons->RowCount(); ++i)
    {
        auto& button = _trapButtons->Row<AvailableTrapButton>(i);
        button.SetHighlight(isTaken(button.GetTrapType()));
    }
    for (int i = 0; i < UI_TrapSlot::Places; ++i)
    {
        auto& button = _slotButtons->Row<AvailableTrapButton>(i);
        const bool isThere = i < std::ssize(taken);
        const TrapType type = isThere ? taken[static_cast<std::size_t>(i)] : TrapType::Count;
        button.Show(type);
        if (type == TrapType::Count)
        {
            // Show has just locked the slot because of Count. A place that the belt has is merely
            // empty and is unlocked again, one beyond the deck stays locked: with a deck of 4,
            // index 3 opens and index 4 doesn't. The icon must be cleared here, since Show leaves
            // the old one for Count.
            button.SetLocked(!isThere);
            button.SetIcon({});
        }
        button.SetKey(isThere ? KeyLabel(OptionManager::GetKeyCode(GameKeyType::Trap, i)) : "");
    }
    // Whoever wants one more learns why he can't have it.
    const bool isChosen = _currentTrapType != TrapType::Count;
    // A trap that is on the belt is never too much: its button takes it off, however full the belt
    // is.
    const bool isTooMuch =
        isChosen && !isTaken(_currentTrapType) && !belt.HasRoomFor(_currentTrapType);
    const auto tell = [this](std::string text, std::uint32_t color) {
        _beltText->SetText(std::move(text));
        _beltText->SetColor(Color::FromBytes(color));
    };
    // The first that applies speaks: no room, then the last move, then the loan of the deck's last
    // place, then the usual line. Lack of room also disables the equip button further down.
    if (isTooMuch)
        tell("@UI_Loadout_BeltFull", 0xFF9384FF);
    else if (const TrapData* moved = DataManager::GetTrapData(_moved))
    {
        // Whoever only wanted to read about it learns where his click has put it.
        const bool comesAlong = isTaken(_moved);
        tell(TextManager::Format(comesAlong       ? "@UI_Loadout_Taken"
                                 : _leftWithPlace ? "@UI_Loadout_LeftWithPlace"
                                                  : "@UI_Loadout_LeftHere",
                                 TextManager::GetText(moved->Name)),
             comesAlong ? 0x9FE56EFF : 0xFFCF5CFF);
    }
    else if (const std::string loan = belt.LoanOf(static_cast<int>(taken.size()) - 1);
             !loan.empty())
        tell(loan, 0xCFC3E6FF);
    else
        tell("@UI_Loadout_Belt", 0xCFC3E6FF);
    const bool isLeaving = isChosen && isTaken(_currentTrapType);
    _equipButton->SetInteractable(!isTooMuch);
    _equipButton->SetText(isLeaving ? "@UI_Loadout_Leave" : "@UI_Loadout_Take");
    _equipButton->LookLike(isLeaving ? *_resetButton : *_doneButton);
    _equipButton->GetObject().SetActive(_currentTrapType != TrapType::Count);
}

void LoadOutMenu::Explain(TrapType type)
{
    if (type == TrapType::Count)
        return;
    // Has to be set before UpdateHighlight, which words the belt text and the equip button by it.
    // As Count is turned away above, hovering over an empty slot keeps the last explanation.
    _currentTrapType = type;
    _preview->Show(type, UserProfile::Instance()->Bonuses.NewTrapLevels.Contains(type));
    UpdateHighlight();
}

// ------------------------------------------------------------------------- consumables and heroes

// The button below is for traps.
template <class T> void LoadOutMenu::Explain(T type)
{
    // Count makes UpdateHighlight hide the equip button and skip the question of room.
    _currentTrapType = TrapType::Count;
    _preview->Show(type);
    UpdateHighlight();
}

// No two places hold the same one as long as there are others.
void LoadOutMenu::ShowConsumables()
{
    UserProfile& profile = *UserProfile::Instance();
    const std::vector<ConsumableTrapType> candidates =
        profile.Game.OfferedConsumables(UserProfile::SelectedStage());
    std::vector<ConsumableTrapType> deck = profile.Stage.CurrentConsumableDeck();
    const int size = profile.Stage.ConsumableDeckSize();
    // A short deck is filled up with Count, a long one loses its end.
    deck.resize(static_cast<std::size_t>(size), ConsumableTrapType::Count);
    for (std::size_t slot = 0; slot < deck.size(); ++slot)
    {
        // Each place is held against the earlier ones only. With candidates A, B and C, a deck of
        // {Count, A} gets A in front, finds the second A used and turns it into B.
        const auto before = std::span(deck).first(slot);
        const auto isUsed = [&](ConsumableTrapType type) { return Contains(before, type); };
        if (deck[slot] != ConsumableTrapType::Count && !isUsed(deck[slot]))
            continue;
        const auto free = std::ranges::find_if_not(candidates, isUsed);
        // When nothing is free the place keeps what it had; if that is Count, its group is hidden
        // below.
        if (free != candidates.end())
            deck[slot] = *free;
    }
    for (std::size_t slot = 0; slot < _consumableGroups.size(); ++slot)
    {
        const Object& group = *_consumableGroups[slot];
        const bool isThere = slot < deck.size() && deck[slot] != ConsumableTrapType::Count;
        _consumableGroups[slot]->SetActive(isThere);
        // With 3 candidates for 3 places there is nothing to change to; a fourth brings out the
        // arrows.
        for (const char* arrow : {"Before", "After"})
            group.FindChild(arrow)->SetActive(std::ssize(candidates) > size);
        if (isThere)
            group.FindChild("Chosen")->GetComponent<AvailableTrapButton>()->Show(deck[slot]);
    }
    profile.Stage.SetCurrentConsumableDeck(std::move(deck));
}

// To the next one that no other place holds.
void LoadOutMenu::OnClickConsumable(int slot, int step)
{
    UserProfile& profile = *UserProfile::Instance();
    const std::vector<ConsumableTrapType> candidates =
        profile.Game.OfferedConsumables(UserProfile::SelectedStage());
    std::vector<ConsumableTrapType> deck = profile.Stage.CurrentConsumableDeck();
    ConsumableTrapType& chosen = deck.at(static_cast<std::size_t>(slot));
    auto at = std::ranges::find(candidates, chosen) - candidates.begin();
    // Steps at least once, then on over whatever the deck holds, without wrapping round. With
    // candidates A, B, C and a deck of {A, B}, a step of 1 from A skips B and takes C; a step of
    // -1 from A leaves the list and nothing changes.
    do
        at += step;
    while (at >= 0 && at < std::ssize(candidates) &&
           Contains(deck, candidates[static_cast<std::size_t>(at)]));
    if (at < 0 || at >= std::ssize(candidates))
        return;
    Sound::Play("metal_lock");
    chosen = candidates[static_cast<std::size_t>(at)];
    // The choice is a reference into the deck, so it is used before the deck is moved away.
    Explain(chosen);
    profile.Stage.SetCurrentConsumableDeck(std::move(deck));
    ShowConsumables();
}

void LoadOutMenu::ShowHeroes()
{
    const UserProfile& profile = *UserProfile::Instance();
    std::vector<UnitType> offered;
    for (const UnitType hero : Heroes)
        if (profile.Stage.MayChooseHero(hero))
            offered.push_back(hero);
    _heroGroup->SetActive(!offered.empty());
    // The rows are filled again after each choice, so the handlers are Set here, not Added as in
    // OnInitialize.
    _heroButtons->Fill<UISlot>(offered, [&](UISlot& button, UnitType hero) {
        button.SetIcon(SerializedSprite("UI/head_" + std::string(NameOf(hero))));
        button.SetRarity(hero == _hero ? "legendary" : "common");
        button.Clicked.Set(this, [this, hero] { OnClickHeroButton(hero); });
        button.HoverBegan.Set(this, [this, hero] { Explain(hero); });
    });
}

void LoadOutMenu::OnClickHeroButton(UnitType hero)
{
    _hero = hero;
    // The profile learns of the choice now, the battle only when the window closes.
    UserProfile::StageProfile()->KeepHero(hero);
    Sound::Play("UI_Equip");
    ShowHeroes();
}

// --------------------------------------------------------------------------------------- it closes

void LoadOutMenu::OnHideFinished()
{
    // Taking the flag also clears it, so the next plain closing doesn't open the mastery window.
    if (std::exchange(_openUpgradeWindow, false))
        OtherWindows::Open(OtherWindows::Mastery, *GetObject().Parent());
}

void LoadOutMenu::OnHideStarted()
{
    UserProfile& profile = *UserProfile::Instance();
    GameManager* battle = GameManager::Instance();
    Sound::Play("UI_Chain");
    const auto& consumables = profile.Stage.CurrentConsumableDeck();
    for (std::size_t slot = 0; battle && slot < consumables.size(); ++slot)
        battle->SetConsumableSkill(static_cast<int>(slot), consumables[slot]);
    profile.Save();

    // The exchange notes the new hero and gives back the one the battle had. Whoever switches away
    // and back before closing causes no new InitHeroicUnit.
    if (battle && _hero != std::exchange(_heroInBattle, _hero))
        battle->InitHeroicUnit(_hero);
}
