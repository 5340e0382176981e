// What creatures suffer: blows, buffs, stuns.
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/relics/Relic.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Tile.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "data/options/OptionManager.h"
#include "data/types/DamageSources.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"

// Takes a blow from its raw figure to lost hit points, and lays buffs and stuns on a creature.
// TakeDamage sends the figure through ChangeDamage, caps it, lets buffs and shield have their say,
// and hands the rest to LoseHP; OnHPChanged then settles whether the loss holds and whether it
// kills. Single blows and damage over time share this path, but part ways at armour, shield,
// sounds and numbers. AddBuff, AddSubbuff and ApplyStun stretch what the player's traps lay on
// enemies, and report control to AddCrowdControl, whose memory of recent times weakens what
// follows.
static float TrapDebuffTime(const Unit& unit, float seconds, const EffectSourceContext& source)
{
    const bool isLonger = unit.Side() == SideType::Enemy && source.IsPlayerTrapEffect();
    return isLonger ? seconds * Battle::Stats().Factor(StatType::TrapDebuffDuration) : seconds;
}

// -------------------------------------------------------------------------------- the whole chain

// Kind of blow, weakness, combo, what runes and relics say, frost, armour, and the most that one
// blow takes.
float Unit::ChangeDamage(const DamageInfo& blow)
{
    // Call this once for a blow, not to preview one: on the way it notes the source, pays gold,
    // builds up resistance and uses up the frost bonus.
    constexpr float ChainedWeakness = 1.3f, MostResistance = 0.95f, ResistanceTime = 2;
    const GameStats& stats = Battle::Stats();
    const UnitBuffs::Sums& buffs = _buffs.Total();
    const bool isOnce = blow.Kind == DamageType::Once;

    float damage = blow.Damage * stats.Of(_type, UnitStatType::ReceiveDamage).Multiplier *
                   buffs.ReceivedDamage;
    switch (blow.Type)
    {
    // With ReceivedDamage at 1.5 a spike blow is multiplied by 2.25 in all, and physical
    // resistance then applies as well.
    case AttackType::SpikeTrap:
        damage *= buffs.ReceivedDamage; // twice
        [[fallthrough]];
    case AttackType::Physical:
        damage *= 1 - _physicalResistance;
        break;
    case AttackType::Magic:
        damage *= 1 - _magicResistance;
        break;
    case AttackType::Lightning:
        damage *= buffs.LightningDamage * stats.Factor(StatType::LightningDamage);
        break;
    case AttackType::Poison:
        damage *= buffs.PoisonDamage * stats.Factor(StatType::PoisonDamage);
        break;
    case AttackType::Fire:
        damage *= buffs.FlameDamage;
        break;
    default:
        break;
    }
    // The factor is the same however many weaknesses there are.
    if (WeaknessCount > 0)
        damage *= ChainedWeakness;
    if (blow.DamageSourceIndex != -1 &&
        blow.DamageSourceIndex != GameConstants::DamageSourceIndex_OverkillProjectile)
    {
        _lastDamageSourceIndex = blow.DamageSourceIndex;
        // The source is added before the count, so the first blow of a second source already earns
        // the bonus. With a bonus of 0.1, three plain sources give 1 + 0.1 * 2 = 1.2.
        ComboSources.Add(blow.DamageSourceIndex, 0);
        if (const int more = ComboSources.Count() - 1; more > 0)
            damage *= 1 + stats.Bonus(StatType::ComboDamage) * static_cast<float>(more);
    }

    // An index below zero, a blow without a known source, is treated like a trap here.
    if (Side() == SideType::Player &&
        (blow.DamageSourceIndex < 0 || DamageSources::IsTrap(blow.DamageSourceIndex)))
        damage *= GameConstants::FriendlyFireDamageRatio;
    if (Side() == SideType::Enemy)
    {
        if (DamageSources::IsUnit(blow.DamageSourceIndex))
        {
            damage *= stats.Factor(StatType::DamageFromUnit);
            // Paid for a blow that comes from a unit, whether or not it kills, and for damage over
            // time as well.
            const int pillage = stats.Whole(StatType::PillageGold);
            if (GameManager* manager = GameManager::Instance(); manager && pillage > 0)
                manager->AddGoldAt(Position(), static_cast<float>(pillage), GoldChangeReason::Misc);
        }
        if (const float bonus = stats.Factor(StatType::CCDamage); bonus != 1 && HasCC())
            damage *= bonus;
        // Applied before this blow adds its own share, so the first one lands in full. At 0.1 a
        // hit the factors run 1, 0.9, 0.8 and so on, down to 0.05. Damage over time is reduced
        // too, but builds up nothing.
        damage *= 1 - _damageResistance;
        if (isOnce)
        {
            _damageResistance = std::min(
                _damageResistance + stats.Amount(StatType::DamageResistancePerHit), MostResistance);
            // Each single blow starts the time anew; once it has run out, Update drops the whole
            // resistance at once.
            _damageResistanceTime = ResistanceTime;
        }
        // Each relic gets what the one before it returned, so their order can matter.
        for (const Ref<Relic>& relic : Battle::Relics())
            if (relic)
                damage = relic->ChangeDamage(*this, blow, damage);
    }
    // Damage over time leaves here: it neither breaks ice nor meets armour, which would swallow
    // small ticks whole.
    if (!isOnce)
        return damage;
    // Before armour, as that is subtracted and not a factor: 30 doubled against 20 armour leaves
    // 40, while the other order would leave 20.
    damage *= CountShatter();
    if (const float armor = ModifiedArmor(); armor > 0 && damage > 0)
    {
        damage = std::max(damage - armor, 0.0f);
        if (damage == 0)
            Sound::Play("armorhit");
    }
    return damage;
}

