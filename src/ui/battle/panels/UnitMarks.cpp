/*
 * Draws pins over marked enemies and over one leader for each finish point, once the battle is
 * crowded enough. LateUpdate sets the strength for the frame and, if it is above zero, refreshes
 * the leaders; Draw then reads both. The strength is opacity and switch in one, so at zero neither
 * the search nor the drawing runs. Leaders outlast the frame, because the next choice depends on
 * who held the pin before.
 */
#include "ui/battle/panels/UnitMarks.h"

#include "battle/grid/Tile.h"
#include "battle/pathfinding/library/FlowField.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "data/GameConstants.h"
#include "data/units/EnemyData.h"
#include "engine/scene/Template.h"
#include "ui/framework/input/IBattleView.h"

COMPONENT(UnitMarks);

void UnitMarks::Awake()
{
    // The mark's value is its index here, and Draw looks the pin up the same way.
    for (int i = 0; i < static_cast<int>(CrowdMark::Count); ++i)
        _pins[i] = SerializedSprite(fmt::format("InGame/pin_{}", NameOf(CrowdMark(i))));
}

Rect UnitMarks::LocalBounds() const { return Rect::Around({}, {100, 100}); } // any screen

void UnitMarks::LateUpdate()
{
    constexpr float Early = 5; // long before hundreds are there
    // A throng of 0.1 gives half the opacity, 0.2 or more all of it.
    _strength = GameConstants::IsCinematicMode ? 0 : std::min(Early * Units::Throng(), 1.f);
    if (_strength > 0)
        FindLeaders();
}

// Who leads keeps his pin until somebody is clearly ahead of him, so that it doesn't jump about
// between neighbours.
void UnitMarks::FindLeaders()
{
    constexpr int Lead = 2; // tiles
    const auto distanceOf = [](const Unit& unit) {
        const Tile* tile = unit.CurrentTile();
        return tile && unit.GetFlowField() && !unit.IsDead() && !unit.IsFalling()
                   ? unit.GetFlowField()->GetIntegrationValue(unit.IsFlying(), tile->GetCell())
                   : FlowField::Unreached;
    };
    // The holder is measured anew with his lead taken off: at 10 tiles he counts as 8, so a rival
    // needs 7 or less.
    for (Leader& leader : _leaders)
        leader.Distance = leader.Who ? distanceOf(*leader.Who) - Lead : FlowField::Unreached;
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
    {
        const int distance =
            unit && unit->CountsAsEnemy() ? distanceOf(*unit) : FlowField::Unreached;
        if (distance >= FlowField::Unreached)
            continue;
        // A distance below Unreached means that there is a flow field, so it needs no check here.
        const int goal = unit->GetFlowField()->FinishPointID();
        const auto leader = std::ranges::find(_leaders, goal, &Leader::FinishPoint);
        if (leader == _leaders.end())
            _leaders.push_back({goal, unit.Get(), distance});
        else if (distance < leader->Distance)
            *leader = {goal, unit.Get(), distance};
    }
}

void UnitMarks::Draw(Canvas& canvas)
{
    if (_strength <= 0 || !IBattleView::Present)
        return;
    const std::vector<Ref<Unit>> enemies = Units::All(SideType::Enemy);
    // The page is set once, so all pins have to lie on that of the first.
    Use(canvas, *_pins[0].Frame().Page);
    for (const CrowdMark mark : {CrowdMark::Bomb, CrowdMark::Drummer, CrowdMark::Healer})
    {
        // In a crowd of them one pin stands for those around it, and leaves the fight to be seen.
        constexpr float Around = 0.45f; // units of the field
        std::vector<Vec2> marked;
        for (const Ref<Unit>& unit : enemies)
        {
            if (!unit || unit->Data().Mark != mark || unit->IsDead() || unit->IsFalling())
                continue;
            const Vec2 place = unit->Visual().BodyPosition();
            // Only pinned places count: of bodies in a row at 0, 0.3 and 0.6 the first and third
            // get pins. Different marks don't thin each other out.
            if (std::ranges::any_of(marked,
                                    [&](Vec2 other) { return (other - place).Length() < Around; }))
                continue;
            marked.push_back(place);
            Draw(canvas, *unit, mark);
        }
    }
    for (const Leader& leader : _leaders)
        if (leader.Who && !leader.Who->IsDead())
            Draw(canvas, *leader.Who, CrowdMark::Leader);
}

void UnitMarks::Draw(Canvas& canvas, const Unit& unit, CrowdMark mark) const
{
    constexpr Vec2 AboveBar = {0, 0.22f}; // units of the field
    const SpriteFrame& frame = _pins[static_cast<std::size_t>(mark)].Frame();
    // The offset is added before the conversion, so it is measured in the field, while the pin's
    // size is not.
    const Vec2 tip =
        IBattleView::Present->FieldToInterface(unit.Visual().BodyPosition() + AboveBar);
    const float size = mark == CrowdMark::Leader ? 1.25f : 1;
    canvas.AddQuad(Affine::From(tip, 0, {size, size}), frame.Place, frame.Uv, {1, 1, 1, _strength});
}
