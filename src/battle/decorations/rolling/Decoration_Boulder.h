// A boulder that the player sets rolling, by a click. It may as well begin by itself.
#pragma once

#include "battle/decorations/Decoration.h"
#include "data/types/Directions.h"

class TileBase;

class Decoration_Boulder : public Decoration
{
public:
    static void Describe(Fields& field);
    void Init(Tile* tile, DecorationData data) override;

    bool OnClick() override;
    std::string GetTopPanelStat1String() const override;

protected:
    void Start() override;
    void Update() override;

private:
    Routine Coroutine_RollLater(float seconds);
    bool Roll();

    Ref<Object> _arrow; // shows the way that it will take
    float _damage = 120;
    Facing _facing = Facing::Down;
};

// The player has built it there. Whoever stood below it was too slow.
void InstallBoulder(TileBase& tile, Facing facing);
