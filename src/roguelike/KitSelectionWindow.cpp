/*
 * Lets the player choose a kit and an ascension level for a new run. On opening, the window fills
 * a row of cards, one for each kit, and shows the details of the first; hovering over an open card
 * shows that kit instead. A click raises Chosen with the kit's index and the level selected at
 * that moment. The slot index given to Show also decides whose run history is read, for the best
 * score and for the history button.
 */
#include "roguelike/KitSelectionWindow.h"

#include "battle/control/economy/BattleEconomy.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/CharmKey.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "roguelike/RoguelikeRunHistoryWindow.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/options/UIChooser.h"
#include "ui/tooltips/ItemSlot.h"
#include "ui/tooltips/texts/StatTexts.h"

#include <algorithm>

namespace
{
// All that is in it, but for the traps: they have a row of their own.
std::vector<ItemFace> ExtrasOf(const RoguelikeKitData& kit)
{
    // Consumables come first, then charms, then relics. Tell explains the last entry, so changing
    // this order changes what it explains.
    std::vector<ItemFace> extras;
    for (ConsumableTrapType consumable : kit.Consumables)
        extras.push_back(ItemFace::Of(consumable));
    for (const std::string& text : kit.Charms)
        if (const auto charm = CharmKey::Parse(text))
            extras.push_back(ItemFace::OfCharm(charm->Trap, charm->Index));
    for (const std::string& relic : kit.RelicIndices)
        extras.push_back(ItemFace::OfRelic(relic));
    return extras;
}

std::vector<ItemFace> TrapsOf(const RoguelikeKitData& kit)
{
    // One face for each trap, without exception; Tell compares its list with the number of traps
    // to find out whether there are extras.
    std::vector<ItemFace> traps;
    for (TrapType trap : kit.TrapTypes)
        traps.push_back(ItemFace::Of(trap));
    return traps;
}

// "portrait_fisherman" is Heroic_Fisherman.
std::string HeroOf(const RoguelikeKitData& kit)
{
    // Without an underscore find gives npos, and adding 1 wraps to 0, so the whole name is kept.
    std::string name = kit.HeroUnit.substr(kit.HeroUnit.find('_') + 1);
    if (name.empty())
        return name;
    name.front() = char(std::toupper(name.front()));
    return TextManager::GetText("@Heroic_" + name + "_Name_1");
}

// What opens it, a line for each.
std::string ConditionOf(const RoguelikeKitData& kit)
{
    if (!kit.UnlockCondition)
        return {};
    const auto& [runs, ascension, winner] = *kit.UnlockCondition;
    std::string text;
    // Each of the three parts may be absent: 0 runs, ascension 0 or an unknown kit add no line.
    if (runs > 0)
        text += TextManager::Count("@UI_Kit_NeedsRuns", runs) + "\n";
    if (ascension > 0)
        text += TextManager::Format("@UI_Kit_NeedsAscension", ascension) + "\n";
    if (const auto* other = RoguelikeDataManager::GetRoguelikeKitData(winner))
        text +=
            TextManager::Format("@UI_Kit_NeedsKit", TextManager::GetLocalizedText(other->Name())) +
            "\n";
    // Each line ends with a break, so the last one is taken off, unless there is no line.
    if (!text.empty())
        text.pop_back();
    return text;
}

std::string Number(int number) { return Format("{0:#,0}", number); }
} // namespace

