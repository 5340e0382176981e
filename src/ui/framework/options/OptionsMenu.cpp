/*
 * Builds the rows of settings from one table and connects them, the sound controls, the display
 * and language choosers and the folder buttons to their managers. Toggles and volumes are written
 * at once, and OptionManager::Changed draws them again. Display and language are first only
 * selected; their apply buttons keep the choice, mark it as due and call Apply. Outside a battle
 * that sets it and reloads the scene, while in a battle the mark waits until SceneEnding calls
 * SetSavedSettings.
 */
#include "ui/framework/options/OptionsMenu.h"

#include "data/options/OptionManager.h"
#include "data/texts/Lists.h"
#include "data/texts/LocalizedTextMesh.h"
#include "engine/audio/Music.h"
#include "engine/core/Log.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/services/System.h"
#include "engine/storage/Files.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIScrollBar.h"
#include "engine/ui/UITabs.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/options/EraseQuestion.h"
#include "ui/framework/options/KeySettingWindow.h"
#include "ui/framework/options/UIChooser.h"
#include "ui/framework/transitions/SceneTransition.h"

COMPONENT(OptionsMenu, UIWindow, _groups, _languages, _tabs, _explanation, _bgmScrollBar,
          _sfxScrollBar, _bgmToggleButton, _sfxToggleButton, _resolution, _fullScreenMode,
          _displayApply, _languageApply, _keys, _openLog, _openSave, _progressReset);

// Rows of the groups, in the order in which they stand there.
struct OptionsMenu::Setting
{
    // Index into _groups, and the place of the tab as well.
    int Group;
    std::string_view Name; // of its text: "@UI_Options_" and this
    // Follows "@UI_Options_Desc_"; empty if the row has no explanation.
    std::string_view Description;
    bool (*IsOn)();
    void (*Set)(bool);
    const Switch* Others = nullptr; // in place of the two before
};

namespace
{
// The order must match the template's _groups and tabs, because these values index both.
// GroupCount ends the loop over the groups and is no group itself.
enum Group { Audio, Video, Gameplay, Control, GroupCount };
// Must be the scene that BattleRoad::EnterAgain calls, or IsInBattle no longer notices a battle.
constexpr std::string_view BattleScene = "GamePlay";

std::string KeyOf(Window::Mode mode) { return "@UI_" + std::string(NameOf(mode)); }

// Plays the other one of two lists, if one of them is playing.
void SwitchMusic(std::string_view plain, std::string_view other, bool isOther)
{
    // With "Title" playing, switching SantaMode on starts "Title_SantaMode", and switching it off
    // goes back. If neither list of the pair is playing, the music is left alone.
    const std::string& now = Music::Connection();
    if (now != plain && now != other)
        return;
    const std::string_view next = isOther ? other : plain;
    // The random bound stays at least 1, even for a list without tracks.
    Music::Play(next, Looks::Random().Next(std::max(Music::TrackCount(next), 1)));
}
} // namespace

