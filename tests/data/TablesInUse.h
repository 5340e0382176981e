// The real tables for a test, or a copy of them in which one is broken.
#pragma once

#include "data/DataManager.h"
#include "engine/core/Enum.h"
#include "engine/storage/Resources.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

template <IsEnumeration T> std::vector<T> ValuesOf()
{
    std::vector<T> values;
    // Count closes an enumeration and is no value of its own, so it is left out. The names come
    // from the enumeration itself, so each of them is found again.
    for (auto name : NamesOf(T{}).All())
        if (name != "Count")
            values.push_back(*FindValue<T>(name));
    return values;
}

class Catalog : public testing::Test
{
protected:
    // Runs once before the first test of the suite, not before each, so these tests share one
    // catalog and must leave it unchanged.
    static void SetUpTestSuite() { DataManager::Init(); }
};

// A folder of resources of the test's own, and with it an empty catalog until Init is called.
class OtherTables
{
public:
    // The process id keeps test programs running side by side apart. Two of these alive in one
    // process would share the folder, so make only one at a time.
    OtherTables()
        : _root(std::filesystem::temp_directory_path() /
                ("tables-of-" + std::to_string(::getpid()))),
          _real(Resources::Root())
    {
        // Clears what an aborted run with the same id may have left.
        std::filesystem::remove_all(_root);
        std::filesystem::create_directories(_root);
        std::filesystem::copy(_real / "tables", _root / "tables",
                              std::filesystem::copy_options::recursive);
        Resources::SetRoot(_root);
        DataManager::Clear();
    }
    ~OtherTables()
    {
        // The root must be set back before Init, which would otherwise read the copy again; the
        // folder goes last.
        Resources::SetRoot(_real);
        DataManager::Clear();
        DataManager::Init();
        std::filesystem::remove_all(_root);
    }

    void Write(const std::string& name, std::string_view text) const
    {
        std::ofstream(PathOf(name)) << text;
    }
    void Replace(const std::string& name, const std::string& what, const std::string& with) const
    {
        std::ostringstream all;
        all << std::ifstream(PathOf(name)).rdbuf();
        std::string text = all.str();
        const auto at = text.find(what);
        // If the text isn't there, this fails the test and leaves before anything is written.
        ASSERT_NE(at, text.npos) << what;
        Write(name, text.replace(at, what.size(), with));
    }
    void Remove(const std::string& name) const { std::filesystem::remove(PathOf(name)); }

private:
    std::filesystem::path PathOf(const std::string& name) const
    {
        return _root / "tables" / (name + ".json");
    }

    std::filesystem::path _root, _real;
};
