// Save slots in a folder of the test's own, with the real catalog.
#pragma once

#include "../engine/storage/OwnFolder.h"

#include "data/DataManager.h"
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "profile/UserProfile.h"
#include "profile/parts/ProfileParts.h"

#include <gtest/gtest.h>

// Sets up the ground on which the profile tests stand: the catalog is loaded once for a suite,
// encryption is on, and log lines are gathered in Log for HasLogged to search. A test either
// writes a slot file with WriteSlot and opens it through UserProfile, or has ProfileParts read a
// single text through PartsFrom and PartFrom. Both ways fill the parts that a test doesn't name
// with empty records.
class Slots : public testing::Test
{
protected:
    static void SetUpTestSuite() { DataManager::Init(); }

    void SetUp() override
    {
        UserProfile::SetEncryption(true);
        ListenToLog([this](LogLevel, std::string_view line) { (Log += line) += '\n'; });
    }
    void TearDown() override
    {
        UserProfile::InitForTitle();
        UserProfile::SelectedStageData.reset();
        SaveFile::Flush();
        // The listener holds this fixture's address, so it has to go before Log does, but after
        // the flush, whose lines it can still take.
        ListenToLog({});
    }

    // A slot as an older version may have written it. Parts that are not named are empty records.
    void WriteSlot(const SaveFile::Texts& parts, int slotIndex = 0) const
    {
        std::vector<std::pair<std::string, std::string>> texts;
        for (const char* name : ProfileParts::Names)
            texts.emplace_back(name, parts.Contains(name) ? *parts.Find(name) : "{}");
        FileOf(slotIndex).Write(std::move(texts));
        // The file must be written before a test opens the slot. A failed ASSERT leaves only this
        // helper; the calling test runs on.
        ASSERT_TRUE(SaveFile::Flush());
    }
    static SaveFile::Texts Parts(std::initializer_list<std::pair<const char*, std::string>> texts)
    {
        SaveFile::Texts parts;
        for (const auto& [name, text] : texts)
            parts[name] = text;
        return parts;
    }

    static SaveFile FileOf(int slotIndex) { return SaveFile(UserProfile::GetSavePath(slotIndex)); }
    bool HasLogged(std::string_view text) const { return Log.find(text) != Log.npos; }

    OwnFolder Own;
    // Refers into Own, which therefore has to be declared first.
    const Files::Path& Folder = Own.Path;
    std::string Log;
};

// A stored text, as the profile reads it.
inline ProfileParts PartsFrom(const char* name, const std::string& text)
{
    SaveFile::Texts texts;
    for (const char* each : ProfileParts::Names)
        texts[each] = "{}";
    texts[name] = text;
    ProfileParts parts;
    parts.Read(texts);
    return parts;
}
template <class T> T PartFrom(const char* name, const std::string& text, T ProfileParts::*part)
{
    // Copies the part out, since the ProfileParts returned here dies with this statement.
    return PartsFrom(name, text).*part;
}

inline WorldMapTileItem StageCard(const char* stageID)
{
    WorldMapTileItem card;
    card.StageUniqueID = stageID;
    return card;
}
