// What has been laid upon a creature. Each kind of buff has one slot, in which the highest tier
// counts and lower ones wait until it is over.
#pragma once

#include "battle/control/hits/EffectSourceContext.h"
#include "data/types/BuffTypes.h"
#include "engine/math/Color.h"

#include <array>
#include <cstdint>
#include <vector>

class BuffRule;
class Fields;

// What a trap, a skill or a relic lays upon somebody.
struct BuffProfile
{
    BuffType Type = BuffType::Count; // Count: nothing but its subeffects
    int Tier = 0;
    float Duration = 1; // seconds
    BuffEffectType Effect = BuffEffectType::Count;
    float Value = 0;                          // damage over time is given for a fifth of a second
    Color Tint = {0, 0, 0, 0};                // added to the creature's own colours
    std::vector<SubbuffType> Subeffects = {}; // they last as long
    bool IsDebuff = true;
    bool CanStack = false;    // each activation of its trap makes it stronger
    bool IsSpreading = false; // fire leaps to those nearby
    float StunAtEnd = 0;      // seconds

    static void Describe(Fields& field);
};

class UnitBuffs
{
public:
    static constexpr float TickTime = 0.2f; // seconds

    struct Buff
    {
        BuffType Type;
        int Tier;
        BuffEffectType Effect;
        float Value;
        Color Tint;
        bool CanStack;
        float StunAtEnd;
        EffectSourceContext Source;
        double EndTime; // of the game
        int Stack = 1;
        int TicksToSpread = -1;            // -1: it stays where it is
        std::vector<int> Activations = {}; // that have had their share in it

        float Left() const; // seconds
        void End() { EndTime = 0; }
    };
    // What all of them do together.
    struct Sums
    {
        float MoveSpeed = 1, AttackSpeed = 1, Damage = 1, Heal = 1;
        float ReceivedDamage = 1, LightningDamage = 1, PoisonDamage = 1, FlameDamage = 1;
        float Armor = 0, Gold = 0;
        bool IsSilenced = false, IsAfraid = false, IsLured = false, IsPuppet = false;
        Color Tint = {0, 0, 0, 1};
    };

    explicit UnitBuffs(Unit& owner) : _owner(owner) {}

    // 0 is no activation; what no activation laid never stacks.
    void Add(const BuffProfile& profile, const EffectSourceContext& source, int activation);
    void Add(SubbuffType type, float seconds);
    void CatchFire(const Buff& flame); // from a neighbour
    void Update(float seconds);

    const Buff* Find(BuffType type) const; // the one that counts
    Buff* Find(BuffType type)
    {
        return const_cast<Buff*>(static_cast<const UnitBuffs*>(this)->Find(type));
    }
    bool Has(BuffType type) const { return _present >> static_cast<int>(type) & 1; }
    bool Has(SubbuffType type) const { return _running >> static_cast<int>(type) & 1; }
    void End(SubbuffType type);
    void RunOut(BuffType type);    // it is over in the next step
    void BreakArmor(float amount); // of what they give, for as long as they do
    int ClearAll();

    float ChangeDamage(const struct DamageInfo& blow, float damage) const;
    bool AbsorbLoss(); // whether a shield has swallowed it
    void OnDead();
    const Sums& Total() const { return _total; }

private:
    static constexpr auto SubbuffCount = static_cast<std::size_t>(SubbuffType::Count);

    std::vector<Buff>::iterator SlotOf(BuffType type);
    template <class F> void ForEachHead(F visit) const;
    int Clear(std::uint32_t types);
    void DropEnded();
    void Tick(BuffType type);
    void Spread(BuffType type);
    void Sum();

    Unit& _owner;
    std::vector<Buff> _all;     // by type, and in each the one that counts first
    std::uint32_t _present = 0; // a bit for each type
    std::uint32_t _running = 0; // a bit for each subbuff
    std::array<double, SubbuffCount> _ends{};
    double _nextEnd = 0, _nextTick = 0;
    float _brokenArmor = 0;
    Sums _total;
};