// The rows appear in this order within their group. MuteAmbient is turned round: on means that it
// isn't muted. ParticleLevel has more values than a toggle can show: any level above 0 counts as
// on, but switching writes 2 or 0, so a level of 1 that is switched off and on again becomes 2.
// Entries with null functions must name a Switch, which is looked at first.
const OptionsMenu::Setting OptionsMenu::Settings[] = {
    {Audio, "MuteAmbient", "", [] { return !OptionManager::IsMuteAmbient(); },
     [](bool isOn) { OptionManager::SetMuteAmbient(!isOn); }},
    {Audio, "IncludeLegacyMusic", "", OptionManager::IncludeLegacyMusic,
     [](bool isOn) {
         OptionManager::SetIncludeLegacyMusic(isOn);
         SwitchMusic("StageBGM", "StageBGMIncludingLegacy", isOn);
     }},
    {Audio, "SantaMode", "", OptionManager::SantaMode,
     [](bool isOn) {
         OptionManager::SetSantaMode(isOn);
         SwitchMusic("Title", "Title_SantaMode", isOn);
     }},

    {Video, "FPS60Cap", "", OptionManager::FPS60Cap, OptionManager::SetFPS60Cap},
    {Video, "UseBloomFilter", "", OptionManager::UseBloomFilter, OptionManager::SetUseBloomFilter},
    {Video, "VSync", "", OptionManager::VSync, OptionManager::SetVSync},
    {Video, "ShowLiquid", "", OptionManager::ShowLiquid, OptionManager::SetShowLiquid},
    {Video, "PhysicalVSync", "", OptionManager::PhysicalVSync, OptionManager::SetPhysicalVSync},
    {Video, "UseWeatherEffect", "", OptionManager::UseWeatherEffect,
     OptionManager::SetUseWeatherEffect},
    {Video, "PixelPerfectMode", "", OptionManager::PixelPerfectMode,
     OptionManager::SetPixelPerfectMode},
    {Video, "ParticleLevel", "", [] { return OptionManager::ParticleLevel() > 0; },
     [](bool isOn) { OptionManager::SetParticleLevel(isOn ? 2 : 0); }},
    {Video, "UnitSubtitles", "", OptionManager::UnitSubtitles, OptionManager::SetUnitSubtitles},
    {Video, "UseScreenshake", "", OptionManager::UseScreenshake, OptionManager::SetUseScreenshake},

    {Gameplay, "PauseOnBarricadeDestruction", "BarricadePause",
     OptionManager::PauseOnBarricadeDestruction, OptionManager::SetPauseOnBarricadeDestruction},
    {Gameplay, "StopAttackingObstacle", "StopAttackingObstacle",
     OptionManager::StopAttackingObstacle, OptionManager::SetStopAttackingObstacle},
    {Gameplay, "SetSpawnerRallyPointAutomatically", "SetSpawnerRallyPointAutomatically",
     OptionManager::SetSpawnerRallyPointAutomatically,
     OptionManager::SetSetSpawnerRallyPointAutomatically},
    {Gameplay, "ShowItemDropEffect", "", OptionManager::ShowItemDropEffect,
     OptionManager::SetShowItemDropEffect},
    {Gameplay, "ShowCostOnTrapBelt", "ShowCostOnTrapBelt", OptionManager::ShowCostOnTrapBelt,
     OptionManager::SetShowCostOnTrapBelt},
    {Gameplay, "SkipLevelUpNotification", "", OptionManager::SkipLevelUpNotification,
     OptionManager::SetSkipLevelUpNotification},
    {Gameplay, "ShowBountyAndXP", "ShowBountyAndXP", OptionManager::ShowBountyAndXP,
     OptionManager::SetShowBountyAndXP},
    {Gameplay, "DataCollection", "", nullptr, nullptr, &DataCollection},
    {Gameplay, "ShowDamage", "ShowDamage", OptionManager::ShowDamage, OptionManager::SetShowDamage},
    {Gameplay, "ShowHints", "", nullptr, nullptr, &Hints},

    {Control, "KeepGameSpeedOnUnpause", "", OptionManager::KeepGameSpeedOnUnpause,
     OptionManager::SetKeepGameSpeedOnUnpause},
    {Control, "FocusCameraOnBuild", "", OptionManager::FocusCameraOnBuild,
     OptionManager::SetFocusCameraOnBuild},
};

// Handlers are added the first time only, since adding them again would make each click count
// twice. The connecting comes before the showing, because ConnectRows fills _rows, ConnectDisplay
// sets the selection and ConnectLanguages fills _languageTypes, which the calls below read.
void OptionsMenu::OnInitialize(bool isFirstTime)
{
    if (isFirstTime)
    {
        ConnectRows();
        ConnectSound();
        ConnectDisplay();
        ConnectLanguages();
        ConnectFolders();
        _tabs->Chosen.Add(this, [this](int) { Explain(""); });
        OptionManager::Changed.Add(this, [this] { ShowSettings(); }); // a key may mute all as well
        // This carries out what was put off in a battle, however the scene comes to end.
        GetObject().GetWorld().SceneEnding.Add(this, [this] { SetSavedSettings(); });
    }
    // Chosen isn't to be raised here, so the explanation is reset by hand in the next line.
    _tabs->Choose(Audio, Notify::No);
    Explain("");
    ShowSettings();
    ShowDisplay();
    // A language that still waits for the end of the battle goes before the one spoken now, so the
    // player finds his own choice again.
    SetLanguageItem(_languageAfterGame.value_or(TextManager::Language()));
}

