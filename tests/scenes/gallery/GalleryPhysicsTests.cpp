#include "engine/physics/Body.h"
#include "engine/program/Program.h"
#include "engine/storage/Files.h"

#include <gtest/gtest.h>

namespace
{
// Where all bodies are once the script has thrown a few more.
std::vector<Vec2> Play(bool hasWindow, std::int32_t seed)
{
    const auto script =
        std::filesystem::temp_directory_path() / ("throws-" + std::to_string(::getpid()) + ".play");
    Files::Write(script, "wait for scene GalleryPhysics\n"
                         "wait 0.7\nclick 200 100\nwait 1.3\nclick 420 220\nwait 2\n");
    Options options;
    options.HasWindow = hasWindow;
    options.IsSilent = true;
    options.Script = script;
    options.Seed = seed;
    options.Width = 320; // what is seen has no say in it
    options.Height = hasWindow ? 240 : 180;
    Program program(options);
    EXPECT_EQ(program.Run("GalleryPhysics"), 0);
    Files::Delete(script);

    std::vector<Vec2> places;
    for (const Body* body : program.GetWorld().Battle().GetAllInChildren<Body>())
        places.push_back(body->Position());
    return places;
}
} // namespace

TEST(Gallery, ThrowsTheSameWayWithTheSameSeedSeenOrNot)
{
    const auto places = Play(true, 7);
    EXPECT_EQ(places.size(), 15u); // twelve balls, two more, and a knight
    EXPECT_EQ(Play(false, 7), places);
    EXPECT_NE(Play(false, 8), places);
}
