#include "battle/decorations/Decoration.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

// A stain, a crack, a carpet: it lies there and does nothing.
class Decoration_FloorDecal : public Decoration
{
protected:
    void Start() override
    {
        const std::string& picture = Data().StringProperty;
        MainSprite()->SetSprite(picture.find('/') == picture.npos ? "InGame/" + picture : picture);
        if (Data().BoolProperty) // lies any way round
            GetTransform().SetLocalRotation(90.0f * static_cast<float>(Looks::Random().Next(4)));
    }
};
COMPONENT(Decoration_FloorDecal);
