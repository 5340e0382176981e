/*
 * Runs the title menu: it reads what the save slots hold, shows them as rows and sends the chosen
 * one into a battle, the map or a run. Start fills _slotInfos, _nextStages, _haveRuns and
 * _areNewToRuns through ReadSlots, and Select then makes one slot current and loads its profile.
 * ShowSlots draws from these arrays and _currentSlotIndex, and has to run after a change to
 * either. The ways into play, GoToStage and GoToRoguelike, both pass OpenSlot first.
 */
#include "scenes/title/TitleManager.h"

#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/texts/Lists.h"
#include "data/texts/LocalizedTextMesh.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Audio.h"
#include "engine/audio/Music.h"
#include "engine/input/Input.h"
#include "engine/program/Program.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "engine/storage/Files.h"
#include "engine/storage/FolderClaim.h"
#include "engine/storage/Preferences.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "online/CloudImportWindow.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/world/CampaignRoad.h"
#include "roguelike/KitSelectionWindow.h"
#include "scenes/title/SavedModes.h"
#include "scenes/title/TitleNewGameSubMenu.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/options/EraseQuestion.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"
#include "worldmap/board/WorldMapCamera.h"

COMPONENT(TitleManager, Component, _continueButton, _newGameButton, _restoreButton, _optionsButton,
          _creditsButton, _quitButton, _cloudButton, _slots, _windows);

void TitleManager::Start()
{
    DataManager::Init();
    UserProfile::InitForTitle();
    WorldMapCamera::ForgetPlace(); // another slot has another map
    Music::Play(OptionManager::SantaMode() ? "Title_SantaMode" : "Title");

    Connect(*_continueButton, [this] { OnClickContinue(); });
    Connect(*_newGameButton, [this] { OnClickNewGame(); });
    Connect(*_restoreButton, [this] { Restore(); });
    Connect(*_creditsButton, [this] { Leave("Credits"); });
    Connect(*_quitButton, [this] { OnClickQuitGame(); });
    Connect(*_optionsButton, [this] {
        // The window is made at the first click and kept. Without the template the click only
        // makes its sound.
        if (!_options && Template::Find("OptionsMenu"))
            _options = Spawn<UIWindow>("OptionsMenu", *_windows);
        if (_options)
            _options->ShowWindow();
    });

    CloudManager::Init();
    _cloudButton->GetObject().SetActive(CloudManager::IsCloudAvailable());
    Connect(*_cloudButton, [this] {
        if (!_copies)
            _copies = Spawn<CloudImportWindow>("CloudImportWindow", *_windows);
        _copies->ShowWindow(_currentSlotIndex);
    });

    // Reading loads each slot in turn into the one shared profile, so at its end the last slot's
    // data lies there. Select further down has to follow, to load the slot that is chosen.
    ReadSlots();
    _slots->SetRowCount(static_cast<int>(_slotInfos.size()));
    for (int slot = 0; slot < _slots->RowCount(); ++slot)
        Connect(_slots->Row<UIButton>(slot), [this, slot] { Select(slot); });
    Select(UserProfile::RecentSlotIndex());
    // The rows' texts are put together here in code, so they have to be written anew in another
    // language.
    TextManager::LanguageChanged.Add(this, [this] { ShowSlots(); });
    WarnOfSecondGame();
    if (std::exchange(Preferences::WereSetAside, false))
        MessageBox::CreateMessageBox("@UI_OptionsSetAside", *_windows, "@UI_Confirm", {});
    // The wish is cleared even if the slot is empty, as the exchange comes first; otherwise it
    // would open the run at some later visit to the title.
    if (std::exchange(KitSelectionWindow::IsWanted, false) && CurrentSlotInfo().Level > 0)
        NewGameSubmenu().BeginRun();
}

