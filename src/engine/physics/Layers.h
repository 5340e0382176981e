// Physics layers: what stands on them, and which of them meet. What meets makes contacts and stops
// what is thrown against it; everything answers queries.
#pragma once

#include <array>
#include <cstdint>
#include <utility>

using LayerMask = std::uint32_t; // a bit for each layer

struct Layer
{
    enum : int {
        Fallen = 0, // what falls or is dead meets nothing
        Interface = 5,
        Lava = 13,
        Wall = 14,
        GroundUnit = 15,
        Shot = 16,
        Gem = 17,
        FlyingUnit = 18,
        BattleInterface = 22,
        Object = 23, // doors, barricades and other obstacles
        MineCart = 24,
        BreakableWall = 28,
        Corpse = 30,
        Clutter = 31,
        Count = 32
    };
};

template <class... Layers> constexpr LayerMask MaskOf(Layers... layers)
{
    return ((LayerMask{1} << layers) | ... | 0);
}

// The one table of which layers meet. Each line says what the layers on its left meet.
constexpr std::array<LayerMask, Layer::Count> MeetingLayers = [] {
    constexpr LayerMask Walls = MaskOf(Layer::Wall, Layer::BreakableWall);
    constexpr std::pair<LayerMask, LayerMask> Meetings[] = {
        {MaskOf(Layer::GroundUnit),
         Walls | MaskOf(Layer::Shot, Layer::Object, Layer::MineCart, Layer::Clutter)},
        {MaskOf(Layer::FlyingUnit), Walls | MaskOf(Layer::Shot, Layer::Object)},
        {MaskOf(Layer::Shot), Walls | MaskOf(Layer::Object, Layer::MineCart, Layer::Clutter)},
        {MaskOf(Layer::Gem, Layer::Corpse), Walls},
    };

    std::array<LayerMask, Layer::Count> table{};
    for (auto [ones, others] : Meetings)
        for (int one = 0; one < Layer::Count; ++one)
            for (int other = 0; other < Layer::Count; ++other)
                if (ones & MaskOf(one) && others & MaskOf(other))
                {
                    table[one] |= MaskOf(other);
                    table[other] |= MaskOf(one);
                }
    return table;
}();
