/*
 * A trap that bites the first target in its range at each cooldown and stores what it eats in
 * _jam. Update drives it: it counts down to the next bite or to the end of a jam, and drains _jam
 * whenever the jaws aren't grinding. Bite chooses the state, Chew deals the damage and fills _jam,
 * and SetState does what belongs to a change of state: clips, sound, and the poison and gold of a
 * jam. Capacity is worked out anew at each call, so a new trait or charm counts at once.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/GameUtilities.h"
#include "battle/effects/EffectManager.h"
#include "battle/effects/GameAudioManager.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/SoundLoop.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

namespace
{
constexpr TraitID BiggerMouth{1, 0}, Appetite{1, 1}, Bounty{1, 2}, SoftFood{2, 0}, Digestion{2, 1},
    LastBite{2, 2}, SecondRow{3, 0}, TinOpener{3, 1};
constexpr int GrowsWithTraits = 0, SpitsPoison = 1, BonusBooklet = 2; // charms
} // namespace

// Chews the first enemy on it, bite by bite. What it eats fills its mouth, and when that is full it
// jams.
class Trap_Grind : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("jaw", &Trap_Grind::_jaw);
        field("lowerJaw", &Trap_Grind::_lowerJaw);
        field("capacity", &Trap_Grind::_capacity);
        field("clearance", &Trap_Grind::_clearance);
    }

    float Capacity() const { return Capacity(Mastery()); }
    float Capacity(float mastery) const // hit points
    {
        constexpr float PerTier = 0.2f;
        const float plain = _capacity * (1 + mastery);
        const float share = (HasTrait(BiggerMouth) ? 0.5f : 0) + (HasTrait(SecondRow) ? 2.0f : 0);
        const float growth =
            HasCharm(GrowsWithTraits) ? PerTier * static_cast<float>(TraitTier()) : 0;
        // With _capacity 20, a mastery of 0.1 and BiggerMouth, 22 * 1.5 makes 33; three points of
        // _moreCapacity make 36, and an empowerment of 0.2 makes 43.2. The shares of the two
        // traits add up, so both together give 3.5 times the plain value. _moreCapacity is scaled
        // by the last factor alone.
        return (plain * (1 + share) + _moreCapacity) * (1 + EmpowerValue() + growth);
    }
    float JamShare() const { return std::clamp(_jam / Capacity(), 0.0f, 1.0f); }

    // Nobody pays for a full mouth.
    int SellPrice() const override
    {
        const int price = Trap::SellPrice();
        // During a battle a mouth that is a quarter full takes a quarter off: a price of 100
        // becomes 75.
        return Battle::IsRunning()
                   ? static_cast<int>(std::lrint(static_cast<float>(price) * (1 - JamShare())))
                   : price;
    }
    bool IsFreeUpgradeAvailable() const override
    {
        // OnEaten asks this too before it counts, so _kills stands still without the charm and
        // from the second trait tier on.
        return HasCharm(BonusBooklet) && TraitTier() < 2;
    }
    std::string GetFreeUpgradeDescription() const override
    {
        return ProgressText("@UI_Charm_FreeUpgrade_Kills", _kills, KillsPerFreeTrait);
    }

    std::vector<OwnNumber> OwnNumbers(float mastery) const override
    {
        return {{"@UI_DamagePerSecond", Format("{0:F1}", DamageWhenBuilt(mastery) / Cooldown())},
                {"@UI_Capacity", Format("{0:F1}", Capacity(mastery))}};
    }
    std::string GetTopPanelStat1String() const override
    {
        return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_DamagePerSecond"),
                      FloatToFormattedString(ModifiedDamage() / Cooldown()));
    }
    std::string GetTopPanelStat2String() const override
    {
        return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Capacity"),
                      static_cast<int>(Capacity()));
    }
    std::string GetTopPanelCooldownString() const override
    {
        return Format("{0:F1}", Capacity() - _jam);
    }
    float GetTopPanelCooldownProgress() const override { return 1 - JamShare(); }

protected:
    void OnInstalled() override { ShowJaws("Blade"); }
    void OnSkillAction(const AnimationClip::Frame&) override {}

    void Update() override
    {
        Trap::Update();
        const float seconds = Time::Game.Delta;
        if (seconds <= 0)
            return;
        // A stun breaks off the chewing by way of SetState, so that the sound ends with it. A jam
        // stays a jam, but its time and the draining stand still, because a stunned trap returns
        // early below.
        if (IsStunned() && _state == State::Grinding)
            SetState(State::Idle);
        // They move only when there is something to chew.
        for (Animator* jaw : {_jaw.Get(), _lowerJaw.Get()})
            jaw->SetPaused(_state == State::Idle || IsStunned());
        if (IsStunned())
            return;
        _untilBite -= seconds;
        if (_state == State::Jammed)
        {
            if ((_jamTime -= seconds * ReloadSpeed()) <= 0)
            {
                SetState(State::Idle);
                Sound::Play("grinderstartup", Position());
            }
        }
        else if (_untilBite <= 0)
        {
            // What was overshot is carried over: at -0.02 with a cooldown of 0.5, the next bite is
            // due in 0.48 seconds. The limit of zero matters after a jam, during which _untilBite
            // goes on falling; without it the trap would bite at every step until it had caught
            // up.
            _untilBite = std::max(_untilBite + Cooldown(), 0.0f); // so that no step makes it slower
            Bite();
        }
        // An idle mouth and a jammed one both empty, and a jam may end with food left over. At a
        // clearance of 1.5 the ten seconds take away 15 of 20 hit points. A higher reload speed
        // shortens the jam and quickens the draining by the same factor, so the 15 remains.
        if (_state != State::Grinding)
            _jam = std::max(_jam - Clearance() * seconds, 0.0f);
    }

    // One number serves its teeth, its mouth and its stomach.
    float MasteryBonus(std::string_view key) const override
    {
        return Trap::MasteryBonus(key == "damageBonusPerLevel" ? "grinderBonusPerLevel" : key);
    }
    void OnTraitAdded(int, int) override { ShowJaws("Blade"); }

private:
    enum class State { Idle, Grinding, Jammed };

    float Mastery() const { return MasteryBonus("grinderBonusPerLevel"); }
    float Clearance() const // hit points a second
    {
        constexpr float Faster = 1.75f;
        return _clearance * (1 + Mastery()) * ReloadSpeed() * (HasTrait(Digestion) ? Faster : 1);
    }

    void Bite()
    {
        const Hits<HittableObject> targets = FindTargets();
        if (targets.IsEmpty())
            return SetState(State::Idle);
        SetState(State::Grinding);
        Battle::NoteActivity(Battle::Activity::Traps);
        // Held as a Ref, because Chew may kill the food and LastBite has to ask afterwards whether
        // it is still there.
        const Ref<HittableObject> food = &*targets.begin();
        EffectManager::SpawnBlood(food->Position(), {});
        Chew(*food);
        // Asked after Chew, since a kill with Appetite has just made the mouth bigger and may have
        // put off the jam.
        if (_jam < Capacity())
            return;
        // What went over the brim is dropped, so a jam starts at exactly Capacity.
        _jam = Capacity();
        if (HasTrait(LastBite) && food && !food->IsDead())
            DamageUnit(*food, Capacity(), AttackType::Physical);
        SetState(State::Jammed);
    }

    // Its mouth fills by what the food had left, or by as much as its teeth take at once.
    void Chew(HittableObject& food)
    {
        constexpr float SureKill = 25, GoldByTrait = 5;
        const Ref<Unit> unit = dynamic_cast<Unit*>(&food);
        const float bite = ModifiedDamage();
        const bool isSoft = unit && HasTrait(SoftFood) && unit->ModifiedArmor() <= 0;
        float damage = isSoft ? 2 * bite : bite;
        if (unit && HasTrait(TinOpener))
            if (const float armour = unit->ModifiedArmor(); armour > 0)
            {
                // The armour was read before this, so the damage is lessened by the old value: a
                // bite of 5 against 3 armour asks for 5 off the armour and still does 2 damage.
                unit->DecreaseArmor(damage);
                damage = std::max(damage - armour, 0.0f);
            }
        const float bounty = (HasTrait(Bounty) ? GoldByTrait : 0) + (IsAscensionUpgraded() ? 1 : 0);
        // Lent to the unit for this one blow. It has to be there before DamageUnit so that a kill
        // can pay it, and it is taken back afterwards if the unit still exists; otherwise a
        // survivor would gather more with every bite.
        if (unit)
            unit->KillBonusGold += bounty;
        const bool isLast = damage >= food.HP();
        // Worked out before the blow, while HP still shows what the food had left. With a bite of
        // 4, soft food takes 8 damage: at 30 hit points the mouth fills by 4, and at 6 it is the
        // last bite and fills by half of them, 3.
        _jam += isLast ? food.HP() * (isSoft ? 0.5f : 1) : std::min(damage, bite);
        // The extra 25 goes into the damage but not into _jam, which has counted only the hit
        // points that were really left.
        const bool isKilled = DamageUnit(food, isLast ? damage + SureKill : damage,
                                         AttackType::Physical, DamageType::Tick);
        if (unit)
            unit->KillBonusGold -= bounty;
        if (isKilled)
            OnEaten(bounty);
    }

    void OnEaten(float bounty)
    {
        AddStat(TrapCommonStatKey::Gold, static_cast<double>(bounty));
        // The trait test is added as a number: 1 with Appetite, 0 without.
        _moreCapacity += HasTrait(Appetite);
        // The order of the tests matters. A kill is counted only while a free trait can still be
        // earned, and the count goes back to zero only if AddFreeTrait gave one; if not, the next
        // kill tries again.
        if (IsFreeUpgradeAvailable() && ++_kills >= KillsPerFreeTrait && AddFreeTrait())
            _kills = 0;
    }

    void SetState(State state)
    {
        constexpr float JamTime = 10, GoldPerRelic = 50; // seconds
        // Stores the new state and leaves if it is the old one. Bite asks for Grinding at every
        // bite, and without this each of them would restart the clips and request another audio
        // slot.
        if (std::exchange(_state, state) == state)
            return;
        ShowJaws(state == State::Jammed ? "Jam" : "Blade");
        if (state == State::Grinding)
            _slot = GameAudioManager::RequestAudioSlot(AudioCategory::Grind, AudioPriority::Normal,
                                                       [this] { StartSound(); });
        else
        {
            _sound = {};
            _slot = {};
        }
        if (state != State::Jammed)
            return;
        _jamTime = JamTime;
        Sound::Play("grinderjam", Position());
        if (HasCharm(SpitsPoison))
            SpitPoison();
        const int relics = RelicCount("Common_MidasGear");
        // Two of the relics pay 100 gold for each jam.
        if (GameManager* manager = GameManager::Instance(); manager && relics > 0)
            manager->AddGoldAt(Position(), GoldPerRelic * static_cast<float>(relics),
                               GoldChangeReason::Misc);
    }

    void SpitPoison()
    {
        constexpr int Bursts = 8, PerBurst = 9;
        GameUtilities::SpawnPoisonCloud(Position(),
                                        {.Type = BuffType::Poison,
                                         .Duration = 6,
                                         .Effect = BuffEffectType::DamageOverTime,
                                         .Value = 0.2f,
                                         .Tint = {0.15f, 0.3f, 0, 0}},
                                        EffectSourceContext::FromTrap(this), Bursts, PerBurst);
    }

    void StartSound()
    {
        constexpr float Loudness = 0.3f;
        // The audio manager decides when this is called, so the state is asked again. A loop
        // started after the grinding had stopped would play on until the next change of state.
        if (_state == State::Grinding)
            _sound = LoopingSound("grinder", Loudness * Sound::VolumeAt(Position()));
    }

    void ShowJaws(const std::string& clip)
    {
        // Look 2 gives "Blade_2" and "Blade Low_2"; look 0 leaves the names plain.
        const std::string look = Look() > 0 ? fmt::format("_{}", Look()) : std::string();
        _jaw->Play(clip + look);
        _lowerJaw->Play(clip + " Low" + look);
    }

    Ref<Animator> _jaw, _lowerJaw;
    float _capacity = 20, _clearance = 1.5f; // hit points, and a second

    State _state = State::Idle;
    float _jam = 0, _moreCapacity = 0;  // hit points
    float _untilBite = 0, _jamTime = 0; // seconds
    int _kills = 0;
    AudioSlot _slot;
    LoopingSound _sound;
};
COMPONENT(Trap_Grind);
