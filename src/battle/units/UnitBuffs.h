// What has been laid upon a creature. Each kind of buff has one slot, in which the strongest counts
// and weaker ones wait until it is over.
#pragma once

#include "battle/control/EffectSourceContext.h"
#include "data/BuffTypes.h"
#include "engine/core/Color.h"

#include <array>
#include <memory>
#include <vector>

class BuffRule;
class Fields;

// What a trap, a skill or a relic lays upon somebody.
struct BuffProfile
{
    BuffType Type = BuffType::Count;
    int Tier = 0;
    float Duration = 1; // seconds
    BuffEffectType Effect = BuffEffectType::Count;
    float Value = 0; // damage over time is given for a fifth of a second
    Color Tint = {1, 1, 1, 0};
    std::vector<BuffEffect> Subeffects;
    bool IsDebuff = true, CanStack = false, StunAtEnd = false;

    static void Describe(Fields& field);
};

class UnitBuffs
{
public:
    static constexpr float TickTime = 0.2f; // seconds

    struct Buff
    {
        BuffProfile Profile;
        EffectSourceContext Source;
        int Activation = 0;
        float Left = 0; // seconds
    };
    // What all of them do together.
    struct Sums
    {
        float MoveSpeed = 1, AttackSpeed = 1, Damage = 1, ReceivedDamage = 1, Heal = 1;
        float Armor = 0, Gold = 0;
        bool IsSilenced = false, IsAfraid = false, IsImmortal = false;
    };

    void Add(Unit& owner, const BuffProfile& profile, const EffectSourceContext& source,
             int activation);
    void Add(SubbuffType type, float seconds);
    void Update(Unit& owner, float seconds);

    const Buff* Find(BuffType type) const;
    bool Has(SubbuffType type) const { return _subbuffs[static_cast<std::size_t>(type)] > 0; }
    void End(BuffType type);
    void ClearPositive();
    int ClearAll();
    void OnDead(Unit& owner) const;
    const Sums& Total() const { return _total; }

private:
    void Sum();

    std::array<std::vector<Buff>, static_cast<std::size_t>(BuffType::Count)>
        _buffs;                                                                  // strongest first
    std::array<float, static_cast<std::size_t>(SubbuffType::Count)> _subbuffs{}; // seconds left
    Sums _total;
    float _untilTick = TickTime;
    bool _isEmpty = true;
};
