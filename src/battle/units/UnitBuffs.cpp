/*
 * Keeps the timed buffs and subbuffs on a unit and folds them into one set of totals for others to
 * read. Buffs live in _all, sorted by type with the highest tier first; that first one, the head,
 * is the one that ticks and counts. Sum rebuilds _total, _present and _nextEnd from scratch, so
 * whatever adds or removes an entry must end with it. Update drops what is over, then deals each
 * present type its tick and calls its BuffRule, found in a table filled through Register.
 */
#include "battle/units/UnitBuffs.h"

#include "battle/control/Battle.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "battle/units/Units.h"
#include "battle/units/buffs/BuffRule.h"
#include "data/GameConstants.h"
#include "engine/core/Contains.h"
#include "engine/core/Fields.h"
#include "profile/parts/UserStatProfile.h"

#include <algorithm>
#include <bit>

namespace
{
constexpr int TicksBetweenLeaps = 5;

// Serves the types that registered no rule: it overrides nothing, so the defaults of BuffRule
// apply.
class PlainRule : public BuffRule
{};

// Built on first call, so rules can be registered during static initialisation in whatever order.
// The extra slot makes BuffType::Count a valid index, which Add needs for a profile of subeffects
// alone.
auto& Rules()
{
    static std::array<const BuffRule*, static_cast<std::size_t>(BuffType::Count) + 1> rules{};
    return rules;
}

constexpr std::uint32_t BitOf(BuffType type) { return 1u << static_cast<int>(type); }
} // namespace

const BuffRule& BuffRule::Of(BuffType type)
{
    static const PlainRule Plain;
    const BuffRule* own = Rules()[static_cast<std::size_t>(type)];
    return own ? *own : Plain;
}

// True in the step in which time divided by interval passes a whole number. With interval 0.5, X
// 0, Now 1.02 and a step of 0.05 the values are 2.04 and 1.94: a beat. The spawn position shifts
// the phase, so units from different places need not beat together.
bool BuffRule::IsBeat(const Unit& owner, float interval, float seconds)
{
    const double time = Time::Game.Now / interval + owner.SpawnedPosition.X * 10;
    return std::floor(time) != std::floor(time - seconds / interval);
}

// Keeps the address, not a copy, so the rule has to outlive every lookup.
bool BuffRule::Register(BuffType type, const BuffRule& rule)
{
    Rules()[static_cast<std::size_t>(type)] = &rule;
    return true;
}

void BuffProfile::Describe(Fields& field)
{
    field("type", &BuffProfile::Type);
    field("tier", &BuffProfile::Tier);
    field("duration", &BuffProfile::Duration);
    field("effect", &BuffProfile::Effect);
    field("value", &BuffProfile::Value);
    field("tint", &BuffProfile::Tint);
    field("subeffects", &BuffProfile::Subeffects);
    field("isDebuff", &BuffProfile::IsDebuff);
    field("canStack", &BuffProfile::CanStack);
    field("isSpreading", &BuffProfile::IsSpreading);
    field("stunAtEnd", &BuffProfile::StunAtEnd);
}

// Below zero once the end has passed, which is why Add clamps it before multiplying.
float UnitBuffs::Buff::Left() const { return static_cast<float>(EndTime - Time::Game.Now); }

// ---------------------------------------------------------------------------------- laid upon him

std::vector<UnitBuffs::Buff>::iterator UnitBuffs::SlotOf(BuffType type)
{
    return std::find_if(_all.begin(), _all.end(),
                        [=](const Buff& buff) { return buff.Type >= type; });
}

