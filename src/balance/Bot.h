// Plays a battle by simple rules, in one of two styles. One piles up the machine that hurts most
// for its price. The other combines: throws into pits, slows before blades, closes short ways, and
// lets different machines share their victims.
#pragma once

#include "battle/grid/Field.h"
#include "data/traps/TrapData.h"

#include <map>

class GameManager;
class Trap;

class Bot
{
public:
    enum class Style { Pile, Combine };

    // How many enemies stand on a cell, on the average of a wave.
    using Traffic = std::map<std::pair<int, int>, float>;

    Bot(Style style, std::vector<TrapType> traps);
    static void PlacePortals();
    void CloseWays(); // with the barricades that are free, before anything else stands
    void Expect(Traffic scouted) { _scouted = std::move(scouted); }
    void Play(); // once a second or so

    // Counts who is where now; the sum of many looks, divided by their number, is the traffic.
    static bool Look(Traffic& sum);

private:
    struct Offer
    {
        TrapType Type = TrapType::Count;
        Tile* At = nullptr;
        Facing Looks = Facing::Down;
        float Worth = 0; // for its price
    };

    void LearnWays();
    static Traffic GuessWays();
    Offer FindBest() const;
    float Rate(const Trap& asked, const Tile& tile, Facing facing) const;
    float RatePush(Facing facing, const std::vector<Cell>& reached) const;
    bool CloseShortWay();
    bool Upgrade();
    void CallWave() const;

    Style _style;
    std::vector<TrapType> _traps;
    Traffic _scouted, _ways, _sum;
    int _looks = 0;
    std::map<std::pair<int, int>, std::set<TrapType>> _struck; // by which kinds
    std::size_t _lengthOfWays = 0;
    int _lifeBefore = 0;
};
