// What stands on a cell of the world map, and can be pointed at and pressed.
#pragma once

#include "engine/ui/UIItem.h"

class Sprite;

class WorldMapStructure : public UIItem
{
public:
    virtual Rect Signs() const; // what tells what it is: no title may cover that

    static void Describe(Fields& field);

protected:
    void Awake() override;
    virtual void OnToggleHover(bool isOver);

    Ref<Sprite> _body; // given by the template

private:
    Routine Coroutine_Grow(float size);

    Running _growing;
};
