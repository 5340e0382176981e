#include "engine/services/System.h"

#include <gtest/gtest.h>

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
    const std::string one = System::NewUuid();
    std::string form = one;
    for (char& sign : form)
        sign = std::isxdigit(static_cast<unsigned char>(sign)) ? 'x' : sign;
    EXPECT_EQ(form, "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx");
    EXPECT_EQ(one[14], '4'); // made by chance
    EXPECT_NE(one, System::NewUuid());
}