void UnitBuffs::Add(const BuffProfile& profile, const EffectSourceContext& source, int activation)
{
    const BuffRule& rule = BuffRule::Of(profile.Type);
    const float seconds = rule.ChangeDuration(_owner, profile.Duration);
    const double end = Time::Game.Now + seconds;
    // Subeffects come first, so they are renewed even if the buff itself is refused below.
    for (SubbuffType type : profile.Subeffects)
        Add(type, seconds);
    if (profile.Type == BuffType::Count)
        return;

    // All buffs share one tick clock, started by the first: 0.1, 0.3, 0.5, 0.7, 0.9 s. Later ones
    // join it as it runs.
    if (_all.empty())
        _nextTick = Time::Game.Now + TickTime / 2; // so that a second holds five ticks
    const Buff added = {profile.Type,      profile.Tier, profile.Effect,
                        profile.Value,     profile.Tint, profile.CanStack,
                        profile.StunAtEnd, source,       end};
    auto place = SlotOf(profile.Type);
    const auto isTaken = [&] { return place != _all.end() && place->Type == profile.Type; };

    const bool stacks = profile.CanStack || rule.AlwaysStacks();
    // Steps past higher tiers, so a weaker buff that waits behind them can gain layers too.
    while (stacks && isTaken() && place->Tier > profile.Tier)
        ++place;
    if (stacks && isTaken() && place->Tier == profile.Tier)
    {
        constexpr int MostStacks = 999;
        auto& known = place->Activations;
        // An empty list marks a buff laid without an activation, which takes no layers.
        if (known.empty() || activation == 0 || Contains(known, activation))
            return;
        known.push_back(activation);
        // Each layer does its own damage over its own time; what all have left to do is spread over
        // the longest. Whoever does the most is to thank for it.
        const float before =
            place->Value * static_cast<float>(place->Stack) * std::max(place->Left(), 0.0f);
        const float more = profile.Value * seconds;
        if (more > before)
            place->Source = source;
        place->Stack = std::min(place->Stack + 1, MostStacks);
        place->EndTime = std::max(place->EndTime, end);
        // Value is per layer, as Tick multiplies it by Stack. Value 10 with one layer and 2 s
        // left, joined by 10 for 4 s: 20 + 40 = 60, and 60 / (4 * 2) = 7.5, so a tick deals 15.
        // EndTime and Stack must be set before this.
        place->Value = (before + more) / (place->Left() * static_cast<float>(place->Stack));
    }
    else
    {
        // Stronger ones stay in front. What ends sooner than a new one of its rank is replaced.
        while (isTaken() && (place->Tier > profile.Tier ||
                             (place->Tier == profile.Tier && !rule.Yields(_owner, *place, source))))
            if (place->Tier == profile.Tier && place->EndTime > end)
                return;
            else
                ++place;
        // What stands here is weaker or an equal that yields. If it ends no later it could not
        // count again and is overwritten; otherwise it waits behind. A tier 1 with 5 s left
        // returns for 2 s after a tier 2 of 3 s.
        if (isTaken() && place->EndTime <= end)
        {
            Buff renewed = added;
            // The countdown carries over, or constant renewal would keep a flame from ever
            // leaping.
            renewed.TicksToSpread = place->TicksToSpread;
            if (place->Tier == profile.Tier)
            {
                renewed.Stack = place->Stack;
                renewed.Activations = std::move(place->Activations);
            }
            else if (activation != 0)
                renewed.Activations = {activation};
            *place = std::move(renewed);
        }
        else
        {
            place = _all.insert(place, added);
            if (activation != 0)
                place->Activations = {activation};
        }
    }
    if (profile.IsSpreading && place->TicksToSpread < 0)
        place->TicksToSpread = TicksBetweenLeaps;
    Sum();
}

void UnitBuffs::Add(SubbuffType type, float seconds)
{
    double& end = _ends[static_cast<std::size_t>(type)];
    // Times are not added up: 3 s left and 2 s new stay 3 s.
    end = std::max(end, Time::Game.Now + seconds);
    _running |= 1u << static_cast<int>(type);
    Sum();
}

// Called from a neighbour's Spread. Tier, value and source are taken over, but a flame of three
// layers with 4 s left arrives as one layer for 3 s. It does not leap on by itself, so a single
// flame cannot run through a crowd.
void UnitBuffs::CatchFire(const Buff& flame)
{
    constexpr float Share = 0.75f; // of the time that is left
    if (Has(flame.Type))
        return;
    if (_all.empty())
        _nextTick = Time::Game.Now + TickTime / 2;
    Buff caught = flame;
    caught.EndTime = Time::Game.Now + flame.Left() * Share;
    caught.Stack = 1;
    caught.TicksToSpread = -1;
    // Were the list empty, Add would refuse every later layer.
    caught.Activations = {0}; // that of nobody: he can still be lit
    _all.insert(SlotOf(flame.Type), std::move(caught));
    Sum();
}

// --------------------------------------------------------------------------------------- a step

void UnitBuffs::Update(float seconds)
{
    if (_present == 0 && _running == 0)
        return;
    // RunOut and AbsorbLoss set _nextEnd to 0 to force this search.
    if (Time::Game.Now >= _nextEnd)
        DropEnded();
    // Decided once for all types. A step deals one tick at most; a backlog is worked off in the
    // steps that follow.
    const bool isTick = _present != 0 && Time::Game.Now >= _nextTick;
    if (isTick)
        _nextTick += TickTime;

    // A tick may kill, and its blow may lay or end others.
    for (std::uint32_t left = _present; left != 0 && !_owner.IsDead(); left &= left - 1)
    {
        const auto type = static_cast<BuffType>(std::countr_zero(left));
        if (isTick)
            Tick(type);
        // Looked up anew, since the tick may have removed the buff or moved it in memory.
        if (const Buff* buff = Find(type); buff && !_owner.IsDead())
            BuffRule::Of(type).OnStep(_owner, *buff, seconds);
    }
}

