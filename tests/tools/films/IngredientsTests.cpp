/*
 * Checks that the fingerprint of a trap's films changes with the files those films are made from
 * and with no others. The fixture writes a small tree of templates, sources and picture lists into
 * its own folder. Now() reads that tree afresh for two traps, and the test changes files and
 * compares each reading with the one before.
 */
#include "films/Ingredients.h"

#include "../../engine/storage/OwnFolder.h"

#include <gtest/gtest.h>

namespace
{
// A game of two machines, one of which shoots.
class IngredientsTest : public testing::Test
{
protected:
    IngredientsTest()
    {
        Write("content/templates/traps/Trap.json", "{}");
        Write("content/templates/traps/Trap_Dart.json",
              R"({"extends": "Trap", "library": "InGame/Trap_Dart", "shot": "Projectile_Dart"})");
        Write("content/templates/traps/Trap_Spike.json", R"({"extends": "Trap"})");
        Write("content/templates/shots/Projectile_Dart.json", R"({"speed": 1})");
        Write("src/battle/traps/Trap.cpp", "// all");
        Write("src/battle/traps/shooters/Trap_Dart.cpp",
              "#include \"battle/traps/shooters/TrapModule.h\"");
        Write("src/battle/traps/shooters/TrapModule.cpp", "// of those that shoot");
        // Both frames lie at (2, 2) but on different pages, so Paint() can change the entry at the
        // dart's spot on page 0 while the spike's on page 1 stays "grey".
        Write("resources/pictures/InGame.json",
              R"({"frames": [{"name": "Trap_Dart@90.Idle.0", "place": [2, 2], "size": [9, 9]},)"
              R"({"name": "Trap_Spike.Idle.0", "page": 1, "place": [2, 2], "size": [9, 9]}]})");
        Paint("green");
    }

    void Write(const std::string& file, const std::string& text) const
    {
        Files::MakeFolder((_own.Path / file).parent_path());
        Files::Write(_own.Path / file, text);
    }
    void Paint(const std::string& dart) const
    {
        Write("resources/pictures/painted.json",
              R"({"collections": {"InGame": {")" + dart +
                  R"(": {"page": 0, "x": 2, "y": 2}, "grey": {"page": 1, "x": 2, "y": 2}}}})");
    }

    struct Films
    {
        std::string Dart, Spike;
    };
    Films Now() const
    {
        const Ingredients all(_own.Path / "content", _own.Path / "resources");
        return {all.FingerprintOf({"Trap_Dart"}), all.FingerprintOf({"Trap_Spike"})};
    }

    const OwnFolder _own;
};
} // namespace

TEST_F(IngredientsTest, ChangeOnlyTheFilmsThatShowThem)
{
    const std::pair<const char*, const char*> OfDart[] = {
        {"content/templates/traps/Trap_Dart.json", R"({"shot": "Projectile_Dart", "damage": 2})"},
        {"content/templates/shots/Projectile_Dart.json", R"({"speed": 2})"},
        {"src/battle/traps/shooters/TrapModule.cpp", "// of those that shoot twice"},
    };
    Films before = Now();
    // Moves the baseline on after each change, so that a step is judged against the state just
    // before it.
    const auto expectOnlyDart = [&](const std::string& what) {
        const Films now = Now();
        EXPECT_NE(now.Dart, before.Dart) << what;
        EXPECT_EQ(now.Spike, before.Spike) << what;
        before = now;
    };
    for (const auto& [file, text] : OfDart)
    {
        Write(file, text);
        expectOnlyDart(file);
    }
    // This write alters the dart as well, so the baseline is read again. Otherwise the check of
    // the picture below would pass without Paint().
    Write("content/templates/traps/Trap_Dart.json", R"({"library": "InGame/Trap_Dart"})");
    before = Now();
    Paint("red");
    expectOnlyDart("a picture");

    // Trap_Dart extends Trap, yet what all traps share must leave its fingerprint as it is.
    Write("content/templates/traps/Trap.json", R"({"order": 6})");
    Write("src/battle/traps/Trap.cpp", "// what all share");
    EXPECT_EQ(Now().Dart, before.Dart);
}