// The first blow on somebody frozen may count double, and breaks the ice.
float Unit::CountShatter()
{
    const bool isFrozen = HasBuff(BuffType::Frost) || HasBuff(BuffType::Ice);
    if (!isFrozen || !HasSubbuff(SubbuffType::FreezingDoubleDamageOnce))
        return 1;
    // Ended at once, so that the next blow finds no bonus.
    _buffs.End(SubbuffType::FreezingDoubleDamageOnce);
    _buffs.RunOut(BuffType::Frost); // whom this blow kills still shatters
    _buffs.RunOut(BuffType::Ice);
    return GameConstants::SubbuffEffect(SubbuffType::FreezingDoubleDamageOnce).Value;
}

void Unit::TakeDamage(const DamageInfo& blow)
{
    _lastAttack = blow.Type;
    // The uncapped figure is kept for overkill. With 100 hit points at most and a cap of half, a
    // blow of 200 takes 50, yet whole stays 200. If buffs cut the 50 to 40, whole becomes 40, so
    // what they held off is not counted as overkill.
    float whole = ChangeDamage(blow);
    const float capped = std::min(whole, MaxHP() * _mostDamage);
    const float damage = _buffs.ChangeDamage(blow, capped);
    if (damage < capped)
        whole = damage;
    // The shield counts blows, not damage: it stops one of any size, and even one that armour has
    // brought to zero costs it a charge. Damage over time goes past it.
    if (blow.Kind == DamageType::Once && _shield > 0)
        return DamageShield(std::max(1, Battle::Stats().Whole(StatType::ShieldDamage) + 1));
    if (damage <= 0) // all of it was for its armour
        return;
    // This has to come before LoseHP, while HP() still tells what was left. With 30 left and whole
    // at 200, relics hear of 170. The overkill projectile is excluded, so that one overkill
    // doesn't set off another.
    if (Side() == SideType::Enemy && whole > HP() &&
        blow.DamageSourceIndex != GameConstants::DamageSourceIndex_OverkillProjectile)
        for (const Ref<Relic>& relic : Battle::Relics())
            if (relic)
                relic->OnOverkill(*this, blow, whole - HP());
    LoseHP(blow, damage);
}

