/*
 * Decides what a tap on a tile does: a trap is sold, taught, copied or shown in its menu, and bare
 * ground gets a pasted trap, a seller, a pit, a decoration's answer or the build menu. Held keys
 * and the two quick modes choose among these. Copy keeps a trap's type and traits; pasting on
 * ground builds the type first, and Update adds the traits once it stands. Update also shows and
 * hides the buttons of the quick modes.
 */
#include "ui/battle/field/TerrainCommands.h"

#include "battle/decorations/Decoration.h"
#include "battle/grid/Tile.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIToggle.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/FieldPointer.h"
#include "ui/battle/field/UI_PortalPreview.h"
#include "ui/battle/menus/BuildMenu.h"
#include "ui/battle/menus/SellerMenu.h"
#include "ui/battle/menus/TrapMenu.h"
#include "ui/battle/menus/TrapOffers.h"

COMPONENT(TerrainCommands, Component, _upgradeMode, _sellMode);

bool TerrainCommands::IsUpgradeMode() const { return _upgradeMode->IsToggledOn(); }
bool TerrainCommands::IsSellMode() const { return _sellMode->IsToggledOn(); }

void TerrainCommands::EndModes()
{
    _upgradeMode->SetToggled(false, Notify::No);
    _sellMode->SetToggled(false, Notify::No);
}

bool TerrainCommands::TryHandleBack()
{
    // Read before EndModes, after which both would be off and the answer always false.
    const bool isQuick = IsUpgradeMode() || IsSellMode();
    EndModes();
    return isQuick;
}

void TerrainCommands::Start()
{
    // One of the two at most.
    _upgradeMode->Toggled.Add(this, [this](bool) { _sellMode->SetToggled(false, Notify::No); });
    // Notify::No matters in both: otherwise switching the other one off would call its handler,
    // which would switch off the one just pressed.
    _sellMode->Toggled.Add(this, [this](bool) { _upgradeMode->SetToggled(false, Notify::No); });
}

// Each as soon as it helps: when a trap stands that may learn, or one that can be sold. Who is new
// gets to know the rings first.
void TerrainCommands::ShowModes()
{
    bool canTeach = false, canSell = false;
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    if (!GameManager::Instance()->IsOver() && !IsPlayerNew())
        Traps::ForEach([&](const Trap& trap) {
            // A trap of tier 1 can be taught while its type has level 2, but no longer once it has
            // tier 2 itself. Without a profile nothing can be taught, though selling is still
            // offered.
            canTeach |= profile && trap.TraitTier() < profile->GetTierLevel(trap.GetType());
            canSell |= trap.IsSellable;
        });
    // They don't come up under the next click of who builds, and they stay a while, or a press that
    // comes too late would hit the field behind them.
    const bool isBuilding = GameUIManager::Instance()->IsPlayerBuilding();
    // While the player builds, a hidden button stays hidden, but a visible one goes on as usual. A
    // mode that is of no use any more is switched off at once, while its button remains: last
    // useful at second 10, it goes at 13.
    const auto show = [isBuilding](UIToggle& mode, double& until, bool isUseful) {
        constexpr double Lingering = 3; // seconds
        if (isBuilding && !mode.GetObject().IsSelfActive())
            return;
        if (isUseful)
            until = Time::Real.Now + Lingering;
        else
            mode.SetToggled(false, Notify::No);
        mode.GetObject().SetActive(Time::Real.Now < until);
    };
    show(*_upgradeMode, _teachesUntil, canTeach);
    show(*_sellMode, _sellsUntil, canSell);
}

bool TerrainCommands::TakeTap(Vec2, TileBase* tile)
{
    if (!tile || GameManager::Instance()->IsOver() || UI_PortalPreview::MustComeFirst())
        return false;
    auto* trap = dynamic_cast<Trap*>(tile->InstalledTrap());
    auto* barricade = dynamic_cast<Trap*>(tile->TrapInstallableBarricade());
    if (!trap && barricade && (Input::IsShiftHeld() || IsUpgradeMode() || IsSellMode()))
        trap = barricade; // else one builds on it
    return trap ? TakeTrap(*trap) : TakeGround(*tile);
}

bool TerrainCommands::TakeTrap(Trap& trap)
{
    // Both keys together are asked for first, or Shift alone would catch them and teach the trap
    // instead of selling it.
    if ((Input::IsControlHeld() && Input::IsShiftHeld()) || _sellMode->IsToggledOn())
    {
        if (trap.IsSellable)
            Traps::Sell(trap.ParentTile());
    }
    else if (Input::IsShiftHeld() || _upgradeMode->IsToggledOn())
        Upgrade(trap);
    else if (Input::IsControlHeld())
    {
        // With the copied type a tap pastes, with another it copies. Paste is false only if there
        // was nothing to add, and then this trap becomes the new pattern. One refused for want of
        // gold gives true, so the old copy is kept.
        if (!_copied || _copied->Type != trap.GetType() || !Paste(trap))
            Copy(trap);
    }
    else
        GameUIManager::Panel<TrapMenu>()->Show(trap);
    return true;
}

bool TerrainCommands::WouldPasteOn(const TileBase& tile) const
{
    const TrapData* copied =
        _copied && Input::IsControlHeld() ? DataManager::GetTrapData(_copied->Type) : nullptr;
    return copied && TrapOffers::Fits(*copied, tile);
}

