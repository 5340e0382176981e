/*
 * Shows the traps with their levels, traits and charms, and sells, equips and unlocks them. Show
 * gathers the traps, connects the handlers once and selects a trap. Changes of levels and charms
 * go into the profile, are saved and end in Refresh, which draws everything from the profile and
 * raises Changed. Details, hero skills and builds share one place, where ShowBeside keeps one of
 * them active. The selected trap is remembered while another panel is open; an owner type of Count
 * means that no hero is chosen. _isDirty marks changes that a waiting battle hasn't read.
 */
#include "meta/upgrades/MasteryPage.h"

#include "battle/control/GameManager.h"
#include "battle/control/economy/BattleEconomy.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "data/traps/TrapPrices.h"
#include "data/traps/UpgradeGroupData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/input/Input.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIProgressBar.h"
#include "engine/video/VideoPlayer.h"
#include "meta/upgrades/BuildSwitcherPanel.h"
#include "meta/upgrades/HeroSelectFlyout.h"
#include "meta/upgrades/HeroUpgradeWindow.h"
#include "meta/upgrades/TierCover.h"
#include "meta/upgrades/TraitSelectButton.h"
#include "meta/upgrades/TrapMastery.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/panels/loadout/AvailableTrapButton.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UIConstants.h"
#include "ui/tooltips/TrapTooltip.h"
#include "ui/tooltips/texts/MasteryTexts.h"
#include "ui/tutorial/TutorialManager.h"

#include <algorithm>
#include <cmath>

COMPONENT(MasteryPage, UpgradePage, _trapButtons, _charmButtons, _tiers, _gauges, _covers, _film,
          _title, _price, _labels, _numbers, _level, _explainedTitle, _explanation, _plusButton,
          _minusButton, _unlockButton, _resetButton, _presetsButton, _doneButton, _discardButton,
          _detail, _heroes, _flyout, _presets);

namespace
{
constexpr int LevelsPerTier = UpgradeGroupData::LevelsPerTier, TraitsPerTier = 3, Charms = 3;

// Shift and Control are read at the moment of the click, so one click can stand for several
// levels.
int RepeatCount(TrapType type, bool isAdding)
{
    return TrapMastery::GetRepeatCount(type, isAdding, Input::IsShiftHeld(),
                                       Input::IsControlHeld());
}

int HighestLevel(TrapType type) // that it ever had
{
    // The present level is included, because it can be above the recorded one, for example through
    // a bonus.
    const UserUpgradeProfile& upgrade = Profile().Upgrade;
    return std::max(upgrade.GetUpgradeLevel(type), upgrade.GetHistoricalMaxUpgradeLevel(type));
}

// Of traits that can be read, but not taken any more.
std::string OpeningOf(TrapType type, int tier)
{
    // With five levels per tier, tier 2 would open at level 10. At or above that the text is
    // empty, so the caller can append it unasked.
    const int openLevel = tier * LevelsPerTier;
    return Profile().Upgrade.GetUpgradeLevel(type) >= openLevel
               ? std::string()
               : "^CFF9384FF" + TextManager::Format("@UI_TrapTierNotAvailable", openLevel, tier) +
                     "^R";
}

int PriceOf(TrapType type) // in the next battle, as far as it doesn't depend on the stage
{
    const GameStats stats = GameStats::Compute(&Profile(), nullptr);
    return TrapPrices::GetTrapPrice(type, true, BattleEconomy::PricesOf(type, stats, &Profile()));
}

// The stage that brings the trap to whoever wins it, in words; empty: none does.
std::string FreeWith(TrapType type)
{
    // Each step may find nothing: no trap, no condition or no stage. All of these end in an empty
    // text.
    const TrapData* trap = DataManager::GetTrapData(type);
    const StageData* stage = trap && trap->UnlockCondition
                                 ? DataManager::GetStageData(trap->UnlockCondition->Stage)
                                 : nullptr;
    return stage ? TextManager::Format("@UI_Mastery_FreeWith", TextManager::GetText(stage->Name))
                 : std::string();
}
} // namespace

