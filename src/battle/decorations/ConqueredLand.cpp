/*
 * Collects the tiles of a square around a middle tile and gives each a coloured mark, which can be
 * shown, hidden and recoloured. Mark must come before Conquer, which uses the marks without
 * checking for them.
 */
#include "battle/decorations/ConqueredLand.h"

#include "battle/grid/Field.h"
#include "engine/sprites/Sprite.h"

void ConqueredLand::Mark(Object& marks, const Tile& middle, float range, Color color)
{
    constexpr int Order = 99;
    _marks = &marks;
    const auto first = [range](float place) {
        return static_cast<int>((place - range) / GameConstants::TileSize);
    };
    const Cell own = middle.GetCell(),
               from = {first(middle.Position().X), first(middle.Position().Y)};
    // The far edge mirrors the near one: with the middle in column 10 and the first column 8, it
    // ends at 12. Places without a tile are skipped.
    for (int row = from.Row; row <= 2 * own.Row - from.Row; ++row)
        for (int column = from.Column; column <= 2 * own.Column - from.Column; ++column)
            if (Tile* tile = Field::Instance()->GetTile(Cell{column, row}))
            {
                _tiles.push_back(tile);
                auto& mark = marks.AddChild("Mark").Add<Sprite>();
                mark.GetTransform().SetPosition(tile->Position());
                mark.SetSprite("InGame/range_mark");
                mark.SetOrder(Order);
                mark.SetColor(color);
            }
    // Hidden until Show asks for them.
    marks.SetActive(false);
}

void ConqueredLand::Conquer(Color color)
{
    for (Tile* tile : _tiles)
        tile->IsConquered = true;
    for (Sprite* mark : _marks->GetAllInChildren<Sprite>(Object::Whose::All))
        mark->SetColor(color);
}

void ConqueredLand::Show(bool isShown)
{
    if (_marks && _marks->IsSelfActive() != isShown)
        _marks->SetActive(isShown);
}
