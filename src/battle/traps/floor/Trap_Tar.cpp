/*
 * A pit that slows the units in its range with a buff and, with the right charm or trait, breeds
 * slimes. At each cooldown Update calls CoatAll, which builds one buff from the traits and fits a
 * copy of it to each unit. OnSkillAction is empty, so the skill that CoatAll starts adds no damage
 * of its own here. Breed replaces a lost minion after a pause while a battle is running, and
 * OnRemoved kills the brood along with the trap.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "data/texts/TextManager.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"

namespace
{
constexpr TraitID Thick{1, 0}, StaysOn{1, 1}, EatsArmour{1, 2}, Thicker{2, 0}, LikesPoison{2, 1},
    LikesFire{2, 2}, SlimeKing{3, 0}, IsPoisonous{3, 1};
constexpr int Lodger = 0, ThickensWithTraits = 1, HoldsThePoisoned = 2; // charms
constexpr float LongTime = 30;                                          // seconds
} // namespace

// Slows everyone who wades through it. It never fires.
class Trap_Tar : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("speed", &Trap_Tar::_speed);
    }

    // That is left to whoever is in it.
    float Speed(float moreSlowing = 0) const
    {
        constexpr float PerTrait = 0.2f, PerTier = 0.05f;
        const float bonus =
            PerTrait * static_cast<float>(HasTrait(Thick) + HasTrait(Thicker)) +
            (HasCharm(ThickensWithTraits) ? PerTier * static_cast<float>(TraitTier()) : 0);
        // _speed is the share of speed that is left, so 0.65 slows by 0.35, and the bonuses
        // enlarge that part. Thick and Thicker together give 1 - 0.35 * 1.4 = 0.51. The limit of
        // zero means standing still; below it the share would turn negative.
        return std::max(1 - (1 - _speed) * (1 + bonus + moreSlowing + EmpowerValue()), 0.0f);
    }

    std::string GetTopPanelStat1String() const override
    {
        return Format("{0}: {1:0%}", TextManager::GetLocalizedText("@UI_Slow"), 1 - Speed());
    }
    std::string GetTopPanelStat2String() const override { return {}; }
    std::string GetTopPanelCooldownString() const override { return {}; }
    float GetTopPanelCooldownProgress() const override { return 0; }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override {}

    void Update() override
    {
        Trap::Update();
        const float seconds = Time::Game.Delta;
        if (seconds <= 0 || IsStunned())
            return;
        if ((_untilCoating -= seconds) <= 0)
        {
            _untilCoating = Cooldown();
            CoatAll();
        }
        // The coating goes on without a battle. Breeding waits for one, and its pause is counted
        // only then.
        if (!Battle::IsRunning())
            return;
        Breed(_slime, UnitType::Slime, HasCharm(Lodger), seconds);
        Breed(_king, UnitType::SlimeKing, HasTrait(SlimeKing), seconds);
    }

    void OnRemoved() override
    {
        for (const Brood& brood : {_slime, _king})
            if (brood.Who)
                brood.Who->Dead(UnitDeathReason::SpawnerRemoved);
    }

private:
    struct Brood
    {
        Ref<Unit> Who;
        float Time = 0; // seconds since the last one was there
    };

    void CoatAll()
    {
        constexpr float MoreForThePoisoned = 0.2f;
        constexpr float Overlap = 0.05f; // seconds, so that no step falls between two coats
        const EffectSourceContext source = EffectSourceContext::FromTrap(this);
        BuffProfile tar = {.Type = BuffType::Tar,
                           .Duration = HasTrait(StaysOn) ? 3 : Cooldown() + Overlap,
                           .Effect = BuffEffectType::MoveSpeed};
        if (HasTrait(EatsArmour))
            tar.Subeffects.push_back(SubbuffType::TarArmorBreaking);
        if (HasTrait(LikesPoison))
            tar.Subeffects.push_back(SubbuffType::TarPoisonDamageMultiplier);
        if (HasTrait(LikesFire))
            tar.Subeffects.push_back(SubbuffType::TarFlameDamageMultiplier);
        const Hits<HittableObject> targets = FindTargets();
        for (HittableObject& target : targets)
        {
            Unit* unit = dynamic_cast<Unit*>(&target);
            if (!unit)
                continue;
            if (HasTrait(IsPoisonous))
                unit->AddBuff(Poison(), source);
            // A copy for each unit, so that the value and the duration set for one don't pass to
            // the next.
            BuffProfile coat = tar;
            // Asked after the trap has given its own poison, so that this can count already. A
            // held unit with no other bonus keeps 1 - 0.35 * 1.2 = 0.58 of its speed.
            const bool isHeld = HasCharm(HoldsThePoisoned) && unit->HasBuff(BuffType::Poison);
            coat.Value = Speed(isHeld ? MoreForThePoisoned : 0);
            // Must come before the coat is added: HasStayedLong asks whether the unit is already
            // tarred, and the new coat would hide that it had been away.
            if (RelicCount("Common_GraspingMire") > 0 && HasStayedLong(*unit))
                coat.Duration = LongTime;
            unit->AddBuff(coat, source);
            unit->ComboSources.Add(DamageSourceIndex(), 0);
        }
        if (targets.IsEmpty())
            return;
        Battle::NoteActivity(Battle::Activity::Traps);
        if (!IsAttacking())
            UseSkill(); // a hand comes up
    }

    BuffProfile Poison() const
    {
        constexpr float MoreByMastery = 1; // hit points in all, for each level
        // Level 3 means 3 hit points over 30 seconds, so 0.1 a second, which is then multiplied by
        // the length of a tick.
        const float damage = MoreByMastery * static_cast<float>(MasteryLevel());
        return {.Type = BuffType::Poison,
                .Duration = LongTime,
                .Effect = BuffEffectType::DamageOverTime,
                .Value = damage / LongTime * UnitBuffs::TickTime,
                .Tint = {0, 0.25f, 0, 0}};
    }

    // In whichever pit. Seconds outside don't count, though he may still be tarred.
    bool HasStayedLong(Unit& unit) const
    {
        constexpr double Long = 10; // seconds
        double& time = unit.Known.TimeInTar;
        // Reads the last visit and stamps this one in the same step. The stamp belongs to the
        // unit, so two pits that overlap don't count the same seconds twice.
        const double since = Time::Game.Now - std::exchange(unit.Known.LastInTar, Time::Game.Now);
        // With a cooldown of 0.5, a gap of 0.6 seconds is added to the time. A gap of 1.5 adds
        // nothing, but the sum is kept as long as the tar is still on.
        if (!unit.HasBuff(BuffType::Tar)) // he has been away
            time = 0;
        else if (since < 2 * Cooldown())
            time += since;
        if (time < Long)
            return false;
        // The long coat has to be earned again with another ten seconds.
        time = 0;
        return true;
    }

    void Breed(Brood& brood, UnitType type, bool isWanted, float seconds)
    {
        constexpr float Pause = 10, Beside = 0.08f; // seconds, units
        // The clock is the last test, so it runs only while a minion is wanted and none is alive.
        // The first one therefore takes ten seconds as well.
        if (!isWanted || (brood.Who && !brood.Who->IsDead()) || (brood.Time += seconds) < Pause)
            return;
        brood.Time = 0;
        Random& random = Battle::Random();
        const Vec2 place =
            Position() + Vec2{random.Range(-Beside, Beside), random.Range(-Beside, Beside)};
        brood.Who = SpawnMinion(type, place);
        // The spawn may yield nothing. The clock has been reset by then, so the next try comes
        // after another full pause.
        if (brood.Who)
            brood.Who->IncreaseMaxHP(1 + MasteryBonus("broodBonusPerLevel"));
        EffectManager::SpawnDemonSummonEffect(place);
    }

    float _speed = 0.65f; // a share
    float _untilCoating = 0;
    Brood _slime, _king;
};
COMPONENT(Trap_Tar);