void MasteryPage::Show()
{
    // A run has its own traps, and only those.
    _orderedAvailableTraps.clear();
    // A trap whose highest level is 0 can't be mastered and is left out. Locked traps are listed
    // only where the belongings show them.
    for (const TrapType type : GameConstants::OrderedTrapList)
        if (TrapMastery::MaxLevel(type) > 0 &&
            (Profile().Belongings().ShowsLocked() || Profile().Game.IsTrapUnlocked(type)))
            _orderedAvailableTraps.push_back(type);
    // Connect adds its handlers, so a second run would make each click count twice.
    if (!std::exchange(_isInitialized, true))
        Connect();
    _isDirty = false;
    // The selection made below isn't a click of the player. With no time set, his first click on
    // that trap selects it and doesn't buy.
    _chosenAt.reset();
    PlaceButtons(*_resetButton, *_presetsButton, Profile().Belongings().HasPresets());
    _discardButton->GetObject().SetActive(Profile().Belongings().HasDiscard());
    // The trap of the last visit stays selected if it is still in the list, else the first one is.
    // An empty list gives Count, which stands for no trap.
    const bool isThere = Contains(_orderedAvailableTraps, _currentTrapType);
    SelectTrap(isThere                          ? _currentTrapType
               : _orderedAvailableTraps.empty() ? TrapType::Count
                                                : _orderedAvailableTraps.front());
}

// Side by side, or the first one alone over the whole row.
void MasteryPage::PlaceButtons(UIButton& first, UIButton& other, bool areBoth)
{
    constexpr float Half = 98, Whole = 200, Height = 28, Middle = -199; // base pixels
    const Vec2 beside = other.GetTransform().LocalPosition();
    first.SetSize({areBoth ? Half : Whole, Height});
    // Two buttons lie mirrored around the middle: if the other one is at -148, the first goes to
    // -199 + (-199 + 148) = -250. Alone it sits at -199 itself, with the full width.
    first.GetTransform().SetLocalPosition(
        {Middle / PixelsPerUnit + (areBoth ? Middle / PixelsPerUnit - beside.X : 0), beside.Y});
    other.GetObject().SetActive(areBoth);
}

bool MasteryPage::TryHandleBack()
{
    // Asked before hiding, as the answer would be false afterwards. Returning false lets the
    // window close itself.
    const bool isOpen = _flyout->IsOpen();
    _flyout->Hide();
    return isOpen;
}

// While another page is seen, gems: this one opens with traps again.
UpgradePage::PurseText MasteryPage::Purse() const
{
    if (_heroes->GetObject().IsActive())
        return {.Amount = Profile().Belongings().ShopGold,
                .Icon = SerializedSprite("UI/soul"),
                .Tint = UIColors::Soul};
    return {.Amount = TrapMastery::Gems(),
            .Icon = SerializedSprite("UI/icon_gem"),
            .Tint = UIColors::Magic};
}

void MasteryPage::SelectTrap(TrapType type)
{
    // Trap and owner are set before Refresh, which takes the highlighted tile and all texts from
    // them.
    _currentTrapType = type;
    _currentHeroSkillOwnerType = HeroSkillOwnerType::Count;
    ShowBeside(nullptr);
    // ShowTraits leaves a cover alone while it breaks, so one that still breaks for the previous
    // trap must be opened here. Refresh then closes those that this trap hasn't earned.
    for (const Ref<TierCover>& cover : _covers)
        cover->Open();
    // Where Play reports that there is no film, its whole frame is hidden.
    _film->GetObject().Parent()->SetActive(
        _film->Play(UIConstants::VideoPreviewPath(NameOf(type))));
    // A fill that still runs would write its own level over the -1 below, and the gauges would go
    // on from the previous trap.
    StopRoutine(_filling);
    _shownLevel = -1; // what the trap has learnt is there at once
    if (const TrapData* trap = DataManager::GetTrapData(type))
        Explain({}, TextManager::GetText(trap->Desc) + " ^CA89DC2FF" + TrapTooltip::OfPlace(*trap) +
                        "^R\n" + TrapTooltip::OfAscension(type));
    Refresh();
    // Comes last, because it replaces the description set above with price and numbers. The
    // description of a locked trap is shown by ShowNumbers instead.
    if (!TrapMastery::CanLearn(type))
        ExplainLocked();
}

