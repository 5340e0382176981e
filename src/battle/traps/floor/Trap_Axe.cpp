/*
 * Swings an axe in full circles around a pole. OnSkillAction picks the angle of the first target
 * and starts Coroutine_Swing, which aims, draws back, lets Coroutine_Sweep do the cutting and
 * folds the axe again before it ends the attack. During the sweep HitPassed looks at the stretch
 * covered in each frame and hands whoever lies in it to Hit. One Swing record carries damage and
 * results through all turns of a sweep, while _angle and _waitedTime last from one attack to the
 * next.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Trap.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/particles/Trail.h"

#include <set>

namespace
{
constexpr TraitID WindUp{1, 2}, Deadwood{2, 0}, BarkStripper{2, 1}, ComeCloser{2, 2},
    ThreeTimesAround{3, 0}, TasteForIt{3, 1};
constexpr int IceAxe = 0, MagmaAxe = 1, ButchersAxe = 2; // charms

float WithinTurn(float degrees) // 0 ... 360
{
    // fmod keeps the sign of its first argument, so negative rests need a full turn more: -90
    // becomes 270, and 450 becomes 90.
    const float rest = std::fmod(degrees, 360.0f);
    return rest < 0 ? rest + 360 : rest;
}
} // namespace

// An axe on a pole. It turns to whoever came, swings back, and sweeps all the way around; whoever
// the blade passes is hit and knocked aside.
class Trap_Axe : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("pole", &Trap_Axe::_pole);
        field("axe", &Trap_Axe::_axe);
        field("arrow", &Trap_Axe::_arrow);
        field("trail", &Trap_Axe::_trail);
        field("swingTime", &Trap_Axe::_swingTime);
        field("reach", &Trap_Axe::_reach);
    }

    float Reach() const override { return _reach + (HasCharm(ButchersAxe) ? 0.08f : 0); }

    std::string GetTopPanelStat1String() const override
    {
        // The wind-up is included, so the number climbs while the axe waits.
        return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Damage"),
                      FloatToFormattedString(ModifiedDamage() * (1 + WindUpBonus())));
    }

protected:
    void OnInstalled() override
    {
        _arrow->SetFlippedX(!TurnsRight());
        // Each leaves a trail of its own.
        struct Blade
        {
            const char* Sprite;
            Color Trail;
            float Width; // of the trail, in units
        };
        constexpr Blade Blades[] = {{"axetrap_axe_ice", {0.5f, 0.65f, 1, 0.75f}, 0.15f},
                                    {"axetrap_axe_magma", {1, 0.6f, 0.1f, 0.8f}, 0.15f},
                                    {"axetrap_axe_butcher", {1, 0.4f, 0.4f, 0.75f}, 0.2f}};
        // The charm's number is the index into the table, so anything outside it has to be kept
        // out.
        if (const int charm = Charm(); charm >= IceAxe && charm <= ButchersAxe)
        {
            const Blade& blade = Blades[charm];
            _axe->SetSprite(blade.Sprite);
            _trail->SetColors({{0, blade.Trail}, {1, blade.Trail.WithAlpha(0)}});
            _trail->SetWidth({{0, blade.Width}, {1, blade.Width * 0.4f}});
        }
        Extend(0);
        _trail->SetLeavingTrail(false);
    }

    void OnTraitAdded(int, int) override
    {
        _pole->SetSprite(fmt::format("axetrap_rotator_{}", Look() + 1));
        if (Look() >= 3)
            _arrow->SetSprite(fmt::format("axetrap{}_direction", Look() + 1));
    }

    void Update() override
    {
        Trap::Update();
        // Time counts just while it is loaded; the cooldown itself winds nothing up.
        // Coroutine_Swing sets it back to 0.
        if (IsLoaded())
            _waitedTime += Time::Game.Delta;
    }

    // Nobody is worth a swing whom the blade would miss.
    bool IsUnitInSight() const override
    {
        for (const Unit& unit : Units::Within(Position(), Reach(), TargetLayers()))
            if (unit.IsTrapTarget() && !unit.IgnoreTrapSightCheck)
                return true;
        return false;
    }

    // The swing itself ends the attack, not the clip.
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        PlayAnimation("Idle");
        // If the target has gone since the attack began, the swing is made around the present
        // angle.
        float angle = _angle;
        for (const HittableObject& target : FindTargets())
        {
            angle = AngleTo(target.Position());
            break;
        }
        // A swing that is still running is left to finish, since two would fight over the same
        // angle.
        if (!_swing)
            _swing = StartRoutine(Coroutine_Swing(angle));
    }

    float DamageByAscension() const override { return 0.5f; }

private:
    bool TurnsRight() const { return RotateDirection() == Facing::Right; }

    // A direction straight up measures 90 degrees, while the upright axe is at 0. Something to the
    // right is therefore at -90.
    float AngleTo(Vec2 place) const { return (place - Position()).Angle() - 90; } // as _angle is

    float WindUpBonus() const
    {
        constexpr float PerSecond = 0.1f, Longest = 50; // seconds
        // Twelve seconds of waiting add 1.2, that is 2.2 times the damage; from 50 seconds on it
        // is six times.
        return HasTrait(WindUp) ? PerSecond * std::min(_waitedTime, Longest) : 0;
    }
    int Turns() const
    {
        // With the trait and one relic the blade goes around four times.
        return 1 + (HasTrait(ThreeTimesAround) ? 2 : 0) + RelicCount("Common_DoubleHelixDisc");
    }
    // What one sweep keeps across its spins. Damage grows with some hits and never shrinks; HasHit
    // is cleared after a spin that goes on to another, HasKilled stays.
    struct Swing
    {
        float Damage;
        std::set<const Unit*> Passed = {}; // who was hit; asked only where the axe turns once
        bool HasHit = false, HasKilled = false;
    };

    Routine Coroutine_Swing(float target)
    {
        constexpr float AimTime = 0.2f, BackTime = 0.2f, Pause = 0.12f, FollowTime = 0.15f,
                        RestTime = 0.2f, ReturnTime = 0.3f; // seconds
        constexpr float Back = 90, Follow = 45;             // degrees
        // Angles grow to the left, so a trap that turns right counts downwards.
        const float side = TurnsRight() ? -1.0f : 1.0f;

        Sound::Play("switchon", Position());
        // The shortest way, between -180 and 180: from 350 to 10 the difference is -340, which
        // becomes 20.
        const float before = _angle, turn = WithinTurn(target - before + 180) - 180;
        for (Passage way(Time::Game, AimTime); way.GoesOn(); co_await NextFrame())
        {
            Turn(before + turn * EaseOut(way));
            PullCloser();
        }
        for (Passage way(Time::Game, BackTime); way.GoesOn(); co_await NextFrame())
        {
            // This starts from the target, not from where aiming ended. The two may be a full turn
            // apart, which looks the same.
            Turn(target - side * Back * EaseOut(way));
            Extend(EaseOut(way));
            PullCloser();
        }
        // The old trail is emptied before the new one begins, or a streak would join this swing to
        // the last.
        _trail->Clear();
        _trail->SetLeavingTrail(true);
        co_await GameSeconds(Pause);

        // The sweep starts a quarter turn behind the target, so the blade gets there after 90
        // degrees, already at full speed.
        co_await Coroutine_Sweep(target - side * Back);

        const float end = _angle;
        for (Passage way(Time::Game, FollowTime); way.GoesOn(); co_await NextFrame())
            Turn(end + side * Follow * EaseOut(way));
        co_await GameSeconds(RestTime);
        _trail->SetLeavingTrail(false);
        for (Passage way(Time::Game, ReturnTime); way.GoesOn(); co_await NextFrame())
        {
            // It takes back the follow-through and folds the axe at the same time, ending where
            // the sweep ended.
            Turn(end + side * Follow * (1 - EaseOut(way)));
            Extend(1 - EaseOut(way));
        }
        // Several turns add up to far more than 360, so the angle is brought back into one turn.
        _angle = WithinTurn(_angle);
        // The sweep reads the time waited for its bonus, so it mustn't be cleared any earlier.
        _waitedTime = 0;
        // The attack may have been ended by something else while the routine was waiting.
        if (IsAttacking())
            EndAttack();
    }

    // Once around, or several times. One who has got a taste for it goes on until somebody dies.
    Routine Coroutine_Sweep(float start)
    {
        constexpr int MostSpins = 20;
        constexpr float ReloadShare = 0.2f; // of its cooldown, for each spin that hit
        const float side = TurnsRight() ? -1.0f : 1.0f;
        // Way and duration grow together, which keeps the speed the same: three turns are 1080
        // degrees in three times the swing time.
        const float way = 360 * static_cast<float>(Turns());
        const float duration = _swingTime * static_cast<float>(Turns());
        Swing swing = {.Damage = ModifiedDamage() * (1 + WindUpBonus())};
        if (const float bonus = WindUpBonus(); bonus > 0)
            EffectManager::SpawnTextEffect(Format("{0:0%}", bonus), Position(), {1, 0, 0, 1}, 0.5f);
        Sound::Play("axe_swing", Position());
        for (int spin = 0; spin < MostSpins; ++spin)
        {
            float gone = 0;
            for (float time = 0; time < duration; co_await NextFrame())
            {
                time += Time::Game.Delta;
                // The limit makes the last step end exactly at the full way, even if the frame was
                // long.
                const float next = way * std::min(time / duration, 1.0f);
                // The whole stretch since the last frame is tested, not just the place of the
                // blade. At 60 frames and 0.2 seconds per turn it moves 30 degrees a frame and
                // would jump over units.
                HitPassed(swing, start + side * gone, next - gone);
                gone = next;
                Turn(start + side * gone);
            }
            // Without the trait one pass is all. With it the axe goes on as long as the last spin
            // hit and nobody has died, 20 spins at most; reading HasHit also clears it for the
            // next spin.
            if (!HasTrait(TasteForIt) || !std::exchange(swing.HasHit, false) || swing.HasKilled)
                break;
            Rearm(-ReloadShare * AdjustedCooldown());
            if (spin + 1 < MostSpins)
                Sound::Play("swoosh", Position());
        }
    }

    // Whom the blade has passed on its way from an angle on.
    void HitPassed(Swing& swing, float from, float way)
    {
        // In a single turn a unit counts once, even if it is knocked along in front of the blade.
        // With more turns it can be hit again.
        const bool isOnce = Turns() == 1 && !HasTrait(TasteForIt);
        for (Unit& unit : Units::Within(Position(), Reach()))
        {
            const float angle = AngleTo(unit.Position());
            // How far the unit lies ahead of the blade in the direction of turning, 0 to 360.
            // Turning left from 350, one at 10 is 20 ahead and is hit by a step of 30; one at 340
            // is 350 ahead and isn't.
            const float ahead = WithinTurn(TurnsRight() ? from - angle : angle - from);
            // The end of the stretch doesn't belong to it. A unit exactly there falls into the
            // next step, not into both.
            if (ahead >= way || unit.Side() == SideType::Player || !unit.IsTargettable())
                continue;
            if (!isOnce || swing.Passed.insert(&unit).second)
                Hit(swing, unit);
        }
    }

    void Hit(Swing& swing, Unit& unit)
    {
        constexpr float WeakBelow = 0.3f, AgainstWeak = 1.3f, Critical = 3, CriticalChance = 0.25f,
                        DazeTime = 2, ArmourPerHit = 3, Lift = 3;
        Random& random = Battle::Random();
        // The blow may remove the unit, so a Ref tells later whether it still exists, and place
        // and direction are taken beforehand.
        const Ref<Unit> victim = &unit;
        const Vec2 place = unit.Position(), away = (place - Position()).Normalized();
        swing.HasHit = true;
        // What makes it stronger lasts to the end of the swing.
        if (HasTrait(Deadwood) && unit.HP() <= WeakBelow * unit.MaxHP())
            swing.Damage *= AgainstWeak;
        if (const auto stones = static_cast<float>(RelicCount("Common_ExecutionersWhetstone"));
            stones > 0 && random.Range(0, 1) <= CriticalChance * stones)
        {
            swing.Damage *= Critical;
            if (const int prisms = RelicCount("Uncommon_DazingPrism"); prisms > 0)
                unit.ApplyStun(DazeTime * static_cast<float>(prisms),
                               EffectSourceContext::FromTrap(this));
        }
        DamageUnit(unit, swing.Damage, AttackType::Physical);
        EffectManager::SpawnBloodSquirt(
            place,
            {.Count = Looks::Random().Within(2, 3), .Direction = away, .Angle = 40, .Speed = 0.5f});
        EffectManager::SpawnSlashFlash(place, away.Angle(), 0.5f);
        // Both cases count as a kill, and a body gets neither armour loss nor a push.
        if (!victim || victim->IsDead())
        {
            swing.HasKilled = true;
            return;
        }
        if (HasTrait(BarkStripper))
            victim->DecreaseArmor(ArmourPerHit);
        // Nearly at a right angle to the line from the pole, so victims fly along with the blade
        // and a little outwards.
        const auto aside = static_cast<float>(random.Within(70, 89));
        victim->Knockback(away.Turned(TurnsRight() ? -aside : aside), ModifiedForce(), Lift, this);
        // The push can cost the unit its existence too, so it is asked once more.
        if (victim)
            AddHitBuffs(*victim, Battle::NextActivation());
    }

    void PullCloser()
    {
        constexpr float Share = 0.5f; // of its force
        if (!HasTrait(ComeCloser))
            return;
        // Called in every frame of aiming and drawing back, so these pulls add up until the sweep
        // begins.
        for (HittableObject& target : FindTargets())
            if (auto* unit = dynamic_cast<Unit*>(&target))
                unit->Pull((Position() - unit->Position()).Normalized() * ModifiedForce() * Share,
                           this);
    }

    void Turn(float angle)
    {
        _angle = angle;
        _pole->GetTransform().SetLocalRotation(angle);
    }
    // Folded to the pole, or as far out as it gets.
    void Extend(float share)
    {
        constexpr float Folded = 0.01f, Longest = 0.23f, ButchersLongest = 0.26f; // units
        constexpr float FoldedScale = 0.8f;
        const float out = HasCharm(ButchersAxe) ? ButchersLongest : Longest;
        // Share 0 is folded, 1 is fully out; the charm's axe reaches 0.26 units, the others 0.23.
        _axe->GetTransform().SetLocalPosition({0, Lerp(Folded, out, share)});
        const float scale = Lerp(FoldedScale, 1, share);
        // A negative width mirrors the blade, so that its edge leads in either direction.
        _axe->SetScale({TurnsRight() ? -scale : scale, scale});
    }

    Ref<Sprite> _pole, _axe, _arrow;
    Ref<Trail> _trail;
    float _swingTime = 0.2f, _reach = 0.3f; // seconds for a turn, units
    float _angle = 0;                       // degrees; 0: the axe points up
    float _waitedTime = 0;                  // seconds
    Running _swing;
};
COMPONENT(Trap_Axe);
