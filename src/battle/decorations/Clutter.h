// What the last tenant left on the floor. It is in nobody's way and breaks at a touch.
#pragma once

#include "battle/grid/HittableObject.h"
#include "battle/grid/TileOccupants.h"
#include "engine/math/Grid.h"
#include "engine/physics/ContactListener.h"

class Field;

class Clutter : public HittableObject, public ITileDecoration, public ContactListener
{
public:
    // Over the ground that stands.
    static void Scatter(Field& field, const Grid<char>* only = nullptr);

    void DoDestroy();

    Object& GetDecorationObject() const override { return GetObject(); }
    void OnTileDestroyed() override { DoDestroy(); }

protected:
    void Start() override;
    void OnHPChanged(float currentHP, float lastHP) override;

private:
    struct Look;
    void OnContactBegins(Collider& own, const Contact& contact) override;

    const Look* _look = nullptr;
    bool _isDestroyed = false;
};