void MasteryPage::Connect()
{
    // One row for each trap there is and one for the heroes, so that every row which ShowGrid may
    // use later has its handlers.
    _trapButtons->SetRowCount(static_cast<int>(GameConstants::OrderedTrapList.size()) + 1);
    for (int i = 0; i < _trapButtons->RowCount(); ++i)
    {
        auto& button = _trapButtons->Row<AvailableTrapButton>(i);
        // The type is asked at the click, since a row can show another trap after each Show.
        button.Clicked.Add(this, [this, &button] { OnClickTrapButton(button.GetTrapType()); });
        button.SecondClicked.Add(this,
                                 [this, &button] { OnRightClickTrapButton(button.GetTrapType()); });
    }
    for (int tier = 1; tier <= std::ssize(_tiers); ++tier)
    {
        UILayoutGroup& traits = *_tiers[static_cast<std::size_t>(tier - 1)];
        traits.SetRowCount(TraitsPerTier);
        for (int i = 0; i < TraitsPerTier; ++i)
        {
            auto& button = traits.Row<TraitSelectButton>(i);
            button.Clicked.Add(this, [this, tier, i] { OnTraitSelectButtonClicked(tier, i); });
            // The trait is looked up while hovering, for the trap selected by then. A place
            // without a trait leaves the explanation as it is.
            button.HoverBegan.Add(this, [this, tier, i] {
                const TrapData* trap = DataManager::GetTrapData(_currentTrapType);
                if (const auto* trait = trap ? trap->GetTraitData(tier, i) : nullptr)
                {
                    const TooltipText text = TrapTooltip::OfTrait(*trait);
                    Explain(text.Title, text.Text + OpeningOf(_currentTrapType, tier));
                }
            });
        }
    }
    _charmButtons->SetRowCount(Charms);
    for (int i = 0; i < Charms; ++i)
    {
        auto& button = _charmButtons->Row<UISlot>(i);
        button.Clicked.Add(this, [this, i] { OnCharmSlotClicked(i); });
        button.HoverBegan.Add(this, [this, i] { ExplainCharm(i); });
    }
    _plusButton->Clicked.Add(this, [this] { OnClickPlusButton(); });
    _minusButton->Clicked.Add(this, [this] { OnClickMinusButton(); });
    _unlockButton->Clicked.Add(this, [this] { OnClickTrapUnlockButton(); });
    _presetsButton->Clicked.Add(this, [this] { OnClickBuildButton(); });
    _presets->Loaded.Add(this, [this] { OnBuildChanged(); });
    _heroes->Learnt.Add(this, [this] { OnBuildChanged(); });
    _flyout->Chosen.Add(this,
                        [this](HeroSkillOwnerType owner) { OnClickHeroUpgradeButton(owner); });
}

// ------------------------------------------------------------------------------ heroes and presets

void MasteryPage::ShowBeside(const Component* panel)
{
    // No panel means the details: nullptr matches neither of the two others, so both are switched
    // off.
    _detail->SetActive(!panel);
    _heroes->GetObject().SetActive(_heroes.Get() == panel);
    _presets->GetObject().SetActive(_presets.Get() == panel);
}

// Heroes, belt, charms and sigils are read when a battle begins.
void MasteryPage::OnBuildChanged()
{
    _isDirty = true;
    Refresh();
}

void MasteryPage::OnClickHeroSelectTile()
{
    // The familiar is there in any case, heroes only when the profile lets the player choose them.
    // With a single owner the flyout would offer no choice and is skipped.
    std::vector owners = {HeroSkillOwnerType::Familiar};
    for (const auto& [hero, owner] :
         {std::pair{UnitType::Heroic_Necromancer, HeroSkillOwnerType::Heroic_Necromancer},
          {UnitType::Heroic_Fisherman, HeroSkillOwnerType::Heroic_Fisherman}})
        if (Profile().Stage.MayChooseHero(hero))
            owners.push_back(owner);
    if (owners.size() == 1)
        return OnClickHeroUpgradeButton(owners.front());
    Sound::Play("switchon");
    _flyout->Show(owners, _currentHeroSkillOwnerType);
}

