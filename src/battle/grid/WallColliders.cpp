/*
 * Covers the solid walls of the field with few large boxes instead of one for each cell. Cells
 * still to be covered are marked in a grid; the largest rectangle of marks becomes a box, its
 * marks are wiped, and this goes on until none are left. Every covered tile points to its box,
 * which is how Update later finds the boxes to take apart. Init has to come first, as it keeps the
 * field.
 */
#include "battle/grid/WallColliders.h"

#include "battle/grid/FieldGrid.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"

using PathfindingLibrary::TileSize;

void WallColliders::Init(const FieldGrid& field)
{
    _field = &field;
    Grid<char> walls(field.Width(), field.Height());
    for (const Tile* tile : field.Tiles())
        walls[tile->GetCell()] = tile->GetType() == TileType::Wall;
    Cover(walls);
}

void WallColliders::Update(const std::vector<Cell>& changed)
{
    // Only changed cells and those of dissolved boxes get marked, so all other boxes stay as they
    // are. A new wall gets a box without joining its neighbours' boxes.
    Grid<char> walls(_field->Width(), _field->Height());
    const auto mark = [&](const Tile& tile) {
        walls[tile.GetCell()] = tile.GetType() == TileType::Wall;
    };
    for (Cell cell : changed)
    {
        const Tile& tile = *_field->GetTile(cell);
        mark(tile);
        // A second changed cell under the same box finds null here, as the first one has cleared
        // it, so no box is destroyed twice.
        if (BoxCollider* box = tile.SharedWallCollider())
        {
            // The edges of a box lie on the borders between cells. Drawn in by a quarter tile, its
            // corners fall inside the first and last cell it covers.
            const Rect bounds = box->Bounds().Grown(-TileSize / 4);
            const Cell first = PathfindingLibrary::CellOf(bounds.Min),
                       last = PathfindingLibrary::CellOf(bounds.Max);
            for (int row = first.Row; row <= last.Row; ++row)
                for (int column = first.Column; column <= last.Column; ++column)
                {
                    Tile& covered = *_field->GetTile(Cell{column, row});
                    covered.SetSharedWallCollider(nullptr);
                    mark(covered);
                }
            box->GetObject().Destroy();
        }
    }
    Cover(walls);
}

// Part by part, as every box is sought in all cells. Nearly every level is one part.
void WallColliders::Cover(Grid<char>& walls)
{
    constexpr int Part = 64; // cells across
    for (int row = 0; row < walls.Height(); row += Part)
        for (int column = 0; column < walls.Width(); column += Part)
            Cover(walls, {{column, row},
                          {std::min(column + Part, walls.Width()) - 1,
                           std::min(row + Part, walls.Height()) - 1}});
}

void WallColliders::Cover(Grid<char>& walls, CellRect part)
{
    // Ends because each round wipes at least one mark.
    for (CellRect rect = FindLargest(walls, part); !rect.IsEmpty(); rect = FindLargest(walls, part))
    {
        const Vec2 from = PathfindingLibrary::CentreOf(rect.Min),
                   to = PathfindingLibrary::CentreOf(rect.Max);
        Object& wall = GetObject().AddChild("Wall"); // its own: thousands on one would be slow
        wall.SetLayer(Layer::Wall);
        auto& box = wall.Add<BoxCollider>();
        box.SetOffset((from + to) * 0.5f);
        // The centres of the outer cells are one tile short of the full size: columns 2 to 4 lie
        // two tiles apart, but the box is three wide.
        box.SetSize(to - from + Vec2{TileSize, TileSize});
        for (int row = rect.Min.Row; row <= rect.Max.Row; ++row)
            for (int column = rect.Min.Column; column <= rect.Max.Column; ++column)
            {
                walls[{column, row}] = false;
                _field->GetTile(Cell{column, row})->SetSharedWallCollider(&box);
            }
    }
}

// Row by row, the set cells below each column are a histogram, and the largest rectangle under it
// is found with a stack of columns that still go on.
WallColliders::CellRect WallColliders::FindLargest(const Grid<char>& cells, CellRect among)
{
    CellRect best;
    int bestArea = 0;
    const int width = among.Max.Column - among.Min.Column + 1;
    std::vector<int> heights(static_cast<std::size_t>(width) + 1); // the last one stays 0
    std::vector<std::pair<int, int>> open;                         // height, first column
    for (int row = among.Min.Row; row <= among.Max.Row; ++row)
    {
        open.clear();
        for (int column = 0; column <= width; ++column)
        {
            // Heights of 2, 3, 1 show the steps: the 1 ends the 3 with area 3, then the 2 with
            // area 4, and opens at column 0 itself. The closing 0 ends it with area 3, so 4 wins.
            int& height = heights[static_cast<std::size_t>(column)];
            if (column < width)
                height = cells[{among.Min.Column + column, row}] ? height + 1 : 0;
            int first = column;
            while (!open.empty() && open.back().first > height)
            {
                const auto [ended, from] = open.back();
                open.pop_back();
                // The lower column reaches back to where the ended one began.
                first = from;
                if (const int area = ended * (column - from); area > bestArea)
                {
                    bestArea = area;
                    best = {{among.Min.Column + from, row - ended + 1},
                            {among.Min.Column + column - 1, row}};
                }
            }
            // A column of equal height adds nothing, as the open one already starts further left.
            if (height > 0 && (open.empty() || open.back().first < height))
                open.emplace_back(height, first);
        }
    }
    return best;
}
