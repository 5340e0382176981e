// Beside the ring of a tile: familiar and hero, who can be sent there.
#pragma once

#include "engine/scene/Component.h"

class TextMesh;
class TileBase;
class UISlot;

class MoveCommandButtons : public Component
{
public:
    static bool CanShow(const TileBase& tile); // whether there is anybody to be sent
    void Show(TileBase& tile, float away); // from the tile, in base pixels; below 0: to its left
    float Overhang() const;                // of the longest word, beyond a button's edge; units
    void Hide();

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void SendFamiliar();
    void SendHero();

    Ref<UISlot> _familiar, _hero;
    Ref<TextMesh> _familiarLabel, _heroLabel;
    Ref<TileBase> _tile;
};