void MasteryPage::OnClickHeroUpgradeButton(HeroSkillOwnerType owner)
{
    Sound::Play("ui_trapbutton_push");
    _currentHeroSkillOwnerType = owner;
    // The panel is switched before Refresh, because Purse and ShowGrid ask which one is active:
    // the purse turns to souls and no trap stays highlighted.
    ShowBeside(_heroes.Get());
    _heroes->Show(owner);
    Refresh();
}

void MasteryPage::OnClickBuildButton()
{
    Sound::Play("switchon");
    // A second click on the button closes the builds by selecting the remembered trap again.
    if (_presets->GetObject().IsSelfActive())
        return SelectTrap(_currentTrapType);
    _currentHeroSkillOwnerType = HeroSkillOwnerType::Count;
    ShowBeside(_presets.Get());
    Refresh();
}

// --------------------------------------------------------------------------------------- shopping

void MasteryPage::OnClickTrapButton(TrapType type)
{
    // The tile of the heroes carries Count as its type, set in ShowHeroTile.
    if (type == TrapType::Count)
        return OnClickHeroSelectTile();
    // Who clicks twice out of habit wants to read, not to buy; so does he who clicks on what the
    // window itself has selected.
    constexpr double DoubleClick = 0.3; // seconds
    // A trap selected by a click at 10.0 s ignores one at 10.2 s and buys a level at 10.5 s. The
    // time isn't renewed by buying, so quick clicks after that all count. If heroes or builds
    // cover the details, the click selects the trap again instead.
    if (type == _currentTrapType && _detail->IsSelfActive() && _chosenAt)
        return Time::Real.Now - *_chosenAt < DoubleClick ? void() : OnClickPlusButton();
    Sound::Play("ui_trapbutton_push");
    _chosenAt = Time::Real.Now;
    SelectTrap(type);
}

void MasteryPage::OnRightClickTrapButton(TrapType type)
{
    // On a trap that isn't selected, the right button does the same as the left one; on the
    // selected trap it takes levels back.
    if (type != _currentTrapType || !_detail->IsSelfActive())
        OnClickTrapButton(type);
    else if (TrapMastery::CanLearn(type))
        OnClickMinusButton();
}

void MasteryPage::OnClickPlusButton()
{
    // Read before the upgrade, since the record is raised below and RevealTiers could no longer
    // tell which tiers were closed until now.
    const int highest = HighestLevel(_currentTrapType);
    if (!TrapMastery::ProcessTrapUpgrade(_currentTrapType, RepeatCount(_currentTrapType, true)))
        return;
    // Also what a bonus or a run adds: he has seen the traits of that level.
    Profile().Upgrade.UpdateHistoricalMaxUpgradeLevel(_currentTrapType,
                                                      HighestLevel(_currentTrapType));
    Commit();
    RevealTiers(highest);
    // From the first tier on there are traits to explain. The routine waits, so that the lesson
    // doesn't cover the breaking tiers.
    if (Profile().Upgrade.GetUpgradeLevel(_currentTrapType) >= LevelsPerTier)
        StartRoutine(Coroutine_ExplainTraits());
}

Routine MasteryPage::Coroutine_ExplainTraits()
{
    constexpr float Revealing = 1.5f; // seconds, and as long after the last click
    // The count starts again from 0 as long as the left button is held, so the lesson comes 1.5 s
    // after the last press at the earliest.
    for (float calm = 0; calm < Revealing; co_await NextFrame())
        calm = Input::IsHeld(PointerButton::Left) ? 0 : calm + Time::Real.Delta;
    if (auto* lessons = TutorialManager::Instance())
        lessons->ShowTutorial(StandaloneTutorialType::TrapMasteryLevel5);
}

// Those that have just opened for the first time.
void MasteryPage::RevealTiers(int highestBefore)
{
    const int level = Profile().Upgrade.GetUpgradeLevel(_currentTrapType);
    // A purchase of several levels can open more than one tier. With five levels per tier, going
    // from 3 to 11 breaks the covers of tiers 1 and 2, while tier 3 still waits for 15.
    for (int tier = 1; tier <= std::ssize(_covers); ++tier)
        if (const int openLevel = tier * LevelsPerTier;
            highestBefore < openLevel && level >= openLevel)
        {
            _covers[static_cast<std::size_t>(tier - 1)]->Break();
            Explain(TextManager::GetLocalizedText("@UI_Mastery_NewTraits"),
                    TextManager::GetLocalizedText("@UI_Mastery_ChooseTrait"));
        }
}

