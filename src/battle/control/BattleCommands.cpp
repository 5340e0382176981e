// What the player builds, buys and uses.
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/WayPreview.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/economy/ISeller.h"
#include "battle/control/economy/LastSetup.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Traps.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

// ------------------------------------------------------------------------------------------ prices

PriceCircumstances GameManager::GetPriceCircumstances(TrapType type) const
{
    // The profile and the battle's numbers give the base; what stands on the field and what is
    // free is added on top. The prices of building, tiers and traits all start from here, so they
    // see the same counts.
    PriceCircumstances at = BattleEconomy::PricesOf(type, Battle::Stats(), UserProfile::Instance());
    at.IsInBattle = true;
    at.TrapCount = Traps::Count(type);
    at.TrapCountThreshold = TrapCountThreshold();
    at.UltimateTrapCount = Traps::UltimateCount(type);
    at.UltimateTrapLimit = Traps::UltimateLimit(type);
    at.FreeBarricadeCount = FreeTrapCount(TrapType::Barricade);
    return at;
}

int GameManager::TrapCountThreshold() const
{
    // With this relic no count of traps can exceed the threshold.
    const RoguelikeRun* run = UserProfile::RunProfile();
    if (run && run->GetRelicItemLevel("Uncommon_MassProductionLicense") > 0)
        return std::numeric_limits<int>::max();
    return Battle::Stats().Whole(StatType::TrapCostPenaltyThresshold) +
           GameConstants::BaseTrapCostPenaltyThreshold;
}

// The price as if so many more of the kind had been built already. With 2 free ones, ahead 0 and 1
// cost nothing; ahead 2 is the first to be paid, and 5 standing traps then count as 7.
int GameManager::PriceOf(TrapType type, int ahead) const
{
    if (FreeTrapCount(type) > ahead)
        return 0;
    PriceCircumstances at = GetPriceCircumstances(type);
    at.TrapCount += ahead;
    at.FreeBarricadeCount = std::max(at.FreeBarricadeCount - ahead, 0);
    return TrapPrices::GetTrapPrice(type, false, at);
}

int GameManager::PriceOfTier(const Trap& trap, int tier) const
{
    return TrapPrices::GetTrapUpgradePrice(trap.GetType(), tier,
                                           GetPriceCircumstances(trap.GetType()));
}

int GameManager::PriceOfTrait(const Trap& trap, int tier, int index) const
{
    return TrapPrices::GetTrapTraitPrice(trap.GetType(), tier, index, trap.PassedWaves(),
                                         GetPriceCircumstances(trap.GetType()));
}

// A kind without an entry has no free ones.
int GameManager::FreeTrapCount(TrapType type) const
{
    const int* count = _freeTraps.Find(type);
    return count ? *count : 0;
}

void GameManager::SetFreeTrapCount(TrapType type, int count)
{
    _freeTraps[type] = count;
    Battle::Tell(&BattleScreen::OnFreeTrapsChanged, type, count);
}

// Takes the gold only if it suffices and tells whether it did. A price of zero leaves no entry of
// a gold change.
bool GameManager::Pay(int price, GoldChangeReason reason, Vec2 place)
{
    if (!CanPay(price))
        return false;
    if (price > 0)
        AddGoldAt(place, static_cast<float>(-price), reason);
    return true;
}

// ----------------------------------------------------------------------------------------- why not

// Where there is no player, nothing is kept from him.
static int MasteryOf(TrapType type)
{
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    return profile ? profile->GetUpgradeLevel(type) : std::numeric_limits<int>::max();
}

// Teleporters are tied to mastery; any other kind may stand as often as it is paid.
static bool IsCountReached(TrapType type)
{
    if (type != TrapType::Teleporter)
        return false;
    // Without group data only the minimum count holds, whatever the mastery.
    const auto* group = DataManager::GetUpgradeGroupData(type);
    return Traps::Count(type) >= GameConstants::TeleporterTrapMinimumTrapCount +
                                     (group ? group->MoreTraps(MasteryOf(type)) : 0);
}

// Tiers above the last ask for no more mastery than the last one does.
bool GameManager::HasMastery(const Trap& trap, int tier)
{
    return UserUpgradeProfile::GetTierLevel(MasteryOf(trap.GetType())) >=
           std::min(tier, GameConstants::TrapLastTier);
}

