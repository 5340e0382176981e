/*
 * Looks for a small shift of the camera that frees entrances and portals from the panels of the
 * HUD. Find notes panels and points once, then moves the view to one trial place after another,
 * because positions on the interface follow from where the view stands. It ends at the best place,
 * or back at the start with false, and the caller may try again from farther away.
 */
#include "scenes/battle/OpeningView.h"

#include "battle/grid/Field.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/traps/TrapData.h"
#include "engine/render/Camera.h"
#include "engine/ui/HitArea.h"
#include "ui/battle/GameUIManager.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/tutorial/ScreenPlaces.h"

#include <algorithm>
#include <optional>

namespace
{
std::vector<Rect> Panels()
{
    constexpr float Margin = 0.08f; // units
    const Object& hud = GameUIManager::Instance()->GetObject();
    std::vector<Rect> panels;
    for (const HitArea* area : HitArea::All())
        if (area->GetObject().IsBelow(hud))
            panels.push_back(ScreenPlaces::Of(*area).Grown(Margin));
    return panels;
}

// Of all entrances and portals some points that lie closer together than any panel is wide.
std::vector<Vec2> Beginnings()
{
    // Nine points per tile; 0.9 keeps the outer ones just inside its edge.
    constexpr float ToEdge = 0.9f * GameConstants::TileHalfSize;
    std::vector<Vec2> places;
    for (const Tile* tile : Field::Instance()->Tiles())
        if (tile->IsStartingPoint || tile->IsPortal())
            for (int x = -1; x <= 1; ++x)
                for (int y = -1; y <= 1; ++y)
                    places.push_back(tile->Position() + Vec2{float(x), float(y)} * ToEdge);
    return places;
}

// Where traps can stand or hang.
std::vector<Vec2> BuildingPlaces()
{
    const TrapData *onFloor = DataManager::GetTrapData(TrapType::Spike),
                   *inWall = DataManager::GetTrapData(TrapType::Dart);
    std::vector<Vec2> places;
    for (const Tile* tile : Field::Instance()->Tiles())
        if (tile->IsTrapBuildAvailable(*onFloor) || tile->IsTrapBuildAvailable(*inWall))
            places.push_back(tile->Position());
    return places;
}
} // namespace

bool OpeningView::Find(CameraManager& view)
{
    constexpr int Farthest = 12, Detour = 4; // steps
    constexpr float Lake = 0.85f;            // of all places for traps hidden: one sees no road
    constexpr float Step = GameConstants::TileHalfSize;
    const std::vector<Rect> panels = Panels();
    const Rect screen = Camera::Showing(view.GetObject())->VisibleArea();
    const Vec2 start = view.RealPosition();
    const std::vector<Vec2> beginnings = Beginnings();
    // Runs parallel to beginnings and holds what the view showed before the first move.
    std::vector<bool> wasSeen;
    for (const Vec2 place : beginnings)
        wasSeen.push_back(screen.Contains(view.FieldToInterface(place)));
    // What was seen stays in view.
    const auto isClear = [&] {
        for (std::size_t i = 0; i < beginnings.size(); ++i)
        {
            const Vec2 place = view.FieldToInterface(beginnings[i]);
            const auto covers = [place](const Rect& panel) { return panel.Contains(place); };
            // A point in view must be free of panels; one out of view spoils the place only if it
            // was seen at the start.
            if (screen.Contains(place) ? std::ranges::any_of(panels, covers) : wasSeen[i])
                return false;
        }
        return true;
    };

    const std::vector<Vec2> building = BuildingPlaces();
    const auto countHidden = [&] {
        return std::ranges::count_if(building, [&](Vec2 spot) {
            const Vec2 place = view.FieldToInterface(spot);
            const auto covers = [place](const Rect& panel) { return panel.Contains(place); };
            return !screen.Contains(place) || std::ranges::any_of(panels, covers);
        });
    };

    std::vector<Vec2> ways;
    for (int x = -Farthest; x <= Farthest; ++x)
        for (int y = -Farthest; y <= Farthest; ++y)
            ways.push_back(Vec2{float(x), float(y)} * Step);
    // Shortest first, with no shift at all in front: the loop can stop by length, and a tie in
    // hidden places goes to the way tried earlier, which is never the longer one.
    std::ranges::sort(ways, {}, &Vec2::SquaredLength);
    // A little farther on, fewer places for traps may lie under panels. Who would see little but a
    // pit goes as far as it takes.
    std::optional<Vec2> best;
    std::ptrdiff_t fewest = 0;
    float last = 0; // units
    for (const Vec2 way : ways)
    {
        if (best && way.Length() > last)
            break;
        view.MoveTo(start + way);
        if (!isClear())
            continue;
        const auto hidden = countHidden();
        if (!best)
        {
            // Of 100 places, 80 hidden still count as a road in sight and allow 4 steps more; 90
            // hidden allow 24, beyond the farthest corner at about 17, so all shifts are tried.
            // The same holds with no place at all, as 0 is not less than 0.
            const bool isRoadSeen = float(hidden) < Lake * float(building.size());
            last = way.Length() + float(isRoadSeen ? Detour : 2 * Farthest) * Step;
        }
        if (!best || hidden < fewest)
        {
            best = way;
            fewest = hidden;
        }
    }
    // The view still stands at the last trial, so it is moved once more.
    view.MoveTo(start + best.value_or(Vec2{}));
    return best.has_value();
}