void MasteryPage::OnClickMinusButton()
{
    // When no level was taken back, there is nothing to save and no sound.
    if (TrapMastery::ProcessTrapDelevel(_currentTrapType, RepeatCount(_currentTrapType, false)))
        Commit();
}

void MasteryPage::Reset()
{
    Sound::Play("metal_lock");
    // Runs only after a yes, so until then neither levels nor the dirty flag are touched.
    const auto reset = [this] {
        // Must be read before ResetUpgrades, after which there would be no skill levels left to
        // count. The |= keeps a flag that was set earlier.
        _isDirty |= Profile().Belongings().HeroSkillLevels.Size() > 0; // they unlearn as well
        TrapMastery::ResetUpgrades();
        // Refresh doesn't reach into the panel of the heroes, so an open one is shown anew to drop
        // the old levels.
        if (_currentHeroSkillOwnerType != HeroSkillOwnerType::Count)
            _heroes->Show(_currentHeroSkillOwnerType);
        Commit();
    };
    MessageBox::CreateMessageBox("@UI_MasteryReset", GetObject(), "@UI_Yes", reset, "@UI_No", {});
}

void MasteryPage::Commit()
{
    Profile().Save();
    Sound::Play("anvil");
    Refresh();
}

void MasteryPage::OnClickTrapUnlockButton()
{
    const TrapData* trap = DataManager::GetTrapData(_currentTrapType);
    // Too few gems lead to no question at all, but to a hint at the stage that brings the trap for
    // free, if there is one.
    if (!trap || TrapMastery::Gems() < trap->UnlockCost)
    {
        Sound::Play("smack1");
        return Explain(TextManager::GetLocalizedText("@UI_Mastery_NotEnoughGems"),
                       FreeWith(_currentTrapType));
    }
    Sound::Play("UI_IngameUpgrade");
    MessageBox::CreateMessageBox(
        TextManager::Count("@UI_UnlockThisTrapMessagebox", trap->UnlockCost,
                           TextManager::GetText(trap->Name)) +
            "\n" + FreeWith(_currentTrapType),
        GetObject(), "@UI_Yes", [this] { OnClickTrapUnlockOK(); }, "@UI_Cancel", {});
}

void MasteryPage::OnClickTrapUnlockOK()
{
    // UnlockTrap has the last word; if it refuses, nothing is saved and the page stays as it was.
    if (!TrapMastery::UnlockTrap(_currentTrapType))
        return;
    Profile().Save();
    Sound::Play("UI_GemImpact");
    Sound::Play("consumableunlock");
    // Removes the explanation of the locked trap, which Refresh wouldn't touch.
    Explain({}, {});
    // Instead of a plain Refresh, as a new trap also matters to the battle that waits.
    OnBuildChanged();
}

void MasteryPage::OnTraitSelectButtonClicked(int tier, int index)
{
    Sound::Play("ui_equipsigil");
    // Tiers count from 1 on this page and from 0 in the profile.
    Profile().Upgrade.SetSelectedTrait(_currentTrapType, tier - 1, index);
    Profile().Save();
    // A trait changes neither levels nor gems, so only the traits are drawn again, and Changed
    // isn't raised.
    ShowTraits(true);
}

// A second click puts it down again.
void MasteryPage::OnCharmSlotClicked(int index)
{
    UserUpgradeProfile& upgrade = Profile().Upgrade;
    if (!upgrade.IsCharmUnlocked(_currentTrapType, index))
        return;
    const bool isActive = upgrade.GetActiveCharm(_currentTrapType) == index;
    Sound::Play(isActive ? "rune_deselect" : "rune_select");
    // -1 stands for no charm. Setting an index replaces the one before, so a trap has at most one
    // active charm.
    upgrade.SetActiveCharm(_currentTrapType, isActive ? -1 : index);
    Profile().Save(); // a run keeps its own
    Refresh();
    // After the change, so that the text says whether the charm is now equipped or waits for a
    // click.
    ExplainCharm(index);
}