void UnitBuffs::DropEnded()
{
    const double now = Time::Game.Now;
    float stun = 0;
    EffectSourceContext source;
    for (std::size_t i = 0; i < _all.size();)
    {
        // Only heads are tested. After an erase i stays put, so the next of that type becomes the
        // head and is tested in the same pass; one that ran out while waiting goes too.
        const bool counts = i == 0 || _all[i - 1].Type != _all[i].Type;
        if (!counts || _all[i].EndTime > now)
        {
            ++i;
            continue;
        }
        if (_all[i].StunAtEnd > stun)
        {
            stun = _all[i].StunAtEnd;
            source = _all[i].Source;
        }
        _all.erase(_all.begin() + static_cast<std::ptrdiff_t>(i));
    }
    for (std::size_t type = 0; type < SubbuffCount; ++type)
        if (_ends[type] <= now)
            _running &= ~(1u << type);
    Sum();
    // Comes after Sum, so that a stun that touches the buffs finds list and totals in agreement.
    if (stun > 0)
        _owner.ApplyStun(stun, source);
}

void UnitBuffs::Tick(BuffType type)
{
    const Buff* buff = Find(type);
    if (!buff)
        return;
    if (buff->Effect == BuffEffectType::DamageOverTime)
    {
        const AttackType attack = BuffRule::Of(type).TickAttack();
        const float damage = buff->Value * static_cast<float>(buff->Stack);
        // Copied before the blow, because Deal may change _all and leave buff pointing nowhere.
        const EffectSourceContext source = buff->Source;
        const bool isKilled = Trap::Deal(_owner, {.Damage = damage,
                                                  .HitPosition = _owner.Position(),
                                                  .Type = attack,
                                                  .Kind = DamageType::Tick,
                                                  .DamageSourceIndex = source.DamageSourceIndex(),
                                                  .SourceContext = source});
        if (isKilled)
        {
            if (type == BuffType::Poison)
                Battle::Tell(&BattleScreen::OnUnitPoisoned, _owner);
            return;
        }
    }
    Spread(type);
}

void UnitBuffs::Spread(BuffType type)
{
    constexpr float Reach = 0.17f, LeastLeft = 1; // units, seconds
    Buff* flame = Find(type);
    // The count is lowered last, so it stands still while a second or less is left. From 5 it
    // takes five ticks, one second, to leap.
    if (!flame || flame->TicksToSpread < 0 || flame->Left() <= LeastLeft ||
        --flame->TicksToSpread > 0)
        return;
    flame->TicksToSpread = TicksBetweenLeaps;
    const Buff copied = *flame;
    for (Unit& unit : Units::Within(_owner.Position(), Reach, MaskOf(Layer::GroundUnit)))
        if (&unit != &_owner)
        {
            unit.Buffs().CatchFire(copied);
            if (Trap* trap = copied.Source.RootTrap().Get())
                trap->AddStat(UserStatProfile::Key_Inferno_TraitSpread, 1);
        }
}

// ------------------------------------------------------------------------------------- questions

const UnitBuffs::Buff* UnitBuffs::Find(BuffType type) const
{
    // Sum writes _present, so a buff just inserted is not found before it has run. The pointer
    // returned holds until _all changes.
    if (!Has(type))
        return nullptr;
    const auto found =
        std::find_if(_all.begin(), _all.end(), [=](const Buff& buff) { return buff.Type == type; });
    return found == _all.end() ? nullptr : &*found;
}

// The visitor gets a reference into _all and must not add or remove entries.
template <class F> void UnitBuffs::ForEachHead(F visit) const
{
    for (std::size_t i = 0; i < _all.size(); ++i)
        if (i == 0 || _all[i - 1].Type != _all[i].Type)
            visit(_all[i]);
}

float UnitBuffs::ChangeDamage(const DamageInfo& blow, float damage) const
{
    ForEachHead([&](const Buff& buff) {
        // Each rule receives what the one before it returned, in order of type.
        damage = BuffRule::Of(buff.Type).ChangeDamage(_owner, blow, damage);
    });
    return damage;
}

bool UnitBuffs::AbsorbLoss()
{
    for (std::uint32_t left = _present; left != 0; left &= left - 1)
    {
        const auto type = static_cast<BuffType>(std::countr_zero(left));
        if (Buff* buff = Find(type); buff && BuffRule::Of(type).AbsorbsLoss(_owner, *buff))
        {
            // The rule may have ended its buff; this makes the next Update look.
            _nextEnd = 0;
            return true;
        }
    }
    return false;
}

void UnitBuffs::OnDead()
{
    std::vector<Buff> last; // whoever hears of it may change them
    ForEachHead([&](const Buff& buff) { last.push_back(buff); });
    for (const Buff& buff : last)
        BuffRule::Of(buff.Type).OnDead(_owner, buff);
}

// ------------------------------------------------------------------------------------- taken off

