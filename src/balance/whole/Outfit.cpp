/*
 * Plans from the profile and the data tables what to buy, wear and learn, and carries it out by
 * clicks in the game's own windows. The profile is read again afterwards, since it tells whether a
 * click had any effect. Most windows that don't open are passed over in silence, but in the run's
 * shop and with sigils, clicks that change nothing end in a runtime_error. Gems go from ChooseBelt
 * through Master to Learn, and _mastered keeps the last belt between calls.
 */
#include "balance/whole/Outfit.h"

#include "balance/Campaign.h"
#include "balance/RunChoices.h"
#include "data/DataManager.h"
#include "data/progress/SigilData.h"
#include "data/progress/SkillData.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "meta/upgrades/TraitSelectButton.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/panels/loadout/AvailableTrapButton.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/framework/widgets/UIRow.h"
#include "ui/framework/widgets/UIStepper.h"
#include "ui/tooltips/ItemSlot.h"
#include "ui/tutorial/TutorialManager.h"
#include "worldmap/cards/WorldMapTileCard.h"

#include <algorithm>

void Outfit::GoShopping()
{
    const std::string window = "WorldMapShopWindow";
    if (!_guest.Open("Right/Buttons/Shop", window))
        return;
    if (_hand.Click("Gift/Take"))
        _hand.Wait(0.5);
    // Buys the same thing until a click fails, ten are bought or the gold stays as it was, which
    // is the sign that nothing was sold.
    const auto buy = [this](const UIItem& item) {
        constexpr int Most = 10; // of one kind
        for (int i = 0; i < Most; ++i)
        {
            const int gold = Profile().Belongings().ShopGold;
            if (!_hand.Click(item))
                return;
            _hand.Wait(0.2);
            if (Profile().Belongings().ShopGold == gold)
                return;
        }
    };
    for (const char* shelf : {"/Contents/Places", "/Contents/Curiosities"})
        for (const UIRow* row : _guest.All<UIRow>(window + shelf))
            buy(*row);
    for (const WorldMapTileCard* card : _guest.All<WorldMapTileCard>(window + "/Contents/Cards"))
        if (card->Item()->SpellType != WorldMapSpellType::ReturnToHand)
            buy(*card);
    _guest.Close();
}

void Outfit::GoShoppingInRun()
{
    using enum ShopItemData::CategoryType;
    const std::string window = "RoguelikeWorldMapShopWindow";
    if (!_guest.Open("Right/Buttons/Shop", window))
        return;
    const Belongings& shop = Profile().Belongings();
    const auto categoryOf = [&shop](const ShopItem& offer) {
        return shop.GetShopItemData(offer.ItemType)->Category;
    };
    // Each ware is an index into ShopItems. The list is asked for anew after every purchase,
    // because the gold has changed by then.
    for (auto wares = RunChoices::Wares(); !wares.empty(); wares = RunChoices::Wares())
    {
        const auto ware = shop.ShopItems.begin() + wares.front();
        const auto category = categoryOf(*ware);
        const int gold = shop.ShopGold;
        if (category == Card) // they lie on one stack
            _hand.Click(*_guest.All<WorldMapTileCard>(window + "/Contents/Cards").at(0));
        else
        {
            const char* shelf = category == Relic   ? "Relics"
                                : category == Sigil ? "Sigils"
                                                    : "Charms";
            // A shelf shows one category, so the row is the number of such offers before this one.
            // With Relic, Sigil, Relic and the ware at index 2, before is 1 and the second row of
            // Relics is clicked.
            const auto before =
                std::count_if(shop.ShopItems.begin(), ware,
                              [&](const ShopItem& other) { return categoryOf(other) == category; });
            _hand.Click(*_guest.All<UIRow>(window + "/Contents/" + shelf)
                             .at(static_cast<std::size_t>(before)));
        }
        _hand.Wait(0.2);
        // Without this the same ware could come up again and again, and the loop would not end.
        if (shop.ShopGold == gold)
            throw std::runtime_error(ware->ItemType + " can't be bought");
    }
    _guest.Close();
}

void Outfit::WearAndLearn()
{
    if (!_guest.Open("Right/Buttons/Mastery", "MasterUpgradeWindow"))
        return;
    if (_guest.TurnTo("Contents/Sigils"))
        WearSigils();
    if (_guest.TurnTo("Contents/Conqueror"))
        LearnAsConqueror();
    _guest.Close();
}

void Outfit::WearSigils()
{
    std::vector<std::string> wanted;
    int room = Profile().Upgrade.SigilPoints();
    // Earlier wishes go first, but one that is too dear doesn't stop cheaper ones after it. With 5
    // points and costs of 3, 3 and 2, the first leaves 2, the second is passed over and the third
    // takes the rest.
    for (const char* wish : Campaign::Sigils)
        if (const SigilData* sigil = DataManager::GetSigilData(wish);
            sigil && sigil->Cost <= room && Profile().Upgrade.IsSigilUnlocked(wish))
        {
            wanted.emplace_back(wish);
            room -= sigil->Cost;
        }
    // The order of sigils doesn't matter here: if the same set is worn already, nothing is reset.
    if (std::ranges::is_permutation(wanted, Profile().Belongings().EquippedSigils))
        return;
    if (_hand.Click("Sigils/Reset"))
        _guest.AttendAll();
    for (const std::string& sigil : wanted)
        for (const ItemSlot* slot : _guest.All<ItemSlot>("Sigils/Inventory"))
            if (slot->Face().Name == ItemFace::OfSigil(sigil).Name)
                _hand.Click(*slot);
    if (!std::ranges::is_permutation(wanted, Profile().Belongings().EquippedSigils))
        throw std::runtime_error("sigils can't be worn");
}