bool OptionsMenu::IsInBattle() const { return GetObject().GetWorld().SceneName() == BattleScene; }

void OptionsMenu::Tell(const std::string& message)
{
    MessageBox::CreateMessageBox(message, *GetObject().Parent(), "@UI_Confirm", {});
}

void OptionsMenu::ReloadScene()
{
    World& world = GetObject().GetWorld();
    world.ChangeScene(world.SceneName());
}

// ---------------------------------------------------------------------------------------- rows

void OptionsMenu::ConnectRows()
{
    // The same test counts the rows and fills them, so the row count and next always agree.
    // Without a Set in DataCollection, for example, its row is left out and ShowDamage moves from
    // place 8 to place 7. This is decided once, when the menu is first initialized; a Switch that
    // is filled later gets no row.
    for (int group = 0; group < GroupCount; ++group)
    {
        const auto isHere = [&](const Setting& setting) {
            return setting.Group == group && (!setting.Others || setting.Others->Set);
        };
        UILayoutGroup& rows = *_groups[static_cast<std::size_t>(group)];
        rows.SetRowCount(static_cast<int>(std::ranges::count_if(Settings, isHere)));
        int next = 0;
        for (const Setting& setting : Settings)
        {
            if (!isHere(setting))
                continue;
            Object& object = rows.Row(next++);
            object.SetName(std::string(setting.Name));
            auto& button = *object.GetComponent<UIToggle>();
            button.SetText("@UI_Options_" + std::string(setting.Name));
            // The reference may be kept, because it points into the static table and not at a
            // local copy.
            button.Toggled.Add(this, [this, &setting](bool isOn) { OnToggle(setting, isOn); });
            // "BarricadePause" becomes "@UI_Options_Desc_BarricadePause". An empty one stays
            // empty, and Explain then treats the row as if nothing were pointed at.
            const std::string description =
                setting.Description.empty()
                    ? ""
                    : "@UI_Options_Desc_" + std::string(setting.Description);
            button.HoverBegan.Add(this, [this, description] { Explain(description); });
            button.HoverEnded.Add(this, [this] { Explain(""); });
            _rows.push_back({&setting, &button});
        }
    }
}

// Where nothing is pointed at, the picture's page tells how the game is seen now.
void OptionsMenu::Explain(const std::string& description)
{
    const Window* window = Window::Instance();
    // A description goes before all else. Without one, the text is cleared unless the picture's
    // page is open and there is a window to ask.
    if (!description.empty() || !window || _tabs->Current() != Video)
        return _explanation->SetText(description);
    std::string now =
        TextManager::Format("@UI_CurrentResolution", std::to_string(window->Width()),
                            std::to_string(window->Height())); // "1920", and not "1,920"
    AddToList(now, TextManager::GetLocalizedText(KeyOf(window->GetMode())));
    _explanation->SetText(std::move(now));
}

// Runs for the player's own toggles, as ShowSettings sets them without notice. The choice is
// stored first; the notice on data collection only informs and comes only when it is switched on.
void OptionsMenu::OnToggle(const Setting& setting, bool isOn)
{
    (setting.Others ? setting.Others->Set : setting.Set)(isOn);
    if (setting.Others == &DataCollection && isOn)
        MessageBox::CreateMessageBox("@UI_DataCollectionNotice", *GetObject().Parent(), "@UI_OK",
                                     {});
}