void UnitBuffs::End(SubbuffType type)
{
    _running &= ~(1u << static_cast<int>(type));
    // Left in place, the old end would win the max in Add and outlast a shorter renewal.
    _ends[static_cast<std::size_t>(type)] = 0;
    Sum();
}

// Ends the head alone; a weaker one with time left then takes over. Until the next step the totals
// still hold it.
void UnitBuffs::RunOut(BuffType type)
{
    if (Buff* buff = Find(type))
        buff->End();
    _nextEnd = 0;
}

void UnitBuffs::BreakArmor(float amount)
{
    if (_total.Armor <= 0)
        return;
    // With 5 given, breaking 3 leaves 2. Breaking 4 more makes 7, which Sum cuts to 5, leaving 0.
    _brokenArmor += amount;
    Sum();
}

int UnitBuffs::ClearAll() { return Clear(~0u); }

// Counts types, not entries, though those waiting go as well. Subbuffs stay, and StunAtEnd does
// not set in.
int UnitBuffs::Clear(std::uint32_t types)
{
    const int count = std::popcount(_present & types);
    if (count > 0)
    {
        std::erase_if(_all, [=](const Buff& buff) { return types & BitOf(buff.Type); });
        Sum();
    }
    return count;
}

// ----------------------------------------------------------------------------------------- summed

void UnitBuffs::Sum()
{
    const float slowing = Battle::Stats().Factor(StatType::SlowAmplify);
    _total = {};
    const auto apply = [&](BuffEffect effect, float slowResistance) {
        switch (effect.EffectType)
        {
        case BuffEffectType::MoveSpeed:
            // Values below 1 are slows: 0.6 with slowing 1.5 and resistance 0.5 gives 1 - 0.4 *
            // 1.5 * 0.5 = 0.7. Values from 1 up are taken as they are.
            _total.MoveSpeed *= effect.Value < 1
                                    ? 1 - (1 - effect.Value) * slowing * (1 - slowResistance)
                                    : effect.Value;
            break;
        case BuffEffectType::AttackSpeed:
            _total.AttackSpeed *= effect.Value;
            break;
        case BuffEffectType::AttackDamageMultiplier:
            _total.Damage *= effect.Value;
            break;
        case BuffEffectType::DamageMultiplier:
            _total.ReceivedDamage *= effect.Value;
            break;
        case BuffEffectType::AmplifyElectricity:
            _total.LightningDamage *= effect.Value;
            break;
        case BuffEffectType::PoisonDamageMultiplier:
            _total.PoisonDamage *= effect.Value;
            break;
        case BuffEffectType::FlameDamageMultiplier:
            _total.FlameDamage *= effect.Value;
            break;
        case BuffEffectType::HealMultiplier:
            _total.Heal *= effect.Value;
            break;
        case BuffEffectType::Armor:
            _total.Armor += effect.Value;
            break;
        case BuffEffectType::Gold:
            _total.Gold += effect.Value;
            break;
        case BuffEffectType::Silence:
            _total.IsSilenced = true;
            break;
        case BuffEffectType::Fear:
            _total.IsAfraid = true;
            break;
        case BuffEffectType::Lure:
            _total.IsLured = true;
            break;
        case BuffEffectType::Puppet:
            (_owner.CanBePuppet() ? _total.IsPuppet : _total.IsLured) = true;
            break;
        default:
            break;
        }
    };

    _present = 0;
    _nextEnd = std::numeric_limits<double>::max();
    ForEachHead([&](const Buff& buff) {
        _present |= BitOf(buff.Type);
        _nextEnd = std::min(_nextEnd, buff.EndTime);
        apply({buff.Effect, buff.Value}, _owner.SlowResistance());
        _total.Tint.R += buff.Tint.R;
        _total.Tint.G += buff.Tint.G;
        _total.Tint.B += buff.Tint.B;
    });
    // Has reads _present, so this must follow the loop above.
    if (Has(BuffType::Ice))
        _total.ReceivedDamage *= Battle::Stats().Factor(StatType::IceDamage);
    for (std::uint32_t left = _running; left != 0; left &= left - 1)
    {
        const int type = std::countr_zero(left);
        _nextEnd = std::min(_nextEnd, _ends[static_cast<std::size_t>(type)]);
        // Resistance 0: subbuffs slow even a resistant unit in full.
        apply(GameConstants::SubbuffEffect(static_cast<SubbuffType>(type)), 0);
    }
    // Never more than is given, so the damage is forgotten when the armour ends and new armour
    // starts whole.
    _brokenArmor = std::min(_brokenArmor, std::max(_total.Armor, 0.0f));
    _total.Armor -= _brokenArmor;
    // Amplified slows can push the product below zero, hence the floor at the end.
    _total.MoveSpeed = std::max(_total.MoveSpeed, GameConstants::MinimumMoveSpeedRatio);
    _owner.OnBuffsChanged();
}