// ---------------------------------------------------------------------------------- what is shown

void MasteryPage::Refresh()
{
    // Asked once for all parts, so that numbers, traits and charms agree about the lock.
    const bool isUnlocked = TrapMastery::CanLearn(_currentTrapType);
    ShowGrid();
    ShowNumbers(isUnlocked);
    ShowTraits(isUnlocked);
    ShowCharms(isUnlocked);
    // Raised last, when the page already shows the new state.
    Changed.Raise();
}

void MasteryPage::ShowGrid()
{
    const int traps = static_cast<int>(_orderedAvailableTraps.size());
    const bool hasHeroes = Profile().Belongings().HasHeroSkills();
    // The bool counts as 0 or 1: with 20 traps and heroes there are 21 rows, and the heroes get
    // the last one, row 20.
    _trapButtons->SetRowCount(traps + hasHeroes);
    if (hasHeroes)
        ShowHeroTile(_trapButtons->Row<AvailableTrapButton>(traps));
    for (int i = 0; i < traps; ++i)
    {
        const TrapType type = _orderedAvailableTraps[static_cast<std::size_t>(i)];
        const bool isUnlocked = Profile().Game.IsTrapUnlocked(type);
        auto& button = _trapButtons->Row<AvailableTrapButton>(i);
        button.Show(type);
        button.SetLocked(!isUnlocked);
        button.SetLevel(isUnlocked ? Profile().Upgrade.GetUpgradeLevel(type) : 0);
        // Checked: it is on the belt of the battle that waits. Dim: no gems raise it now.
        const int raise = TrapMastery::NextPrice(type);
        // A price of 0 or less means that no further level is for sale, which dims the button just
        // as too few gems do.
        button.SetDim(isUnlocked && (raise <= 0 || raise > TrapMastery::Gems()));
        button.SetChecked(GameManager::Instance() && Contains(Profile().Stage.Deck(), type));
        const int gems = DataManager::GetTrapData(type)->UnlockCost;
        if (!isUnlocked && gems > 0)
            button.SetPrice(gems, gems <= TrapMastery::Gems());
        else
            button.HidePrice();
        // The selected trap stands out only while its details are seen; that goes before the mark
        // of an ascension.
        button.SetRarity(type == _currentTrapType && _detail->IsSelfActive() ? "epic"
                         : Profile().Game.IsAscensionUpgraded(type)          ? "legendary"
                                                                             : "common");
    }
}

void MasteryPage::ShowHeroTile(AvailableTrapButton& tile)
{
    const bool isChosen = _currentHeroSkillOwnerType != HeroSkillOwnerType::Count;
    // Count leads clicks on this tile to the choice of heroes, in OnClickTrapButton.
    tile.Show(TrapType::Count);
    // The row may have shown a locked trap with a price before, so lock and price are reset
    // explicitly.
    tile.SetLocked(false);
    tile.SetInteractable(true);
    tile.HidePrice();
    tile.SetIcon(SerializedSprite(HeroUpgradeWindow::PictureOf(
        isChosen ? _currentHeroSkillOwnerType : HeroSkillOwnerType::Familiar)));
    tile.SetLevel(Profile().HelperLevel());
    tile.SetRarity(isChosen ? "epic" : "rare");
}

