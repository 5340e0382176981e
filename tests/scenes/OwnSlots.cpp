// Scenes open the player's save slot. Here it is one of the tests' own, and of a first day. All of
// them need the catalog and the templates.
#include "../engine/storage/OwnFolder.h"

#include "data/DataManager.h"
#include "engine/scene/Template.h"
#include "engine/storage/Resources.h"
#include "profile/UserProfile.h"

#include <gtest/gtest.h>

#include <optional>

class OwnSlots : public testing::Environment
{
public:
    void SetUp() override
    {
        _folder.emplace();
        UserProfile::SetEncryption(true);
        DataManager::Init();
        Template::SetFolders({Resources::Root() / "templates", Resources::Root() / "scenes"});
    }
    void TearDown() override
    {
        UserProfile::Close();
        _folder.reset();
    }

private:
    std::optional<OwnFolder> _folder;
};

static const testing::Environment* Added = testing::AddGlobalTestEnvironment(new OwnSlots);
