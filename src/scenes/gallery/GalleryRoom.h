// A room with walls around it: a floor to stand on, and something to bounce off.
#pragma once

#include "engine/scene/Component.h"

class GalleryRoom : public Component
{
public:
    Rect Floor() const; // in the world

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    static constexpr float CellSize = 0.32f; // units

    std::string _tileset = "dungeon";
    int _columns = 10, _rows = 6; // of the floor; the walls stand around it
};
