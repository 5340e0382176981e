/*
 * Runs a trap in a cycle of loading and blowing, driven by its animator's clips and their frame
 * actions. Update turns the fan and, while a Load clip plays, counts loaded seconds and sets the
 * clip's pace; the skill action starts that count anew, blows the breath and hands whoever is in
 * range to Chill. Chill lays a slowing or a freezing buff on each target, built from the traits,
 * charms and relics held at that moment. The panel texts use the same Slowness, FrostTime and
 * ColdDamage as the blow, so what is shown and what is dealt change together.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Tile.h"
#include "battle/traps/Trap.h"
#include "battle/traps/beams/Breath.h"
#include "battle/units/Unit.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"
#include "profile/parts/UserStatProfile.h"

namespace
{
constexpr TraitID DeepFreeze{1, 0}, Hail{1, 1}, LongWinter{1, 2}, DeeperFreeze{2, 0}, Draught{2, 1},
    Brittle{2, 2}, IceSculptor{3, 0}, ColdComfort{3, 1};
constexpr int IcicleChain = 0, ColdStart = 1, HeartOfIce = 2; // charms
} // namespace

// A fan that blows a freezing cone: whoever stands in it walks and strikes more slowly for a while.
class Trap_Wind : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("breath", &Trap_Wind::_breath);
        field("fan", &Trap_Wind::_fan);
        field("frostTime", &Trap_Wind::_frostTime);
        field("iceTime", &Trap_Wind::_iceTime);
    }

    // Each of the two speed traits adds a fifth of the plain half: 0.5 with none, 0.6 with one,
    // 0.7 with both. The cap at 1 keeps Frost() from handing out a negative speed should the
    // constants grow.
    float Slowness() const // the share of its speed that a frosted one loses
    {
        constexpr float Plain = 0.5f, PerTrait = 0.2f;
        return std::min(Plain * (1 + PerTrait * static_cast<float>(SpeedTraits())), 1.0f);
    }
    float FrostTime() const { return _frostTime * TimeFactor(); } // seconds
    // Takes the mastery bonus from the caller instead of the trap's own, so the duration can be
    // told for another level; the other bonuses still count as they stand.
    std::vector<OwnNumber> OwnNumbers(float mastery) const override
    {
        return {{"@UI_Duration", SecondsText(_frostTime * TimeFactor(mastery), "F2")}};
    }

    std::string GetTopPanelStat1String() const override
    {
        std::string text =
            Format("{0}: {1:0%}", TextManager::GetLocalizedText("@UI_Slow"), Slowness());
        if (HasTrait(Hail))
            text += Format("\n{0}: {1}", TextManager::GetLocalizedText("@UI_Damage"),
                           FloatToFormattedString(ColdDamage()));
        return text;
    }
    std::string GetTopPanelStat2String() const override
    {
        return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Duration"),
                      SecondsText(FrostTime()));
    }
    std::string GetTopPanelCooldownString() const override
    {
        // Loaded seconds run at plain speed, so the rest is divided by the reload speed to give
        // real ones: with a clip of 4 seconds, 1 of them loaded and a speed of 2, (1 - 0.25) * 4 /
        // 2 = 1.5 seconds are left.
        const float left = (1 - GetTopPanelCooldownProgress()) * LoadTime() / ReloadSpeed();
        return SecondsText(left);
    }
    float GetTopPanelCooldownProgress() const override
    {
        // A loaded trap shows a full bar whatever the count says, and the count may run a little
        // past the clip's length, hence the cap.
        return IsLoaded() ? 1 : std::min(_loadedTime / LoadTime(), 1.0f);
    }

    // Only its loading can be hastened.
    void ResetCooldown() override
    {
        // The step is a whole load at the present pace, however much of it is already done. In any
        // other clip nothing happens, so a blow under way isn't disturbed.
        if (IsLoading())
            GetAnimator()->Advance(LoadTime() / ReloadSpeed());
    }

protected:
    void OnInstalled() override
    {
        constexpr float Reach = 1.5f * TileSize;
        constexpr int Order = 20;
        // Reads and writes the same local position, so it must run only once for each trap: a
        // second call would turn the fan's place again.
        _fan->GetTransform().SetLocalPosition(Turned(_fan->GetTransform().LocalPosition()));
        if (!HasCharm(ColdStart))
            return;
        EffectManager::SpawnDistortionRing(Position(), {.InitialScale = 0.3f,
                                                        .FinalScale = 1.5f,
                                                        .Duration = 0.3f,
                                                        .Distortion = 1,
                                                        .Order = 9});
        EffectManager::SpawnIcyExplosion(Position(), {.Order = Order});
        // The box reaches one and a half tiles each way from the centre, three by three tiles in
        // all. It goes through Chill like a normal blow, so Hail's damage applies here too.
        Chill(Hits<Unit>(Physics::InBox(Position() - Vec2{Reach, Reach},
                                        Position() + Vec2{Reach, Reach}, TargetLayers())));
    }

    void Update() override
    {
        constexpr float Speed = 540, LoadingShare = 0.3f; // degrees a second
        Trap::Update();
        const float seconds = Time::Game.Delta;
        // With no game time passed, or while stunned, both the fan and the load count stand still.
        if (seconds <= 0 || IsStunned())
            return;
        Transform& fan = _fan->GetTransform();
        // The fan shows the state: 540 degrees a second when loaded, 0.3 of that, 162, otherwise.
        // Reload speed doesn't alter it.
        fan.SetLocalRotation(fan.LocalRotation() -
                             Speed * seconds * (IsLoaded() ? 1 : LoadingShare));
        if (!IsLoading())
            return;
        // Weighted by the reload speed so that it can be compared with the clip's plain length:
        // half a second at double speed counts as one.
        _loadedTime += seconds * ReloadSpeed();
        // Set anew each frame because the reload speed may change during a load. It starts from
        // the clip's own rate, not the current one, or the factor would pile up frame by frame.
        GetAnimator()->SetRate(GetAnimator()->RateOf("Load") * ReloadSpeed());
    }

    void OnLoadAction(const AnimationClip::Frame&) override
    {
        Sound::Play("freezingtrap_load", Position());
    }
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        _loadedTime = 0;
        // Draught chooses the breath's wide variant here, while the box that is struck comes from
        // Range() alone.
        _breath->Blow(HasTrait(Draught) ? "FreezingCone_Wide" : "FreezingCone",
                      Position() + Turned({0, -0.16f}), Forward().Angle() + 90);
        const Rect area = Range().Hit.Moved(Position());
        Chill(Hits<Unit>(Physics::InBox(area.Min, area.Max, TargetLayers())));
    }
    void OnTraitAdded(int, int) override { _loadedTime = 0; }

private:
    // Adds two booleans, giving 0 to 2; it serves both Slowness and the tier of the frost buff.
    int SpeedTraits() const { return HasTrait(DeepFreeze) + HasTrait(DeeperFreeze); }
    float TimeFactor() const { return TimeFactor(MasteryBonus("durationBonusPerLevel")); }
    // Bonuses add up first, and ascension multiplies the sum. With Long Winter, Icicle Chain at
    // trait tier 2, and no mastery or empowerment, that is 1 + 0.2 + 0.2 = 1.4, and 1.68 when
    // ascended: 6 seconds of frost become about 10.
    float TimeFactor(float mastery) const
    {
        constexpr float ByTrait = 0.2f, PerTier = 0.1f, ByAscension = 0.2f;
        const float tiers = HasCharm(IcicleChain) ? static_cast<float>(TraitTier()) : 0;
        return (1 + mastery + EmpowerValue() + PerTier * tiers +
                (HasTrait(LongWinter) ? ByTrait : 0)) *
               (IsAscensionUpgraded() ? 1 + ByAscension : 1);
    }
    // Counts the level itself, not the levels above the first: level 1 already gives 1.1 times the
    // base damage, level 5 gives 1.5.
    float ColdDamage() const
    {
        constexpr float PerLevel = 0.1f;
        return BaseDamage() * (1 + PerLevel * static_cast<float>(MasteryLevel()));
    }

    bool IsLoading() const { return GetAnimator()->CurrentClip().starts_with("Load"); }
    float LoadTime() const { return GetAnimator()->Library()->Get("Load")->Duration(); }

    // Shared by the regular blow and the Cold Start charm. The buffs are built once, before the
    // loop, so all targets of one blow get the same numbers.
    void Chill(const Hits<Unit>& targets)
    {
        constexpr float PuffScale = 0.4f;
        const EffectSourceContext source = EffectSourceContext::FromTrap(this);
        const BuffProfile frost = Frost(), ice = Ice();
        int frozen = 0;
        for (Unit& unit : targets)
        {
            if (unit.Side() == SideType::Player || !unit.IsTargettable())
                continue;
            // Buffs and stun come before the damage, so the Ref is asked again below whether the
            // unit is still there to be hurt.
            const Ref<Unit> victim = &unit;
            // Asked before any frost is laid, so one blow can't both frost and freeze: the first
            // slows, and a later one that finds the frost still on freezes instead of renewing it.
            if (HasCharm(HeartOfIce) && unit.HasBuff(BuffType::Frost))
            {
                unit.AddBuff(ice, source);
                unit.ApplyStun(ice.Duration, source);
                ++frozen;
            }
            else
                unit.AddBuff(frost, source);
            unit.ComboSources.Add(DamageSourceIndex(), 0);
            EffectManager::SpawnAnimatedStationaryParticle(
                unit.Position(), "IcyExplosion",
                {.Rotation = Looks::Random().Range(0, 360), .Scale = PuffScale});
            // Damage comes last, when the new buff and its subeffects are already on the unit.
            if (HasTrait(Hail) && victim)
                DamageUnit(*victim, ColdDamage(), AttackType::Physical);
        }
        Sound::Play("freeze", Position());
        AddStat(UserStatProfile::Key_Wind_Ice, frozen);
    }

    BuffProfile Frost() const
    {
        // The buff's value is the share of speed that remains, the reverse of Slowness: 0.5, 0.4
        // or 0.3 by the number of speed traits.
        BuffProfile frost = {.Type = BuffType::Frost,
                             .Tier = SpeedTraits(),
                             .Duration = FrostTime(),
                             .Effect = BuffEffectType::MoveSpeed,
                             .Value = 1 - Slowness(),
                             .Tint = {0, 0.3f, 0.6f, 0},
                             .Subeffects = WhatComesWithIt()};
        // Added here and not in the shared list, since only frost, not ice, carries the slower
        // strikes.
        frost.Subeffects.push_back(SubbuffType::FrostAttackSpeed);
        return frost;
    }
    // Names no effect or value of its own; Chill pairs it with a stun of the same duration, so the
    // two end together.
    BuffProfile Ice() const
    {
        return {.Type = BuffType::Ice,
                .Duration = _iceTime * TimeFactor(),
                .Tint = {0, 0.3f, 0.6f, 0},
                .Subeffects = WhatComesWithIt()};
    }
    std::vector<SubbuffType> WhatComesWithIt() const
    {
        std::vector<SubbuffType> all;
        if (HasTrait(Brittle))
            all.push_back(SubbuffType::FreezingDoubleDamageOnce);
        if (HasTrait(IceSculptor))
            all.push_back(SubbuffType::IceShatter);
        if (HasTrait(ColdComfort))
            all.push_back(SubbuffType::FrostDamageAmplify);
        if (RelicCount("Common_GlacialBounty") > 0)
            all.push_back(SubbuffType::FreezingGold);
        return all;
    }

    Ref<Breath> _breath;
    Ref<Sprite> _fan;
    float _frostTime = 6, _iceTime = 3; // seconds
    // Grows only in Update during a Load clip, and goes back to zero with each blow and each added
    // trait.
    float _loadedTime = 0;              // likewise, at plain speed
};
COMPONENT(Trap_Wind);
