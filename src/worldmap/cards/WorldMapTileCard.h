// A card of the world map, one object for each card that there is. It has a place where it belongs,
// in the hand or elsewhere on the screen, and follows it.
#pragma once

#include "engine/ui/UIItem.h"
#include "profile/world/WorldMapRecords.h"
#include "worldmap/cards/CardFace.h"
#include "worldmap/cards/Spring.h"

class HitArea;
class SortingGroup;
class Sprite;
class TextMesh;
class TextureRenderer;

class WorldMapTileCard : public UIItem
{
public:
    static constexpr Vec2 Size = {0.68f, 0.96f}; // units, as it lies in the hand

    void Init(const WorldMapCard& card);
    const WorldMapCard& Item() const { return _item; }
    void ShowFace(); // anew, when what it does is told in other words

    struct Slot
    {
        Vec2 Place;
        float Angle = 0, Size = 1; // degrees; a factor

        bool operator==(const Slot&) const = default;
    };
    // Where it can be pointed at, and where it is seen: a lifted card answers where it belongs, and
    // nothing flickers. What is held goes with the pointer.
    void BelongTo(const Slot& home, const Slot& seen, bool isHeld = false);
    Slot Seen() const { return {_place.Value, _angle.Value, _size.Value}; }

    MEMBER_ENUM(Look, Covered, Brief, Told); // below others of its stack; in signs; in words
    void SetLook(Look look);
    void SetOrder(int order); // in which cards lie on one another
    void SetCount(int count); // of the stack below it
    void SetOutlined(bool isOutlined, std::string_view by = "UI/focus");
    void Tremble(float width) { _trembling = width; } // units
    void Shake();                                     // it wants to be seen

    // ------------------------------------------------------------------------------ its ways

    // In from there, whatever becomes of its place meanwhile, above the straight way by so much.
    void FlyFrom(const Slot& slot, float seconds, float height);
    bool IsFlying() const { return _flight.has_value(); }
    Running DiveTo(Vec2 place, float seconds, float size = 0.25f); // and away
    Running Vanish() { return DiveTo(Seen().Place, 0.2f, 0); }

    static void Describe(Fields& field);

protected:
    void OnDisable() override;
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Panels; }
    bool IsDragged() const override { return true; } // no map below takes the drag

private:
    void WriteTitle(const std::string& title);
    bool Write(const std::string& text, float room);
    void ApplyLook();
    void ShowOutline();
    void ShowPlan(bool isShown);
    void MakeRoomForWords(bool isTold);
    void Place(const Slot& slot);
    Routine Coroutine_Dive(Vec2 place, float seconds, float size);

    // Given by the template
    Ref<Object> _body, _brief, _words, _facts, _face;
    Ref<HitArea> _area;
    Ref<SortingGroup> _group;
    Ref<Sprite> _frame, _picture, _sign, _ground;
    Ref<TextureRenderer> _plan; // of a stage, in place of the picture while it is told in words
    Ref<Object> _board;         // below a name of two lines
    Ref<Sprite> _outline;
    Ref<Object> _stack, _expiry;
    Ref<TextMesh> _title, _does, _text, _kind, _price, _count, _daysLeft;

    WorldMapCard _item;
    Slot _home, _wanted, _shown;
    CardFace _tells;
    Spring<Vec2> _place;
    Spring<float> _size{1, 0}, _angle;
    struct Flight
    {
        Slot From;
        float Seconds, Height, Passed = 0;
    };
    std::optional<Flight> _flight;
    Look _look = Look::Covered;
    std::string_view _outlinedBy;
    int _shownCount = 0;
    float _trembling = 0, _shaking = 0; // units; seconds left
    bool _isGoing = false;
};
