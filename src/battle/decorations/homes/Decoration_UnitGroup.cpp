/*
 * Puts up to six units around the middle of a tile and then removes itself. Start chooses the
 * offsets first, because the waiting pictures and the real units both use them; so visitors appear
 * where their pictures stood, unless the tile has been built on. The player's units, and groups
 * made while a battle runs, come at once. For the others Coroutine_Wait calls Come when the battle
 * starts.
 */
#include "battle/control/Battle.h"
#include "battle/control/PrefabManager.h"
#include "battle/decorations/Decoration.h"
#include "battle/grid/Field.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

// A few who stand together. The player's own are there from the start. Visitors wait until the
// battle begins: till then one sees them, and nothing can hurt them.
class Decoration_UnitGroup : public Decoration
{
protected:
    void Start() override
    {
        ChoosePlaces();
        const Template* kind = PrefabManager::GetUnitPrefab(Data().UnitType);
        // The side is read from the prefab's own Unit, so nothing has to be spawned to learn it.
        // Without such a Unit the group does not wait.
        const auto* one = kind ? kind->Prototype().GetComponent<Unit>() : nullptr;
        if (Battle::IsRunning() || !one || one->Side() == SideType::Player)
            return Come();
        ShowWaiting(*one);
        StartRoutine(Coroutine_Wait());
    }

private:
    void ChoosePlaces()
    {
        constexpr int Most = 6;
        constexpr float Radius = 0.08f, Unrest = 0.02f; // units
        const int count = std::min(Data().Count, Most);
        // Two stand at 0 and 180 degrees, three at 60, 180 and 300, four at 45, 135, 225 and 315.
        // One alone stands exactly in the middle, without unrest.
        float angle = count == 3 ? 60 : count == 4 ? 45 : 0; // degrees, clockwise from the top
        Random& random = Battle::Random();
        for (int i = 0; i < count; ++i, angle += 360.0f / static_cast<float>(count))
            _offsets.push_back(count == 1 ? Vec2{}
                                          : Vec2{0, Radius}.Turned(-angle) +
                                                Vec2{random.Range(-Unrest, Unrest),
                                                     random.Range(-Unrest, Unrest)});
    }

    void ShowWaiting(const Unit& one) const
    {
        // The prefab of a visitor needs a UnitVisual, whose body lends its animation library to
        // the figures.
        const auto* look = one.GetObject().GetComponent<UnitVisual>();
        for (const Vec2 offset : _offsets)
        {
            auto& figure = *Spawn<VisualObject>("WaitingVisitor", GetObject());
            figure.SetPosition(Position() + offset);
            auto& body = *figure.GetObject().GetComponent<Animator>();
            body.SetLibrary(look->BodyAnimator().Library());
            body.Play(GameConstants::AnimationName(0, UnitAnimation::Idle).front());
        }
    }

    Routine Coroutine_Wait()
    {
        co_await Until([] { return Battle::IsRunning(); });
        Come();
    }

    // Somebody may have built where they stood.
    void Come()
    {
        const Tile* ground = InstalledTile();
        // If no suitable tile is found nearby, they come on their own tile all the same.
        if (!ground->IsUnitPassable(false))
            if (const Tile* beside =
                    Field::Instance()->FindNearestSuitableUnitSummonTile(ground->GetCell()))
                ground = beside;
        for (const Vec2 offset : _offsets)
            Units::Spawn(Data().UnitType, ground->Position() + offset);
        // Comes last, since the loop above still reads the offsets kept in this component.
        GetObject().Destroy();
    }

    std::vector<Vec2> _offsets; // from the middle of their tile
};
COMPONENT(Decoration_UnitGroup);
