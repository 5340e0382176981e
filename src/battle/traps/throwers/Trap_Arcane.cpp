/*
 * Lobs a ball of magic that bursts where it comes down and can jump on from there. The trap adds
 * up its damage bonuses, remembers where it saw somebody, and at the throw aims ahead of a unit
 * that walks. The ball copies damage and traits from the trap in Init, follows a Lob in Update,
 * and at the end of the way goes through Land, Burst and Hit. After that Land either destroys it
 * or starts the jump, which gives it a new way. Hits are reported back through NoteBlast, which
 * can raise the damage of later balls.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/hits/Blast.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Traps.h"
#include "battle/traps/throwers/Lob.h"
#include "battle/units/Units.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/particles/Trail.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

namespace
{
constexpr TraitID SenseOfDirection{1, 0}, AcidBath{1, 2}, DejaVu{2, 0}, TappedEngine{2, 1},
    FieldResearch{2, 2}, Disenchantment{3, 0}, StoneSkipping{3, 1};
constexpr int Footnotes = 0, ReadingCircle = 1, RuneInk = 2; // charms
} // namespace

// A font that lobs a slow ball of magic at somebody. What it does grows with all sorts of study.
class Trap_Arcane : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("drop", &Trap_Arcane::_drop);
    }

    // What a ball has found out about enemies; there may have been a shield.
    void NoteBlast(bool isFelt)
    {
        // _hits stays 0 without this trait, which is why DamageBonus can count it without asking
        // for the trait.
        if (isFelt && HasTrait(FieldResearch))
            ++_hits;
    }

protected:
    void Update() override
    {
        Trap::Update();
        // The kill streak that DamageBonus reads with this trait may change between two throws, so
        // the refresh is asked for in each update.
        if (HasTrait(TappedEngine))
            Refresh();
        // It swells as the next one ripens.
        if (Sprite* sprite = _drop->GetSprite())
            sprite->SetScale(IsAttacking() ? 0 : std::max(GetTopPanelCooldownProgress(), 0.0f));
    }

    // The first target that counts for sight is enough. Its place is kept in _seenAt, as the throw
    // comes later and may find nobody any more; the member is mutable because this check is const.
    bool IsUnitInSight() const override
    {
        for (const HittableObject& target : FindTargets())
            if (!target.IgnoreTrapSightCheck)
            {
                _seenAt = target.Position();
                return true;
            }
        return false;
    }
    void OnSkillAction(const AnimationClip::Frame& frame) override;

    void OnTraitAdded(int, int) override { _drop->Play(ClipOf("Blob")); }

    // The parts are added up, not multiplied. With 47 noted hits the whole-number division gives 4
    // steps, so 0.2; the share from hits stops at 5, which 1000 of them reach. A streak of level 2
    // adds 0.6 with its trait.
    float DamageBonus() const override
    {
        constexpr float PerStep = 0.05f, MostOfHits = 5, PerLevel = 0.3f, PerFont = 0.1f,
                        PerRune = 0.1f, PerRelic = 0.1f;
        constexpr int HitsPerStep = 10;
        const GameManager* manager = GameManager::Instance();
        const UserStageProfile* profile = UserProfile::StageProfile();
        const auto times = [](float each, int count) { return each * static_cast<float>(count); };
        float bonus = 0;
        bonus += std::min(times(PerStep, _hits / HitsPerStep), MostOfHits);
        if (HasTrait(TappedEngine) && manager)
            bonus += times(PerLevel, manager->KillStreak().Level());
        if (HasCharm(ReadingCircle))
            bonus += times(PerFont, Traps::Count(TrapType::Arcane));
        // The charm is worth 0.1 even with no rune or no profile; three activated runes make it
        // 0.4.
        if (HasCharm(RuneInk))
            bonus += times(PerRune, 1 + (profile ? profile->ActivatedRuneCount() : 0));
        if (const int diadems = RelicCount("Common_HoardersDiadem"))
            bonus += times(PerRelic, diadems * profile->Run.RelicCount());
        return bonus;
    }
    float FlatDamageBonus() const override
    {
        constexpr float PerTrait = 5;
        return HasCharm(Footnotes) ? PerTrait * static_cast<float>(TraitTier()) : 0;
    }
    float RangeBonus() const override { return IsAscensionUpgraded() ? 0.5f : 0; }

private:
    Ref<Animator> _drop;

    mutable Vec2 _seenAt; // where somebody was when it began to throw
    int _hits = 0;
};
COMPONENT(Trap_Arcane);

// The ball. It bursts where it comes down, and may jump on from there to others.
class Projectile_Arcane : public VisualObject
{
public:
    static void Describe(Fields& field)
    {
        VisualObject::Describe(field);
        field("trail", &Projectile_Arcane::_trail);
    }

    // The ball must already stand at its start, since the way begins at Position(). Damage and
    // traits are copied so that it keeps what the font had at the throw, even if the font goes;
    // _font itself serves just for NoteBlast.
    void Init(Trap_Arcane& font, Vec2 end, Unit* target, int jumps)
    {
        constexpr float Detour = 0.5f, Waver = 0.1f; // units
        _font = &font;
        _source = EffectSourceContext::FromTrap(&font);
        _damage = font.ModifiedDamage();
        _isSeeking = font.HasTrait(SenseOfDirection);
        _isAcid = font.HasTrait(AcidBath);
        _disenchants = font.HasTrait(Disenchantment);
        _isRemembered = font.HasTrait(DejaVu);
        _target = target;
        _jumpsGranted = jumps;
        _way = Lob(Position(), end, Battle::Random().Range(1.2f, 1.5f), Detour, {Waver});
        SetPosition(Position());
        _trail->SetLeavingTrail(false);
    }

protected:
    void Update() override
    {
        constexpr float Growth = 0.4f;
        const float seconds = Time::Game.Delta;
        // While the ball waits between two jumps its old way is still over, so going on here would
        // make it land again.
        if (_isHidden || seconds <= 0)
            return;
        _way.Step(seconds);
        if (_isSeeking)
            Seek();
        SetPosition(_way.Place());
        MainSprite()->SetScale(1 + Growth * _way.Height() - JumpLoss * static_cast<float>(_jumps));
        _trail->SetLeavingTrail(_way.Share() > 0.5f);
        if (_way.IsOver())
            Land();
    }

private:
    static constexpr float JumpLoss = 0.1f; // of its size

    // Whoever falls meanwhile is replaced by somebody near, unless the ball is almost there.
    void Seek()
    {
        constexpr float LatestChange = 0.8f; // share of its time
        if (!_target && !_isResigned && _way.TimeShare() < LatestChange)
        {
            // One vain search is enough: _isResigned keeps the ball from searching in each update,
            // until a jump clears it. A find starts a new way from the present place, with a new
            // flight time.
            _target = FindNear(Position());
            _isResigned = !_target;
            if (_target)
                FlyOn(_target->Position());
        }
        if (_target)
            _way.End = _target->Position();
    }

    static Unit* FindNear(Vec2 place)
    {
        constexpr float Reach = 0.64f; // units
        std::vector<Unit*> near;
        for (Unit& unit : Units::Within(place, Reach, MaskOf(Layer::GroundUnit)))
            if (unit.Side() == SideType::Enemy && !unit.IsDead())
                near.push_back(&unit);
        // With nobody near both callers expect null: Seek resigns and Coroutine_Jump picks a
        // random place.
        return Battle::Random().Item(near);
    }

    void FlyOn(Vec2 end)
    {
        constexpr float Detour = 0.5f; // units
        _way = Lob(Position(), end, Battle::Random().Range(1.2f, 1.4f), Detour, {});
    }

    void Land()
    {
        const Vec2 place = Position();
        // _jumps grows when a jump starts, so with two granted this holds at the first two
        // landings and not at the third: three bursts in all.
        const bool jumpsOn = _jumps < _jumpsGranted;
        EffectManager::SpawnArcaneExplosion(
            place, {}, _jumpsGranted > 0 ? "ArcaneExplosion_2" : "ArcaneExplosion");
        if (_jumpsGranted > 0)
            Sound::Play("arcanetrap_bounce", place);
        if (jumpsOn)
            EffectManager::SpawnAnimatedStationaryParticle(
                place,
                Looks::Random().Next(2) ? "ArcaneExplosion_Jump_1" : "ArcaneExplosion_Jump_2",
                {.Order = 13});
        Burst(place);
        if (jumpsOn)
            StartRoutine(Coroutine_Jump());
        else
            GetObject().Destroy();
    }

    void Burst(Vec2 place)
    {
        constexpr float Reach = 0.1f, Wider = 1.3f; // units, a share
        const float range =
            Reach * (_isAcid ? Wider : 1) * Battle::Stats().Factor(StatType::ExplosionRange);
        Blast::DamageGround(place, range,
                            {.Damage = _damage, .HitPosition = place, .Type = AttackType::Magic});
        for (HittableObject& target : Hits<HittableObject>(
                 Physics::InCircle(place, range, MaskOf(Layer::GroundUnit, Layer::Object))))
            if (!target.IsDead() && target.Side() != SideType::Player)
                Hit(target, place);
    }

    // Armor and buffs go before the damage is dealt, so this hit already profits. With 3
    // remembered blasts and 2 from ClearAllBuffs the factor is 1 + 0.3 + 1 = 2.3.
    // Known.ArcaneBlasts counts here with or without the trait that raises it.
    void Hit(HittableObject& target, Vec2 place)
    {
        constexpr float PerBlast = 0.1f, PerBlessing = 0.5f; // shares
        const Ref<Unit> unit = dynamic_cast<Unit*>(&target);
        float factor = 1;
        if (unit)
        {
            factor += PerBlast * static_cast<float>(unit->Known.ArcaneBlasts);
            if (_isAcid)
                unit->DecreaseArmor(1);
            if (_disenchants)
                factor += PerBlessing * static_cast<float>(unit->ClearAllBuffs());
        }
        // Health and shield are read before the damage: a shield may take the whole blow, and
        // NoteBlast is to hear of that too.
        const float before = target.HP();
        const bool hadShield = unit && unit->Shield() > 0;
        Trap::Deal(target, {.Damage = _damage * factor,
                            .HitPosition = place,
                            .Type = AttackType::Magic,
                            .DamageSourceIndex = _source.DamageSourceIndex(),
                            .SourceContext = _source});
        const bool isHurt = target.HP() < before;
        if (_font)
            _font->NoteBlast(isHurt || hadShield);
        // Adds 1 or 0, and after the damage, so the first blast gets nothing from it.
        if (isHurt && unit)
            unit->Known.ArcaneBlasts += _isRemembered;
    }

    Routine Coroutine_Jump()
    {
        constexpr float Pause = 0.53f, Miss = 0.5f; // seconds, units
        ++_jumps;
        _isHidden = true;
        _trail->SetLeavingTrail(false);
        MainSprite()->SetScale(0);
        co_await GameSeconds(Pause);
        _isHidden = _isResigned = false;
        Unit* next = FindNear(Position());
        _target = next;
        // Without a next victim it still jumps, up to 0.5 units away along either axis.
        Random& chance = Battle::Random();
        FlyOn(next ? next->Position()
                   : Position() + Vec2{chance.Range(-Miss, Miss), chance.Range(-Miss, Miss)});
    }

    Ref<Trail> _trail;

    Ref<Trap_Arcane> _font; // may be sold meanwhile
    EffectSourceContext _source;
    Ref<Unit> _target;
    Lob _way;
    float _damage = 0;
    int _jumps = 0, _jumpsGranted = 0;
    bool _isSeeking = false, _isAcid = false, _disenchants = false, _isRemembered = false;
    bool _isResigned = false, _isHidden = false;
};
COMPONENT(Projectile_Arcane);

// It throws to where its victim will be, if he walks on.
void Trap_Arcane::OnSkillAction(const AnimationClip::Frame&)
{
    constexpr float FlightTime = 1.1f; // seconds, about
    constexpr int ByTrait = 2;
    // The ball takes ModifiedDamage() in its Init, so the refresh has to come before the spawn.
    Refresh(); // what it has learnt since
    Unit* target = nullptr;
    Vec2 place = _seenAt;
    // Units come before other objects: the loop stops at the first unit, and without one it ends
    // with the place of the last object. With no targets at all _seenAt remains.
    for (HittableObject& object : FindTargets())
    {
        place = object.Position();
        if ((target = dynamic_cast<Unit*>(&object)))
            break;
    }
    // A unit walking at 0.5 units a second is aimed at 0.55 units ahead.
    if (target)
        place += target->Velocity() * FlightTime;
    const int jumps = (HasTrait(StoneSkipping) ? ByTrait : 0) + RelicCount("Common_ReboundPrism");
    ::SpawnAt<Projectile_Arcane>(jumps > 0 ? "Projectile_ArcaneBall_Jumper" : "Projectile_Arcane",
                                 Position(), Battle::Instance()->ParentOfShots(), *this, place,
                                 target, jumps);
}