// The card of one kit. A locked one shows what it takes to open it and a picture of its own, and
// can't be clicked.
class KitItem : public UIButton
{
public:
    void Show(const RoguelikeKitData& kit, bool isLocked)
    {
        _locked->SetActive(isLocked);
        _open->SetActive(!isLocked);
        SetInteractable(!isLocked);
        _condition->SetText(ConditionOf(kit));
        _title->SetText(isLocked ? "" : kit.Name());
        // The locked picture is a separate sprite with the suffix "_locked", so each kit that can
        // be locked needs both.
        if (isLocked)
            _shape->SetSprite("UI/" + kit.Icon() + "_locked");
        else
            _picture->SetSprite("UI/" + kit.Icon());
        // A kit without a hero hides the picture, as there is no sprite to set.
        _hero->GetObject().SetActive(!kit.HeroUnit.empty());
        if (!kit.HeroUnit.empty())
            _hero->SetSprite("UI/" + kit.HeroUnit);
        // Both rows are filled in the same way: traps in one, everything else in the other.
        // Pointers to the rows are paired with the lists so that one loop serves both.
        for (const auto& [row, faces] :
             {std::pair(&_traps, TrapsOf(kit)), {&_extras, ExtrasOf(kit)}})
            (*row)->Fill<UISlot>(faces, [](UISlot& slot, const ItemFace& face) {
                slot.SetIcon(face.Picture);
                slot.SetRarity(face.Rarity);
            });
    }
    static void Describe(Fields& field);

private:
    Ref<Object> _locked, _open;
    Ref<TextMesh> _title, _condition;
    Ref<Sprite> _picture, _shape, _hero;
    Ref<UILayoutGroup> _traps, _extras;
};
COMPONENT(KitItem, UIButton, _locked, _open, _title, _condition, _picture, _shape, _hero, _traps,
          _extras);

COMPONENT(KitSelectionWindow, UIWindow, _kits, _ascension, _ascensionWords, _historyButton,
          _backButton, _icon, _name, _desc, _gold, _life, _anima, _traps, _relicName, _relicText,
          _bestAscension, _bestScore, _relic);

void KitSelectionWindow::Show(int slotIndex)
{
    // Set before the window is shown, because OnInitialize reads the history of this slot.
    _slotIndex = slotIndex;
    ShowWindow();
}

void KitSelectionWindow::OnInitialize(bool isFirstTime)
{
    // These handlers are added, not replaced, so hooking them up at each opening would make one
    // click act several times.
    if (isFirstTime)
    {
        _backButton->Clicked.Add(this, [this] { TryHandleBack(); });
        _historyButton->Clicked.Add(this, [this] {
            // Made at the first click and then kept, beside this window under the same parent.
            if (!_history)
                _history = Spawn<RoguelikeRunHistoryWindow>("RoguelikeRunHistoryWindow",
                                                            *GetObject().Parent());
            _history->ShowWindow(_slotIndex);
        });
        _ascension->Stepped.Add(this, [this](int step) {
            Sound::Play("UI_IngameUpgrade");
            // May ask for a level past either end; SetAscensionLevel clamps it.
            SetAscensionLevel(_selectedAscensionLevel + step);
        });
        // Asked for when it is needed, so the text follows the level selected by then and needs no
        // update at each step.
        _ascensionWords->DescriptionProvider = [this] {
            return GetAscensionEffectsText(_selectedAscensionLevel);
        };
    }
    const UserProfile& player = *UserProfile::Instance();
    // Starts from the ascension of the slot's run, clamped in case it is above what may be chosen
    // now.
    SetAscensionLevel(player.Stage.Run.Ascension);

    const auto kits = RoguelikeDataManager::GetAllRoguelikeKitData();
    _kits->Fill<KitItem>(kits, [&](KitItem& card, const RoguelikeKitData* kit) {
        // A kit without a condition is always open.
        card.Show(*kit,
                  kit->UnlockCondition && !kit->UnlockCondition->IsUnlocked(player.Progress()));
        // The handlers capture the kit's pointer, not the list of kits, which is gone when this
        // method ends.
        card.HoverBegan.Set(this, [this, kit, &card] {
            if (card.IsInteractable())
                Tell(*kit);
        });
        card.Clicked.Set(this, [this, kit] {
            Sound::Play("UI_IngameUpgrade");
            // The level is read at the click, not when the card was filled, so later steps of the
            // chooser count.
            Chosen.Raise(kit->Index, _selectedAscensionLevel);
        });
    });
    // Needs at least one kit. It fills the details before the mouse has touched a card.
    Tell(*kits.front());

    // 0 is a real result, a run completed without ascension, so having completed none gets a dash
    // instead.
    _bestAscension->SetText(player.Stat.RoguelikeRunsCompleted > 0
                                ? std::to_string(player.Stat.RoguelikeMaxAscensionCompleted)
                                : "–");
    const int score = BestScore(); // of a run that was won
    _bestScore->SetText(score > 0 ? Number(score) : "–");
    _historyButton->SetInteractable(!RoguelikeRunHistoryWindow::LogsOf(_slotIndex).empty());
}

