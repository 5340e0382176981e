/*
 * Strikes the nearest enemy in sight and then lets the bolt jump from one to the next. The first
 * strike opens a record of the discharge, which the jump routines hand on and share: it holds who
 * was struck, how many may be, and the armour carried over. Each jump waits a little, looks around
 * the last place, strikes, and starts the routine for the following jump. Between discharges the
 * update shows the growing charge, and with the right trait it also runs a storm with timers of
 * its own.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "battle/traps/beams/MachineGlow.h"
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

#include <set>

namespace
{
constexpr TraitID ThickerWire{1, 0}, HairOnEnd{1, 1}, MetalConducts{1, 2}, EvenThickerWire{2, 0},
    Snowball{2, 1}, BorrowedArmour{2, 2}, BadWeather{3, 0}, Crossroads{3, 1};
constexpr int ShortCircuit = 0, Hermit = 1, KnightCollector = 2; // charms

// Whoever shares his hit points with others is struck as one with them.
const HittableObject* BodyOf(const HittableObject* target)
{
    // For comparing only: two parts of one body give the same pointer, and nobody gives null,
    // which matches no target.
    return target ? &target->Whole() : nullptr;
}
} // namespace

// A tower that strikes the nearest enemy it sees. From him the bolt jumps to the next ones, behind
// walls as well.
class Trap_Lightning : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("tube", &Trap_Lightning::_tube);
        field("glow", &Trap_Lightning::_glow);
        field("jumpRange", &Trap_Lightning::_jumpRange);
    }

    std::string GetTopPanelStat1String() const override
    {
        return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Damage"),
                      FloatToFormattedString(ModifiedDamage() *
                                             Battle::Stats().Factor(StatType::LightningDamage)));
    }

protected:
    // It comes empty; those of the level are not all equally so.
    void OnInstalled() override
    {
        Rearm(-AdjustedCooldown() + (IsPrebuilt() ? Battle::Random().Range(0, 1) : 0));
        ShowCharge(0);
    }

    void Update() override
    {
        Trap::Update();
        const float seconds = Time::Game.Delta;
        if (seconds <= 0 || IsStunned())
            return;
        if (HasTrait(BadWeather))
            Storm(seconds);
        // ShowCharge() stops the animator, so it has to wait while an attack or loading clip is
        // playing.
        const bool isLoading = GetAnimator()->CurrentClip().starts_with("Load");
        if (const int charge = Charge(); !IsAttacking() && !isLoading && charge != _shownCharge)
        {
            // The sound belongs to a rising charge; a fall is shown in silence.
            if (charge > _shownCharge)
                Sound::Play("lightning_charge", Position());
            ShowCharge(charge);
        }
    }

    bool IsUnitInSight() const override
    {
        // Those with this flag don't set the trap off, yet once it goes off they can be struck
        // like the others.
        for (const HittableObject& target : FindTargets())
            if (!target.IgnoreTrapSightCheck && IsSeen(target))
                return true;
        return false;
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        Sound::Play("zap", Position());
        EffectManager::SpawnFieldLight(Position(), 0.7f, {0.2f, 0.05f, 0.5f},
                                       {.Additive = {}, .Intensity = 0.3f});
        HittableObject* nearest = nullptr;
        for (HittableObject& target : FindTargets())
            if (IsSeen(target) && (!nearest || IsNearer(target, *nearest, Position())))
                nearest = &target;
        // The enemy may have gone since the attack began; then there is light and sound but no
        // bolt.
        if (!nearest)
            return;
        auto chain = std::make_shared<Chain>();
        chain->Longest = Length();
        // The reference and the place are taken before the strike, which may be the end of him.
        // The jump can then still start from where he stood.
        const Ref<HittableObject> first = nearest;
        const Vec2 place = first->Position();
        Strike(*chain, *first, Position() + Top, nullptr);
        StartRoutine(Coroutine_Jump(std::move(chain), first, place));
    }
    void OnAttackOver() override { ShowCharge(0); }

    float DamageBonus() const override
    {
        return HasCharm(Hermit) && Field::IsLoneWolf(ParentTile()) ? 1 : 0;
    }

private:
    static constexpr Vec2 Top = {0, 0.16f}; // from where its bolts come
    static constexpr int FullCharge = 5;

    // What one discharge has struck.
    struct Chain
    {
        // One entry for each strike, so its size is the length so far. With ShortCircuit the same
        // one can be in it more than once.
        std::vector<Ref<HittableObject>> Struck;
        int Longest = 0;  // targets
        int Knights = 0;  // that have made it longer
        float Armour = 0; // of the last one, for the next
    };

    int Length() const
    {
        constexpr int Plain = 3, ByAscension = 2;
        // Each trait counts as 0 or 1: all three give 3 + 1 + 1 + 2 = 7, and ascension makes it 9.
        return Plain + HasTrait(ThickerWire) + HasTrait(EvenThickerWire) + 2 * HasTrait(Snowball) +
               (IsAscensionUpgraded() ? ByAscension : 0) +
               Battle::Stats().Whole(StatType::LightningJumpCount);
    }

    bool IsSeen(const HittableObject& target) const
    {
        return CanAim(Position(), target.Position());
    }
    static bool IsNearer(const HittableObject& one, const HittableObject& other, Vec2 place)
    {
        return (one.Position() - place).SquaredLength() <
               (other.Position() - place).SquaredLength();
    }

    void Strike(Chain& chain, HittableObject& target, Vec2 from, const VisualObject* source)
    {
        constexpr int MostKnights = 3;
        constexpr float Growth = 0.2f, Stun = 0.3f, LongStun = 1, AgainstArmour = 0.7f;
        const auto* unit = dynamic_cast<const Unit*>(&target);
        const float armour = unit ? std::max(unit->ModifiedArmor(), 0.0f) : 0;
        // An armoured target lengthens the chain by the link that he uses up, for three of them at
        // most. This comes before the next jump compares the lengths.
        if (HasCharm(KnightCollector) && armour > 0 && chain.Knights < MostKnights)
        {
            ++chain.Knights;
            ++chain.Longest;
        }
        float damage = ModifiedDamage();
        // The size is read before this target is entered, so the first takes plain damage, the
        // second 1.2 times and the third 1.4 times as much.
        if (HasTrait(Snowball))
            damage *= 1 + Growth * static_cast<float>(chain.Struck.size());
        // Takes the armour left by the one before and leaves this one's in its place. It is added
        // after the growth and so isn't multiplied; the first target gets nothing from it.
        damage += std::exchange(chain.Armour, HasTrait(BorrowedArmour) ? armour : 0);
        chain.Struck.emplace_back(&target);
        const EffectManager::Bolt bolt = {
            .Source = EffectSourceContext::FromTrap(this),
            .Damage = damage,
            .Stun = HasTrait(HairOnEnd) ? LongStun : Stun,
            .ArmoredBonus = HasTrait(MetalConducts) ? AgainstArmour : 0,
            .ShieldDamage = 2 * RelicCount("Common_ShieldbreakerCircuit")};
        // The first bolt has no source object and starts at the tower's top. A later one falls
        // back on the last known place if the one struck before is gone.
        if (source)
            EffectManager::CreateLightning(target, bolt, *source);
        else
            EffectManager::CreateLightning(target, bolt, from);
    }

    // On to the nearest one around whom it struck last. The last regular jump may split.
    Routine Coroutine_Jump(std::shared_ptr<Chain> chain, Ref<HittableObject> last, Vec2 place)
    {
        constexpr float Delay = 0.2f; // seconds
        constexpr std::size_t Branches = 3;
        // Ends every branch once the shared count is full. With a length of 4, a split after three
        // strikes makes six, and each of the three branches stops here.
        if (static_cast<int>(chain->Struck.size()) >= chain->Longest)
            co_return;
        co_await GameSeconds(Delay);
        // If he is still there the jump starts from where he is now; otherwise the place handed
        // over stays in use.
        if (last)
            place = last->Position();
        std::vector<Ref<HittableObject>> next = FindNext(*chain, last.Get(), place);
        // Measured by the regular length, without the links won from knights, so a chain
        // lengthened by them may go on after the split.
        const bool isSplitting =
            HasTrait(Crossroads) && static_cast<int>(chain->Struck.size()) == Length() - 1;
        // The smaller of both, as a resize beyond the size would add empty references.
        next.resize(std::min(next.size(), isSplitting ? Branches : 1));
        for (const Ref<HittableObject>& target : next)
        {
            // An earlier strike in this loop may have removed him.
            if (!target)
                continue;
            // Again noted before the strike, for the jump that follows.
            const Vec2 there = target->Position();
            Strike(*chain, *target, place, last.Get());
            StartRoutine(Coroutine_Jump(chain, target, there));
        }
    }

    std::vector<Ref<HittableObject>> FindNext(const Chain& chain, const HittableObject* last,
                                              Vec2 place) const
    {
        std::vector<Ref<HittableObject>> found;
        // A circle around the last place and no look at walls, unlike the first strike.
        for (HittableObject& target : Hits<HittableObject>(Physics::InCircle(
                 place, _jumpRange, MaskOf(Layer::GroundUnit, Layer::FlyingUnit))))
        {
            const bool isStruck =
                std::any_of(chain.Struck.begin(), chain.Struck.end(), [&](const auto& known) {
                    return BodyOf(known.Get()) == BodyOf(&target);
                });
            // The one struck last is left out even with ShortCircuit, so the bolt can go back and
            // forth between two enemies but can't stay on one.
            if (BodyOf(&target) != BodyOf(last) && target.IsTrapTarget() &&
                (!isStruck || HasCharm(ShortCircuit)))
                found.emplace_back(&target);
        }
        std::stable_sort(found.begin(), found.end(), [&](const auto& one, const auto& other) {
            return IsNearer(*one, *other, place);
        });
        // Of each body its nearest part.
        std::set<const HittableObject*> bodies;
        // Relies on the sorting above: the first part of a body to be entered is its nearest, and
        // the later ones are dropped.
        std::erase_if(found,
                      [&](const auto& part) { return !bodies.insert(BodyOf(part.Get())).second; });
        return found;
    }

    // Hurts all around it, all the time.
    void Storm(float seconds)
    {
        constexpr float Interval = 1, Share = 0.1f, Spread = 0.36f; // seconds, a share, units
        // Sparks are for show and have a timer of their own, from 0.05 to 1 second; they don't
        // follow the rhythm of the damage.
        if ((_untilSpark -= seconds) <= 0)
        {
            Random& random = Looks::Random();
            _untilSpark = random.Range(0.05f, 1);
            EffectManager::SpawnElectricity(
                Position() + Vec2{random.Range(-Spread, Spread), random.Range(-Spread, Spread)});
            if (random.OneIn(2))
                EffectManager::SpawnStatic(Position(), random.Range(0.5f, 1.2f));
        }
        // The timer starts at zero, so the first damage comes with the first update after the
        // trait is gained, and then about once a second.
        if ((_untilStorm -= seconds) > 0)
            return;
        _untilStorm = Interval;
        double sum = 0;
        std::set<const HittableObject*> struck;
        for (HittableObject& target : FindTargets())
        {
            // One hit for each body, however many of its parts are in reach.
            if (!struck.insert(BodyOf(&target)).second)
                continue;
            // The damage may remove the target. The reference tells, and then all the hit points
            // he had before count as done.
            const Ref<HittableObject> victim = &target;
            const float before = target.HP();
            EffectManager::SpawnElectricity(target.Position(), 0.25f);
            DamageUnit(target, ModifiedDamage() * Share, AttackType::Lightning, DamageType::Tick);
            sum += static_cast<double>(before - (victim ? victim->HPLeft() : 0));
        }
        AddStat(UserStatProfile::Key_Lightning_TraitAOE, sum);
    }

    int Charge() const
    {
        // Cut down to whole steps, so half the cooldown shows 2 of 5. A loaded trap is full
        // whatever the progress says.
        return IsLoaded() ? FullCharge
                          : static_cast<int>(GetTopPanelCooldownProgress() * FullCharge);
    }
    // The fluid in its tube rises.
    void ShowCharge(int charge)
    {
        _shownCharge = charge;
        GetAnimator()->Stop();
        // Charges 0 to 5 are the pictures 31 to 36 of each look.
        MainSprite()->SetSprite(fmt::format("lightningtrap_{}_{}", Look() + 1, 31 + charge));
        _tube->Play(charge == FullCharge ? "Tube Off" : "Tube On");
        _glow->SetCharge(static_cast<float>(charge) / FullCharge);
    }

    Ref<Animator> _tube;
    Ref<MachineGlow> _glow;
    float _jumpRange = 0.6f; // units
    // Matches no charge until the first one is shown.
    int _shownCharge = -1;
    float _untilStorm = 0, _untilSpark = 0; // seconds
};
COMPONENT(Trap_Lightning);