bool TerrainCommands::TakeGround(TileBase& tile)
{
    GameManager& battle = *GameManager::Instance();
    auto& builder = *GameUIManager::Panel<BuildMenu>();
    if (WouldPasteOn(tile))
    {
        // Build needn't have set the trap by the time it returns, so the tile is remembered and
        // Update pastes the traits later.
        builder.Build(tile, _copied->Type);
        _pastesOn = &tile;
        return true;
    }
    const auto* ground = dynamic_cast<const Tile*>(&tile);
    if (ISeller* seller = ground ? ISeller::On(*ground) : nullptr)
    {
        GameUIManager::Panel<SellerMenu>()->Show(*seller);
        return true;
    }
    if (tile.IsStartingPoint || tile.IsFinishPoint() || tile.GetType() == TileType::Portal)
        return false; // the waves tell who comes and goes there
    if (tile.SacrificialPitIndex >= 0)
    {
        battle.ActivateSacrificialPit(tile.SacrificialPitIndex);
        return true;
    }
    auto* decoration = ground ? dynamic_cast<Decoration*>(ground->InstalledDecoration()) : nullptr;
    // A reason not to click is shown as a warning and ends the tap. The build menu gets its turn
    // only if there is no decoration, or one that gives no reason and whose OnClick returns false.
    const std::string_view whyNot = decoration ? decoration->WhyNotClick() : "";
    if (!whyNot.empty())
        Warn(whyNot);
    else if (!decoration || !decoration->OnClick())
        return builder.Show(tile);
    GameUIManager::Panel<FieldPointer>()->Rest();
    return true;
}

// ------------------------------------------------------------------------------ traits at once

// The one that the player has chosen for the next tier.
void TerrainCommands::Upgrade(Trap& trap)
{
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    if (!profile)
        return;
    // Tier + 1 without a first trait means that there is no further tier.
    const bool hasLearntAll = trap.IsFinal() || !trap.Data()->GetTraitData(trap.TraitTier() + 1, 0);
    if (hasLearntAll || trap.TraitTier() >= profile->GetTierLevel(trap.GetType()))
    {
        IsRefused(hasLearntAll ? GameManager::WhyNot::Learnt : GameManager::WhyNot::Mastery);
        return;
    }
    // Tiers count from 1, but the chosen traits are asked for from 0: a trap of tier 1 goes on to
    // tier 2, whose choice is number 1.
    const TrapChoice next{TrapChoice::Kind::Trait, trap.TraitTier() + 1,
                          profile->GetSelectedTrait(trap.GetType(), trap.TraitTier())};
    if (trap.Data()->GetTraitData(next.Tier, next.Index) &&
        !IsRefused(TrapChoices::WhyNot(trap, next)))
        TrapChoices::Take(trap, next);
}

void TerrainCommands::Copy(const Trap& trap)
{
    // Cleared before the test, so trying to copy a BarricadeSpawner leaves nothing to paste.
    _copied.reset();
    if (trap.GetType() == TrapType::BarricadeSpawner)
        return;
    _copied.emplace().Type = trap.GetType();
    for (int tier = 1; tier <= trap.TraitTier(); ++tier)
        _copied->Traits[static_cast<std::size_t>(tier - 1)] = trap.Trait(tier);
}

// All of them, or none if the gold doesn't reach. False: it has learnt them already.
bool TerrainCommands::Paste(Trap& trap)
{
    std::vector<TrapChoice> missing;
    int price = 0;
    // Starts above what the trap has learnt, and its own traits stay even where they differ from
    // the copy. With tier 1 and three copied tiers, 2 and 3 are gathered.
    for (int tier = trap.TraitTier() + 1; tier <= std::ssize(_copied->Traits); ++tier)
    {
        const TrapChoice next{TrapChoice::Kind::Trait, tier,
                              _copied->Traits[static_cast<std::size_t>(tier - 1)]};
        const TrapTraitData* trait = trap.Data()->GetTraitData(next.Tier, next.Index);
        // The first tier that can't be had ends the list, as later ones build on it; those
        // gathered before are still bought.
        if (!trait || (trait->IsUltimate && !TrapChoices::IsUltimateLeft(trap.GetType())))
            break;
        // Summed up before any is taken: traits for 100 and 150 need 250 gold, or neither is
        // learnt.
        price += TrapChoices::PriceOf(trap, next);
        missing.push_back(next);
    }
    if (!missing.empty() &&
        !IsRefused(GameManager::Instance()->CanPay(price) ? GameManager::WhyNot::Nothing
                                                          : GameManager::WhyNot::Gold))
        for (const TrapChoice& trait : missing)
            if (!TrapChoices::Take(trap, trait))
                break;
    return !missing.empty();
}

// Once the copied kind stands there, and is paid; perhaps the player is still asked for its
// direction. Whatever else he does instead ends it.
void TerrainCommands::Update()
{
    ShowModes();
    if (!_pastesOn)
        return;
    auto* trap = dynamic_cast<Trap*>(_pastesOn->InstalledTrap());
    if (trap && trap->GetType() == _copied->Type)
        Paste(*trap);
    // A trap of any type ends the waiting, so the traits are pasted once at most.
    if (trap || GameUIManager::Instance()->IsPlayerIdle())
        _pastesOn = nullptr;
}