// Everything is set with Notify::No. Otherwise showing a value would run the handler that stores
// it, and a change stored there could lead back here through Changed. A Switch with a row needs
// its IsOn too, since it is called without a test.
void OptionsMenu::ShowSettings()
{
    for (const Row& row : _rows)
        row.Button->SetToggled(row.Shows->Others ? row.Shows->Others->IsOn() : row.Shows->IsOn(),
                               Notify::No);
    _bgmScrollBar->SetValue(OptionManager::VolumeBGM(), Notify::No);
    _sfxScrollBar->SetValue(OptionManager::VolumeSFX(), Notify::No);
    _bgmToggleButton->SetToggled(!OptionManager::IsMuteBGM(), Notify::No);
    _sfxToggleButton->SetToggled(!OptionManager::IsMuteSFX(), Notify::No);
}

void OptionsMenu::ConnectSound()
{
    _bgmScrollBar->Changed.Add(this, OptionManager::SetVolumeBGM);
    _sfxScrollBar->Changed.Add(this, OptionManager::SetVolumeSFX);
    // The button says that the sound is on, the option that it is mute; hence the negation here
    // and in ShowSettings.
    _bgmToggleButton->Toggled.Add(this, [](bool isOn) { OptionManager::SetMuteBGM(!isOn); });
    _sfxToggleButton->Toggled.Add(this, [](bool isOn) { OptionManager::SetMuteSFX(!isOn); });
}

// -------------------------------------------------------------------------------------- display

void OptionsMenu::ConnectDisplay()
{
    // Done only once, so a size that was picked but not applied is still selected when the menu is
    // opened again. Without a window, the defaults of Display stay.
    if (const Window* window = Window::Instance())
        _selectedDisplay = {{window->Width(), window->Height()}, window->GetMode()};
    _resolution->Stepped.Add(this, [this](int step) { StepResolution(step); });
    _fullScreenMode->Stepped.Add(this, [this](int step) { StepMode(step); });
    _displayApply->Clicked.Add(this, [this] { OnClickDisplayApply(); });
}

// The next one of a list, round and round; from a value that isn't there, to the first.
template <class List, class T> static T Next(const List& list, const T& value, int step)
{
    // Adding count keeps the sum from going below zero for a step of -1: in a list of 3, place 0
    // leads to (0 - 1 + 3) % 3 = 2, and place 2 with a step of 1 leads to 0. A value that isn't
    // found has place == count and gives the first entry, whichever way the step goes. An empty
    // list gives the value back, which also avoids a division by zero.
    const int count = static_cast<int>(std::size(list));
    const auto found = std::find(std::begin(list), std::end(list), value);
    if (count == 0)
        return value;
    const int place = static_cast<int>(found - std::begin(list));
    return list[static_cast<std::size_t>(place == count ? 0 : (place + step + count) % count)];
}

void OptionsMenu::StepResolution(int step)
{
    Cell& resolution = _selectedDisplay.Resolution;
    resolution = Next(OptionManager::Resolutions(), resolution, step);
    ShowDisplay();
}

void OptionsMenu::StepMode(int step)
{
    auto& [resolution, mode] = _selectedDisplay;
    // Must be asked before the mode changes. A resolution that is the usual one of the old mode
    // follows to that of the new mode; a different one stays.
    const bool isUsual = resolution == OptionManager::UsualResolution(mode);
    mode = Next(OptionManager::FullScreenModes, mode, step);
    if (isUsual) // else he has chosen one
        resolution = OptionManager::UsualResolution(mode);
    ShowDisplay();
}

void OptionsMenu::ShowDisplay()
{
    const auto& [resolution, mode] = _selectedDisplay;
    // Column holds the width and Row the height.
    _resolution->Show(Format("{0} × {1}", resolution.Column, resolution.Row));
    _fullScreenMode->Show(KeyOf(mode));
}

void OptionsMenu::OnClickDisplayApply()
{
    const Window* window = Window::Instance();
    if (!window)
        return;
    OptionManager::KeepDisplay(_selectedDisplay.Resolution, _selectedDisplay.Mode);
    // Compared with the window as it is, not with the last choice. Who applies another size in a
    // battle and then the present one again clears the mark, and nothing changes when the scene
    // ends.
    _isDisplayDue =
        _selectedDisplay != Display{{window->Width(), window->Height()}, window->GetMode()};
    if (_isDisplayDue)
        Apply();
}

