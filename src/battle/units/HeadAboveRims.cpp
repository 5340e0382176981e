#include "battle/grid/Field.h"
#include "battle/grid/Tile.h"
#include "battle/scenery/FieldBatcher.h"
#include "engine/render/ClipArea.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

// The far rim of a wall hides who stands behind it, but would also cut the head off somebody tall
// who stands before it. What he has up there is drawn once more, above the rims. Lies beside the
// sprite of a creature, living or dead.
class HeadAboveRims : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    void Show(float rim); // in the world

    Ref<Sprite> _body, _head; // the latter once it was needed
    Ref<ClipArea> _above;     // the rim
};

COMPONENT(HeadAboveRims);

constexpr int OrderOfRims = FieldBatcher::Orders.back();

void HeadAboveRims::Awake() { _body = GetObject().GetComponent<Sprite>(); }

void HeadAboveRims::LateUpdate()
{
    constexpr float Tall = 0.28f; // units above his middle: others reach no rim
    const Field* field = Field::Instance();
    const bool isTall = _body->LocalBounds().Max.Y > Tall && _body->Order() < OrderOfRims;
    const Tile* tile =
        isTall && field ? field->GetTile(GetObject().Parent()->GetTransform().Position()) : nullptr;
    const Tile* wall = tile ? field->GetTile(tile->GetCell() + Cell{0, 1}) : nullptr;

    constexpr float Rim = TileSize * 30 / 96, ToRim = TileHalfSize + TileSize - Rim; // units
    const float rim = tile ? tile->Position().Y + ToRim : 0;
    const bool isCut = wall && wall->IsWall() && _body->Bounds().Max.Y > rim;
    if (isCut)
        Show(rim);
    if (_head)
        _head->SetEnabled(isCut);
}

void HeadAboveRims::Show(float rim)
{
    constexpr float Wide = 4; // units
    Object& figure = *GetObject().Parent();
    if (!_head)
    {
        Object& above = figure.AddChild("Head");
        _above = &above.Add<ClipArea>();
        _head = &above.AddChild("Body").Add<Sprite>();
        _head->SetOrder(OrderOfRims);
        _head->GetTransform().SetLocalDepth(-1);
    }
    _above->SetArea({{-Wide, rim - figure.GetTransform().Position().Y}, {Wide, Wide}});
    const Transform& body = GetTransform();
    Transform& head = _head->GetTransform();
    head.SetLocalPosition(body.LocalPosition());
    head.SetLocalRotation(body.LocalRotation());
    head.SetLocalScale(body.LocalScale());
    _head->SetSprite(_body->GetSprite());
    _head->SetScale(_body->Scale());
    _head->SetFlippedX(_body->IsFlippedX());
    _head->SetColor(_body->GetColor());
    _head->GetLook() = _body->GetLook();
}
