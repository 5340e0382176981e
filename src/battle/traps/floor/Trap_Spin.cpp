/*
 * A trap that lifts a turning pillar out of the floor, throws back the units around it and cuts
 * enemies while it spins. OnSkillAction starts Coroutine_Dance, which leads through rise, spin and
 * descent, while Update turns the blades through Spin as long as _isSpinning is set. The two meet
 * in _spunTime, which Spin adds to, and _endOfSpin, which the coroutine waits for: a kill can move
 * the end back, and a stun brings it forward. _isOut is set for the whole dance and keeps the trap
 * busy.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

namespace
{
constexpr TraitID PopsHard{1, 2}, BetterGears{2, 0}, GoesWithTheCrowd{2, 1}, Rested{2, 2},
    ScattersDarts{3, 0}, Encore{3, 1};
constexpr int Feather = 0, LongSpring = 1, DanceCard = 2; // charms
} // namespace

// A dancer pops out of the floor and turns. Her skirt cuts as long as it is fast, and each cut
// slows it down.
class Trap_Spin : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("pillar", &Trap_Spin::_pillar);
        field("blades", &Trap_Spin::_blades);
        field("spinTime", &Trap_Spin::_spinTime);
        field("spinForce", &Trap_Spin::_spinForce);
    }

    float Duration() const { return Duration(MasteryBonus("durationBonusPerLevel")); }
    float Duration(float mastery) const // seconds
    {
        constexpr float PerStreak = 0.1f, PerSecond = 0.05f;
        const float plain = _spinTime * (1 + mastery);
        float time = plain * (HasCharm(LongSpring) ? 2.0f : 1.0f) +
                     plain * static_cast<float>(RelicCount("Common_MomentumEngine"));
        if (const GameManager* manager = GameManager::Instance();
            manager && HasTrait(GoesWithTheCrowd))
            time += plain * PerStreak * static_cast<float>(manager->KillStreak().Level());
        // The waiting pays up to one plain time more, reached after 20 seconds, as 20 * 0.05 = 1.
        if (HasTrait(Rested))
            time += std::min(plain * PerSecond * _waitedTime, plain);
        // The bonuses are shares of the plain time and add up instead of multiplying. With
        // _spinTime 3 and no mastery, LongSpring makes 6, one relic 9, and a streak of level 2
        // with its trait 9.6; the second from the ascension would make 10.6, which is cut to 10.
        return std::min(time + (IsAscensionUpgraded() ? 1 : 0), Longest);
    }
    std::vector<OwnNumber> OwnNumbers(float mastery) const override
    {
        return {{"@UI_Duration", SecondsText(Duration(mastery), "F2")}};
    }
    std::string GetTopPanelStat1String() const override
    {
        return Trap::GetTopPanelStat1String() +
               Format("\n{0}: {1}", TextManager::GetLocalizedText("@UI_Duration"),
                      SecondsText(Duration()));
    }

protected:
    void OnInstalled() override { ShowPillar(0); }

    void Update() override
    {
        Trap::Update();
        const float seconds = Time::Game.Delta;
        if (seconds <= 0)
            return;
        // This fulfils what the coroutine waits for, so she still closes and descends in the usual
        // way.
        if (IsStunned())
            _endOfSpin = _spunTime; // she goes down at once
        if (!_isOut && IsLoaded())
            _waitedTime += seconds;
        if (_isSpinning)
            Spin(seconds);
    }
    bool IsBusy() const override { return _isOut; }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        // One dance at a time: two coroutines would work on the same flags and times.
        if (!_isOut)
            StartRoutine(Coroutine_Dance());
    }
    void OnTraitAdded(int tier, int index) override
    {
        if (HasCharm(DanceCard))
            Strengthen({.Reload = 0.1f});
        // Both traits of this tier change her sprites, and the index tells which pair she gets.
        if (tier == ScattersDarts.Tier)
        {
            _pillar->SetSprite(index == ScattersDarts.Index ? "spintrap_cylinder_tier5"
                                                            : "spintrap_cylinder_tier4");
            _blades->SetSprite(index == ScattersDarts.Index ? "spintrap_blade_tier5"
                                                            : "spintrap_blade_tier4");
        }
    }
    // The lid stays open as long as she is out.
    std::string ClipOf(std::string_view name) const override
    {
        return _isOut && name == "Idle" ? "Out" : Trap::ClipOf(name);
    }

private:
    static constexpr float Reach = 0.13f, Longest = 10; // units; seconds that she ever spins

    Hits<Unit> Neighbours() const
    {
        return Units::Within(Position(), Reach, MaskOf(Layer::GroundUnit));
    }

    Routine Coroutine_Dance()
    {
        constexpr float Rise = 0.2f, Descent = 0.5f; // seconds
        _isOut = true;
        PopOut();
        for (Passage way(Time::Game, Rise); way.GoesOn(); co_await NextFrame())
            ShowPillar(way);
        Sound::Play("spinblade_attack", Position());
        _isSpinning = true;
        _spunTime = 0;
        // Fixed when the spin begins. A streak that grows afterwards doesn't lengthen this dance.
        _endOfSpin = Duration();
        // Both values are read again at each check, because kills and stuns move _endOfSpin
        // meanwhile. However many kills add to it, the spin ends at ten seconds.
        co_await Until([this] { return _spunTime >= std::min(_endOfSpin, Longest); });
        PlayAnimation("Close");
        for (Passage way(Time::Game, Descent); way.GoesOn(); co_await NextFrame())
            ShowPillar(1 - way);
        // Cleared only after the descent, so she turns and cuts until she is back in the floor.
        // The speed has to go to zero or the next dance would begin at the old one, and the
        // waiting, which Duration has already used, starts anew.
        _isSpinning = _isOut = false;
        _speed = _waitedTime = 0;
    }

    void PopOut()
    {
        constexpr float Lift = 4, Hard = 2;
        const float hardness = HasTrait(PopsHard) ? Hard : 1;
        for (Unit& unit : Neighbours())
        {
            const Ref<Unit> victim = &unit;
            const float force = ModifiedForce() * hardness * Battle::Random().Range(1, 1.3f);
            // Ground units of any side are thrown, but only enemies are hurt. The damage may take
            // the unit away, which is why the Ref is asked before the push.
            if (HasTrait(PopsHard) && unit.Side() == SideType::Enemy)
                DamageUnit(unit, ModifiedDamage() * Hard, AttackType::Physical);
            if (victim)
                Push(*victim, force, Lift);
        }
    }
    void Push(Unit& unit, float force, float lift)
    {
        // The charm takes away every push, that of the rise and those of the blades.
        if (!HasCharm(Feather))
            unit.Knockback((unit.Position() - Position()).Normalized(), force, lift, this);
    }

    void Spin(float seconds)
    {
        constexpr float Fastest = 1200, Acceleration = 2600, Better = 1000; // degrees, seconds
        constexpr float BetweenChecks = 0.1f, BetweenDarts = 0.14f;         // seconds
        _spunTime += seconds;
        // From rest she reaches full speed in 1200 / 2600, about 0.46 seconds, or in 0.33 with
        // BetterGears, unless cuts slow her down.
        _speed = std::min(_speed + (Acceleration + (HasTrait(BetterGears) ? Better : 0)) * seconds,
                          Fastest);
        Transform& dancer = _blades->GetTransform();
        dancer.SetLocalRotation(dancer.LocalRotation() + _speed * seconds);
        _pillar->GetTransform().SetLocalRotation(dancer.LocalRotation());
        if (HasTrait(ScattersDarts) && (_untilDarts -= seconds) <= 0)
        {
            // Set anew, not added to, so two volleys are never less than 0.14 seconds apart.
            _untilDarts = BetweenDarts;
            ScatterDarts(dancer.LocalRotation());
        }
        if ((_untilCheck -= seconds) <= 0)
        {
            _untilCheck = BetweenChecks;
            Cut();
        }
    }

    void Cut()
    {
        constexpr float Lift = 3, Highest = 0.4f, SpeedPerCut = 1000, MoreTime = 0.5f;
        const float cuttingSpeed = HasTrait(BetterGears) ? 350 : 500; // degrees a second
        const float force = _spinForce * (1 + EmpowerValue()) * (HasTrait(BetterGears) ? 1.5f : 1);
        for (Unit& unit : Neighbours())
        {
            // Whoever has been thrown higher than this is above the blades, and is neither cut nor
            // pushed.
            if (unit.Height() > Highest)
                continue;
            const Ref<Unit> victim = &unit;
            const Vec2 place = unit.Position();
            if (_speed > cuttingSpeed && unit.Side() == SideType::Enemy)
            {
                // The next unit in the loop meets the lowered speed. At 1200 the first enemy
                // leaves 200, too slow for a second cut in this check, so the others are merely
                // pushed. At 2600 a second she is past 500 again after about 0.12 seconds.
                _speed = std::max(_speed - SpeedPerCut, 0.0f);
                EffectManager::SpawnBlood(place, {});
                if (DamageUnit(unit, ModifiedDamage(), AttackType::Physical) && HasTrait(Encore))
                    _endOfSpin += MoreTime;
            }
            if (victim)
                Push(*victim, force, Lift);
        }
    }

    void ScatterDarts(float angle)
    {
        constexpr float Share = 0.5f, Turn = 0.66f;
        Sound::Play("Dart", Position());
        // Four darts at right angles to one another. The whole cross follows the blades at 0.66 of
        // their angle, so 100 degrees of the blades turn it by 66.
        for (int side = 0; side < 4; ++side)
            ::SpawnAt<Projectile>(
                "Projectile_Dart", Position(), Battle::Instance()->ParentOfShots(),
                Projectile::Flight{
                    .Direction = Vec2{1, 1}.Turned(angle * Turn + 90.0f * static_cast<float>(side)),
                    .Source = EffectSourceContext::FromTrap(this),
                    .Damage = ModifiedDamage() * Share});
    }

    void ShowPillar(float height)
    {
        for (Sprite* part : {_pillar.Get(), _blades.Get()})
        {
            part->SetEnabled(height > 0);
            // Even a hidden part keeps a scale above zero.
            part->SetScale(std::max(height, 0.01f));
        }
    }

    Ref<Sprite> _pillar, _blades;
    float _spinTime = 3, _spinForce = 45;
    bool _isOut = false, _isSpinning = false;
    float _speed = 0; // degrees a second
    float _spunTime = 0, _endOfSpin = 0, _waitedTime = 0, _untilCheck = 0,
          _untilDarts = 0; // seconds
};
COMPONENT(Trap_Spin);