void Unit::LoseHP(const DamageInfo& blow, float damage)
{
    constexpr float CulledBelow = 0.1f; // share of its hit points
    const GameStats& stats = Battle::Stats();
    const bool isOnce = blow.Kind == DamageType::Once;
    // Must be set before SetHP, as OnHPChanged names it as the source of the death.
    _lastSource = blow.SourceContext;
    SetHP(HP() - damage);
    if (!isOnce)
        NoteTick(blow, damage);
    else if (damage >= 1 && OptionManager::ShowDamage())
        EffectManager::SpawnDamageText(damage, Position(), {1, 1, 1, 1}, damage / MaxHP());
    // Holds for both sides and for damage over time: of 200 hit points, 19 left are taken as well.
    // It comes after the damage number, which shows the blow alone.
    if (HP() > 0 && HP() < MaxHP() * CulledBelow && stats.Has(StatType::CullLowHealthUnits))
        SetHP(0);

    constexpr double BetweenTickSounds = 1; // second
    if (isOnce && (blow.Type == AttackType::Physical || blow.Type == AttackType::SpikeTrap) &&
        Looks::Random().OneIn(blow.Type == AttackType::Physical ? 3 : 2))
        EffectManager::SpawnBloodPool(Position(), Looks::Random().Range(0.8f, 1.2f));
    // Single blows are heard every time, while all damage over time on this creature shares one
    // clock.
    if (isOnce || Time::Game.Now >= _nextTickSound)
    {
        if (!isOnce)
            _nextTickSound = Time::Game.Now + BetweenTickSounds;
        const bool isOwn = !Looks::Random().PercentAbove(static_cast<float>(_hurtSoundPlayChance));
        Sound::Play(isOwn ? std::string_view(_hurtSoundName) : "hit", Position());
    }
    // The rest is for enemies that have survived a single blow.
    if (IsDead() || !isOnce || Side() != SideType::Enemy)
        return;
    if (const float faster = stats.Bonus(StatType::MoveSpeedPerHit); faster > 0)
    {
        _hitSpeed += faster;
        RecalcMoveSpeed();
    }
    // Added after the loss, so it helps from the next blow on. The lower bound keeps a negative
    // value from stripping armour.
    _armor += static_cast<float>(std::max(stats.Whole(StatType::ArmorPerHit), 0));
}

void Unit::OnHPChanged(float currentHP, float lastHP)
{
    // Asked before the death check below, so a buff can undo even a deadly loss. It is asked for
    // losses only, as healing must not use it up.
    if (currentHP < lastHP && _buffs.AbsorbLoss())
    {
        RestoreHP(lastHP);
        return;
    }
    if (IsDead())
        return;
    if (currentHP < lastHP)
        _pulledTime = 0;
    if (currentHP <= 0)
        Dead(UnitDeathReason::Damage, _lastSource);
    else if (currentHP < lastHP)
        _visual->Blink();
}

void Unit::Update_Buff()
{
    // Buffs may kill their bearer here, so death is checked again afterwards.
    _buffs.Update(Time::Game.Delta);
    if (!IsDead() && _nextTickText > 0 && Time::Game.Now >= _nextTickText)
        ShowTicks();
}

// Damage over time is shown as one number for each kind, about once a second.
void Unit::NoteTick(const DamageInfo& blow, float damage)
{
    if (!OptionManager::ShowDamage())
        return;
    // These places must match the order of Colours in ShowTicks: poison, fire, everything else.
    const int kind = blow.Type == AttackType::Poison ? 0 : blow.Type == AttackType::Fire ? 1 : 2;
    _tickDamage[kind] += damage;
    // Only the first tick sets the time; later ones join its sum without putting it off.
    if (_nextTickText < 0)
        _nextTickText = Time::Game.Now + EffectManager::DotTextIntervalMultiplier();
    // Update does nothing for the dead, so the sum would otherwise never be shown.
    if (IsDead())
        ShowTicks();
}

void Unit::ShowTicks()
{
    constexpr Color Colours[] = {{0, 1, 0, 1}, {1, 0.6f, 0, 1}, {1, 1, 1, 1}};
    // Each sum is cleared even when it is too small to show: 0.4 is dropped, not carried over.
    for (int kind = 0; kind < 3; ++kind)
        if (const float sum = std::exchange(_tickDamage[kind], 0.0f); sum >= 1)
            EffectManager::SpawnDamageText(sum, Position(), Colours[kind]);
    // Negative means that nothing is waiting, and lets the next tick start the clock.
    _nextTickText = -1;
}

// By then the wall has stopped it; what counts is how fast it came.
void Unit::OnSpikesTouched(Tile&)
{
    constexpr float Impaling = 0.3f; // units a second
    // Whoever merely walks against the spikes, or is falling, is not impaled.
    if (_state == UnitState::Knockback && !_isFalling && _throwSpeed >= Impaling)
        Dead(UnitDeathReason::ImpaledOnSpikedWall);
}

// ------------------------------------------------------------------------------- armour and shield

void Unit::DecreaseArmor(float amount)
{
    // Its own armour goes first and buffs bear the rest: 8 against 5 takes all 5 and leaves 3 for
    // BreakArmor. Armour already below zero counts as none, so nothing is taken from it.
    const float taken = std::min(std::max(_armor, 0.0f), amount);
    _armor -= taken;
    if (taken > 0 && _armor <= 0)
        Battle::Tell(&BattleScreen::OnAchieved, AchievementType::ArmoredUnitArmor0);
    if (amount > taken)
        _buffs.BreakArmor(amount - taken);
}

