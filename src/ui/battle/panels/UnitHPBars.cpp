/*
 * Draws the health bars of all hurt units in one go. Each Draw gathers the living units anew, then
 * picks a manner for each bar by how many are hurt, how close the bodies stand and how important
 * the unit is. In a throng, bars of common units are moved up by FindRoom or left out. The three
 * lists are members that hold good for a single Draw, and FindRoom relies on them.
 */
#include "ui/battle/panels/UnitHPBars.h"

#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "engine/scene/Template.h"
#include "ui/battle/panels/UnitMarks.h"

#include <algorithm>
#include <cmath>

COMPONENT(UnitHPBars, Renderer, _fill, _enemyColor, _allyColor, _armorColor, _frameColor, _crowd);

UnitHPBar UnitHPBar::Of(float hp, float maxHP, float armor)
{
    constexpr float Steps = 10, MostSteps = 5;
    UnitHPBar bar;
    if (armor > 0)
    {
        // Armour takes whole tenths of the bar, from one to five: 35 armour on 100 health gives
        // 0.3, 4 still gives 0.1, and 90 gives 0.5.
        const float steps = maxHP > 0 ? std::trunc(armor / maxHP * Steps) : 1;
        bar.ArmorShare = std::clamp(steps, 1.f, MostSteps) / Steps;
    }
    const float health = maxHP > 0 ? std::clamp(hp / maxHP, 0.f, 1.f) : 0;
    // Value is where the health ends, armour included: with a share of 0.3 and half the health
    // left it is 0.3 + 0.7 * 0.5 = 0.65.
    bar.Value = bar.ArmorShare + (1 - bar.ArmorShare) * health;
    return bar;
}

void UnitHPBars::Awake() { _fill = _fill.IsNonEmpty() ? _fill : SerializedSprite("InGame/fill"); }

Rect UnitHPBars::LocalBounds() const { return Rect::Around({}, {100, 100}); } // any field

static constexpr Vec2 AboveBody = {0, 0.19f}, SmallSize = {0.08f, 0.012f}; // units

// More than four so close that one's bar lies across another's face.
static bool IsInThrong(Vec2 place, const std::vector<Vec2>& bodies)
{
    constexpr float Near = 0.22f; // units
    constexpr int Few = 4;
    int count = 0;
    // The unit's own body is in the list and counts, so four others nearby are enough.
    for (const Vec2 body : bodies)
        count += (body - place).SquaredLength() < Near * Near;
    return count > Few;
}

static bool IsImportant(const Unit& unit)
{
    // Count stands for having no mark.
    return unit.IsBossUnit() || unit.Data().Mark != CrowdMark::Count;
}

void UnitHPBars::Draw(Canvas& canvas)
{
    _hurt.clear();
    _bodies.clear();
    _taken.clear();
    for (const SideType side : {SideType::Enemy, SideType::Player})
        for (const Ref<Unit>& unit : Units::All(side))
            if (unit && !unit->IsDead() && !unit->IsFalling())
            {
                // Unhurt units are noted too, as their faces must stay clear and they add to a
                // throng.
                _bodies.push_back(unit->Visual().BodyPosition());
                if (unit->HP() < unit->MaxHP())
                    _hurt.push_back(unit.Get());
            }
    Use(canvas, *_fill.Frame().Page);
    const bool areMany = static_cast<int>(_hurt.size()) > _crowd;
    // Important units come second, so their bars lie over the common ones.
    for (const bool isImportant : {false, true})
        for (const Unit* unit : _hurt)
        {
            // When many are hurt, a common unit at half its health or more gets no bar.
            if (IsImportant(*unit) != isImportant ||
                (areMany && !isImportant && unit->HP() >= unit->MaxHP() / 2))
                continue;
            Vec2 place = unit->Visual().BodyPosition() + AboveBody;
            // Bosses keep their full bar even in a throng. Other important units get a small one
            // in its usual place, and common ones get it only if not too many are hurt and
            // FindRoom finds a spot.
            if (unit->IsBossUnit() || !IsInThrong(place - AboveBody, _bodies))
                Draw(canvas, *unit, areMany && !isImportant ? Manner::Line : Manner::Full, place);
            else if (isImportant || (!areMany && FindRoom(place)))
                Draw(canvas, *unit, Manner::Small, place);
        }
}

