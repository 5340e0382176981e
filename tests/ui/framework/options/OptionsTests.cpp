/*
 * Drives the option and key windows as a player would, by clicks on items found by path and by fed
 * key events, and compares what the windows show with what OptionManager, TextManager and
 * Preferences hold. Each test starts with options loaded anew and with the real templates, plus
 * two bare scenes that hold just a screen. Options, input, language and templates are static and
 * outlive a world, so the fixture and the tests have to put them back.
 */
#include "../../../engine/storage/OwnFolder.h"

#include "data/options/OptionManager.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/storage/Preferences.h"
#include "engine/storage/Resources.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIToggle.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/options/KeySettingWindow.h"
#include "ui/framework/options/OptionsMenu.h"
#include "ui/framework/widgets/UISlot.h"

#include <gtest/gtest.h>

class OptionWindows : public testing::Test
{
protected:
    OptionWindows()
    {
        // Saves and TheWorld are built before this body runs, so Init finds the folder in place;
        // in the destructor both still live while the options are forgotten.
        OptionManager::Forget();
        OptionManager::Init();
        Input::Reset();
        Template::SetFolders({Resources::Root() / "templates"});
        for (const char* scene : {"GamePlay", "Title"})
            Template::Add(scene, R"({"children": {"Screen": {}}})");
    }
    ~OptionWindows() override
    {
        Template::SetFolders({});
        OptionManager::Forget();
    }

    void Go(const char* scene)
    {
        TheWorld.ChangeScene(scene);
        Wait(2);
    }
    OptionsMenu& Open()
    {
        auto& menu = *Spawn<OptionsMenu>("OptionsMenu", TheWorld.Screen());
        menu.ShowWithoutTransition();
        return menu;
    }
    void Wait(int frames)
    {
        while (frames-- > 0)
        {
            Input::BeginFrame();
            TheWorld.Frame(0.02);
        }
    }
    void Press(KeyCode key)
    {
        InputEvent event{InputEvent::Kind::KeyPressed};
        event.Key = key;
        Input::Feed(event);
        Wait(1);
        event.What = InputEvent::Kind::KeyReleased;
        Input::Feed(event);
        Wait(2);
    }
    // The path has to lead to an object with a UIItem; nothing here checks for null.
    UIItem& Item(const std::string& path) { return *TheWorld.Find(path)->GetComponent<UIItem>(); }

    OwnFolder Saves;
    World TheWorld;
};

// Whatever is stored shows when the window opens, and whatever is clicked is stored.
TEST_F(OptionWindows, EveryRowShowsAndKeepsItsSetting)
{
    int heard = 0;
    OptionManager::Changed.Add(&TheWorld.Lasting(), [&] { ++heard; });
    OptionsMenu& menu = Open();
    const auto rows = menu.ContentsWindow()->GetAllInChildren<UIToggle>(Object::Whose::All);
    // Tabs and language choices are toggles as well. A setting is a toggle directly under a group
    // named Rows, outside Language; its own active flag is asked, which doesn't depend on whether
    // its parents are shown.
    const auto isRow = [](const UIToggle* row) {
        const Object* group = row->GetObject().Parent();
        return row->GetObject().IsSelfActive() && group->Name() == "Rows" &&
               group->Parent()->Name() != "Language";
    };
    std::vector<std::pair<UIToggle*, bool>> before;
    for (UIToggle* row : rows)
        if (isRow(row))
            before.emplace_back(row, row->IsToggledOn());
    EXPECT_EQ(before.size(), 23u);
    for (auto [row, wasOn] : before)
        row->SetToggled(!wasOn);
    EXPECT_EQ(heard, 22); // the particles have an event of their own
    EXPECT_EQ(OptionManager::ParticleLevel(), 0);
    EXPECT_TRUE(OptionManager::SkipLevelUpNotification());

    // Drops the values in memory, so that the reopened window can get them from the storage alone.
    OptionManager::Forget(); // as after a new start
    OptionManager::Init();
    menu.HideWindow();
    menu.ShowWindow();
    for (auto [row, wasOn] : before)
        EXPECT_EQ(row->IsToggledOn(), !wasOn) << row->GetObject().Name();
}

TEST_F(OptionWindows, TellThatAKeyHasMutedTheGame)
{
    OptionsMenu& menu = Open();
    const auto count = [&] {
        const auto toggles = menu.GetObject().GetAllInChildren<UIToggle>();
        return std::ranges::count_if(toggles, &UIToggle::IsToggledOn);
    };
    const auto before = count();
    OptionManager::ToggleMute();
    // The window stays open: two toggles have to follow the key by themselves, and come back with
    // the second call.
    EXPECT_EQ(count(), before - 2);
    OptionManager::ToggleMute();
    EXPECT_EQ(count(), before);
}

