/*
 * Stores up attacks in globes and turns each stored one into a burst of poisonous bolts. The first
 * globe fills when the trap is loaded, and the others follow by a countdown in Update. An attack
 * looks for targets once, starts a delayed burst for each full globe and empties the count at
 * once. What a bolt does on landing is packed into it when it is thrown, so it doesn't depend on
 * the trap still being there. Damage and duration are both built from the same recipes and
 * strength, and they must be changed together.
 */
#include "battle/control/Battle.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

namespace
{
constexpr TraitID FastActing{1, 0}, SlowActing{1, 1}, FairShares{1, 2}, PetrifyingTaste{2, 1},
    DoctorsFee{2, 2}, ChronicCondition{3, 0}, RunePoison{3, 1};
constexpr int SecondDose = 0, LastRites = 1, GlassSplinters = 2; // charms

// Whatever makes the poison last longer multiplies all of it, so that it never does less a second.
// What a trait adds beside the others stands in the template.
struct Recipe
{
    TraitID Trait;
    float Factor, Seconds; // of the damage; more
};
// With the plain 4 seconds, the first row does the same damage in 2 seconds, so twice as much in
// each. The second does double damage in 9 seconds, and the last five times the damage in 64.
constexpr Recipe Recipes[] = {
    {FastActing, 1, -2}, {SlowActing, 2, 5}, {PetrifyingTaste, 1.3f, 5}, {ChronicCondition, 5, 60}};
} // namespace

// Fills three globes, one after the other, and spends them all at once. Each throws bolts in high
// arcs, and these poison.
class Trap_Poison : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("globes", &Trap_Poison::_globes);
        field("ring", &Trap_Poison::_ring);
        field("poisonTime", &Trap_Poison::_poisonTime);
        field("doseTime", &Trap_Poison::_doseTime);
    }

    // With the charm, the seconds of the recipes don't count; the short dose time takes their
    // place. Strength lengthens both.
    float PoisonTime() const // seconds
    {
        return HasCharm(SecondDose) ? _doseTime * Strength() : LongTime();
    }

    std::string GetTopPanelStat1String() const override
    {
        return Format("{0}: {1}\n{2}: {3}", TextManager::GetLocalizedText("@UI_Damage"),
                      FloatToFormattedString(ModifiedDamage() *
                                             Battle::Stats().Factor(StatType::PoisonDamage)),
                      TextManager::GetLocalizedText("@UI_Duration"), SecondsText(PoisonTime()));
    }

    float GetTopPanelCooldownProgress() const override
    {
        // While some globes are full and others aren't, the bar shows the next globe: with a
        // cooldown of 10 and 4 left, it stands at 0.6. With none or all of them full, the base
        // class answers.
        return _full == 0 || _full == _globes.size() ? Trap::GetTopPanelCooldownProgress()
                                                     : 1 - std::max(_untilNext, 0.0f) / Cooldown();
    }
    void ResetCooldown() override
    {
        Trap::ResetCooldown();
        // At zero, the next step of Update that counts down fills a globe straight away.
        _untilNext = 0;
    }

protected:
    void OnInstalled() override { Rearm(-AdjustedCooldown()); }

    // What adds up with every bolt must be soon over, and does no more in a second than else.
    float DamageFactor(float own, float general) const override
    {
        // Strength counts twice because it also lengthens the poison: 1.5 gives 2.25 times the
        // damage over 1.5 times the time, so 1.5 times as much a second. Without the stacking
        // charm, the last quotient is 1. With it and SlowActing, 4 seconds out of 9 leave 2 * 4 /
        // 9 of the damage, which is the same amount in each second as before.
        float factor = Strength() * Strength(); // in each second, and for longer
        for (const Recipe& recipe : Recipes)
            factor *= HasTrait(recipe.Trait) ? recipe.Factor : 1;
        return Trap::DamageFactor(own, general) * factor * PoisonTime() / LongTime();
    }

    void Update() override
    {
        Trap::Update();
        const float seconds = Time::Game.Delta;
        // The countdown stands still during a stun, an attack or the trap's own reload, and once
        // all globes are full. That last test also keeps FillGlobe from reaching past the end of
        // the list.
        if (seconds <= 0 || IsStunned() || IsAttacking() || !IsLoaded() || _full == _globes.size())
            return;
        // A reload speed of 2 fills a globe of 10 seconds in 5. One step fills at most one globe,
        // and time left over is not carried on.
        if ((_untilNext -= seconds * ReloadSpeed()) <= 0)
            FillGlobe();
    }
    void OnLoaded() override
    {
        // Fills the first globe just when there is none, so that being loaded again doesn't give
        // one for free.
        if (_full == 0)
            FillGlobe();
    }

    void OnTraitAdded(int, int) override // its globes grow with it
    {
        for (std::size_t i = 0; i < _full; ++i)
            _globes[i]->Play(ClipOf("PoisonTrapBall_Load"));
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr float BeforeRing = 0.1f, Between = 0.2f; // seconds
        // All bursts of this attack share one search, made now. The list holds Refs because units
        // may die before the later bursts.
        const Targets targets = FindTargetsAround(Position());
        if (HasRing())
            StartRoutine(Coroutine_Burst(BeforeRing, _ring, targets));
        // The ring bursts after 0.1 seconds and the globes after 0.2, 0.4 and 0.6, each followed
        // by the burst's own time.
        for (std::size_t i = 0; i < _full; ++i)
            StartRoutine(Coroutine_Burst(Between * static_cast<float>(i + 1), _globes[i], targets));
        // The bursts have their own Refs to the globes, so the count can be cleared before they
        // have run.
        _full = 0;
    }

