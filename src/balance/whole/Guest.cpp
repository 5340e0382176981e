/*
 * Keeps a simulated player going among windows. Attend answers one thing at a time in a fixed
 * order, from speech and boxes to windows that nobody asked for, and AttendAll repeats it until
 * nothing is left, the scene changes or nothing moves for too long. Open, TurnTo and Close work on
 * one window, whose name is remembered so that Attend doesn't leave it. TryThings clicks at random
 * and leaves the clearing up to AttendAll.
 */
#include "balance/whole/Guest.h"

#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/ui/UIButton.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/transitions/SceneTransition.h"
#include "ui/tutorial/TutorialManager.h"

// To the title, to other programs, and to what his own hands need.
static bool LeadsOutOfGame(std::string_view button)
{
    constexpr std::array<std::string_view, 9> Names = {"Quit",    "Community", "Folder",
                                                       "OpenLog", "OpenSave",  "Keys",
                                                       "Restart", "Language",  "Abandon"};
    return Contains(Names, button);
}

const Object* Guest::TopWindow() const
{
    const auto* window = dynamic_cast<Component*>(ControllerManager::TopWindow());
    return window ? &window->GetObject() : nullptr;
}

// ----------------------------------------------------------------------------------- what comes up

// What has closed by itself before he could press it wants no answer any more.
bool Guest::Answer(std::string_view sign, const std::string& answer)
{
    if (!Shows(sign))
        return false;
    // The answer is true even if the sign goes away during this wait: something has happened, and
    // the caller should look again from the start.
    TheHand.Wait(0.6);
    if (Shows(sign))
        TheHand.Play(answer + "\nwait 0.5\n");
    return true;
}

bool Guest::Attend()
{
    if (Answer("Speech/Bubble/GoOn", "click 320 60"))
        return true;
    // Known buttons and prompts come before the look at the uppermost window, which would
    // otherwise be left by the back key instead of being answered.
    for (const char* button : {"LevelUpBox/Contents/Good", "Box/Center", "Box/Left", "Choice1"})
        if (Answer(button, Format("click {0}", button)))
            return true;
    for (const auto& [sign, answer] : _prompts)
        if (Shows(sign))
            return answer(), true;
    if (Answer("Lesson/TutorialHighlight/Mark", "click Lesson/TutorialHighlight/Mark"))
        return true;
    const Object* window = TopWindow();
    // The results may come while he attends to something else, and lead out of the battle.
    if (!window || window->Name() == "TutorialHighlight" || window->Name() == "Results" ||
        window->Name() == _busyWith)
        return false;
    Leave(*window);
    return true;
}

bool Guest::AttendAll()
{
    constexpr double Patience = 60; // seconds
    const std::string scene = World().SceneName();
    // Only idle time in a row counts, as each answer sets it back to 0. A long chain of messages
    // is fine, but a cover that stays for 60 seconds is an error.
    for (double waited = 0; waited < Patience;)
        if (World().SceneName() != scene)
            return false;
        else if (Attend())
            waited = 0;
        else if (SceneTransition::IsUnderWay() || Shows("Map/Cover") || Shows("Hand/Cover") ||
                 TutorialManager::IsWatchingTutorial())
        {
            TheHand.Wait(0.1);
            waited += 0.1;
        }
        else
            return true;
    const Object* top = TopWindow();
    throw std::runtime_error(Format("nothing goes on in {0}, under {1}", World().SceneName(),
                                    top ? top->Path() : "nothing"));
}

// By the back key, as every window is left; it also answers what that asks.
void Guest::Leave(const Object& window)
{
    constexpr int Patience = 10; // presses: what was unlocked flies for a while
    const Ref<const Object> open = &window;
    const std::string name = window.Name();
    // Looked at again after each press and its second of waiting, since a window may be gone or
    // merely inactive.
    for (int i = 0; i < Patience && open && open->IsActive(); ++i)
        TheHand.Play("press Escape\nwait 1\n");
    if (open && open->IsActive())
        throw std::runtime_error(name + " can't be left");
}

// --------------------------------------------------------------------------- what he opens himself

bool Guest::Open(std::string_view button, const std::string& window)
{
    if (!TheHand.Click(button))
        return false;
    // Has to be set before AttendAll, which would otherwise take the window for one that came up
    // by itself and leave it.
    _busyWith = window;
    TheHand.Wait(1);
    AttendAll(); // a page may tell what it is for
    return true;
}

void Guest::Close()
{
    if (const Object* window = TopWindow(); window && window->Name() == _busyWith)
        Leave(*window);
    // Forgotten even if another window lies on top, so that Attend may leave this one later.
    _busyWith.clear();
}

bool Guest::TurnTo(const std::string& page)
{
    // Needs a window from Open, as its name begins the path of the tabs. A page that is shown
    // already costs no click.
    for (int tab = 1; tab <= 4 && !Shows(page); ++tab)
    {
        TheHand.Click(Format("{0}/Contents/Tabs/Tab{1}", _busyWith, tab));
        TheHand.Wait(0.5);
        AttendAll();
    }
    return Shows(page);
}

void Guest::LookAround()
{
    const auto doors = All<UIButton>("Right/Buttons");
    if (doors.empty() || !TheHand.Click(*Taste.Item(doors)))
        return;
    TheHand.Wait(1);
    TryThings();
}

const UIItem* Guest::FindThing()
{
    const Object* window = TopWindow();
    if (!window)
        return nullptr;
    std::vector<const UIItem*> things;
    for (const UIItem* item : window->GetAllInChildren<UIItem>())
        if (!LeadsOutOfGame(item->GetObject().Name()))
            things.push_back(item);
    return things.empty() ? nullptr : Taste.Item(things);
}

// Questions he answers by the back key, which changes nothing.
void Guest::TryThings()
{
    constexpr int Most = 12; // clicks
    const std::string scene = World().SceneName();
    for (int i = 0; i < Most && World().SceneName() == scene && !SceneTransition::IsUnderWay(); ++i)
    {
        // Sought anew each round, as the last click may have changed what lies on top.
        const UIItem* thing = FindThing();
        if (!thing)
            break;
        // Noted before the click, so that the trail still ends with this thing if the click
        // throws. It is cleared only once all has gone well.
        _trail.push_back(thing->GetObject().Path());
        if (MessageBox::CurrentMessageBox())
            TheHand.Play("press Escape\n");
        else
            TheHand.Click(_trail.back());
        TheHand.Wait(0.5);
    }
    AttendAll();
    _trail.clear();
}