void MasteryPage::ShowNumbers(bool isUnlocked)
{
    // Without a trap, as with an empty list, the texts and buttons stay untouched.
    const TrapData* trap = DataManager::GetTrapData(_currentTrapType);
    if (!trap)
        return;
    _title->SetText(TextManager::GetText(trap->Name));

    const int level = Profile().Upgrade.GetUpgradeLevel(_currentTrapType);
    std::string labels, numbers;
    // Labels and numbers get one line each per entry, so that the two texts stay side by side. A
    // locked trap has no numbers here and shows its description in place of the labels.
    if (isUnlocked)
        for (const MasteryNumber& number : MasteryTexts::Of(_currentTrapType, level))
        {
            labels += number.Label + "\n";
            numbers += number.Now;
            if (!number.Next.empty())
                numbers += " › ^C9FE56EFF" + number.Next + "^R";
            numbers += "\n";
        }
    _labels->SetText(isUnlocked ? labels : TextManager::GetText(trap->Desc));
    _numbers->SetText(numbers);
    _price->SetText(isUnlocked ? Format("${0:#,0}", PriceOf(_currentTrapType)) : std::string());

    // Bought levels and bonus are told apart: 7 bought with a bonus of 2 reads 7+2. Only bought
    // ones can be taken back, and the button for it appears from the second one on.
    const int bought = Profile().Upgrade.GetRealUpgradeLevel(_currentTrapType);
    const int bonus = TrapMastery::BonusLevel(_currentTrapType);
    const int price = TrapMastery::NextPrice(_currentTrapType);
    _level->SetText(!isUnlocked  ? std::string()
                    : bonus == 0 ? std::to_string(bought)
                                 : Format("{0}^C9FE56EFF+{1}^R", bought, bonus));
    _minusButton->GetObject().SetActive(isUnlocked && bought > 1);
    // No price hides the button, too few gems merely disable it, so the player still sees what the
    // next level costs.
    _plusButton->GetObject().SetActive(isUnlocked && price > 0);
    _plusButton->SetInteractable(price <= TrapMastery::Gems());
    _plusButton->SetText(TextManager::Count("@UI_MasteryCost", price));
    _unlockButton->GetObject().SetActive(!isUnlocked && trap->UnlockCost > 0);
    _unlockButton->SetText(TextManager::Count("@UI_Mastery_Unlock", trap->UnlockCost));
}

// What was open once can still be read when the level has gone down.
void MasteryPage::ShowTraits(bool isUnlocked)
{
    const TrapData* trap = DataManager::GetTrapData(_currentTrapType);
    const UserUpgradeProfile& upgrade = Profile().Upgrade;
    // A locked trap counts as level 0, which empties its gauges.
    const int level = isUnlocked ? upgrade.GetUpgradeLevel(_currentTrapType) : 0;
    const int highest = HighestLevel(_currentTrapType);
    for (int tier = 1; tier <= std::ssize(_tiers); ++tier)
    {
        const auto at = static_cast<std::size_t>(tier - 1);
        const int openLevel = tier * LevelsPerTier;
        // The highest level decides what can be read, the present one what can be taken. With five
        // levels per tier, a trap that fell from 10 to 7 keeps tier 2 uncovered, but its traits
        // are passed on as unavailable, since 7 < 10.
        const bool isKnown = isUnlocked && highest >= openLevel;
        // Refresh can come while a cover still breaks; opening it then would cut that short.
        if (!isKnown)
            _covers[at]->Close(openLevel);
        else if (!_covers[at]->IsBreaking())
            _covers[at]->Open();
        for (int i = 0; i < TraitsPerTier; ++i)
        {
            auto& button = _tiers[at]->Row<TraitSelectButton>(i);
            // A tier may have fewer traits than places; the rest are hidden, and there is no data
            // to set.
            const TrapTraitData* trait = trap ? trap->GetTraitData(tier, i) : nullptr;
            button.GetObject().SetActive(isKnown && trait);
            if (!trait)
                continue;
            button.SetData(*trait, level < openLevel);
            button.SetHighlight(upgrade.GetSelectedTrait(_currentTrapType, tier - 1) == i);
        }
    }
    const auto reached = static_cast<float>(level);
    // _shownLevel is where the gauges stand, even in the middle of a fill, so a new fill goes on
    // from there without a jump. A negative one, set by SelectTrap, shows the level at once.
    StopRoutine(_filling);
    if (_shownLevel < 0)
        ShowGauges(reached);
    else if (reached != _shownLevel)
        _filling = StartRoutine(Coroutine_FillGauges(_shownLevel, reached));
}

// One for each tier, one after the other.
void MasteryPage::ShowGauges(float level)
{
    _shownLevel = level;
    for (const Ref<UIProgressBar>& gauge : _gauges)
    {
        // With five levels per tier, level 7 fills the first gauge (7 / 5 is cut to 1), the second
        // to 2 / 5 = 0.4, and leaves the third at 0, as -3 remains. The level is a float, so the
        // division keeps its fraction.
        gauge->SetValue(std::clamp(level / LevelsPerTier, 0.f, 1.f));
        level -= LevelsPerTier;
    }
}

