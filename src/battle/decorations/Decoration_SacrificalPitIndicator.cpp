/*
 * Lays one glowing sprite over the whole pit that its tile belongs to. Init finds the pit by the
 * tile's index and fits place, size and greatest brightness to it; Update lets the glow swell and
 * fade, and hides it while the pit is not available.
 */
#include "battle/control/GameManager.h"
#include "battle/decorations/Decoration.h"
#include "battle/grid/Field.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

#include <cmath>

// Glows over a pit that is still hungry.
class Decoration_SacrificalPitIndicator : public Decoration
{
public:
    void Init(Tile* tile, DecorationData data) override
    {
        Decoration::Init(tile, std::move(data));
        const Field& field = *Field::Instance();
        _pit = tile->SacrificialPitIndex;
        // The index is used unchecked, so the tile must belong to a pit.
        const SacrificialPitData& pit =
            field.GetFieldData().SacrificialPitDatas[static_cast<std::size_t>(_pit)];
        SetPosition(field.GetCenterOfRect(pit.Left, pit.Top, pit.Right, pit.Bottom));
        // Both edges count: from 3 to 5 is three tiles wide. Top is the larger number.
        const Vec2 size = {static_cast<float>(pit.Right - pit.Left + 1),
                           static_cast<float>(pit.Top - pit.Bottom + 1)};
        MainSprite()->SetScale(size);
        // Up to 2 tiles a side it is 1; at 8 it is the root of 2/8, or 0.5.
        _brightest = std::sqrt(Plain / std::max({size.X, size.Y, Plain}));
    }

protected:
    void Update() override
    {
        constexpr float Period = 2.5f, Dimmest = 0.25f, Pi = 3.14159265f; // seconds; opacity
        const GameManager* manager = GameManager::Instance();
        const SacrificialPit* pit = manager ? manager->GetSacrificialPitInfo(_pit) : nullptr;
        _passed = std::fmod(_passed + Time::Game.Delta, Period);
        // Half a sine wave: 0.25 at the start, 1 after 1.25 seconds and 0.25 again at the end, so
        // it repeats without a jump.
        const float glow = Dimmest + (1 - Dimmest) * std::sin(Pi * _passed / Period);
        MainSprite()->SetAlpha(pit && pit->IsAvailable() ? glow * _brightest : 0);
    }

private:
    static constexpr float Plain = 2; // tiles; a larger one glows more faintly, as there is more

    int _pit = 0; // its number
    float _brightest = 1;
    float _passed = 0;
};
COMPONENT(Decoration_SacrificalPitIndicator);