bool UnitHPBars::FindRoom(Vec2& place)
{
    constexpr float Farthest = 0.3f, Gap = 0.006f; // units
    constexpr Rect Face = {{-0.07f, -0.02f}, {0.07f, 0.15f}};
    const Vec2 own = place;
    const auto room = [&place] {
        const Vec2 corner = place - Vec2{SmallSize.X / 2, 0};
        return Rect{corner, corner + SmallSize};
    };
    const auto isFree = [&](const Rect& other) {
        // The test allows for half the gap while the lift uses all of it, so each lift gains at
        // least 0.003 units and clears what was in the way.
        if (!other.Meets(room().Grown(Gap / 2)))
            return true;
        place.Y = other.Max.Y + Gap;
        return false;
    };
    // Each thing in the way lifts it, so it is over after as many looks as there are things.
    for (bool isSettled = false; !isSettled && place.Y - own.Y < Farthest;)
    {
        // A lift may bring the bar up against something checked earlier, so everything is looked
        // at again until one pass moves nothing.
        isSettled = true;
        for (const Vec2 body : _bodies)
            isSettled &= isFree({body + Face.Min, body + Face.Max});
        for (const Rect& bar : _taken)
            isSettled &= isFree(bar);
    }
    if (place.Y - own.Y >= Farthest)
    {
        // Too far above its unit a bar would seem to belong to another, so the place is restored
        // and nothing is reserved.
        place = own;
        return false;
    }
    _taken.push_back(room());
    return true;
}

void UnitHPBars::Draw(Canvas& canvas, const Unit& unit, Manner manner, Vec2 place) const
{
    constexpr Vec2 Full = {0.14f, 0.018f}, OfBoss = {0.26f, 0.018f}, Line = {0.09f, 0.011f};
    const Vec2 size = manner == Manner::Line    ? Line
                      : manner == Manner::Small ? SmallSize
                      : unit.IsBossUnit()       ? OfBoss
                                                : Full;
    const float rim = manner == Manner::Small ? 0.005f : 0.0075f;
    // The place is the middle of the lower edge, so bars of different widths stay centred.
    const Vec2 corner = place - Vec2{size.X / 2, 0};
    const UnitHPBar bar = UnitHPBar::Of(unit.HP(), unit.MaxHP(), unit.ModifiedArmor());

    // The thin line has no frame. Otherwise the rim is added on both sides, so 0.14 by 0.018
    // becomes 0.155 by 0.033.
    if (manner != Manner::Line)
        Fill(canvas, corner - Vec2{rim, rim}, size + 2 * Vec2{rim, rim}, _frameColor);
    // Value includes the armour, which is therefore taken off: with 0.3 and 0.65 on a width of
    // 0.14, armour is 0.042 and health 0.049 wide.
    const float armor = size.X * bar.ArmorShare, health = size.X * bar.Value - armor;
    if (armor > 0)
        Fill(canvas, corner, {armor, size.Y}, _armorColor);
    const bool isOurs = unit.OriginSide() == SideType::Player;
    Fill(canvas, corner + Vec2{armor, 0}, {health, size.Y}, isOurs ? _allyColor : _enemyColor);
}

void UnitHPBars::Fill(Canvas& canvas, Vec2 corner, Vec2 size, Color color) const
{
    const Rect& uv = _fill.Frame().Uv;
    // The middle half of the picture is used, so neighbours on the same page don't bleed into the
    // bar.
    const Rect middle = Rect::Around(uv.Centre(), uv.Size() * 0.5f); // clear of its edges
    canvas.AddQuad(Affine(), Rect{corner, corner + size}, middle, color * GetColor());
}
