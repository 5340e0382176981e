/*
 * Tests what can be hit on the battlefield: a proxy that takes blows for an owner, the search for
 * the nearest creature, and the labels that a tile gives to the top panel. Crate plays the owner
 * and records the health it is told of, while PlainTarget can be switched between creature and
 * thing.
 */
#include "FieldFixture.h"

#include "battle/control/hits/Targeting.h"
#include "battle/grid/Obstacle.h"
#include "battle/grid/ProxyHittableObject.h"

#include <gtest/gtest.h>

using PathfindingLibrary::CentreOf;

namespace
{
class Crate : public Component, public IProxyHittableObjectOwner
{
public:
    void OnHPChanged(float currentHP, float) override { Left = currentHP; }
    Vec2 GetBasePosition() const override { return {1, 2}; }
    float GetMaxHP() const override { return 100; }
    bool CanBeDamaged() const override { return IsAwake; }

    float Left = -1;
    bool IsAwake = true;
};

class PlainTarget : public HittableObject
{
public:
    bool IsUnit() const override { return IsCreature; }
    bool IsCreature = true;
};
} // namespace

TEST(ProxyHittableObject, TakesTheBlowsForItsOwner)
{
    World world;
    Template::Add("Proxy", R"({ "turn": 90, "components": { "ProxyHittableObject": {
        "armor": 5, "maxDamageLimit": 50, "chasePointOffsets": [[0.2, 0], [0, -0.1]] } } })");
    auto& crate = world.Battle().AddChild("Crate").Add<Crate>();
    auto* proxy = Spawn<ProxyHittableObject>("Proxy", crate.GetObject(), crate);
    EXPECT_EQ(crate.Left, -1) << "being made is no change";
    // A turn of 90 degrees makes the offsets (0, 0.2) and (0.1, 0) from the base at (1, 2), and
    // the first of them ends nearest to (1, 5).
    EXPECT_EQ(proxy->GetChasePoint({1, 5}), (Vec2{1, 2.2f}));

    // The limit comes before the armor: 80 is cut to 50, less 5 is 45, which leaves 55 of 100.
    EXPECT_FALSE(proxy->Damage({.Damage = 80, .HitPosition = {3, 4}}));
    EXPECT_EQ(crate.Left, 55);
    EXPECT_EQ(proxy->LastSourcePosition(), (Vec2{3, 4}));
    // The armor outweighs the 3, and neither such a blow nor a negative one may heal.
    for (float little : {3.f, -20.f})
        proxy->Damage({.Damage = little});
    EXPECT_EQ(proxy->HP(), 55);

    crate.IsAwake = false;
    proxy->Damage({.Damage = 40});
    EXPECT_EQ(proxy->HP(), 55);
    crate.IsAwake = true;
    // This blow takes 45 and leaves 10, so only the next one kills and returns true.
    proxy->Damage({.Damage = 55});
    EXPECT_TRUE(proxy->Damage({.Damage = 55}));
}

TEST(Targeting, FindsTheNearestCreature)
{
    World world;
    std::vector<HittableObject*> things;
    for (float x : {0.1f, 2.f, 1.f, -1.f})
    {
        auto& thing = world.Battle().AddChild("Thing").Add<PlainTarget>();
        thing.SetPosition({x, 0});
        thing.IsCreature = !things.empty(); // the nearest is a stone
        things.push_back(&thing);
    }
    // The things at 1 and -1 are equally far, so the earlier index wins.
    EXPECT_EQ(Targeting::GetNearestUnitIndex(things, {}), 2);
    EXPECT_EQ(Targeting::GetNearestUnit(things, {-0.5f, 0}), things[3]);
    EXPECT_EQ(Targeting::GetNearestUnit({things.data(), 1}, {}), nullptr);
}

TEST(TopPanel, NamesWhatLiesUnderThePointer)
{
    FieldFixture drawn({"A00039", //
                        "B0@066", //
                        "500000"},
                       {{"B", "9"}, {"A", "9"}});
    const auto name = [&](int column, int row) {
        const Tile& tile = drawn.At(column, row);
        return tile.IsTopPanelDisplayable() ? tile.GetTopPanelNameString() : "";
    };
    // Gates are numbered by the order of the routes, not of the rows, so B comes first.
    EXPECT_EQ(name(0, 1), "Entrance 1");
    EXPECT_EQ(name(0, 2), "Entrance 2");
    // The tiles around the portal bear its name too: column 4 is a '3' beside the '9'.
    EXPECT_EQ(name(4, 2), "Portal 1");
    EXPECT_EQ(name(1, 1), "");
    drawn.At(5, 1).RailTileType = RailTileType::Exit;
    EXPECT_EQ(name(5, 1), "End of the Line");

    Tile& wall = drawn.At(2, 1);
    EXPECT_EQ(name(2, 1), "Cracked Wall");
    wall.Damage({.Damage = 0.6f * wall.MaxHP()});
    EXPECT_EQ(wall.GetTopPanelCooldownString(), "60 / 150");
    EXPECT_FLOAT_EQ(wall.GetTopPanelCooldownProgress(), 0.4f);
    EXPECT_EQ(drawn.At(0, 0).InstalledObstacle()->GetTopPanelNameString(), "Obstacle");
}