Routine MasteryPage::Coroutine_FillGauges(float from, float to)
{
    constexpr float Duration = 0.3f; // seconds
    // Each frame goes through ShowGauges and so updates _shownLevel, which ShowTraits relies on
    // when it interrupts the fill.
    for (Passage way(Time::Real, Duration); way.GoesOn(); co_await NextFrame())
        ShowGauges(Lerp(from, to, EaseOut(way)));
}

void MasteryPage::ShowCharms(bool isUnlocked)
{
    const UserUpgradeProfile& upgrade = Profile().Upgrade;
    for (int i = 0; i < Charms; ++i)
    {
        auto& button = _charmButtons->Row<UISlot>(i);
        // Not every trap has a charm for each place; a place without one is hidden.
        const CharmData* charm = DataManager::GetTrapCharmData(_currentTrapType, i);
        button.GetObject().SetActive(isUnlocked && charm);
        if (!charm)
            continue;
        button.SetIcon(SerializedSprite("UI/" + charm->Icon()));
        button.SetLocked(!upgrade.IsCharmUnlocked(_currentTrapType, i));
        button.SetRarity(upgrade.GetActiveCharm(_currentTrapType) == i ? "legendary" : "common");
    }
}

void MasteryPage::Explain(const std::string& title, const std::string& text)
{
    _explainedTitle->SetText(title);
    _explanation->SetText(text);
}

// What one would get for the gems, and whether to wait is cheaper.
void MasteryPage::ExplainLocked()
{
    // With no trap selected there is neither a price nor a stage to tell.
    if (_currentTrapType == TrapType::Count)
        return;
    // The numbers are those of level 1, the first that the trap would have.
    Explain(FreeWith(_currentTrapType), Format("${0:#,0}   ", PriceOf(_currentTrapType)) +
                                            MasteryTexts::InOneLine(_currentTrapType, 1));
}

void MasteryPage::ExplainCharm(int index)
{
    const CharmData* charm = DataManager::GetTrapCharmData(_currentTrapType, index);
    if (!charm)
        return;
    const UserUpgradeProfile& upgrade = Profile().Upgrade;
    // An ascended trap can have another description for the same charm.
    std::string text = TextManager::GetText(
        charm->EffectiveDesc(Profile().Game.IsAscensionUpgraded(_currentTrapType)));
    if (const std::string price = charm->PriceText(); !price.empty())
        text += "\n" + price;
    // An unlocked charm tells whether it is equipped or can be clicked; a locked one tells where
    // it is found.
    if (upgrade.IsCharmUnlocked(_currentTrapType, index))
        text += "\n^C9FE56EFF" +
                TextManager::GetLocalizedText(upgrade.GetActiveCharm(_currentTrapType) == index
                                                  ? "@UI_Equipped"
                                                  : "@UI_ClickToEquip") +
                "^R";
    else
        text += "\n^CFF9999FF" + GetCharmUnlockText(*charm) + "^R";
    Explain(TextManager::GetText(charm->Name()), text);
}

std::string MasteryPage::GetCharmUnlockText(const CharmData& charm)
{
    // Where locked things aren't shown, there is no hint at their place either.
    if (!Profile().Belongings().ShowsLocked())
        return {};
    for (const UnlockCondition& condition : charm.UnlockConditions)
    {
        // The vault counts only if the condition names neither a stage nor a purchase. With a
        // purchase alone the stage stays empty, and the shop is named below; with both, the stage
        // is.
        const std::string& stage = condition.Stage.empty() && condition.Purchase.empty()
                                       ? condition.StageVault
                                       : condition.Stage;
        // The first condition that names a place wins; those after it aren't mentioned.
        if (!stage.empty() || !condition.Purchase.empty())
            return TextManager::Format("@UI_Charm_UnlockedIn",
                                       TextManager::GetLocalizedText(
                                           stage.empty() ? "@UI_Shop" : "@Map_" + stage + "_Name"));
    }
    // No condition names a place, so the hint stays empty.
    return {};
}
