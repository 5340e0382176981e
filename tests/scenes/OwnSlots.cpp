// Scenes open the player's save slot. Here it is one of the tests' own, and of a first day.
#include "../engine/storage/OwnFolder.h"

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
