#include "battle/decorations/Decoration.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

// Glows over a pit that is still hungry.
class Decoration_SacrificalPitIndicator : public Decoration
{
public:
    static void Describe(Fields& field) { Decoration::Describe(field); }

protected:
    void Update() override
    {
        constexpr float Period = 2.5f, Dimmest = 0.25f, Pi = 3.14159265f; // seconds; opacity
        _passed = std::fmod(_passed + Time::Game.Delta, Period);
        MainSprite()->SetAlpha(Dimmest + (1 - Dimmest) * std::sin(Pi * _passed / Period));
    }

private:
    float _passed = 0;
};
COMPONENT(Decoration_SacrificalPitIndicator);