void Unit::SetShield(int blows)
{
    // DamageShield may ask for more than is left, which ends at zero here.
    blows = std::max(blows, 0);
    if (blows == _shield)
        return;
    _shield = blows;
    OnShieldChanged();
}

void Unit::DamageShield(int blows) { SetShield(_shield - blows); }

// --------------------------------------------------------------------------------- who has hurt it

void Unit::Sources::Add(int index, float moreSeconds)
{
    constexpr double RepeatShare = 0.5;
    const double now = Time::Game.Now;
    // All sources share one time, so they lapse together and not one by one.
    if (now - _renewed > GameConstants::DamageSourceDuration)
        _indices.clear();
    if (Contains(_indices, index))
    {
        // A repeat never shortens the time, and without extra seconds it secures only half of the
        // duration. If that were 4, _renewed would be at least now - 2, leaving 2 seconds, where a
        // new source gives the full 4.
        const double more = moreSeconds - GameConstants::DamageSourceDuration;
        _renewed = std::max(_renewed, now + more * RepeatShare);
        return;
    }
    _indices.push_back(index);
    _renewed = now + moreSeconds;
}

// What a trait has added counts double where there are several, and not at all for a few.
int Unit::Sources::Count() const
{
    constexpr std::array Traits = {GameConstants::DamageSourceIndex_Trap_Push_Trait,
                                   GameConstants::DamageSourceIndex_Trap_Lure_Trait,
                                   GameConstants::DamageSourceIndex_Trap_Spring_Trait};
    constexpr int Several = 3;
    if (Time::Game.Now - _renewed > GameConstants::DamageSourceDuration)
        return 0;
    const int all = static_cast<int>(_indices.size());
    // Three sources with one trait among them count as 4, two with one trait as 1, and a trait
    // alone as 0. The result can thus be lower than the number of sources, and ChangeDamage grants
    // a bonus only above 1.
    int count = all;
    for (int index : _indices)
        if (Contains(Traits, index))
            count += all >= Several ? 1 : -1;
    return count;
}

// -------------------------------------------------------------------------------- blows of its own

bool Unit::Strike(HittableObject& target, float damage, AttackType attack)
{
    const EffectSourceContext source = EffectSourceContext::FromUnit(this);
    const float before = target.HP();
    const bool isKilled = Trap::Deal(target, {.Damage = damage,
                                              .HitPosition = Position(),
                                              .Type = attack,
                                              .DamageSourceIndex = source.DamageSourceIndex(),
                                              .SourceContext = source});
    // What mends as fast as he strikes will never break.
    if (!target.IsUnit() && target.HP() < before &&
        (_struckThing.Get() != &target || target.HP() < _leastHPOfThing))
    {
        // Only a new low counts as progress. A door struck from 100 to 90 that mends to 95 and is
        // struck to 92 resets nothing, so IsTiredOfStriking and UpdateTaunt can run out.
        _struckThing = &target;
        _leastHPOfThing = target.HP();
        _unansweredTime = _tauntedTime = 0;
    }
    // The striker may have died of its own blow, and then gets nothing for the kill.
    if (isKilled && !IsDead())
        OnKill(target);
    return isKilled;
}

void Unit::Heal(float amount, bool ignoreHealMultiplier)
{
    if (IsDead() || NoHealingCount > 0)
        return;
    const float before = HP();
    SetHP(before + amount * (ignoreHealMultiplier ? 1 : _buffs.Total().Heal));
    // Counts what the hit points really rose by, not the amount asked for.
    _healed += std::max(HP() - before, 0.0f);
}

// ------------------------------------------------------------------------------------ laid upon it

// What is felt as one more form of control, and weakens the next.
static bool CountsAsControl(const BuffProfile& profile)
{
    // Either the buff's own type or a single one of its subeffects is enough.
    constexpr std::array Types = {BuffType::Frost, BuffType::Fear, BuffType::Ice, BuffType::Midas,
                                  BuffType::Bola,  BuffType::Lure, BuffType::Mire};
    constexpr std::array Subtypes = {SubbuffType::ShockwaveSlow, SubbuffType::SpringSlow,
                                     SubbuffType::SnareSlow, SubbuffType::Fear};
    return Contains(Types, profile.Type) ||
           std::any_of(profile.Subeffects.begin(), profile.Subeffects.end(),
                       [&](SubbuffType type) { return Contains(Subtypes, type); });
}