// The value of the reason is the index, so the keys must keep the order of WhyNot, and a new
// reason needs its key here. Nothing gives an empty text without a lookup.
std::string GameManager::WhyNotText(WhyNot why)
{
    constexpr const char* Keys[] = {"",
                                    "@UI_NotEnoughGold",
                                    "@UI_NotEnoughMastery",
                                    "@UI_MaximumTrapCountReached",
                                    "@UI_InvalidPosition",
                                    "@UI_LastTraitTaken",
                                    "@UI_NothingToLearn"};
    const char* key = Keys[static_cast<std::size_t>(why)];
    return why == WhyNot::Nothing ? std::string() : TextManager::GetLocalizedText(key);
}

// The first obstacle wins: place, then count, then gold. Without a tile the place itself isn't
// examined, so the answer holds for the kind in general. InstallTrap asks with the tile before it
// builds.
GameManager::WhyNot GameManager::WhyNotBuild(TrapType type, const TileBase* tile) const
{
    const TrapData* data = DataManager::GetTrapData(type);
    if (!data ||
        (tile && (tile->GetType() == TileType::Portal || !tile->IsTrapBuildAvailable(*data))))
        return WhyNot::Place;
    // A boulder may still be in the hand when they have run out.
    if (IsCountReached(type) || (type == TrapType::DecorationBoulder && FreeTrapCount(type) <= 0))
        return WhyNot::Count;
    return CanPay(PriceOf(type)) ? WhyNot::Nothing : WhyNot::Gold;
}

// A tier that the data doesn't know is refused as a place. From the last tier on it counts as an
// ultimate, of which there is a limited number.
GameManager::WhyNot GameManager::WhyNotTier(const Trap& trap, int tier) const
{
    if (!trap.Data() || !trap.Data()->Tiers.Find(tier))
        return WhyNot::Place;
    return WhyNotLearn(trap, tier, PriceOfTier(trap, tier), tier >= GameConstants::TrapLastTier);
}

// Traits are learned one tier after the other: a trap with trait tier 1 may take one of tier 2,
// but neither another of tier 1 nor one of tier 3. A final trap takes none.
GameManager::WhyNot GameManager::WhyNotTrait(const Trap& trap, int tier, int index) const
{
    const TrapTraitData* trait = trap.Data() ? trap.Data()->GetTraitData(tier, index) : nullptr;
    if (!trait || tier != trap.TraitTier() + 1 || trap.IsFinal())
        return WhyNot::Place;
    return WhyNotLearn(trap, tier, PriceOfTrait(trap, tier, index), trait->IsUltimate);
}

// The common end of both questions above. Lack of gold is named before lack of mastery, and the
// limit of ultimates comes last, so a player who lacks several things hears of the gold first.
GameManager::WhyNot GameManager::WhyNotLearn(const Trap& trap, int tier, int price,
                                             bool isUltimate) const
{
    if (!CanPay(price))
        return WhyNot::Gold;
    if (!HasMastery(trap, tier))
        return WhyNot::Mastery;
    const bool isTaken = isUltimate && GetPriceCircumstances(trap.GetType()).UltimatesLeft() <= 0;
    return isTaken ? WhyNot::LastTrait : WhyNot::Nothing;
}

// ------------------------------------------------------------------------------------------- traps

void GameManager::CloseLoadout()
{
    if (!Battle::Ask(&BattleScreen::IsTeachingToBuild)) // he had no choice
        _isLoadoutOpen = false;
}

