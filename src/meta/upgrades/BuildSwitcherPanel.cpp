/*
 * Keeps whole builds in numbered slots, to be saved, looked at and loaded. The current tab of
 * _slots is the one thing that says which slot is meant; saving, loading and Refresh each read it
 * anew. Refresh shows the preset in that slot, or the empty note if there is none. Loading doesn't
 * redraw the panel itself but raises Loaded, so whoever listens has to update what depends on the
 * build.
 */
#include "meta/upgrades/BuildSwitcherPanel.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "data/traps/CharmData.h"
#include "data/traps/TrapData.h"
#include "data/utilities/Counting.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UITabs.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/tooltips/ItemSlot.h"

#include <algorithm>

COMPONENT(BuildSwitcherPanel, Component, _slots, _title, _empty, _contents, _hero, _traps,
          _consumables, _mastery, _sigils, _saveButton, _loadButton);

namespace
{
// A trap that the preset doesn't mention counts as level 1.
int LevelOf(const GamePresetData& preset, TrapType trap)
{
    return ValueIn(preset.UpgradeLevel, trap, 1);
}

// With the traits and the charm that it has there.
ItemFace FaceOf(const GamePresetData& preset, TrapType type)
{
    ItemFace face = ItemFace::Of(type);
    const TrapData* trap = DataManager::GetTrapData(type);
    // Without data there are no traits or charm to add, and the plain face is returned.
    if (!trap)
        return face;
    const auto add = [&face](const std::string& name) {
        face.Text += "\n^CFFCF5CFF" + TextManager::GetText(name) + "^R";
    };
    const auto* traits = preset.TraitSelections.Find(type);
    const int tiers = UserUpgradeProfile::GetTierLevel(LevelOf(preset, type));
    // Tiers count from 1 but the stored choices from 0, so tier 3 reads entry 2. The smaller
    // number limits the loop: with four stored choices and a level that reaches tier 2, two traits
    // are told.
    for (int tier = 1; traits && tier <= std::min(tiers, static_cast<int>(traits->size())); ++tier)
        if (const auto* trait =
                trap->GetTraitData(tier, (*traits)[static_cast<std::size_t>(tier - 1)]))
            add(trait->Name);
    // A trap without an active charm is looked up as -1, and adds nothing if no charm is found.
    if (const CharmData* charm =
            DataManager::GetTrapCharmData(type, ValueIn(preset.ActiveCharms, type, -1)))
        add(charm->Name());
    return face;
}
} // namespace

void BuildSwitcherPanel::Awake()
{
    _slots->Chosen.Add(this, [this](int) {
        Sound::Play("clunk");
        Refresh();
    });
    _saveButton->Clicked.Add(this, [this] { OnClickSave(); });
    _loadButton->Clicked.Add(this, [this] { OnClickLoad(); });
}

void BuildSwitcherPanel::OnClickSave()
{
    // Whatever the slot held before is replaced without a question.
    Profile().Game.SetPreset(_slots->Current(), *GamePresetData::CreateFromCurrentProfile());
    Sound::Play("harpoon_reload");
    Refresh();
}

void BuildSwitcherPanel::OnClickLoad()
{
    const GamePresetData* preset = Profile().Game.GetPreset(_slots->Current());
    // An empty slot has nothing to apply. Refresh also disables the button then, but this test is
    // what protects the dereference.
    if (!preset)
        return;
    // A copy is handed over, so that what is applied doesn't hang on the preset kept in the
    // profile while that profile is being changed.
    Profile().ApplyPreset(GamePresetData(*preset));
    Sound::Play("equip");
    Loaded.Raise();
}

void BuildSwitcherPanel::Refresh()
{
    const GamePresetData* preset = Profile().Game.GetPreset(_slots->Current());
    // Slots count from 0, their titles from 1.
    _title->SetText(TextManager::Format("@UI_BuildSwitcher_Title", _slots->Current() + 1));
    _loadButton->SetInteractable(preset);
    _contents->SetActive(preset);
    _empty->GetObject().SetActive(!preset);
    _hero->GetObject().SetActive(preset && preset->HeroUnit != NoUnit);
    // What an earlier preset has filled in stays as it was, but its parent is inactive by now.
    if (!preset)
        return;
    if (preset->HeroUnit != NoUnit)
        _hero->SetIcon(SerializedSprite(Format("UI/head_{0}", preset->HeroUnit)));
    ShowTraps(*preset);
    ShowMastery(*preset);

    std::vector<ItemFace> sigils;
    for (const std::string& sigil : preset->EquippedSigils)
        if (const ItemFace face = ItemFace::OfSigil(sigil))
            sigils.push_back(face);
    ItemSlot::ShowAll(*_sigils, sigils);
}

void BuildSwitcherPanel::ShowTraps(const GamePresetData& preset)
{
    std::vector<ItemFace> traps, consumables;
    // The boulder used as decoration may be in the deck but isn't listed. Traps and sigils without
    // a face are skipped as well.
    for (const TrapType trap : preset.TrapDeck)
        if (const ItemFace face = FaceOf(preset, trap); face && trap != TrapType::DecorationBoulder)
            traps.push_back(face);
    for (const ConsumableTrapType trap : preset.ConsumableDeck)
        if (const ItemFace face = ItemFace::Of(trap))
            consumables.push_back(face);
    ItemSlot::ShowAll(*_traps, traps);
    ItemSlot::ShowAll(*_consumables, consumables);
}

// Those that have learnt most, and what lies on the belt.
void BuildSwitcherPanel::ShowMastery(const GamePresetData& preset)
{
    constexpr std::size_t Most = 10;
    std::vector<TrapType> traps;
    // Two sources meet here: whether a trap is unlocked comes from the profile as it is now, its
    // level and place in the deck from the preset.
    for (const TrapType trap : GameConstants::OrderedTrapList)
        if (Profile().Game.IsTrapUnlocked(trap) &&
            (LevelOf(preset, trap) > 1 || Contains(preset.TrapDeck, trap)))
            traps.push_back(trap);
    // Being stable, the sort keeps the usual trap order among equals: levels 3, 7, 3 become 7, 3,
    // 3 with the two threes in their old order.
    std::ranges::stable_sort(traps, std::greater(),
                             [&](TrapType trap) { return LevelOf(preset, trap); });
    // The minimum keeps resize from adding blank entries: 14 traps are cut to 10, while 4 stay 4.
    traps.resize(std::min(traps.size(), Most));
    _mastery->Fill<ItemSlot>(traps, [&](ItemSlot& slot, TrapType trap) {
        slot.Show(FaceOf(preset, trap));
        slot.SetCount(std::to_string(LevelOf(preset, trap)));
    });
}