// Once: whoever goes on has been told.
void TitleManager::WarnOfSecondGame()
{
    // Static, so the claim is made at the first visit to the title and kept until the program
    // ends; coming back does not claim the folder again.
    static const FolderClaim Saves(Files::PersistentFolder());
    static bool wasTold = false;
    if (Saves.IsRefused() && !std::exchange(wasTold, true))
        MessageBox::CreateMessageBox("@UI_SecondGame", *_windows, "@UI_Quit",
                                     [] { Program::Instance()->Quit(); }, "@UI_PlayAnyway", {});
}

void TitleManager::Connect(UIButton& button, std::function<void()> action)
{
    button.Clicked.Add(this, [action = std::move(action)] {
        OptionManager::PlaySFXTitle("metal_lock");
        action();
    });
}

void TitleManager::ReadSlots()
{
    for (int slot = 0; slot < static_cast<int>(_slotInfos.size()); ++slot)
    {
        UserProfile::SlotInfo& info = _slotInfos[static_cast<std::size_t>(slot)];
        info = UserProfile::GetSlotInfoFromFile(UserProfile::GetSavePath(slot))
                   .value_or(UserProfile::SlotInfo{});
        // Set after reading, since a fresh SlotInfo takes the place of one that the file does not
        // give. ShowSlot picks the row and the picture by this number.
        info.Index = slot;
        // Must come before the next lines: NextStage and IsRoguelikeUnlocked look at the loaded
        // profile and are not told which slot is meant.
        UserProfile::LoadTitleProfilesFromFile(slot);
        _nextStages[static_cast<std::size_t>(slot)] =
            CampaignRoad::NextStage(*UserProfile::Instance());
        const SavedModes saved(UserProfile::GetSavePath(slot));
        _haveRuns[static_cast<std::size_t>(slot)] = !info.IsBroken && saved.HasRoguelikeSaveData();
        _areNewToRuns[static_cast<std::size_t>(slot)] =
            IsRoguelikeUnlocked() && !saved.HasPlayedRoguelikeMode();
    }
}

// Whoever has ascended keeps them, also when he has descended since.
bool TitleManager::IsRoguelikeUnlocked()
{
    const UserGameProfile& game = UserProfile::Instance()->Game;
    return game.Level() >= GameConstants::LevelOfFirstRun || game.DidAscended();
}

bool TitleManager::HasRoguelikeSaveData() const
{
    return _haveRuns[static_cast<std::size_t>(_currentSlotIndex)];
}

const UserProfile::SlotInfo& TitleManager::CurrentSlotInfo() const
{
    return _slotInfos[static_cast<std::size_t>(_currentSlotIndex)];
}

void TitleManager::Select(int slot)
{
    _currentSlotIndex = slot;
    UserProfile::SetRecentSlotIndex(slot); // wherever one goes from here, also in other windows
    UserProfile::LoadTitleProfilesFromFile(slot);
    ShowSlots();
}

void TitleManager::ShowSlots()
{
    const UserProfile::SlotInfo& current = CurrentSlotInfo();
    const bool isUsed = current.Level > 0;
    // Three cases. A broken slot hides Continue, shows Restore and locks New Game. An empty one
    // leaves Continue visible but dead, and New Game becomes the main button and takes its look. A
    // used one has Continue live, and New Game looks like Options.
    _continueButton->GetObject().SetActive(!current.IsBroken);
    _continueButton->SetInteractable(isUsed);
    _restoreButton->GetObject().SetActive(current.IsBroken);
    _newGameButton->SetInteractable(!current.IsBroken);
    _newGameButton->GetObject().FindChild("New")->SetActive(
        !current.IsBroken && _areNewToRuns[static_cast<std::size_t>(_currentSlotIndex)]);
    _newGameButton->IsMain = !isUsed && !current.IsBroken;
    _newGameButton->LookLike(isUsed || current.IsBroken ? *_optionsButton : *_continueButton);
    for (const UserProfile::SlotInfo& info : _slotInfos)
        ShowSlot(info);
}