// Older games have written it only into the history.
int KitSelectionWindow::BestScore() const
{
    const UserStatProfile& stat = UserProfile::Instance()->Stat;
    int best = stat.RoguelikeMaxScore;
    // The history is read from its file only if the record is empty though a run was completed;
    // otherwise the stored record is enough. Lost runs don't count.
    if (best < 1 && stat.RoguelikeRunsCompleted > 0)
        for (const auto& run : UserStageProfile::LoadRunLogsFromFileStatic(_slotIndex))
            if (run.Victory)
                best = std::max(best, run.TotalScore);
    return best;
}

void KitSelectionWindow::Tell(const RoguelikeKitData& kit)
{
    _icon->SetSprite("UI/" + kit.Icon());
    _name->SetText(kit.Name());
    _desc->SetText(kit.Desc());
    _gold->SetText(Number(kit.StartingGold));
    _life->SetText(Number(kit.StartingLife));
    _anima->SetText(Format("@Skill_Tree_{0}_Name", kit.AnimaTrack));
    // The last thing is explained, the others are named.
    std::vector<ItemFace> things = TrapsOf(kit);
    // Traps first, then extras, so the last entry is an extra whenever there is one.
    std::ranges::copy(ExtrasOf(kit), std::back_inserter(things));
    // With 2 traps and 1 extra the list has 3 entries, more than the traps, and the last is
    // explained. A kit with traps alone gets an empty face, which hides the slot below.
    const ItemFace relic = things.size() > kit.TrapTypes.size() ? things.back() : ItemFace();
    std::string named = HeroOf(kit);
    // Compared by name, so whatever shares the name of the explained thing is left out of the list
    // too. The hero's name, if any, stands first.
    for (const ItemFace& thing : things)
        if (thing.Name != relic.Name)
            AddToList(named, thing.Name);
    _traps->SetText(named);
    _relic->GetObject().SetActive(bool(relic));
    _relic->Show(relic);
    _relicName->SetText(relic.Name);
    _relicText->SetText(relic.Text);
}

// ------------------------------------------------------------------------------------- ascension

int KitSelectionWindow::MaxAscension()
{
    const UserStatProfile& stat = UserProfile::Instance()->Stat;
    // One level above the best completed, up to the game's limit: after completing 3, level 4 may
    // be chosen. Before the first completed run there is just 0.
    return stat.RoguelikeRunsCompleted < 1 ? 0
                                           : std::min(stat.RoguelikeMaxAscensionCompleted + 1,
                                                      BattleEconomy::MaxAscensionLevel);
}

void KitSelectionWindow::SetAscensionLevel(int level)
{
    // The one place where the selected level is set, so the clamp here keeps it between 0 and
    // MaxAscension for the chooser, the tooltip and Chosen.
    _selectedAscensionLevel = std::clamp(level, 0, MaxAscension());
    _ascension->Show(TextManager::Format("@UI_Ascension_Level", _selectedAscensionLevel));
    // At either end the chooser is told that it can't go further that way.
    _ascension->ShowEnds(_selectedAscensionLevel > 0, _selectedAscensionLevel < MaxAscension());
    _ascensionWords->Title = TextManager::Format("@UI_Ascension_Level", _selectedAscensionLevel);
}

std::string KitSelectionWindow::GetAscensionEffectsText(int level)
{
    std::string text;
    // The rules add up: level 3 lists those of 1, 2 and 3, one on a line.
    for (int each = 1; each <= level; ++each)
        for (const std::string& rule : StatTexts::GetAscensionRules(each, true))
            text += rule + "\n";
    // Level 0 has no rules. Returning here also keeps pop_back from running on an empty string,
    // which is undefined.
    if (text.empty())
        return TextManager::GetLocalizedText("@No_Effect");
    text.pop_back();
    return text;
}
