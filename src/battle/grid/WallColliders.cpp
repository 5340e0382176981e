#include "battle/grid/WallColliders.h"

#include "battle/grid/FieldGrid.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"

using PathfindingLibrary::TileSize;

void WallColliders::Init(const FieldGrid& field)
{
    _field = &field;
    GetObject().SetLayer(Layer::Wall);
    Grid<char> walls(field.Width(), field.Height());
    for (const Tile* tile : field.Tiles())
        walls[tile->GetCell()] = tile->GetType() == TileType::Wall;
    Cover(walls);
}

void WallColliders::Update(const std::vector<Cell>& changed)
{
    Grid<char> walls(_field->Width(), _field->Height());
    const auto mark = [&](const Tile& tile) {
        walls[tile.GetCell()] = tile.GetType() == TileType::Wall;
    };
    for (Cell cell : changed)
    {
        const Tile& tile = *_field->GetTile(cell);
        mark(tile);
        if (BoxCollider* box = tile.SharedWallCollider())
        {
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
            box->Destroy();
        }
    }
    Cover(walls);
}

void WallColliders::Cover(Grid<char>& walls)
{
    for (CellRect rect = FindLargest(walls); !rect.IsEmpty(); rect = FindLargest(walls))
    {
        const Vec2 from = PathfindingLibrary::CentreOf(rect.Min),
                   to = PathfindingLibrary::CentreOf(rect.Max);
        auto& box = GetObject().Add<BoxCollider>();
        box.SetOffset((from + to) * 0.5f);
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
WallColliders::CellRect WallColliders::FindLargest(const Grid<char>& cells)
{
    CellRect best;
    int bestArea = 0;
    std::vector<int> heights(static_cast<std::size_t>(cells.Width()) + 1); // the last one stays 0
    std::vector<std::pair<int, int>> open;                                 // height, first column
    for (int row = 0; row < cells.Height(); ++row)
    {
        open.clear();
        for (int column = 0; column <= cells.Width(); ++column)
        {
            int& height = heights[static_cast<std::size_t>(column)];
            if (column < cells.Width())
                height = cells[{column, row}] ? height + 1 : 0;
            int first = column;
            while (!open.empty() && open.back().first > height)
            {
                const auto [ended, from] = open.back();
                open.pop_back();
                first = from;
                if (const int area = ended * (column - from); area > bestArea)
                {
                    bestArea = area;
                    best = {{from, row - ended + 1}, {column - 1, row}};
                }
            }
            if (height > 0 && (open.empty() || open.back().first < height))
                open.emplace_back(height, first);
        }
    }
    return best;
}