void Unit::AddBuff(const BuffProfile& profile, const EffectSourceContext& source, int activation)
{
    if (IsDead())
        return;
    // A copy, as the profile belongs to the caller and its duration is changed for this creature
    // alone.
    BuffProfile laid = profile;
    if (profile.IsDebuff)
        laid.Duration = TrapDebuffTime(*this, laid.Duration, source);
    // Both factors can apply: 4 seconds at 1.5 for traps and 1.2 for control become 7.2.
    if (Contains(GameConstants::CCBuffTypes, profile.Type))
        laid.Duration *= Battle::Stats().Factor(StatType::CCDuration);
    _buffs.Add(laid, source, activation);
    // The share returned is left aside: a buff keeps its full duration and only weakens later
    // stuns and subbuffs.
    if (CountsAsControl(profile))
        AddCrowdControl();
}

void Unit::AddSubbuff(SubbuffType type, float seconds, const EffectSourceContext& source,
                      bool isCrowdControl)
{
    if (IsDead())
        return;
    seconds = TrapDebuffTime(*this, seconds, source);
    // Here the caller says whether it is control, and AddCrowdControl is called only then, as
    // calling it leaves a mark.
    _buffs.Add(type, isCrowdControl ? seconds * AddCrowdControl() : seconds);
}

void Unit::OnBuffsChanged()
{
    if (IsDead() || !_visual)
        return;
    RecalcMoveSpeed();
    _visual->SetBuffTint(_buffs.Total().Tint);
    ApplyPuppet();
}

void Unit::ApplyStun(float seconds, const EffectSourceContext& source)
{
    seconds = TrapDebuffTime(*this, seconds, source);
    if (IsDead() || seconds <= 0 || IsStunImmune)
        return;
    // Counted even if a longer stun is still running and this one is dropped below.
    const float share = AddCrowdControl();
    if (_stunTime > seconds)
        return;
    const GameStats& stats = Battle::Stats();
    _stunTime =
        seconds * share * stats.Factor(StatType::CCDuration) * stats.Factor(StatType::StunTime);
    constexpr std::array Held = {UnitState::Move,   UnitState::Casting, UnitState::Follow,
                                 UnitState::Battle, UnitState::Chase,   UnitState::Return,
                                 UnitState::Wander};
    // Other states go on while the time runs. An idle creature stands still through the check in
    // Update_Idle, and one in the air is not resumed by Update until it is down.
    if (Contains(Held, _state))
        SetState(UnitState::Stun);
}

void Unit::HoldFor(float seconds)
{
    // Unlike ApplyStun this heeds no immunity and no factors, and isn't counted as control. A
    // longer stun is kept.
    _stunTime = std::max(_stunTime, seconds);
    if (!IsInTheAir())
        SetState(UnitState::Stun);
}

bool Unit::HasCC() const
{
    using namespace GameConstants;
    return IsStun() ||
           std::any_of(CCBuffTypes.begin(), CCBuffTypes.end(),
                       [this](BuffType type) { return HasBuff(type); }) ||
           std::any_of(CCSubBuffTypes.begin(), CCSubBuffTypes.end(),
                       [this](SubbuffType type) { return HasSubbuff(type); });
}

// On hard battles, what comes often within two seconds does less and less.
float Unit::AddCrowdControl()
{
    constexpr double Memory = 2; // seconds
    constexpr float LossPerDifficulty = 0.01f, LeastShare = 0.5f;
    // Added before old ones are erased, so there is at least one entry, and size() - 1 below can't
    // wrap around.
    _crowdControls.push_back(Time::Game.Now);
    std::erase_if(_crowdControls, [](double time) { return time + Memory < Time::Game.Now; });
    const GameManager* manager = GameManager::Instance();
    // The lower bound is for each step, not for the result, which can fall further: two earlier
    // ones at 0.5 give 0.25.
    const float each =
        manager ? std::max(1 - manager->DifficultyFactor() * LossPerDifficulty, LeastShare) : 1;
    // This one doesn't count against itself, while tar counts as one more. At a difficulty factor
    // of 10 each step is 0.9, so the third within two seconds keeps 0.9 * 0.9 = 0.81.
    const auto before = static_cast<float>(_crowdControls.size() - 1 + HasBuff(BuffType::Tar));
    return std::pow(each, before);
}