// Where "Continue" leads.
static std::string StateOf(const UserProfile::SlotInfo& info, const StageData* stage, bool hasRun)
{
    // The order decides. Damage comes first, whatever level was read; then emptiness; then a run,
    // which hides the campaign's place because Continue then opens the choice between both. Only
    // the campaign's place gets the ascension level before it.
    if (info.IsBroken)
        return TextManager::GetLocalizedText("@UI_SaveSlot_Broken");
    if (info.Level < 1)
        return TextManager::GetLocalizedText("@UI_EmptySaveSlot");
    if (hasRun)
        return TextManager::GetLocalizedText("@UI_SaveSlot_Run");
    const std::string place =
        TextManager::GetLocalizedText(stage ? stage->Name : "@UI_SaveSlot_Campaign");
    if (info.AscensionLevel < 1)
        return place;
    std::string state = TextManager::Format("@UI_Ascension_Level", info.AscensionLevel);
    AddToList(state, place);
    return state;
}

void TitleManager::ShowSlot(const UserProfile::SlotInfo& info)
{
    constexpr Color Text = {1, 0.95f, 0.86f, 1}, Soft = {0.72f, 0.68f, 0.85f, 1},
                    Bad = {1, 0.55f, 0.48f, 1};
    struct Face
    {
        const char *Picture, *Frame;
    };
    constexpr Face Faces[] = {{"UI/head_Peasant", "UI/slot_legendary"},
                              {"UI/head_King", "UI/slot_epic"},
                              {"UI/head_Wizard", "UI/slot_rare"},
                              {"UI/head_Knight", "UI/slot_uncommon"},
                              {"UI/head_Druid", "UI/slot_common"}};
    constexpr Face Empty = {"UI/icon_plus", "UI/slot_common"},
                   Broken = {"UI/icon_broken", "UI/slot_common"};

    const bool isPlayed = info.Level > 0 && !info.IsBroken;
    // Faces has five entries and is indexed by the slot's number, so more slots than that need
    // more faces. The number is used only for a played slot.
    const Face& face = info.IsBroken ? Broken : isPlayed ? Faces[info.Index] : Empty;
    Object& row = _slots->Row(info.Index);
    const auto write = [&row](std::string_view child, std::string text, Color color) {
        auto* mesh = row.FindChild(child)->GetComponent<LocalizedTextMesh>();
        mesh->SetText(std::move(text));
        mesh->SetColor(color);
    };
    write("Name", TextManager::Format("@UI_SaveSlotNumber", info.Index + 1),
          info.IsBroken ? Bad
          : isPlayed    ? Text
                        : Soft);
    write("State",
          StateOf(info, _nextStages[static_cast<std::size_t>(info.Index)],
                  _haveRuns[static_cast<std::size_t>(info.Index)]),
          info.IsBroken ? Text : Soft);
    write("Level", isPlayed ? std::to_string(info.Level) : "", {0.56f, 0.76f, 1, 1});
    row.FindChild("Star")->SetActive(isPlayed);
    row.FindChild("Chosen")->SetActive(info.Index == _currentSlotIndex);
    row.FindChild("Picture")->GetComponent<Sprite>()->SetSprite(face.Picture);
    row.FindChild("Frame")->GetComponent<Sprite>()->SetSprite(face.Frame);
}

// ------------------------------------------------------------------------------------- the ways

void TitleManager::Leave(std::string_view scene)
{
    SceneTransition::Transition(GetObject().GetWorld(), scene);
}

// True only when play may begin: no transition is under way and Init has opened the profile. If
// Init fails, Restore takes over. On false the caller has to stop, as the answer is already given
// here.
bool TitleManager::OpenSlot()
{
    if (SceneTransition::IsUnderWay())
        return false;
    if (UserProfile::Init())
        return true;
    Restore();
    return false;
}

