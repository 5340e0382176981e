/*
 * Lays cut-out pictures close together on pages and prints them there with a margin. PrintPages
 * merges small groups, sorts, gives each group spots on pages of its own, and prints only when all
 * pages exist. Packer keeps a skyline for each page: segments from left to right, without gaps,
 * each with the height up to which it is filled.
 */
#include "pictures/Pages.h"

#include "shared/Parallel.h"

#include <bit>
#include <cassert>
#include <limits>
#include <map>
#include <span>
#include <tuple>

Packer::Spot Packer::Place(int width, int height)
{
    // Ensures that the loop ends: what fits an empty page finds room on a new one at the latest.
    assert(width <= _width && height <= _height);
    for (std::size_t page = 0;; ++page)
    {
        if (page == _skylines.size())
        {
            _skylines.push_back({{0, 0, _width}});
            _heights.push_back(0);
        }
        // The lowest place; of equal ones the leftmost.
        auto& skyline = _skylines[page];
        // One above the highest row that still fits: with a page of 600 and a piece of 100 it is
        // 501, so 500 is taken. If no place is lower, best stays at the end and the next page is
        // tried.
        int bestY = _height - height + 1;
        std::size_t best = skyline.size();
        for (std::size_t i = 0; i < skyline.size() && skyline[i].X + width <= _width; ++i)
        {
            int y = 0;
            for (std::size_t j = i; j < skyline.size() && skyline[j].X < skyline[i].X + width; ++j)
                y = std::max(y, skyline[j].Y);
            if (y < bestY)
                bestY = y, best = i;
        }
        if (best == skyline.size())
            continue;

        const int x = skyline[best].X, end = x + width;
        // Segments wholly under the piece go, and one partly under it loses its left part: {0, 0,
        // 600} with a piece of 100 by 50 becomes {0, 50, 100} and {100, 0, 500}.
        std::size_t last = best;
        while (last < skyline.size() && skyline[last].X + skyline[last].Width <= end)
            ++last;
        if (last < skyline.size() && skyline[last].X < end)
        {
            skyline[last].Width -= end - skyline[last].X;
            skyline[last].X = end;
        }
        skyline.erase(skyline.begin() + static_cast<std::ptrdiff_t>(best),
                      skyline.begin() + static_cast<std::ptrdiff_t>(last));
        skyline.insert(skyline.begin() + static_cast<std::ptrdiff_t>(best),
                       {x, bestY + height, width});
        _heights[page] = std::max(_heights[page], bestY + height);
        return {static_cast<int>(page), x, bestY};
    }
}

namespace
{
constexpr int Margin = CollectionData::Margin;

Cell SizeOf(const Cutting& cutting) // on its page
{
    const Picture& inside = cutting.Frame->Inside;
    return {inside.Width + 2 * Margin, inside.Height + 2 * Margin};
}

std::string_view WholeGroup(const Cutting& cutting)
{
    return cutting.Group.substr(0, cutting.Group.find('/'));
}

// Groups that are too small for a page of their own lie with their like, "Consumable_Frost" with
// all consumables, or else with what is drawn with everything.
void JoinSmallGroups(const std::vector<Cutting*>& cuttings)
{
    constexpr int Smallest = 100'000; // texels
    // Two rounds, with sizes counted anew: first small groups are cut before the underscore, then
    // those still small lose their name. Consumable_Frost with 60,000 texels becomes Consumable;
    // if that now has 130,000 it stays, else it ends in the group without a name.
    for (const std::size_t lettersOfName : {std::string_view::npos, std::size_t{0}})
    {
        std::map<std::string_view, int> texels;
        for (const Cutting* cutting : cuttings)
            texels[WholeGroup(*cutting)] += SizeOf(*cutting).Column * SizeOf(*cutting).Row;
        for (Cutting* cutting : cuttings)
            if (texels[WholeGroup(*cutting)] < Smallest)
                cutting->Group =
                    cutting->Group.substr(0, std::min(lettersOfName, cutting->Group.find('_')));
    }
}

// A group has pages of its own, as wide as wastes least.
void GiveSpots(std::span<Cutting* const> group, std::vector<Picture>& pages)
{
    // Small ones are read, and handed to the card, while nobody notices: without a card a page of
    // 1024 by 1024 holds up a battle for as long as four frames. Only a larger frame has a larger
    // page.
    constexpr int Side = 600, Step = 32, PriceOfPage = 20'000; // texels
    int widest = 0, highest = Side;
    for (const Cutting* cutting : group)
    {
        widest = std::max(widest, SizeOf(*cutting).Column);
        highest = std::max(highest, SizeOf(*cutting).Row);
    }
    int least = std::numeric_limits<int>::max();
    std::vector<Cell> best;
    // Widths start at the widest piece: from 100 they go by 132 up to 580, while a piece of 600 or
    // more leaves a single width.
    for (int width = widest; width <= std::max(widest, Side); width += Step)
    {
        Packer packer(width, highest);
        std::vector<Packer::Spot> spots;
        for (const Cutting* cutting : group)
            spots.push_back(packer.Place(SizeOf(*cutting).Column, SizeOf(*cutting).Row));
        int price = 0;
        // Each page costs extra, so some waste is accepted to save one: 500 by 400 costs 220,000,
        // as much as two pages of 600 by 150.
        for (int height : packer.Heights())
            price += width * height + PriceOfPage;
        if (price >= least)
            continue;
        least = price;
        best.clear();
        for (int height : packer.Heights())
            best.push_back({width, height});
        // Overwritten by each cheaper width. Numbers go on from the pages of earlier groups, so
        // none may be added before this loop is through. A spot names the picture's corner inside
        // its margin.
        for (std::size_t i = 0; i < group.size(); ++i)
            group[i]->Spot = {spots[i].Page + static_cast<int>(pages.size()), spots[i].X + Margin,
                              spots[i].Y + Margin};
    }
    // Drivers without a card make shaders of their own for powers of two, and a battle would stand
    // still meanwhile.
    const auto noPower = [](int side) {
        return std::has_single_bit(static_cast<unsigned>(side)) ? side + 1 : side;
    };
    for (Cell size : best)
        pages.emplace_back(noPower(size.Column), noPower(size.Row));
}
} // namespace

