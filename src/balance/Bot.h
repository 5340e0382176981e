// Plays a battle by simple rules, in one of two styles. One piles up the machine that hurts most
// for its price. The other combines: throws into pits, slows before blades, closes short ways, and
// lets different machines share their victims.
#pragma once

#include "balance/Ways.h"
#include "battle/expansion/LairGrowth.h"
#include "data/stages/StageMissionData.h"
#include "data/traps/TrapData.h"
#include "engine/math/Random.h"

#include <array>
#include <bitset>
#include <map>

class Decoration;
class GameManager;
class Trap;

class Bot
{
public:
    enum class Style { Pile, Combine };

    Bot(Style style, std::vector<TrapType> traps);
    static void PlacePortals();
    void CloseWays(); // with the barricades that are free, before anything else stands
    void Expect(Ways::Traffic walkers) { _ways.Expect(std::move(walkers)); }
    void Play(); // once a second or so

    // He may build at leisure before the bell. Then a person buys one thing at a time, and somebody
    // who believes that he has won buys nothing more.
    struct Pace
    {
        double Pause = 0; // seconds of battle after each purchase
        float Until = 1;  // share of the waves
    };
    void Keep(Pace pace) { _pace = pace; }

    void TryFor(const StageMissionData& mission) { _mission = mission; }

    // He knows tombs and who flies where, and doesn't put all his gold into traits.
    void BeExperienced(Ways::Traffic flyers)
    {
        _isExperienced = true;
        _ways.ExpectInAir(std::move(flyers));
    }

    // Kinds of which he builds one machine of four, whatever they promise.
    void Prefer(std::vector<TrapType> favourites) { _favourites = std::move(favourites); }

    // The kinds that promise most here, the best one first. Every player has a taste of his own;
    // who is curious follows it rather than the numbers.
    std::vector<TrapType> ChooseDeck(std::size_t size, Random taste, float curiosity = 1);

    // Where the lair grows he takes the longest way.
    struct GrowthChoice
    {
        const RoguelikeExpansionOption* Option = nullptr;
        const LairGrowth::Candidate* Room = nullptr;
    };
    static GrowthChoice ChooseRoom();

private:
    struct Offer
    {
        TrapType Type = TrapType::Count;
        Tile* At = nullptr;
        Facing Looks = Facing::Down;
        float Worth = 0; // for its price
    };

    using Defence = std::array<float, 2>; // damage a second, by strikes and by shots

    const Decoration* MissionThingOn(const Tile& tile) const; // that it names; he tries for one
    std::vector<Cell> FindGuarded() const;
    void LookAround();
    static float DamageFrom(const Ways::Gate& gate, const Trap& trap, const Rect& reach);
    float RateDamage(const Trap& asked, const Rect& reach) const;
    Offer FindBest(const std::vector<TrapType>& traps) const;
    float Taste(TrapType type) const;
    float Rate(const Trap& asked, const Tile& tile, Facing facing) const;
    float RateHelp(TrapType type, const Tile& tile, float passed, float shared) const;
    bool LacksFavourites() const;
    float RatePush(Facing facing, const std::vector<Cell>& reached) const;
    bool CloseShortWay();
    bool Upgrade();
    int MostDeeds() const;
    float Weight(int price) const;
    void SellIdle();
    void BuySoldiers();
    void SendTroops(Trap& trap) const;
    bool IsSaving() const;
    void CallWave() const;
    void UsePits() const;
    bool IsTryingFor(StageMissionObjectiveType objective) const
    {
        return _mission && _mission->ObjectiveType == objective;
    }
    bool WantsSacrifices() const;
    void SpareSacrifices();
    void FindTargets();
    float RateTargets(const Rect& reach) const;

    Style _style;
    std::vector<TrapType> _traps, _favourites;
    int _strikers = 0; // kinds in the belt that is being chosen
    Ways _ways;
    std::vector<Defence> _defences; // of each of their gates
    // The last one stands for machines of the level that are of no kind.
    using Kinds = std::bitset<static_cast<std::size_t>(TrapType::Count) + 1>;
    std::map<Cell, Kinds> _struckNear; // by which kinds, two tiles around a way
    std::optional<StageMissionData> _mission;
    std::map<const Object*, std::vector<Vec2>> _targets; // what is to be broken, and its places
    std::vector<Vec2> _spared; // where nobody is hurt who is to fall into a pit
    int _lifeBefore = 0, _traits = 0;
    Pace _pace;
    double _restsUntil = 0; // seconds of battle
    bool _isExperienced = false;
    std::map<TrapType, float> _taste;
    float _mostPrice = 10'000; // of what is looked at
    // What the machine that he looks for now is meant for.
    bool _fillsPits = false, _breaksThings = false;
};
