/*
 * Makes a boss trample whatever ground units come near while he walks. Each Update_Move lets the
 * base class move him, then CheckUnitHit strikes around him and a timer raises dust. Changes of
 * hit points pass through OnHPChanged, which adds pieces and sounds before the base class gets
 * them, and contacts go to the siege code for doors. The two bosses at the end choose the armour
 * and the first dust; the knight adds the sounds of his horse.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/Units.h"
#include "battle/units/bosses/Unit_Boss.h"
#include "battle/units/kinds/siege/Siege.h"
#include "engine/audio/Sound.h"
#include "engine/audio/SoundLoop.h"
#include "engine/math/Looks.h"
#include "engine/physics/ContactListener.h"
#include "engine/scene/Template.h"

// Walks its road and stops for nobody: whoever touches it is thrown aside, its own side too, and
// doors burst. Hard blows knock pieces off its armour.
class Unit_HeavyBoss : public Unit_Boss, public ContactListener
{
protected:
    explicit Unit_HeavyBoss(int firstPiece, float firstDust)
        : _firstPiece(firstPiece), _untilDust(firstDust)
    {}

    void Update_Move() override;
    void OnHPChanged(float currentHP, float lastHP) override;
    void OnContactBegins(Collider& own, const Contact& contact) override;

private:
    void CheckUnitHit();
    void ShowHardBlow() const;

    int _firstPiece;                 // of the armour that it wears
    float _untilDust, _untilHit = 0; // seconds
};

void Unit_HeavyBoss::Update_Move()
{
    constexpr float LeastPause = 0.1f, MostPause = 0.2f, Spread = 0.06f; // seconds; units
    Unit_Boss::Update_Move();
    // Asked after the base class has had its turn, so one who is dead by then neither tramples nor
    // raises dust.
    if (IsDead())
        return;
    CheckUnitHit();
    if ((_untilDust -= Time::Game.Delta) > 0)
        return;
    Random& chance = Looks::Random();
    _untilDust = chance.Range(LeastPause, MostPause);
    for (int i = 0; i < 3; ++i)
        EffectManager::SpawnSmallSmoke(
            Position() + Vec2{chance.Range(-Spread, Spread), chance.Range(-Spread, Spread)}, 1, 1);
}

void Unit_HeavyBoss::CheckUnitHit()
{
    constexpr float Interval = 1 / 30.0f, Reach = 0.14f, TrampleDamage = 5;
    constexpr float ForceH = 130, MoreForceH = 170, ForceV = 2.5f;
    // Starts at 0, so the first call strikes at once. The timer is set anew, not added to, which
    // allows one strike a call and at most 30 a second: up to 150 damage a second for who stays in
    // reach.
    if ((_untilHit -= Time::Game.Delta) > 0)
        return;
    _untilHit = Interval;
    // The mask names a layer and no side, so his own side is struck too. The cast below also
    // leaves out the boss himself, should the search find him.
    for (Unit& unit : Units::Within(Position(), Reach, MaskOf(Layer::GroundUnit)))
    {
        // Two of them would hold each other where they met.
        if (dynamic_cast<const Unit_HeavyBoss*>(&unit))
            continue;
        // Trades width for height. At 0.5 the push is 130 + 85 = 215 and the lift 2.5 + 1.25 =
        // 3.75; at 0.7 they are 249 and 3.25.
        const float share = Battle::Random().Range(0.5f, 0.7f);
        unit.Knockback((unit.Position() - Position()).Normalized(), ForceH + MoreForceH * share,
                       ForceV + ForceV * (1 - share));
        unit.Damage({.Damage = TrampleDamage,
                     .HitPosition = Position(),
                     .DamageSourceIndex = DamageSourceIndex()});
    }
}

void Unit_HeavyBoss::OnHPChanged(float currentHP, float lastHP)
{
    if (IsHardBlow(currentHP, lastHP))
        ShowHardBlow();
    // Stands before the call to the base class, so it sees whether he was dead before this change.
    // Once he is, further changes at 0 stay silent.
    if (currentHP <= 0 && !IsDead())
        Sound::Play("death_bossknight");
    Unit_Boss::OnHPChanged(currentHP, lastHP);
}

void Unit_HeavyBoss::ShowHardBlow() const
{
    const Vec2 place = Position();
    // The knight starts at piece 1 of this set and the shield master at piece 2; the second set is
    // the same for both.
    EffectManager::SpawnParts(place, {"gore_bossknight_", _firstPiece, 8, 1, 4});
    EffectManager::SpawnParts(place, {"gore_heavyarmor_", 1, 4, 1, 4});
    EffectManager::SpawnMeat(place, {.Count = 10});
    for (float scale : {1.5f, 1.0f, 2.0f})
        EffectManager::SpawnBloodPool(place, scale);
    EffectManager::SpawnBloodExplosion(place, {0.5f, 12, true});
}

void Unit_HeavyBoss::OnContactBegins(Collider&, const Contact& contact)
{
    Siege::BreakDoor(*this, contact);
}

// ------------------------------------------------------------------------------------- the two

class Unit_BossKnight : public Unit_HeavyBoss
{
public:
    Unit_BossKnight() : Unit_HeavyBoss(1, 0.3f) {}

    void Init(int route, int wave) override
    {
        constexpr float LoopSoundVolume = 1.4f, Pitch = 0.8f;
        Unit_HeavyBoss::Init(route, wave);
        _gallop = LoopingSound("horse_gallop", LoopSoundVolume, Pitch);
    }

protected:
    void OnHPChanged(float currentHP, float lastHP) override
    {
        // Plays along with the death sound of the base class, which asks the same condition right
        // after.
        if (currentHP <= 0 && !IsDead())
            Sound::Play("horse_fall");
        Unit_HeavyBoss::OnHPChanged(currentHP, lastHP);
    }

private:
    LoopingSound _gallop;
};
COMPONENT(Unit_BossKnight);

class Unit_BossShieldMaster : public Unit_HeavyBoss
{
public:
    // Differs from the knight in the armour piece and in its first dust, due after 0.5 seconds
    // instead of 0.3, and has no sounds beyond the shared one.
    Unit_BossShieldMaster() : Unit_HeavyBoss(2, 0.5f) {}
};
COMPONENT(Unit_BossShieldMaster);