void TitleManager::GoToStage()
{
    if (!OpenSlot())
        return;
    World& world = GetObject().GetWorld();
    UserProfile::Instance()->Game.NoteEXPTold(); // the map tells of what is won from now on
    // A slot whose TutorialType is None skips the map and goes straight into the stage Stage_L1.
    if (CurrentSlotInfo().TutorialType == TutorialType::None)
        BattleRoad::Enter(world, *DataManager::GetStageData(GameConstants::Stage_L1));
    else
        BattleRoad::GoToMap(world);
}

void TitleManager::GoToRoguelike(std::string kitIndex, int ascension)
{
    if (!OpenSlot())
        return;
    // Only after OpenSlot, so a slot that does not open, or a second click during the transition,
    // leaves no run reserved.
    RoguelikeRun::ReserveNew(std::move(kitIndex), ascension);
    Leave(BattleRoad::RunMap);
}

void TitleManager::AskForNewGame() { AskToErase(*_windows); }

void TitleManager::OnClickContinue()
{
    if (HasRoguelikeSaveData())
        OpenContinueSubmenu();
    else
        GoToStage();
}

void TitleManager::OpenContinueSubmenu()
{
    // The cards are connected only when the window is made, or each further opening would add a
    // handler and one click would go twice. Their texts are written every time, as another slot
    // may have been chosen meanwhile.
    const bool isNew = !_continueSubmenu;
    if (isNew)
        _continueSubmenu = Spawn<UIWindow>("TitleContinueSubmenu", *_windows);
    const SavedModes saved(UserProfile::GetSavePath(_currentSlotIndex));
    const auto show = [&](std::string_view name, std::string text, auto go) {
        Object& card = *_continueSubmenu->ContentsWindow()->FindChild(name);
        card.FindChild("Information")->GetComponent<LocalizedTextMesh>()->SetText(std::move(text));
        if (isNew)
            Connect(*card.FindChild("Use")->GetComponent<UIButton>(), go);
    };
    show("Run", saved.DescribeRun(), [this] { GoToRoguelike({}, -1); });
    show("Campaign", saved.DescribeCampaign(), [this] { GoToStage(); });
    _continueSubmenu->ShowWindow();
}

void TitleManager::OnClickNewGame()
{
    // An empty slot has nothing to lose and starts at once, on the same road as Continue. For a
    // used one, the question about erasing comes from here only if there is no template for
    // choosing a kit.
    if (CurrentSlotInfo().Level == 0)
        GoToStage();
    else if (Template::Find(TitleNewGameSubMenu::KitSelection))
        NewGameSubmenu().ShowWindow();
    else
        AskForNewGame();
}

TitleNewGameSubMenu& TitleManager::NewGameSubmenu()
{
    if (!_newGameSubmenu)
        _newGameSubmenu = Spawn<TitleNewGameSubMenu>("TitleNewGameSubMenu", *_windows);
    return *_newGameSubmenu;
}

void TitleManager::OnClickQuitGame()
{
    MessageBox::CreateMessageBox("@UI_QuitConfirm", *_windows, "@UI_Yes",
                                 [] { Program::Instance()->Quit(); }, "@UI_Cancel", {});
}

void TitleManager::Update()
{
    // The order of the tests matters: the press is used up even during a transition, and
    // ControllerManager gets it before the question about quitting comes up.
    if (BackNavigationInput::TryConsumePressedThisFrame() && !SceneTransition::IsUnderWay() &&
        !ControllerManager::TryHandleBack())
        OnClickQuitGame();
    // M may be the very key that is being bound, and must not switch the sound then.
    if (ControllerManager::IsWaitingForKey())
        return;
    // Turns the present state round: muted effects are let go, audible ones are held.
    // TitleDemonstration holds them from its Start if it has maps to show.
    if (Input::IsPressed(KeyCode::M)) // the battle behind is silent unless somebody asks for it
        OptionManager::HoldEffects(!Audio::IsMuted(SoundChannel::Effects));
}