// Builds and charges in one go. The gold is checked by WhyNotBuild before anything is placed, and
// null means that no trap stands there for the caller to use.
Trap* GameManager::InstallTrap(TileBase& tile, TrapType type, Facing facing, Facing rotateDirection)
{
    if (IsOver() || WhyNotBuild(type, &tile) != WhyNot::Nothing)
        return nullptr;
    // Both are read before the building, as they depend on counts that it changes. Read
    // afterwards, the last free trap would seem to be a paid one.
    const int price = PriceOf(type);
    const bool isFree = FreeTrapCount(type) > 0;
    Trap* trap = Traps::Install(tile, type, facing, {rotateDirection, price, false});
    CloseLoadout();
    // A boulder uses up a free one even if Install returns no trap; with other kinds a failed
    // building costs nothing.
    if (isFree && (trap || type == TrapType::DecorationBoulder))
        SetFreeTrapCount(type, FreeTrapCount(type) - 1);
    if (!trap)
        return nullptr;
    ++Record.TrapsBuilt;
    if (type == TrapType::Barricade)
    {
        // A barricade can turn the ways of the enemies, so the changed way is shown at once.
        Record.HasBuiltBarricade = true;
        _ways->ShowChangedWay();
    }
    // Only a paid trap gets the boost for new ones. The number is in percent: 25 becomes a reload
    // bonus of 0.25 for the given seconds.
    if (price > 0)
    {
        const GameStats& stats = Battle::Stats();
        if (const int seconds = stats.Whole(StatType::NewTrapRearmSpeedIncreaseDuration);
            seconds > 0)
            trap->AddBoost("New",
                           {.Reload = 0.01f * static_cast<float>(stats.Whole(
                                                  StatType::NewTrapRearmSpeedIncrease))},
                           static_cast<float>(seconds));
        // The result needs no look, since WhyNotBuild has already tested this price.
        Pay(price, GoldChangeReason::BuildTrap, tile.Position());
    }
    // Told for a free trap as well, for it too changes the count on which prices depend.
    Battle::Tell(&BattleScreen::OnPricesChanged);
    return trap;
}

// The price is fixed before the tier is set and handed to the trap along with it, so that what was
// paid and what the trap notes are the same number.
bool GameManager::BuyTier(Trap& trap, int tier)
{
    if (WhyNotTier(trap, tier) != WhyNot::Nothing)
        return false;
    const int price = PriceOfTier(trap, tier);
    Pay(price, GoldChangeReason::UpgradeTrap, trap.Position());
    trap.SetTier(tier, price);
    return true;
}

bool GameManager::BuyTrait(Trap& trap, int tier, int index)
{
    if (WhyNotTrait(trap, tier, index) != WhyNot::Nothing)
        return false;
    // Read before the trait is added, because the price depends on the waves the trap has passed
    // and on the ultimates taken so far.
    const int price = PriceOfTrait(trap, tier, index);
    Pay(price, GoldChangeReason::UpgradeTrap, trap.Position());
    return trap.AddTrait(tier, index, price);
}

// Whoever plays asks here, be it with a click or without.
ISeller* ISeller::On(const Tile& tile)
{
    // A tile without a decoration gives null here too, as a dynamic_cast of null stays null. A
    // seller who has run out of wares counts as none.
    auto* seller = dynamic_cast<ISeller*>(tile.InstalledDecoration());
    return seller && seller->WareCount() > 0 ? seller : nullptr;
}

bool GameManager::BuyFrom(ISeller& seller, int choice)
{
    const int price = seller.PriceOf(choice);
    const auto reason =
        seller.IsUnitForSale(choice) ? GoldChangeReason::BuyUnit : GoldChangeReason::UpgradeTrap;
    // A negative price means that the choice isn't for sale. Pay must stay the last condition, for
    // it takes the gold: placed earlier, it would charge for a ware that isn't ready.
    if (price < 0 || !seller.IsReady(choice) || !Pay(price, reason, seller.PlaceOfSale()))
        return false;
    seller.Hand(choice);
    return true;
}

// ----------------------------------------------------------------------------------------- mastery

void GameManager::NoteMastery()
{
    // The tiers noted here are what KeptTraits compares with later. Without a profile the old
    // notes stay.
    if (const UserUpgradeProfile* profile = UserProfile::UpgradeProfile())
        for (const TrapType type : GameConstants::OrderedTrapList)
            _masteryTiers[type] = profile->GetTierLevel(type);
}

// How many of its traits it keeps. Those that it has without mastery don't depend on it either.
int GameManager::KeptTraits(const Trap& trap) const
{
    // If the noted tier was 3 and is now 1, a trap with trait tier 2 keeps 1 trait, and one with
    // trait tier 1 keeps all it has. Prebuilt traps, and kinds with nothing noted, keep theirs.
    const int* before = _masteryTiers.Find(trap.GetType());
    const int now = UserUpgradeProfile::GetTierLevel(MasteryOf(trap.GetType()));
    const bool hasFallen = before && now < *before && !trap.IsPrebuilt();
    return hasFallen ? std::min(now, trap.TraitTier()) : trap.TraitTier();
}

