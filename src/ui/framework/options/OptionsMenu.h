// The player's settings, in five groups. A row stores and applies its choice at once. What needs a
// new scene, as another size of the screen does, waits for the end of a battle.
#pragma once

#include "data/texts/TextManager.h"
#include "engine/render/Window.h"
#include "ui/framework/UIWindow.h"

#include <optional>

class KeySettingWindow;
class TextMesh;
class UIChooser;
class UILayoutGroup;
class UIScrollBar;
class UITabs;
class UIToggle;

class OptionsMenu : public UIWindow
{
public:
    // Settings that belong to others, who may not exist: then their rows are hidden.
    struct Switch
    {
        std::function<bool()> IsOn;
        std::function<void(bool)> Set;
    };
    static inline Switch DataCollection, Hints;

    // A size or language that was chosen in a battle. It comes by itself when the scene ends.
    void SetSavedSettings();

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    struct Setting;
    static const Setting Settings[];

    void ConnectRows();
    void ConnectSound();
    void ConnectDisplay();
    void ConnectLanguages();
    void ConnectFolders();
    void ShowSettings();
    void Explain(const std::string& description);
    void OnToggle(const Setting& setting, bool isOn);

    bool IsInBattle() const;
    void Tell(const std::string& message);
    void ReloadScene();
    void Apply();

    void StepResolution(int step);
    void StepMode(int step);
    void ShowDisplay();
    void OnClickDisplayApply();
    void SetLanguageItem(LanguageType type);
    void OnClickLanguageApply();

    // Given by the template: the grids in which the rows of each group stand, and single parts.
    std::vector<Ref<UILayoutGroup>> _groups;
    Ref<UILayoutGroup> _languages;
    Ref<UITabs> _tabs;
    Ref<TextMesh> _explanation;
    Ref<UIScrollBar> _bgmScrollBar, _sfxScrollBar;
    Ref<UIToggle> _bgmToggleButton, _sfxToggleButton;
    Ref<UIChooser> _resolution, _fullScreenMode;
    Ref<UIItem> _displayApply, _languageApply, _keys, _openLog, _openSave, _progressReset;

    struct Row
    {
        const Setting* Shows;
        Ref<UIToggle> Button;
    };
    std::vector<Row> _rows;
    std::vector<LanguageType> _languageTypes; // of the rows
    Ref<KeySettingWindow> _keySettingWindow;

    struct Display
    {
        Cell Resolution;
        Window::Mode Mode = Window::Mode::Windowed;
        bool operator==(const Display&) const = default;
    };
    Display _selectedDisplay;
    LanguageType _selectedLanguageType = LanguageType::English;
    bool _isDisplayDue = false; // after the battle, whatever is looked at since
    std::optional<LanguageType> _languageAfterGame;
};
