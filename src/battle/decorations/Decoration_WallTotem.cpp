#include "battle/control/Battle.h"
#include "battle/decorations/Decoration_Totem.h"
#include "engine/scene/Template.h"

// Sits in the player's own wall and works for the others. Some levels bring it; where one comes
// during the battle, it is of any kind.
class Decoration_WallTotem : public Decoration_Totem
{
public:
    void Init(Tile* tile, DecorationData data) override
    {
        const bool isOfLevel = !data.Type.empty();
        Decoration_Totem::Init(tile, std::move(data));
        if (!isOfLevel)
            SetKind(
                static_cast<TotemType>(Battle::Random().Next(static_cast<int>(TotemType::Count))));
    }

protected:
    bool Pauses() const override { return false; }
    void DestroyDecoration() override
    {
        ShowRubble();
        GetObject().Destroy();
    }
};
COMPONENT(Decoration_WallTotem);
