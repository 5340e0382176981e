/*
 * Fills a page with one row per listed creature and keeps, for each slot, those met since the page
 * was last read. The order of Creatures is the order of the rows, so a place in it is also the row
 * to scroll to. Show notes that the page was read, but the news is cleared only when the window
 * closes, so the new marks survive another Show until then.
 */
#include "meta/encyclopedia/Encyclopedia.h"

#include "data/Creatures.h"
#include "data/texts/TextManager.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIScrollArea.h"
#include "meta/encyclopedia/EncyclopediaItem.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStatProfile.h"

#include <algorithm>
#include <map>

COMPONENT(Encyclopedia, UpgradePage, _rows, _scrollArea);

using enum UnitType;
static constexpr std::array Creatures = {
    Peasant,       Adventurer, Warrior,      Knight,   Priest,          Thief,       Wizard,
    Golem,         Dwarf,      Marksman,     King,     Warrior_Veteran, Horseman,    HeavyArmor,
    Druid,         Journeyman, Brute,        Drummer,  Bloon,           Digger,      BridgeSquad,
    JungleWarrior, Vanguard,   Berserker,    Bandit,   MasterThief,     BlackKnight, Ram,
    BlueKnight,    Ninja,      Sharpshooter, Sorcerer, Mauler,          Ballooneer,  Charger,
    BloodGolem,    Orc,        MrMoneybags,  Assassin, Abomination};

bool Encyclopedia::IsEnemyUnit(UnitType type) { return Contains(Creatures, type); }

bool Encyclopedia::IsKnown(UnitType type)
{
    const UserStatProfile* met = UserProfile::StatProfile();
    // Golems are the wizard's work.
    return met && (met->GetUnitEncounter(type) || (type == Golem && met->GetUnitEncounter(Wizard)));
}

std::vector<UnitType>& Encyclopedia::News()
{
    // Static, so the news outlives the page. It is kept by slot index and needs a profile.
    static std::map<int, std::vector<UnitType>> ofSlots;
    return ofSlots[UserProfile::Instance()->SlotIndex()];
}

void Encyclopedia::Show()
{
    _isRead = true;
    _rows->Fill<EncyclopediaItem>(Creatures, [](EncyclopediaItem& row, UnitType type) {
        row.Init(type, IsKnown(type), Contains(News(), type));
    });
}

void Encyclopedia::OnWindowClosed()
{
    // The flag is reset even without a profile. If Show has not run, the news is kept for the next
    // time.
    if (std::exchange(_isRead, false) && UserProfile::Instance()) // none: the program ends
        News().clear();
}

void Encyclopedia::SetScrollAreaToTarget(UnitType type)
{
    const auto place = std::ranges::find(Creatures, type) - Creatures.begin();
    // A type that is not listed gives the end, 40, and the rows are filled by Show. A place
    // without a row leaves the view where it is.
    if (place < _rows->RowCount())
        _scrollArea->Show(_rows->Row(static_cast<int>(place)));
}

UpgradePage::PurseText Encyclopedia::Purse() const
{
    return {.Words =
                Format("{0} / {1}", std::ranges::count_if(Creatures, IsKnown), Creatures.size())};
}
