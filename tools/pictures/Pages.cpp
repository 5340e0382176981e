#include "Pages.h"

#include "shared/Parallel.h"

#include <stdexcept>
#include <tuple>

Packer::Spot Packer::Place(int width, int height)
{
    if (width > PageSize || height > PageSize)
        throw std::runtime_error("a frame is larger than a page");
    for (std::size_t page = _firstPage;; ++page)
    {
        if (page == _skylines.size())
        {
            _skylines.push_back({{0, 0, PageSize}});
            _heights.push_back(0);
        }
        // The lowest place; of equal ones the leftmost.
        auto& skyline = _skylines[page];
        int bestY = PageSize - height + 1;
        std::size_t best = skyline.size();
        for (std::size_t i = 0; i < skyline.size() && skyline[i].X + width <= PageSize; ++i)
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

void Packer::StartGroup() { _firstPage = _skylines.empty() ? 0 : _skylines.size() - 1; }

std::vector<Picture> PrintPages(std::vector<Cutting*> cuttings)
{
    constexpr int Margin = CollectionData::Margin;
    std::stable_sort(cuttings.begin(), cuttings.end(),
                     [](const Cutting* one, const Cutting* other) {
                         const Picture &a = one->Frame->Inside, &b = other->Frame->Inside;
                         return std::tuple(one->Group, -a.Height, -a.Width) <
                                std::tuple(other->Group, -b.Height, -b.Width);
                     });
    Packer packer;
    std::string_view group;
    for (Cutting* cutting : cuttings)
    {
        if (cutting->Group != group)
            packer.StartGroup(), group = cutting->Group;
        const Picture& inside = cutting->Frame->Inside;
        cutting->Spot = packer.Place(inside.Width + 2 * Margin, inside.Height + 2 * Margin);
        cutting->Spot.X += Margin, cutting->Spot.Y += Margin;
    }

    std::vector<Picture> pages;
    for (int height : packer.Heights())
        pages.emplace_back(Packer::PageSize, height);
    ForAll(cuttings.size(), [&](std::size_t number) {
        const auto& [frame, full, group, spot] = *cuttings[number];
        Picture print(frame->Inside.Width + 2 * Margin, frame->Inside.Height + 2 * Margin);
        const Vec2 offset = frame->Bounds().Min - full.Min;
        Print(print, Margin, Margin, frame->Inside,
              {static_cast<int>(offset.X), static_cast<int>(offset.Y)},
              {static_cast<int>(full.Size().X), static_cast<int>(full.Size().Y)});
        Bleed(print);
        Picture& page = pages[static_cast<std::size_t>(spot.Page)];
        for (int y = 0; y < print.Height; ++y)
            std::copy_n(&print.At(0, y), print.Width,
                        &page.At(spot.X - Margin, spot.Y - Margin + y));
    });
    return pages;
}

void Print(Picture& page, int x, int y, const Picture& inside, Cell offset, Cell fullSize)
{
    constexpr int Margin = CollectionData::Margin;
    for (int row = -Margin; row < inside.Height + Margin; ++row)
        for (int column = -Margin; column < inside.Width + Margin; ++column)
        {
            // The full picture's nearest texel, counted from what was kept of it.
            const int from =
                std::clamp(column, -offset.Column, fullSize.Column - offset.Column - 1);
            const int fromRow = std::clamp(row, -offset.Row, fullSize.Row - offset.Row - 1);
            if (from >= 0 && from < inside.Width && fromRow >= 0 && fromRow < inside.Height)
                page.At(x + column, y + row) = inside.At(from, fromRow);
        }
}

void Bleed(Picture& picture)
{
    constexpr std::uint32_t Colour = 0xffffff;
    for (int round = 0; round < 2; ++round)
    {
        const Picture before = picture;
        for (int y = 0; y < picture.Height; ++y)
            for (int x = 0; x < picture.Width; ++x)
            {
                if (before.At(x, y))
                    continue;
                for (auto [right, down] : {Cell{-1, 0}, {1, 0}, {0, -1}, {0, 1}})
                {
                    const int nearX = x + right, nearY = y + down;
                    if (nearX >= 0 && nearY >= 0 && nearX < picture.Width && nearY < picture.Height)
                        if (std::uint32_t near = before.At(nearX, nearY))
                        {
                            picture.At(x, y) = near & Colour;
                            break;
                        }
                }
            }
    }
}