namespace
{
// A trap as it can be built anew.
struct Blueprint
{
    // Copies all it needs, so it outlives the trap. The gold for lessons is what remains of the
    // spent gold: 900 spent, less 200 for empowering and 300 for the building, leaves 400. The
    // traits must be no more than the trap has, which KeptTraits ensures.
    Blueprint(const Trap& trap, int traits)
        : Type(trap.GetType()),
          Looks(trap.GetFacing()), How{trap.RotateDirection(), trap.PaidPrice(), trap.IsPrebuilt()},
          LessonGold(trap.SpentGold() - trap.EmpowerGold() - trap.PaidPrice()),
          EmpowerLevel(trap.EmpowerLevel()), Tier(trap.Tier()), Rally(trap.RallyPoint())
    {
        for (int tier = 1; tier <= traits; ++tier)
            Traits.push_back(trap.Trait(tier));
    }

    // Repeats the steps by which the trap grew: building, tier, traits, empowering, rally point.
    // If it can't be installed, nothing of the rest happens.
    void Build(TileBase& tile) const
    {
        Trap* trap = Traps::Install(tile, Type, Looks, How);
        if (!trap)
            return;
        if (Tier > 0)
            trap->SetTier(Tier, LessonGold);
        for (int tier = 1; const int trait : Traits)
        {
            // The first trait carries all the gold for lessons and the later ones none, so that
            // several traits don't multiply it.
            trap->AddTrait(tier, trait, tier == 1 ? LessonGold : 0);
            ++tier;
        }
        if (LessonGold > 0 && Tier == 0 && Traits.empty()) // it has forgotten all
            GameManager::Instance()->AddGoldAt(tile.Position(), static_cast<float>(LessonGold),
                                               GoldChangeReason::SellTrap);
        // Level by level, as the price is asked anew before each one.
        for (int level = 0; level < EmpowerLevel; ++level)
            trap->Empower(trap->EmpowerPrice());
        if (Rally)
            trap->OnClickAction(*Rally);
    }

    TrapType Type;
    Facing Looks;
    Trap::Building How;
    int LessonGold, EmpowerLevel, Tier;
    std::optional<Vec2> Rally;
    std::vector<int> Traits;
};
} // namespace

// No kind unlearns: who knows too much makes way for a new one, and with a barricade what it
// carries.
void GameManager::OnMasteryChanged()
{
    // Gathered first and replaced afterwards, because removing and building would change the traps
    // while ForEach walks over them. The Refs turn empty when a trap vanishes along with the one
    // beneath it.
    std::vector<Ref<Trap>> learned;
    Traps::ForEach([&](Trap& trap) {
        if (KeptTraits(trap) < trap.TraitTier())
            learned.push_back(&trap);
    });
    for (const Ref<Trap>& trap : learned)
    {
        if (!trap) // it stood on one
            continue;
        TileBase& tile = trap->ParentTile();
        // Both plans and the worth are taken before Remove, for afterwards the traps can no longer
        // be asked.
        const Blueprint plan(*trap, KeptTraits(*trap));
        std::optional<Blueprint> above;
        int worth = 0;
        // If the tile names another trap than the one being replaced, that one is carried by it
        // and goes with it.
        if (const auto* carried = dynamic_cast<const Trap*>(tile.InstalledTrap());
            carried && carried != trap.Get())
        {
            above.emplace(*carried, KeptTraits(*carried));
            worth = carried->SellPrice();
        }
        Traps::Remove(*trap);
        plan.Build(tile);
        // Asked only now, when the new lower trap stands or has failed to. If the tile no longer
        // takes the upper one, its selling price is paid out instead.
        if (above && tile.IsTrapBuildAvailable(*DataManager::GetTrapData(above->Type)))
            above->Build(tile);
        else if (above) // it has lost its place
            AddGoldAt(tile.Position(), static_cast<float>(worth), GoldChangeReason::SellTrap);
    }
    // Must follow the loop: noted earlier, the new tiers would equal the noted ones, and
    // KeptTraits would see no fall.
    NoteMastery();
    Traps::Refresh();
    for (std::optional<ConsumableSkill>& consumable : _consumables)
        if (consumable)
            consumable->Refresh();
}