TEST_F(OptionWindows, ALanguageChosenInABattleComesAfterIt)
{
    TextManager::SetLanguage(LanguageType::English);
    Go("GamePlay");
    Open();
    Item("OptionsMenu/Contents/Tabs/Tab5").Click();
    Item("OptionsMenu/Contents/Language/Rows/German").Click();
    Item("OptionsMenu/Contents/Language/Apply").Click();
    EXPECT_EQ(TextManager::Language(), LanguageType::English);
    EXPECT_EQ(Preferences::Whole("Language"), int(LanguageType::German)) << "also if he quits now";
    ASSERT_TRUE(MessageBox::CurrentMessageBox());              // which says so
    Item("OptionsMenu/Contents/Language/Rows/French").Click(); // but it isn't applied
    Go("Title");                                               // however the battle was left
    // Leaving applies what was stored by Apply, German, and not the French clicked last.
    EXPECT_EQ(TextManager::Language(), LanguageType::German);
    // The language is static and would stay German for the tests that follow.
    TextManager::SetLanguage(LanguageType::English);
}

TEST_F(OptionWindows, KeysSwapAndCountOnceTheyAreSaved)
{
    auto& window = *Spawn<KeySettingWindow>("KeySettingWindow", TheWorld.Screen());
    window.ShowWithoutTransition();
    const std::string rows = "KeySettingWindow/Contents/List/View/Rows/";
    const auto bind = [&](const std::string& row, KeyCode key) {
        Item(rows + row).Click();
        Press(key);
    };
    // Zoom was on R, so the swap hands R to CallNextWave.
    bind("Zoom/First", KeyCode::E); // which called the next wave
    bind("Pause/First", KeyCode::Space);
    bind("Menu/First", KeyCode::Escape); // calls it off
    bind("Menu/First", KeyCode::F1);
    EXPECT_TRUE(window.IsWindowVisible());
    bind("Cancel/First", KeyCode::M); // whose place Escape doesn't take
    EXPECT_TRUE(TheWorld.Find(rows + "CallNextWave/First/Changed"));
    // Still the old key, as the window keeps its changes to itself until Save is clicked.
    EXPECT_EQ(OptionManager::GetKeyCode(GameKeyType::Zoom, 0), KeyCode::R);
    Item("KeySettingWindow/Contents/Save").Click();
    const auto key = [](GameKeyType type, int slot = 0) {
        return OptionManager::GetKeyCode(type, slot);
    };
    EXPECT_EQ(key(GameKeyType::Zoom), KeyCode::E);
    EXPECT_EQ(key(GameKeyType::CallNextWave), KeyCode::R);
    EXPECT_EQ(key(GameKeyType::Pause, 0), KeyCode::Space);
    EXPECT_EQ(key(GameKeyType::Pause, 1), KeyCode::P);
    // F1 wasn't accepted above, so Menu has kept its F10.
    EXPECT_EQ(key(GameKeyType::Menu), KeyCode::F10);
    EXPECT_EQ(key(GameKeyType::Cancel), KeyCode::M);
    // M was taken from Mute, and a plain swap would have given it Escape, the former key of
    // Cancel; it goes without a key instead.
    EXPECT_EQ(key(GameKeyType::Mute), KeyCode::None);

    window.ShowWindow();
    // For Menu, Escape called the choice off; Cancel takes it as its key.
    bind("Cancel/First", KeyCode::Escape);
    Item("KeySettingWindow/Contents/Save").Click();
    EXPECT_EQ(key(GameKeyType::Cancel), KeyCode::Escape);

    window.ShowWindow();
    Item("KeySettingWindow/Contents/Default").Click();
    // Either the step back isn't taken or it closes the window; a window that takes it and stays
    // open fails.
    EXPECT_FALSE(window.TryHandleBack() && window.IsWindowVisible());
    EXPECT_EQ(key(GameKeyType::Zoom), KeyCode::E); // defaults were not saved
}

TEST_F(OptionWindows, LongNamesOfKeysHaveAWiderCapThatBeginsAtTheSamePlace)
{
    auto& slot = *Spawn<UISlot>("Slot", TheWorld.Screen());
    const Object& cap = *slot.GetObject().FindChild("Key");
    const auto areaWith = [&](const char* name) {
        slot.SetKey(name);
        return cap.GetComponent<SizedSprite>()->Bounds();
    };
    // The declarators are evaluated from left to right, so the slot gets the short name, the long
    // one and the short one again; each Rect is a copy that the next SetKey leaves alone.
    const Rect usual = areaWith("1"), wide = areaWith("Space"), again = areaWith("1");
    EXPECT_GT(wide.Size().X, 1.4f * usual.Size().X);
    EXPECT_NEAR(wide.Min.X, usual.Min.X, 1e-4f);
    EXPECT_NEAR(again.Max.X, usual.Max.X, 1e-4f);
    slot.SetKey("");
    EXPECT_FALSE(cap.IsActive());
}