private:
    using Targets = std::vector<Ref<Unit>>;

    // DamageFactor and Venom divide by times that come from here, so the result must stay above
    // zero. FastActing takes off 2 seconds, so the template's poison time has to be more than
    // that.
    float LongTime() const
    {
        float seconds = _poisonTime;
        for (const Recipe& recipe : Recipes)
            seconds += HasTrait(recipe.Trait) ? recipe.Seconds : 0;
        return seconds * Strength();
    }

    bool HasRing() const { return TraitTier() > 1; }

    // The trait counts one rune more than are active, so it helps even without any: 0 runes give
    // 1.25 and 3 give 2. Two phials double that to 4. Without a stage profile there are no runes.
    float Strength() const
    {
        constexpr float PerRune = 0.25f, PerPhial = 0.5f;
        const UserStageProfile* profile = UserProfile::StageProfile();
        const int runes = profile ? profile->ActivatedRuneCount() : 0;
        return (1 + (HasTrait(RunePoison) ? PerRune * static_cast<float>(runes + 1) : 0)) *
               (1 + PerPhial * static_cast<float>(RelicCount("Common_ViperPhial")));
    }

    // Needs at least one empty globe. _full is the index of the next one until it is raised, so
    // sound and animation must come before that. The pitch climbs from 1 to 1.15 and 1.3, and the
    // last globe starts the ring too.
    void FillGlobe()
    {
        constexpr float HigherByGlobe = 0.15f; // in pitch
        Sound::Play("poisontrap_load", Position(), 1,
                    1 + HigherByGlobe * static_cast<float>(_full));
        _globes[_full]->PlayFromStart(ClipOf("PoisonTrapBall_Load"));
        _untilNext = Cooldown();
        if (++_full == _globes.size() && HasRing())
            _ring->PlayFromStart("PoisonTrapRing_Load");
    }

    Targets FindTargetsAround(Vec2 place) const
    {
        constexpr Vec2 Reach = {1.5f * TileSize, 1.5f * TileSize};
        Targets targets;
        // The box reaches 1.5 tiles to each side, so it is 3 tiles wide. With FairShares, units
        // already poisoned are left out, so that the bolts go to others.
        for (Unit& unit : Hits<Unit>(Physics::InBox(place - Reach, place + Reach, TargetLayers())))
            if (unit.IsTrapTarget() && !(HasTrait(FairShares) && unit.HasBuff(BuffType::Poison)))
                targets.emplace_back(&unit);
        return targets;
    }

    // Globe and targets are taken by value because the routine outlives the call that starts it;
    // references to the caller's locals would dangle after the first wait.
    Routine Coroutine_Burst(float delay, Ref<Animator> globe, Targets targets)
    {
        constexpr float BurstTime = 0.3f; // seconds
        constexpr int Bolts = 3;
        co_await GameSeconds(delay);
        if (globe.Get() != _ring.Get())
            globe->PlayFromStart(ClipOf("PoisonTrapBall_Burst"));
        Sound::Play("poisontrap_burst", Position(), 1, Looks::Random().Range(1, 1.3f));
        co_await GameSeconds(BurstTime);
        // Trait and ascension add one bolt each, so a burst throws from 3 to 5. They are asked
        // after the wait, not when the attack began.
        for (int i = Bolts + HasTrait(FairShares) + IsAscensionUpgraded(); i > 0; --i)
            Throw(globe->Position(), targets, true);
    }

    // At somebody among them, or where he will be when it comes down.
    void Throw(Vec2 from, const Targets& targets, bool marks)
    {
        constexpr float Reach = 1, Miss = 0.36f, FlightTime = 1; // units, seconds
        constexpr int Tries = 3;
        Random& random = Battle::Random();
        // The place used when nobody suitable is found: up to 0.36 off the globe along each axis.
        Vec2 place = from + Vec2{random.Range(-Miss, Miss), random.Range(-Miss, Miss)};
        Unit* aimedAt = nullptr;
        // The list may be out of date by now, so a draw can hit someone dead or gone. After three
        // such draws the bolt goes to the random place.
        for (int i = 0; i < Tries && !aimedAt; ++i)
            if (Unit* unit = random.Item(targets).Get(); unit && !unit->IsDead())
                aimedAt = unit;
        if (aimedAt && Distance(aimedAt->Position(), from) > Reach)
            aimedAt = nullptr;
        // Leads the target by one second of flight: a unit moving at 0.5 units a second is aimed
        // at half a unit ahead.
        if (aimedAt)
            place = aimedAt->Position() + aimedAt->Velocity() * FlightTime;

        Projectile* bolt = CreateProjectile(from - Position(), 180);
        if (!bolt)
            return;
        constexpr float SplinterShare = 0.2f; // of the damage
        // Venom, splinter damage and activation are settled at the throw, and whatever this bolt
        // hits shares the one activation. The trap is held as a Ref and tested on landing, since
        // it may be gone by then.
        bolt->SetOnHit([trap = Ref<Trap_Poison>(this), marks = marks && HasCharm(LastRites),
                        venom = Venom(), source = bolt->Source(),
                        splinters = HasCharm(GlassSplinters) ? ModifiedDamage() * SplinterShare : 0,
                        activation = Battle::NextActivation()](HittableObject& target) {
            auto* unit = dynamic_cast<Unit*>(&target);
            if (!unit)
                return;
            unit->AddBuff(venom, source, activation);
            if (marks && trap)
                trap->Mark(*unit);
            // Splinters come last: they are poison damage and may kill, and by then the unit
            // carries the venom and the mark that its death is checked for.
            if (splinters > 0)
                Deal(*unit, {.Damage = splinters,
                             .HitPosition = unit->Position(),
                             .Type = AttackType::Poison,
                             .DamageSourceIndex = source.DamageSourceIndex(),
                             .SourceContext = source});
        });
        bolt->FlyTo(place, aimedAt);
    }

    // All of it together does the trap's damage once.
    BuffProfile Venom() const
    {
        const float seconds = PoisonTime();
        constexpr int Strong = 1; // tar and teeth have weaker ones
        BuffProfile venom = {.Type = BuffType::Poison,
                             .Tier = Strong,
                             .Duration = seconds,
                             .Effect = BuffEffectType::DamageOverTime,
                             .Value = ModifiedDamage() * UnitBuffs::TickTime / seconds,
                             .Tint = {HasTrait(DoctorsFee) ? 0.1f : 0, 0.25f, 0, 0},
                             .CanStack = HasCharm(SecondDose)};
        if (HasTrait(PetrifyingTaste))
            venom.Subeffects.push_back(SubbuffType::PoisonDeathPetrified);
        if (HasTrait(DoctorsFee))
            venom.Subeffects.push_back(SubbuffType::PoisonGold);
        return venom;
    }

    // Whoever dies of its poison throws one more bolt.
    void Mark(Unit& unit)
    {
        // Several bolts may mark the same unit; taking the old handler off first leaves one for
        // each trap.
        unit.Died.Remove(this); // it counts once
        unit.Died.Add(this, [this](Unit& dead, UnitDeathReason) {
            const UnitBuffs::Buff* poison = dead.Buffs().Find(BuffType::Poison);
            // Several traps may have marked the unit. The one whose poison is found on it answers,
            // and just when the last attack was poison.
            if (dead.LastAttackType() == AttackType::Poison && poison &&
                poison->Source.RootTrap().Get() == this)
                StartRoutine(Coroutine_BurstFromDead(dead.Position()));
        });
    }
    // Takes the place by value, as the dead unit may be gone after the wait. The bolt is thrown
    // without a mark, so it doesn't itself set off another one in a chain.
    Routine Coroutine_BurstFromDead(Vec2 place)
    {
        constexpr float BurstTime = 0.3f; // seconds
        Sound::Play("poisontrap_burst", place, 1, Looks::Random().Range(1, 1.3f));
        const Targets targets = FindTargetsAround(place);
        co_await GameSeconds(BurstTime);
        Throw(place, targets, false);
    }

    std::vector<Ref<Animator>> _globes;
    Ref<Animator> _ring;
    float _poisonTime = 4, _doseTime = 4; // seconds; the latter of those that add up
    // The globes at indices below this number are full, and the one at this index is next.
    std::size_t _full = 0;                // globes
    float _untilNext = 0;                 // seconds at plain speed
};
COMPONENT(Trap_Poison);