// What was chosen is kept already.
void OptionsMenu::Apply()
{
    // The marks stay set here, and SceneEnding finds them later.
    if (IsInBattle())
        return Tell("@UI_Option_Apply_AfterGame");
    // Set before the reload, so that the new scene starts with them. Both marks are handled,
    // whichever button was clicked.
    SetSavedSettings();
    ReloadScene();
}

void OptionsMenu::SetSavedSettings()
{
    // Each mark is cleared as it is read, so the call from SceneEnding after Apply's reload does
    // nothing more. The selection isn't read here: what the player merely browsed since then has
    // no effect.
    if (std::exchange(_isDisplayDue, false))
        OptionManager::RecallDisplay();
    if (const auto language = std::exchange(_languageAfterGame, std::nullopt))
        TextManager::Speak(*language);
}

// ------------------------------------------------------------------------------------- language

void OptionsMenu::ConnectLanguages()
{
    // Row i stands for _languageTypes[i], here and in SetLanguageItem, so the two must keep the
    // same length and order.
    _languageTypes = TextManager::AvailableLanguageList();
    _languages->SetRowCount(static_cast<int>(_languageTypes.size()));
    for (int i = 0; i < _languages->RowCount(); ++i)
    {
        const LanguageType type = _languageTypes[static_cast<std::size_t>(i)];
        auto& button = _languages->Row<UIToggle>(i);
        button.GetObject().SetName(std::string(NameOf(type)));
        auto& name = *button.GetObject().GetInChildren<LocalizedTextMesh>();
        // Each language is named in its own tongue, so its row needs the font of that language and
        // not of the one spoken now.
        LocalizedTextMesh::SetTextMeshFontToSpecificLanguage(name, type);
        name.SetText(TextManager::GetLocalizedText("@UI_LanguageName", type));
        button.Clicked.Add(this, [this, type] { SetLanguageItem(type); });
    }
    _languageApply->Clicked.Add(this, [this] { OnClickLanguageApply(); });
}

void OptionsMenu::SetLanguageItem(LanguageType type)
{
    // Only selects. The rows work as one choice: that of the given type is switched on and the
    // others off, without notice.
    _selectedLanguageType = type;
    for (int i = 0; i < _languages->RowCount(); ++i)
        _languages->Row<UIToggle>(i).SetToggled(_languageTypes[static_cast<std::size_t>(i)] == type,
                                                Notify::No);
}

void OptionsMenu::OnClickLanguageApply()
{
    TextManager::KeepLanguage(_selectedLanguageType);
    // An earlier choice that still waits is withdrawn first. If the player returns to the language
    // spoken now, nothing is left to do when the battle ends.
    _languageAfterGame.reset();
    if (_selectedLanguageType == TextManager::Language())
        return;
    _languageAfterGame = _selectedLanguageType;
    Apply();
}

// --------------------------------------------------------------------------- keys, folders, reset

static void OpenFolder(const std::filesystem::path& folder, std::string_view what)
{
    // A missing folder is only logged, not created. The text in what serves the log alone; both
    // buttons open the same folder.
    if (!Files::Exists(folder))
        LogWarning("{} folder not found: {}", what, folder.string());
    else if (LogInfo("Opening folder: {}", folder.string()); !System::OpenFolder(folder))
        LogError("Failed to open folder: {}. Error: nothing here can show it", folder.string());
}

void OptionsMenu::ConnectFolders()
{
    _keys->Clicked.Add(this, [this] {
        // Made at the first click and then kept. It stands beside this menu under the same parent,
        // not inside it.
        if (!_keySettingWindow)
            _keySettingWindow = Spawn<KeySettingWindow>("KeySettingWindow", *GetObject().Parent());
        _keySettingWindow->ShowWindow();
    });
    _openLog->Clicked.Add(this, [] { OpenFolder(Files::PersistentFolder(), "Player.log"); });
    _openSave->Clicked.Add(this, [] { OpenFolder(Files::PersistentFolder(), "Save file"); });
    _progressReset->Clicked.Add(this, [this] { AskToErase(*GetObject().Parent()); });
}
