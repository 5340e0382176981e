// A block that stands in the way until somebody breaks it. Then its tile is ordinary floor.
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "battle/grid/HittableObject.h"

class Sprite;
class Tile;
struct ObstacleData;

class Obstacle : public HittableObject, public ITopPanelDisplayable
{
public:
    static void Describe(Fields& field);
    void Init(Tile& tile, const ObstacleData& data);

    Tile* ParentTile() const { return _parentTile; }
    bool IsTargettable() const override; // unless the player has forbidden it

    bool IsTopPanelDisplayable() const override { return true; }
    std::string GetTopPanelNameString() const override;
    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override { return HPText(); }
    float GetTopPanelCooldownProgress() const override { return HP() / MaxHP(); }

protected:
    void OnHPChanged(float currentHP, float lastHP) override;

private:
    Routine Coroutine_Flash();

    Ref<Sprite> _shadow;
    Tile* _parentTile = nullptr;
};
