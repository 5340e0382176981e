/*
 * Reads every template and runs nearly every scene without a window, taking any logged error or
 * missing thing as a failure. Faults listens while it lives, and its list is compared with an
 * empty text, so that a failing test prints all of it.
 */
#include "engine/core/Log.h"
#include "engine/core/Missing.h"
#include "engine/program/Program.h"
#include "engine/render/Window.h"
#include "engine/scene/Template.h"
#include "engine/storage/Resources.h"

#include <gtest/gtest.h>

namespace
{
// What is wrong with the content, one line for each fault.
class Faults
{
public:
    Faults()
    {
        // Forgets what earlier tests missed, so that each list holds only its own faults.
        Missing::Forget();
        ListenToLog([this](LogLevel level, std::string_view line) {
            if (level == LogLevel::Error)
                (_all += line) += '\n';
        });
    }
    // The listener holds a pointer to this object and must not outlive it.
    ~Faults() { ListenToLog(nullptr); }

    void Add(std::string_view fault) { (_all += fault) += '\n'; }
    std::string All() const
    {
        std::string all = _all;
        for (const std::string& thing : Missing::All())
            all += "there is no " + thing + '\n';
        return all;
    }

private:
    std::string _all;
};
} // namespace

TEST(Content, EveryTemplateAndSceneCanBeRead)
{
    Faults faults;
    Template::SetFolders({Resources::Root() / "templates", Resources::Root() / "scenes"});
    ASSERT_FALSE(Template::Names().empty());
    for (const std::string& name : Template::Names())
        try
        {
            Template::Find(name);
        }
        catch (const std::exception& error)
        {
            // Noted and passed over, so one broken template doesn't hide the next.
            faults.Add(error.what());
        }
    EXPECT_EQ(faults.All(), "");
}

TEST(Content, EverySceneRuns)
{
    Options options;
    options.HasWindow = false;
    options.Width = 320;
    options.Height = 180;
    Program program(options);
    for (const std::string& scene : Template::Names("scenes"))
    {
        if (scene == "ProgressReset" || scene == "CloudImporter") // they write a slot and lead on
            continue;
        SCOPED_TRACE(scene);
        Faults faults;
        World& world = program.GetWorld();
        world.ChangeScene(scene);
        for (int frame = 0; frame < 20; ++frame)
            world.Frame(Options::FixedFrame);
        // A scene that led on to another would have tested the wrong one.
        EXPECT_EQ(world.SceneName(), scene);
        EXPECT_EQ(faults.All(), "");
    }
}