void Outfit::LearnAsConqueror()
{
    // Rows and skills are matched by position alone, so the window must list them in the order of
    // GetConquerorSkillDatas. The index moves on for unwanted skills too, or later rows would be
    // off.
    const auto rows = _guest.All<UIStepper>("Conqueror/Skills");
    for (int left = Profile().ConquerorPoints() + 1;
         std::exchange(left, Profile().ConquerorPoints()) > left;)
        for (std::size_t i = 0; const auto& [name, skill] : DataManager::GetConquerorSkillDatas())
            if (const UIStepper* row = rows.at(i++); Contains(Campaign::ConquerorSkills, name))
                _hand.Click(*row->GetObject().FindChild("Plus")->GetComponent<UIButton>());
}

// All gems go to what he takes along: he forgets what others had learnt.
void Outfit::Master(const std::vector<TrapType>& belt)
{
    constexpr int Tiers = 3;
    if (!_guest.Open("Loadout/Contents/Mastery", "MasterUpgradeWindow"))
        return;
    if (!_guest.TurnTo("Contents/Mastery"))
        throw std::runtime_error("there is no mastery");
    if (_hand.Click("Mastery/Reset"))
        _guest.AttendAll();
    // Goes tier by tier, not trap by trap: each trap on the belt gets its try at level 5 before
    // one is raised towards 10. Within a tier the front of the belt is served first.
    for (int tier = 1; tier <= Tiers; ++tier)
        for (const TrapType type : belt)
            Learn(type, tier);
    _guest.Close();
    _hand.Wait(1);
}

// As far as that tier, with one of its traits and a charm.
void Outfit::Learn(TrapType type, int tier)
{
    constexpr int LevelsPerTier = 5;
    const auto level = [type] { return Profile().Upgrade.GetRealUpgradeLevel(type); };
    // A trap that didn't finish the tier before is left alone: tier 3 asks for level 10 and leads
    // to 15.
    if (level() < (tier - 1) * LevelsPerTier)
        return;
    for (const auto* button : _guest.All<AvailableTrapButton>("Mastery/Traps"))
        if (button->GetTrapType() == type)
            _hand.Click(*button);
    _hand.Wait(0.4);
    for (int before = -1;
         level() < tier * LevelsPerTier && std::exchange(before, level()) != before;)
        _hand.Click("Detail/Plus");
    if (level() < tier * LevelsPerTier)
        return;
    _guest.AttendAll();
    const auto traits = _guest.All<TraitSelectButton>(Format("Detail/Tier{0}", tier));
    if (!traits.empty())
        _hand.Click(*_guest.Taste.Item(traits));
    for (const UISlot* charm : _guest.All<UISlot>("Detail/Charms"))
        _hand.Click(*charm);
}

static std::vector<TrapType> Owned()
{
    std::vector<TrapType> traps = LoadOutMenu::ListedTraps();
    // Count is tested first, so GetTrapData is never asked about a value that is no trap.
    std::erase_if(traps, [](TrapType type) {
        return type == TrapType::Count || DataManager::GetTrapData(type)->Price <= 0;
    });
    return traps;
}

void Outfit::ChooseBelt(const Ways::Traffic& expected, bool hasFailed)
{
    constexpr float Curious = 3;
    _hand.Wait(0.7);
    Bot bot(Bot::Style::Combine, Owned());
    bot.Expect(expected);
    const auto places = static_cast<std::size_t>(Profile().Stage.DeckSize());
    std::vector<TrapType> belt =
        bot.ChooseDeck(places, Random(_guest.Taste.Next(1'000'000)), hasFailed ? Curious : 1);
    for (TrapType type : Owned()) // there is no reason to leave a place empty
        if (belt.size() < places && !Contains(belt, type))
            belt.push_back(type);
    const auto isTaken = [](TrapType type) {
        return GameUIManager::Panel<UI_TrapSlot>()->IsEquipped(type);
    };
    // The first pass clicks traps that are taken but not on the belt, the second those on the belt
    // that aren't taken yet. What is already right matches neither pass and stays untouched.
    for (const bool isWanted : {false, true}) // first he makes room
        for (const auto* button : _guest.All<AvailableTrapButton>("Loadout/Contents/Traps"))
            if (const TrapType type = button->GetTrapType(); type != TrapType::Count &&
                                                             isTaken(type) != isWanted &&
                                                             Contains(belt, type) == isWanted)
            {
                _hand.Click(*button);
                _hand.Wait(0.2);
            }
    // Vectors compare in order, so the same traps in another order count as a new belt. Gems left
    // over are reason enough to learn again with the old one.
    if ((belt != _mastered || Profile().Belongings().Gems > 0) &&
        !TutorialManager::IsWatchingTutorial())
    {
        _mastered = belt;
        Master(belt);
    }
    if (_hand.Click("Loadout/Contents/Done")) // else the battle begins anew
        _hand.Wait(1);
}