bool GameManager::IsRestoreAvailable() const
{
    return LastSetup::ArePortalsKnown() || LastSetup::IsAvailable(*this);
}

void GameManager::RestoreLastSetup()
{
    // Known portals go first, and this call then restores nothing else; the traps are left to a
    // further one.
    if (LastSetup::ArePortalsKnown())
        return LastSetup::RestorePortals(*this);
    if (!LastSetup::IsAvailable(*this))
        return;
    // Some need others to stand already.
    LastSetup::Restore(*this, LastSetup::Restore(*this, LastSetup::Traps(*this)));
}

// ------------------------------------------------------------------------------------- consumables

void GameManager::SetConsumableSkill(int slot, ConsumableTrapType type)
{
    // The slot must not be negative. Slots grow as needed: with two present, setting slot 4 makes
    // five, of which 2 and 3 stay empty. The type Count only clears the slot.
    const auto index = static_cast<std::size_t>(slot);
    if (_consumables.size() <= index)
        _consumables.resize(index + 1);
    _consumables[index].reset();
    if (type != ConsumableTrapType::Count)
        _consumables[index].emplace(type, slot);
}

// A relic repeats it on tiles beside, chosen by chance.
static void UseMirrored(const ConsumableTrap& asked, const TileBase& tile)
{
    const RoguelikeRun* run = UserProfile::RunProfile();
    const int mirrors = run ? run->GetRelicItemCount("Common_GrimMirror") : 0;
    std::vector<TileBase*> beside;
    if (mirrors > 0)
        for (IPathfindingTile* next : tile.GetOpenNeighborListForPathfinding(false))
            if (auto* open = static_cast<TileBase*>(next); asked.IsUsableOn(*open))
                beside.push_back(open);
    // Each chosen tile is swapped to the end and dropped, so none is used twice. Three mirrors
    // with two tiles beside give two uses.
    for (int i = 0; i < mirrors && !beside.empty(); ++i)
    {
        const int chosen = Battle::Random().Next(static_cast<int>(beside.size()));
        asked.UseOn(*beside[static_cast<std::size_t>(chosen)]);
        std::swap(beside[static_cast<std::size_t>(chosen)], beside.back());
        beside.pop_back();
    }
}

// The free uses are one common store, open to consumables that install something; other kinds and
// unknown ones get 0.
int GameManager::FreeConsumableUses(ConsumableTrapType type) const
{
    const ConsumableTrapData* data = DataManager::GetConsumableTrapData(type);
    return data && data->ActionType == ConsumableActionType::Install ? _freeConsumableUses : 0;
}

// Nothing is spent until the use has succeeded. Then follow the mirrored uses, the charge to the
// skill or the free store, and the message to the screens.
bool GameManager::UseConsumable(int slot, TileBase& tile)
{
    const auto index = static_cast<std::size_t>(slot);
    if (IsOver() || slot < 0 || index >= _consumables.size() || !_consumables[index])
        return false;
    ConsumableSkill& skill = *_consumables[index];
    const ConsumableTrap* asked = ConsumableTrap::Of(skill.Type());
    const bool isFree = FreeConsumableUses(skill.Type()) > 0;
    // A free use works even while the skill itself isn't usable.
    if (!asked || (!isFree && !skill.IsUsable()))
        return false;
    if (!asked->IsUsableOn(tile))
    {
        constexpr float ReadingTime = 3; // seconds
        // Without a reason to show, the refusal stays silent.
        if (const std::string why = asked->WhyNotOn(tile); !why.empty())
            Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                         TextManager::GetLocalizedText(why), ReadingTime);
        return false;
    }
    if (!asked->UseOn(tile))
        return false;
    CloseLoadout();
    UseMirrored(*asked, tile);
    // Gifted uses are part of the free ones and are spent first. With 3 free, 2 of them gifted, a
    // use leaves 2 and 1, and the screens are told 1. The skill isn't touched by a free use.
    if (!isFree)
        skill.Use();
    else if (--_freeConsumableUses; _giftedUses > 0)
        Battle::Tell(&BattleScreen::OnBonusChanged, std::string("bonus_reload"),
                     static_cast<float>(--_giftedUses));
    Battle::Tell(&BattleScreen::OnConsumableUsed, slot, tile);
    return true;
}
