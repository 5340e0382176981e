/*
 * Keeps one continuous beam on an enemy and pays for it with heat. Each update first burns or
 * cools according to the beam left by the frame before, then chooses a target, then aims, which
 * may create, turn or drop the beam. Aiming also reports the beam's damage ticks, and on these
 * most of the traits and charms do their work. The beam, the heat and the rest time together make
 * up the state: firing, resting after overheating, or idle and cooling.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/effects/GameAudioManager.h"
#include "battle/traps/Trap.h"
#include "battle/traps/beams/Beam_Continuous.h"
#include "battle/traps/beams/MachineGlow.h"
#include "battle/traps/beams/Projectile_EnergyBall.h"
#include "battle/units/Unit.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/SoundLoop.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

namespace
{
constexpr TraitID SwivelChair{1, 0}, CoolingFins{1, 1}, SighOfRelief{2, 0}, Sunstroke{2, 1},
    SolderingIron{2, 2}, Popcorn{3, 0}, EternalFlame{3, 1};
constexpr int DarkGlass = 0, PilotLight = 1, BurningGlass = 2; // charms
} // namespace

// Holds a beam on the nearest enemy that it sees. The longer it burns without a break, the stronger
// it gets, and the hotter: at the end it must cool down.
class Trap_Beam : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("core", &Trap_Beam::_core);
        field("muzzle", &Trap_Beam::_muzzle);
        field("glow", &Trap_Beam::_glow);
        field("capacity", &Trap_Beam::_capacity);
    }

    // The beam alone decides, not the target: during the afterglow the trap still counts as firing
    // and goes on heating.
    bool IsFiring() const { return _beam && _restTime <= 0; }
    bool IsResting() const { return _restTime > 0; } // it has overheated
    float Heat() const { return _heat; }
    int Level() const { return _beam ? _beam->Level() : 0; }

    float PlainReloadTime() const override { return RestTime; } // after it has overheated
    std::string GetTopPanelStat1String() const override
    {
        return Format(
            "{0}: {1}", TextManager::GetLocalizedText("@UI_DamagePerSecond"),
            FloatToFormattedString(ModifiedDamage() * Beam_Continuous::LevelFactor(Level())));
    }
    std::string GetTopPanelStat2String() const override
    {
        return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Capacity"),
                      SecondsText(_capacity));
    }
    std::string GetTopPanelCooldownString() const override
    {
        // Counted in heat, so it equals seconds of fire only while HeatPerSecond() is 1. With heat
        // 7.5 of 10 it shows 2.5; at full heat it is empty.
        return _heat < _capacity ? SecondsText(_capacity - _heat) : std::string();
    }
    float GetTopPanelCooldownProgress() const override { return 1 - _heat / _capacity; }

protected:
    void OnInstalled() override
    {
        constexpr Vec2 Muzzle = {0, -0.165f}; // just before the wall
        // ShowHeat() sets the body's sprite by hand, so the animator must not go on changing it.
        GetAnimator()->Stop();
        _muzzle->GetTransform().SetPosition(Position() + Turned(Muzzle));
        _core->GetTransform().SetPosition(Position() + Turned(Muzzle * 0.5f));
        _muzzle->GetSprite()->SetEnabled(false);
        ShowHeat();
    }
    void OnDestroy() override { SwitchOff(); }
    void Load() override // it has no clips: a grown one is seen at once
    {
        SetLoaded(true);
        ShowHeat();
    }
    void OnSkillAction(const AnimationClip::Frame&) override {}

    void OnTraitAdded(int, int) override
    {
        if (Look() >= 3)
            _core->Play(fmt::format("Flame_{}", Look()));
        // Burn() only ever raises the level, so a beam already at level 2 would stay above the
        // limit of 1 that this trait sets. The next beam starts afresh.
        if (HasTrait(EternalFlame)) // the present beam may have got too strong for it
            SwitchOff();
    }

    void Update() override
    {
        Trap::Update();
        const float seconds = Time::Game.Delta;
        // While time stands still or the trap is stunned, heat, rest and aim all stay as they
        // were.
        if (seconds <= 0 || IsStunned())
            return;
        if ((_untilShown -= seconds) <= 0)
            ShowHeat();
        // Goes by the beam of the last frame; one created in Aim() below starts to heat with the
        // next update.
        if (IsFiring())
            Burn(seconds);
        else
            Cool(seconds);
        // Must follow Burn(): if that has just overheated the trap, the target is dropped here and
        // Aim() puts the beam out within the same frame.
        _target = IsResting() ? nullptr : ChooseTarget();
        Aim(seconds);
        _muzzle->GetSprite()->SetEnabled(bool(_beam));
        // Levels 0, 1 and 2 give 0.4, 0.7 and 1; without a beam a faint 0.1 remains.
        _glow->SetCharge(_beam ? 0.4f + 0.3f * static_cast<float>(Level()) : 0.1f);
    }

private:
    static constexpr float RestTime = 1; // seconds

    // ----------------------------------------------------------------------------------- heat

    float HeatPerSecond() const
    {
        // Heat for each second of fire. Fins and two coils leave 1 - 0.3 - 0.4 = 0.3, so a
        // capacity of 10 lasts about 33 seconds. Fins and four coils would go below zero and cool
        // the trap while it fires, hence the lower bound.
        constexpr float Fins = 0.3f, PerCoil = 0.2f;
        if (HasTrait(EternalFlame) || (HasCharm(PilotLight) && Level() == 0))
            return 0;
        return std::max(1 - (HasTrait(CoolingFins) ? Fins : 0) -
                            PerCoil * static_cast<float>(RelicCount("Common_CoolantCoil")),
                        0.0f);
    }

    void Burn(float seconds)
    {
        constexpr float LevelTime = 3; // seconds
        constexpr int Puffs = 5;
        const int highest = HasTrait(EternalFlame) ? 1 : 2;
        Battle::NoteActivity(Battle::Activity::Traps);
        StartSound();
        _heat += HeatPerSecond() * seconds;
        if (_heat >= _capacity)
        {
            // Held at the capacity so that the shown progress doesn't fall below zero. Cool() ends
            // a rest when its time is up or when the heat is gone, whichever comes first; 1000
            // seconds leave in effect only the second.
            _heat = _capacity;
            // With a dark glass one waits until it is quite cold.
            _restTime = HasCharm(DarkGlass) ? 1000 : ReloadTime();
            Sound::Play("beamtrap_overheat", Position());
            EffectManager::SpawnBeamTrapOverheatSmoke(MuzzlePlace(), Puffs);
            return;
        }
        _levelTime += seconds;
        // Level 1 comes after 3 seconds of unbroken fire and level 2 after 6, which leaves 4
        // seconds at full strength with a capacity of 10 and one heat a second.
        if (_levelTime < LevelTime || Level() >= highest)
            return;
        // Subtracted, not set to zero, so that what a long frame has over counts towards the next
        // level.
        _levelTime -= LevelTime;
        _beam->SetLevel(Level() + 1);
        TuneSound();
    }

    void Cool(float seconds)
    {
        StopSound();
        // A break costs the progress towards the next level, while the heat only falls bit by bit.
        _levelTime = 0;
        // A rest need not cool it fully: one second at a reload speed of 1 takes heat 10 down to
        // 9, and the next burst is that much shorter.
        _heat = std::max(_heat - seconds * ReloadSpeed(), 0.0f);
        // Without heat the rest is over at once. The time may run below zero, which IsResting()
        // treats as no rest.
        _restTime = _heat > 0 ? _restTime - seconds : 0;
    }

    // ----------------------------------------------------------------------------------- target

    Vec2 MuzzlePlace() const { return _muzzle->GetTransform().Position(); }
    float AimLimit() const { return HasTrait(SwivelChair) ? 20 : 12; } // degrees, to either side
    float AimSpeed() const { return HasTrait(SwivelChair) ? 20 : 15; } // degrees a second

    // From straight ahead, in degrees.
    float AngleTo(Vec2 direction) const
    {
        // The angle has a sign, so left and right differ, and the direction need not be of unit
        // length. The factor turns radians into degrees.
        const Vec2 ahead = Forward();
        return std::atan2(Cross(ahead, direction), Dot(ahead, direction)) * 57.29578f;
    }

    // Whom it holds already, else the nearest one. Only who has nobody turns to the side.
    HittableObject* ChooseTarget() const
    {
        const Vec2 from = MuzzlePlace();
        // Taken before the search, as it sets how strict the search is. If the held one leaves the
        // arc and nobody else is in it, the result is null; the next frame then starts without a
        // target and looks at all sides again.
        const bool hadTarget = static_cast<bool>(_target);
        HittableObject* nearest = nullptr;
        for (HittableObject& target : FindTargets())
        {
            const Vec2 way = target.Position() - from;
            // Walls are tested from the muzzle, where the beam begins, whereas nearness below is
            // measured from the trap itself.
            if ((hadTarget && std::abs(AngleTo(way)) > AimLimit()) ||
                Physics::FirstAlong(from, way, MaskOf(Layer::Wall)))
                continue;
            // The held one wins as soon as he turns up, even if a nearer one was found before him.
            if (&target == _target.Get())
                return &target;
            if (!nearest ||
                Distance(target.Position(), Position()) < Distance(nearest->Position(), Position()))
                nearest = &target;
        }
        return nearest;
    }

    void Aim(float seconds)
    {
        constexpr float AfterGlow = 0.4f; // seconds without anybody
        if (_target)
        {
            // A new beam points straight ahead and has to turn to its target from there.
            if (!_beam)
                _beam = ::SpawnAt<Beam_Continuous>("Beam_Continuous", MuzzlePlace(),
                                                   Battle::Instance()->ParentOfShots(), *this,
                                                   Forward());
            // Renewed in each frame with a target, so the afterglow is counted from the last one.
            _untilOff = AfterGlow;
            if (!_beam)
                return;
            const Beam_Continuous::Held held =
                _beam->Aim(MuzzlePlace(), TurnTo(_target->Position() - MuzzlePlace(), seconds),
                           ModifiedDamage());
            // Somebody else may be caught by the beam on its way. He becomes the target, and the
            // next search keeps to him.
            if (held.Who)
                _target = held.Who.Get();
            if (held.IsHurt)
                OnTick(held);
        }
        else if (IsResting() || _untilOff <= 0)
            SwitchOff();
        else if (_beam)
        {
            // In the afterglow the beam swings back to the front. What it reports is dropped, so
            // no trait or charm acts on it.
            _beam->Aim(MuzzlePlace(), TurnTo(Forward(), seconds), ModifiedDamage());
            _untilOff -= seconds;
        }
    }

    // A step from where the beam points now.
    Vec2 TurnTo(Vec2 direction, float seconds) const
    {
        // Needs a beam; both callers have checked for it. With a limit of 12 and 15 degrees a
        // second, a target at 20 degrees is taken as 12, and a frame of 0.1 seconds turns the beam
        // by 1.5 degrees towards it.
        const float now = AngleTo(_beam->Direction()), step = AimSpeed() * seconds;
        const float wanted = std::clamp(AngleTo(direction), -AimLimit(), AimLimit());
        return Forward().Turned(now + std::clamp(wanted - now, -step, step));
    }

    void OnTick(const Beam_Continuous::Held& held)
    {
        constexpr float CoolingByKill = 0.1f, ArmourShare = 0.2f;
        // After a kill only the place and velocity in the report are used, not the unit itself.
        if (held.IsKilled)
        {
            if (HasTrait(Popcorn))
                Projectile_EnergyBall::LeaveBehind(held.Place, held.Velocity, ModifiedDamage(),
                                                   EffectSourceContext::FromTrap(this));
            // A tenth of the capacity, not of the present heat: with 10 seconds, heat 7 drops to
            // 6.
            if (HasTrait(SighOfRelief))
                _heat = std::max(_heat - CoolingByKill * _capacity, 0.0f);
            return;
        }
        if (!held.Who || held.Who->IsDead())
            return;
        Unit& unit = *held.Who;
        const float damage = ModifiedDamage() * Beam_Continuous::LevelFactor(Level());
        const EffectSourceContext source = EffectSourceContext::FromTrap(this);
        // The damage is per second, so the tick's length makes it that of one tick; a fifth of
        // this comes off the armour.
        if (HasTrait(SolderingIron))
            unit.DecreaseArmor(Beam_Continuous::TickTime * damage * ArmourShare);
        // The value is 0.9, 0.8 or 0.7 at levels 0, 1 and 2. Half a second outlasts short gaps
        // only, so the slowing ends soon after the beam moves on.
        if (HasTrait(Sunstroke))
            unit.AddBuff({.Type = BuffType::BeamSlow,
                          .Duration = 0.5f,
                          .Effect = BuffEffectType::MoveSpeed,
                          .Value = 0.9f - 0.1f * static_cast<float>(Level())},
                         source);
        if (HasCharm(BurningGlass))
            SetOnFire(unit, damage);
    }

    // A fire is followed by the next one, however often the beam comes back.
    void SetOnFire(Unit& unit, float damage)
    {
        constexpr float Duration = 4, Share = 0.3f; // seconds; of the damage
        // All ticks within 4 seconds carry the same activation, whichever unit they hit, because
        // the time is kept for the trap and not for each unit.
        if (Time::Game.Now >= _nextFire)
        {
            _fire = Battle::NextActivation();
            _nextFire = Time::Game.Now + Duration;
        }
        // The value is for one tick of the buff and comes to 30% of the beam's damage per second,
        // its level included.
        unit.AddBuff({.Type = BuffType::Flame,
                      .Duration = Duration,
                      .Effect = BuffEffectType::DamageOverTime,
                      .Value = damage * Share * UnitBuffs::TickTime,
                      .Tint = {0.15f, 0.05f, 0, 0}},
                     EffectSourceContext::FromTrap(this), _fire);
    }

    void SwitchOff()
    {
        // Idle frames come here too, so there may be no beam.
        if (_beam)
            _beam->SwitchOff();
        _beam = nullptr;
        StopSound();
    }

    // ------------------------------------------------------------------------------------ sound

    // Higher and louder with each level.
    void TuneSound()
    {
        _sound->SetPitch(1 + 0.1f * static_cast<float>(Level()));
        _sound->SetVolume((0.4f + 0.25f * static_cast<float>(Level())) *
                          Sound::VolumeAt(Position()));
    }
    void StartSound()
    {
        // Burn() calls this each frame; the exchange lets only the first call through until
        // StopSound() resets the flag.
        if (std::exchange(_isHeard, true))
            return;
        // The loop is created only once the slot calls back, and is then tuned to the level that
        // the beam has at that moment.
        _slot =
            GameAudioManager::RequestAudioSlot(AudioCategory::Beam, AudioPriority::Normal, [this] {
                _sound = LoopingSound("beam");
                TuneSound();
            });
    }
    void StopSound()
    {
        if (!std::exchange(_isHeard, false))
            return;
        _sound = {};
        _slot = {};
    }

    // A bulb for every fifth of the heat that it bears.
    void ShowHeat()
    {
        constexpr float Interval = 0.5f; // seconds
        constexpr int Bulbs = 5;
        _untilShown = Interval;
        // At least one bulb is lit, even when cold. Heat 3.9 of 10 gives 1.95, cut to 1, so two
        // bulbs; full heat would give a sixth but for the limit.
        const int lit = std::min(static_cast<int>(_heat / _capacity * Bulbs), Bulbs - 1) + 1;
        // The plain picture faces down. Other facings add the turn to the sprite's name: a facing
        // of value 1 makes "@270".
        const int turn = GetFacing() == Facing::Down || GetFacing() == Facing::None
                             ? 0
                             : 360 - 90 * static_cast<int>(GetFacing());
        MainSprite()->SetSprite(fmt::format("beamtrap_{}_{}{}", Look() + 1, lit,
                                            turn > 0 ? fmt::format("@{}", turn) : ""));
    }

    Ref<Animator> _core, _muzzle;
    Ref<MachineGlow> _glow;
    float _capacity = 10; // seconds of fire

    Ref<Beam_Continuous> _beam;
    Ref<HittableObject> _target;
    // Heat stays between zero and the capacity; the others are timers, of which only the level
    // time counts up.
    float _heat = 0, _restTime = 0, _levelTime = 0, _untilOff = 0, _untilShown = 0; // seconds
    int _fire = 0;                                                                  // an activation
    double _nextFire = 0;
    AudioSlot _slot;
    LoopingSound _sound;
    bool _isHeard = false;
};
COMPONENT(Trap_Beam);