std::vector<Picture> PrintPages(std::vector<Cutting*> cuttings)
{
    JoinSmallGroups(cuttings);
    // The loop below takes runs of one whole group, so sorting must come first. Within a group the
    // tall ones are placed before the low ones, and equal ones keep their order, so the same input
    // gives the same pages.
    std::stable_sort(cuttings.begin(), cuttings.end(),
                     [](const Cutting* one, const Cutting* other) {
                         const Cell a = SizeOf(*one), b = SizeOf(*other);
                         return std::tuple(one->Group, -a.Row, -a.Column) <
                                std::tuple(other->Group, -b.Row, -b.Column);
                     });
    std::vector<Picture> pages;
    for (auto at = cuttings.begin(); at != cuttings.end();)
    {
        const auto end = std::find_if(at, cuttings.end(), [&](const Cutting* cutting) {
            return WholeGroup(*cutting) != WholeGroup(**at);
        });
        GiveSpots({at, end}, pages);
        at = end;
    }

    // Each cutting writes only to its own rectangle and pages no longer grows, so they can be
    // printed at the same time.
    ForAll(cuttings.size(), [&](std::size_t number) {
        const auto& [frame, full, group, spot] = *cuttings[number];
        Picture print(frame->Inside.Width + 2 * Margin, frame->Inside.Height + 2 * Margin);
        const Vec2 offset = frame->Bounds().Min - full.Min;
        Print(print, Margin, Margin, frame->Inside,
              {static_cast<int>(offset.X), static_cast<int>(offset.Y)},
              {static_cast<int>(full.Size().X), static_cast<int>(full.Size().Y)});
        Picture& page = pages[static_cast<std::size_t>(spot.Page)];
        for (int y = 0; y < print.Height; ++y)
            std::copy_n(&print.At(0, y), print.Width,
                        &page.At(spot.X - Margin, spot.Y - Margin + y));
    });
    return pages;
}

void Print(Picture& page, int x, int y, const Picture& inside, Cell offset, Cell fullSize)
{
    for (int row = -Margin; row < inside.Height + Margin; ++row)
        for (int column = -Margin; column < inside.Width + Margin; ++column)
        {
            // The full picture's nearest texel, counted from what was kept of it.
            const int from =
                std::clamp(column, -offset.Column, fullSize.Column - offset.Column - 1);
            const int fromRow = std::clamp(row, -offset.Row, fullSize.Row - offset.Row - 1);
            // The margin repeats an edge only where the full picture ends. With offset 0, column
            // -1 takes column 0; with 3 columns cut off at the left it stays -1, lies outside what
            // was kept and is not written.
            if (from >= 0 && from < inside.Width && fromRow >= 0 && fromRow < inside.Height)
                page.At(x + column, y + row) = inside.At(from, fromRow);
        }
}
