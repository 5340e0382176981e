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
        const float steps = maxHP > 0 ? std::trunc(armor / maxHP * Steps) : 1;
        bar.ArmorShare = std::clamp(steps, 1.f, MostSteps) / Steps;
    }
    const float health = maxHP > 0 ? std::clamp(hp / maxHP, 0.f, 1.f) : 0;
    bar.Value = bar.ArmorShare + (1 - bar.ArmorShare) * health;
    return bar;
}

void UnitHPBars::Awake() { _fill = _fill.IsNonEmpty() ? _fill : SerializedSprite("InGame/fill"); }

Rect UnitHPBars::LocalBounds() const { return Rect::Around({}, {100, 100}); } // any field

static bool IsImportant(const Unit& unit)
{
    return unit.IsBossUnit() || unit.Data().Mark != CrowdMark::Count;
}

void UnitHPBars::Draw(Canvas& canvas)
{
    static std::vector<const Unit*> hurt; // kept, so that no frame asks for memory
    hurt.clear();
    for (const SideType side : {SideType::Enemy, SideType::Player})
        for (const Ref<Unit>& unit : Units::All(side))
            if (unit && unit->HP() < unit->MaxHP() && !unit->IsDead() && !unit->IsFalling())
                hurt.push_back(unit.Get());
    Use(canvas, *_fill.Frame().Page);
    if (static_cast<int>(hurt.size()) <= _crowd)
        for (const Unit* unit : hurt)
            Draw(canvas, *unit, Manner::Full);
    else
    {
        for (const Unit* unit : hurt)
            if (!IsImportant(*unit) && unit->HP() < unit->MaxHP() / 2)
                Draw(canvas, *unit, Manner::Line);
        for (const Unit* unit : hurt)
            if (IsImportant(*unit))
                Draw(canvas, *unit, Manner::Full);
    }
}

void UnitHPBars::Draw(Canvas& canvas, const Unit& unit, Manner manner) const
{
    constexpr float AboveBody = 0.19f; // units
    constexpr float Length = 0.14f, LengthOfBoss = 0.26f, Thickness = 0.018f;
    constexpr float Rim = 0.0075f;
    constexpr Vec2 Line = {0.09f, 0.011f};

    const Vec2 size = manner == Manner::Line ? Line
                      : unit.IsBossUnit()    ? Vec2{LengthOfBoss, Thickness}
                                             : Vec2{Length, Thickness};
    const Vec2 corner = unit.Visual().BodyPosition() + Vec2{-size.X / 2, AboveBody};
    const UnitHPBar bar = UnitHPBar::Of(unit.HP(), unit.MaxHP(), unit.ModifiedArmor());

    if (manner == Manner::Full)
        Fill(canvas, corner - Vec2{Rim, Rim}, size + 2 * Vec2{Rim, Rim}, _frameColor);
    const float armor = size.X * bar.ArmorShare, health = size.X * bar.Value - armor;
    if (armor > 0)
        Fill(canvas, corner, {armor, size.Y}, _armorColor);
    const bool isOurs = unit.OriginSide() == SideType::Player;
    Fill(canvas, corner + Vec2{armor, 0}, {health, size.Y}, isOurs ? _allyColor : _enemyColor);
}

void UnitHPBars::Fill(Canvas& canvas, Vec2 corner, Vec2 size, Color color) const
{
    const Rect& uv = _fill.Frame().Uv;
    const Rect middle = Rect::Around(uv.Centre(), uv.Size() * 0.5f); // clear of its edges
    canvas.AddQuad(Affine(), Rect{corner, corner + size}, middle, color * GetColor());
}
