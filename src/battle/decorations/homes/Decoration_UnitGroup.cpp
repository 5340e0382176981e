#include "battle/control/Battle.h"
#include "battle/decorations/Decoration.h"
#include "battle/units/Units.h"
#include "engine/scene/Template.h"

// A few who stand together when the battle begins. Only they stay.
class Decoration_UnitGroup : public Decoration
{
protected:
    void Start() override
    {
        constexpr int Most = 6;
        constexpr float Radius = 0.08f, Unrest = 0.02f; // units
        const int count = std::min(Data().Count, Most);
        float angle = count == 3 ? 60 : count == 4 ? 45 : 0; // degrees, clockwise from the top
        for (int i = 0; i < count; ++i, angle += 360.0f / static_cast<float>(count))
        {
            Random& random = Battle::Random();
            const Vec2 offset = Vec2{0, Radius}.Turned(-angle) +
                                Vec2{random.Range(-Unrest, Unrest), random.Range(-Unrest, Unrest)};
            Units::Spawn(Data().UnitType, count == 1 ? Position() : Position() + offset);
        }
        GetObject().Destroy();
    }
};
COMPONENT(Decoration_UnitGroup);
