// Where enemies come along, as the bot expects it: as it was scouted, as he has seen it since, and
// by guess where nobody was seen yet.
#pragma once

#include "battle/grid/Field.h"

#include <map>
#include <set>

class Ways
{
public:
    // How many enemies stand on a cell, on the average of a wave.
    using Traffic = std::map<Cell, float>;

    struct Gate
    {
        Cell Entrance;
        std::set<Cell> Way; // to its portal, or as far as to what is guarded
        Traffic Trodden = {};
        bool IsInAir = false; // no gate: whoever flies
        float Weight = 1;     // of one that opens later, less

        bool RunsBeside(const Gate& other) const; // who guards that one guards this one, too
    };

    void Expect(Traffic walkers) { _scouted = std::move(walkers); }
    void ExpectInAir(Traffic flyers) { _scoutedInAir = std::move(flyers); }
    void Watch() { _looks += Look(_seen, &_seenInAir); } // once more

    // Anew, as the field is now.
    struct Knowledge
    {
        bool OfTombs = false;             // from which troops will come
        std::vector<Cell> Forbidden = {}; // that nobody should reach
    };
    void Learn(Knowledge knowledge);

    const Traffic& OnFoot() const { return _onFoot; }
    const std::vector<Gate>& Gates() const { return _gates; }
    std::size_t Length() const { return _length; } // of the shortest from each entrance, in all
    static std::size_t LengthWithout(Cell closed); // 0: somebody would be shut out
    bool HaveJustChanged() const;

    // Counts who is where now; the sum of many looks, divided by their number, is the traffic.
    static bool Look(Traffic& sum, Traffic* air = nullptr);

private:
    void FindGates(bool knowsTombs);
    void AddCrypts(bool knowsTombs);
    void AddWayTo(const std::vector<Cell>& forbidden);
    void AddUnseen();
    void AssignToGates();
    void AddAir();

    Traffic _scouted, _scoutedInAir, _seen, _seenInAir, _onFoot;
    int _looks = 0;
    std::vector<Gate> _gates;
    std::size_t _length = 0;
    double _changedAt = -1000; // seconds of battle
};
