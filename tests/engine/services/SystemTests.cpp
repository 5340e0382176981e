#include "engine/services/System.h"

#include <gtest/gtest.h>
#include <regex>

TEST(System, TellsTheLanguageOfTheDesktop)
{
    const std::string before = std::getenv("LC_ALL") ? std::getenv("LC_ALL") : "";
    for (auto [locale, language] :
         {std::pair{"pt_BR.UTF-8", "pt_BR"}, {"C.UTF-8", "en"}, {"de", "de"}})
    {
        setenv("LC_ALL", locale, 1);
        EXPECT_EQ(System::Language(), language);
    }
    before.empty() ? unsetenv("LC_ALL") : setenv("LC_ALL", before.c_str(), 1);
}

TEST(System, OpensOnlyAddressesOfTheWeb)
{
    for (const char* address : {"", "--help", "file:///etc/passwd", "javascript:alert(1)"})
        EXPECT_FALSE(System::OpenAddress(address)) << address;
}

TEST(System, MakesIdentifiersByChance)
{
    const std::regex form("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}");
    EXPECT_TRUE(std::regex_match(System::NewUuid(), form)) << System::NewUuid();
    EXPECT_NE(System::NewUuid(), System::NewUuid());
}
