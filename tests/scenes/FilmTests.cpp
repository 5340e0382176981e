#include "data/GameConstants.h"
#include "engine/storage/Resources.h"
#include "engine/video/VideoFile.h"
#include "ui/framework/UIConstants.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{
// How much changes from one picture to the next.
double StepBetween(const Pixels& one, const Pixels& other)
{
    double sum = 0;
    for (std::size_t i = 0; i < one.Cells().size(); ++i)
        for (int shift = 8; shift < 32; shift += 8)
            sum += std::abs(static_cast<int>(one.Cells()[i] >> shift & 255) -
                            static_cast<int>(other.Cells()[i] >> shift & 255));
    return sum;
}

// From its last picture to its first one, as a share of the step that only one in ten exceeds.
double JumpOf(const std::filesystem::path& file)
{
    VideoFile film(file);
    const Pixels first = film.Next().Picture;
    std::vector<double> steps;
    for (Pixels last = first; steps.empty() || last.Cells() != first.Cells();)
    {
        Pixels next = film.Next().Picture;
        steps.push_back(StepBetween(last, next));
        last = std::move(next);
    }
    const double seam = steps.back();
    std::ranges::sort(steps);
    return seam / steps[steps.size() * 9 / 10];
}
} // namespace

// They are made by the build, unless it finds no graphics at all.
TEST(Film, ShowsEachMachineOfTheLoadoutAndNeverJumps)
{
    if (Resources::List("films", "*.webp").empty())
        GTEST_SKIP() << "no film was made here";
    std::vector<std::string_view> names;
    for (const TrapType trap : GameConstants::OrderedTrapList)
        names.push_back(NameOf(trap));
    for (const ConsumableTrapType consumable : GameConstants::ValidConsumableTrapSet)
        if (!UIConstants::VideoPreviewPath(NameOf(consumable)).empty())
            names.push_back(NameOf(consumable));
    EXPECT_EQ(names.size(), 30u);
    for (const std::string_view name : names)
    {
        const std::filesystem::path known = UIConstants::VideoPreviewPath(name);
        const auto film = Resources::Find("films/" + known.stem().string() + ".webp");
        ASSERT_TRUE(film) << name;
        EXPECT_LT(JumpOf(*film), 1.5) << name;
    }
}
