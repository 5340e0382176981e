// A field drawn as rows of characters, the top row first, in a world that can be stepped.
#pragma once

#include "battle/grid/Field.h"
#include "data/DataManager.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"

#include <gtest/gtest.h>

// What every test may rely on, whichever runs first.
class Content : public testing::Environment
{
public:
    void SetUp() override
    {
        Template::SetFolders({Resources::Root() / "templates"});
        DataManager::Init();
    }
};
inline testing::Environment* const TheContent = testing::AddGlobalTestEnvironment(new Content);

using Routes = std::vector<std::vector<std::string>>;

inline FieldData LevelOf(std::vector<std::string> rows, Routes routes = {{"A", "9"}})
{
    FieldData level;
    level.Title = "drawn";
    level.Tileset = "dungeon";
    level.Field = std::move(rows);
    level.Routes = std::move(routes);
    return level;
}

// Closes a tile, and does nothing else.
class PlainBarricade : public Component, public ITileTrap, public IBarricade
{
public:
    TrapType GetType() const override { return TrapType::Barricade; }
    Object& GetTrapObject() const override { return GetObject(); }
    void SetParentCollider(Collider*) override {}
};

class FieldFixture
{
public:
    explicit FieldFixture(std::vector<std::string> rows, Routes routes = {{"A", "9"}})
        : FieldFixture(LevelOf(std::move(rows), std::move(routes)))
    {}
    explicit FieldFixture(FieldData level)
    {
        TheField = &TheWorld.Battle().AddChild("Field").Add<Field>();
        TheField->Init(std::move(level));
        Step();
    }
    void Step(int count = 1)
    {
        while (count-- > 0)
            TheWorld.Frame(0.02);
    }
    Tile& At(int column, int row) const { return *TheField->GetTile(Cell{column, row}); }

    World TheWorld;
    Field* TheField;
};
