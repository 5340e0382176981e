// The sculptor, and how he becomes the hand. How that walks stands in Unit_BossShaper_Hand.cpp.
#include "battle/units/bosses/Unit_BossShaper.h"

#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/bosses/Unit_BossShaper_Leg.h"
#include "battle/units/kinds/siege/Siege.h"
#include "data/GameConstants.h"
#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/physics/CircleCollider.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

// Carries one boss through two lives on the same object, told apart by _humanDeathPlaying and
// _isPentapod. As the sculptor he runs on Unit_Boss until TakeDamage or Survives starts the death
// clip, which Update watches until it stops and BecomePentapod takes over. From then on Update
// leaves the base class out and drives the hand through UpdatePentapod. Damage changes its way
// too: TakeDamage ignores hits on the hand itself, and its fingers report theirs to OnLegDamaged,
// which lowers the shared hit points and ends it. OnDead then clears the fingers away, as they are
// objects of their own.
COMPONENT(Unit_BossShaper);

void Unit_BossShaper::Describe(Fields& field)
{
    Unit_Boss::Describe(field);
    field("eyeball", &Unit_BossShaper::_eyeball);
    field("legCount", &Unit_BossShaper::_legCount);
    field("pentapodBodyHPMultiplier", &Unit_BossShaper::_pentapodBodyHPMultiplier);
    // The key says base speed because the member doesn't stay as authored: OnLegDestroyed lowers
    // it with each lost finger.
    field("pentapodBaseMoveSpeed", &Unit_BossShaper::_pentapodMoveSpeed);
    field("legHPMultiplier", &Unit_BossShaper::_legHPMultiplier);
    field("legAnchorRadius", &Unit_BossShaper::_legAnchorRadius);
    field("stepSearchRadius", &Unit_BossShaper::_stepSearchRadius);
    field("stepSpeed", &Unit_BossShaper::_stepSpeed);
    field("stepThresholdEnter", &Unit_BossShaper::_stepThresholdEnter);
    field("stepThresholdExit", &Unit_BossShaper::_stepThresholdExit);
    field("minBodyFootDistance", &Unit_BossShaper::_minBodyFootDistance);
    field("maxSimultaneousSteps", &Unit_BossShaper::_maxSimultaneousSteps);
    field("legStepCooldown", &Unit_BossShaper::_legStepCooldown);
    field("rotationSpeed", &Unit_BossShaper::_rotationSpeed);
    field("rotationSmoothTime", &Unit_BossShaper::_rotationSmoothTime);
    field("summonUnitType", &Unit_BossShaper::_summonUnitType);
}

void Unit_BossShaper::Init(int route, int wave)
{
    Unit_Boss::Init(route, wave);
    SetFront({0, 1});
}

// ------------------------------------------------------------------------------------ his own life

void Unit_BossShaper::Update()
{
    constexpr float BetweenBites = 0.5f, Reach = 0.2f, Share = 0.5f; // seconds; units
    if (IsDead() || Time::Game.Delta <= 0)
        return;
    // Unit_Boss::Update doesn't run for the hand, so its buffs are advanced here. They may end it,
    // hence the second look at IsDead before it walks.
    if (_isPentapod)
    {
        Update_Buff();
        if (!IsDead())
            UpdatePentapod();
        return;
    }
    if (_humanDeathPlaying)
    {
        GetBody().SetVelocity({});
        // The change waits for the clip and not for the stun time, so a longer or shorter clip
        // moves it accordingly.
        const std::string& clip =
            GameConstants::AnimationName(Visual().Look(), UnitAnimation::Dead).front();
        if (!Visual().BodyAnimator().IsPlaying(clip))
            BecomePentapod();
        return;
    }
    Unit_Boss::Update();
    // The base update may have killed him or begun his death, so both are asked again. The timer
    // starts at 0, so his first update already grinds; after that it is every half second with
    // half his physical damage, 20 for a hit of 40.
    if (IsDead() || _humanDeathPlaying || (_untilGrinding -= Time::Game.Delta) >= 0)
        return;
    _untilGrinding = BetweenBites;
    Siege::Grind(*this, Position(), Reach, GetDamage(AttackType::Physical) * Share,
                 Siege::What::DoorsToo);
}

// Since OnSkillComplete does nothing, this is what ends the patting: the target is gone or dead,
// or its chase point is more than 0.16 units away.
void Unit_BossShaper::Update_Casting()
{
    constexpr float Reach = 0.16f; // units
    if (!Target() || Target()->IsDead())
        return Resume();
    FaceTarget();
    if (Distance(Target()->GetChasePoint(Position()), Position()) > Reach)
        Resume();
}

void Unit_BossShaper::UseSkill(UnitSkillInfo& skill)
{
    if (!_humanDeathPlaying)
        Unit_Boss::UseSkill(skill);
}

// Neither the dying sculptor nor the hand can be pushed. The hand sets its own position as it
// walks.
void Unit_BossShaper::Knockback(Vec2 direction, float forceH, float forceV, Trap* trap,
                                bool ignoreResistance)
{
    if (!_humanDeathPlaying && !_isPentapod)
        Unit_Boss::Knockback(direction, forceH, forceV, trap, ignoreResistance);
}

void Unit_BossShaper::TakeDamage(const DamageInfo& damage)
{
    if (_isPentapod || _humanDeathPlaying)
        return;
    // The damage is compared as it comes, before the base class handles it. With 30 hit points
    // left, a hit of 30 starts the change and one of 29 goes on to Unit_Boss.
    if (damage.Damage >= HP())
        BeginHumanDeathSequence();
    else
        Unit_Boss::TakeDamage(damage);
}

// --------------------------------------------------------------------------------- he isn't killed

bool Unit_BossShaper::Survives(UnitDeathReason)
{
    if (_isPentapod)
        return false;
    // Asked again while the clip plays, this still answers true, and the sequence doesn't start
    // over.
    BeginHumanDeathSequence();
    return true;
}

void Unit_BossShaper::BeginHumanDeathSequence()
{
    constexpr float StunTime = 2; // seconds
    // Sets the flag and leaves if it was set already, so a second deadly blow can't restart the
    // clip and delay the change.
    if (std::exchange(_humanDeathPlaying, true))
        return;
    // RestoreHP sets the hit points rather than adding to them, as OnLegDamaged relies on too. He
    // waits for the change with 1.
    RestoreHP(1);
    HoldFor(StunTime);
    SetState(UnitState::Stun); // in the middle of a throw or a fall, too
    // Off until BecomePentapod enables it again, so nothing collides with him while he changes.
    GetObject().GetComponent<CircleCollider>()->SetEnabled(false);
    Sound::Play("shaper_crack", Position());
    Visual().Play(UnitAnimation::Dead);
}

void Unit_BossShaper::BecomePentapod()
{
    constexpr float Spread = 0.24f, BodyHeight = 0.12f; // units
    constexpr int AboveAll = 12;
    _humanDeathPlaying = false;
    _isPentapod = true;
    // Mere looks draw from Looks::Random. What matters to the fight, such as where the hand goes,
    // draws from Battle::Random.
    Random& chance = Looks::Random();
    for (int i = 0; i < 10; ++i)
        EffectManager::SpawnBloodExplosion(
            Position() + Vec2{chance.Range(-Spread, Spread), chance.Range(-Spread, Spread)},
            {1, 30, i > 0});
    EffectManager::SpawnMeat(Position(), {.Count = 20});
    EffectManager::SpawnDistortionRing(Position(), {0.5f, 2.5f, 0.5f, 5, 9});

    ForceState(UnitState::Uninterruptible); // it does without the states of others
    // Taken from the maximum, as only 1 hit point is left by now: 500 with a multiplier of 10
    // makes 5000. This has to come before the legs are spawned, because their own hit points are a
    // share of the new maximum, 1000 each at 0.2.
    const float hp = MaxHP() * _pentapodBodyHPMultiplier;
    SetMaxHP(hp);
    RestoreHP(hp);
    SetAltitude(BodyHeight);
    IsRotationFixed = IsStunImmune = true;
    IsTargettingImmune = true; // its fingers are what can be hurt
    GetBody().SetKinematic(true);
    GetObject().GetComponent<CircleCollider>()->SetEnabled(true);

    Visual().SetLook(1);
    // The sculptor may have been mirrored. The hand is turned by LateUpdate instead.
    Visual().Body().SetFlippedX(false);
    Visual().Body().SetOrder(AboveAll);
    _eyeball->SetActive(true);
    StartRoutine(SpawnLegsSequentially());
    StartRoutine(TwitchyEyeballRoutine());

    EffectManager::ShakeCamera(0.3f, 0.006f);
    Sound::Play("worm_roar", Position());
    Battle::Tell(&BattleScreen::OnBossShown, *this);
}

// It looks around by itself.
Routine Unit_BossShaper::TwitchyEyeballRoutine()
{
    constexpr float MostTurn = 10, ShortestPause = 0.5f, LongestPause = 5; // degrees; seconds
    constexpr float Quickest = 0.2f, Slowest = 0.4f;
    // Kept from one turn to the next, so that the eye sets out from where it stopped and doesn't
    // jump.
    float angle = 0;
    while (!IsDead())
    {
        co_await GameSeconds(Looks::Random().Range(ShortestPause, LongestPause));
        const float from = angle, to = Looks::Random().Range(-MostTurn, MostTurn);
        const float duration = Looks::Random().Range(Quickest, Slowest);
        for (Passage way(Time::Game, duration); way.GoesOn(); co_await NextFrame())
        {
            angle = Lerp(from, to, EaseInOut(way));
            _eyeball->GetTransform().SetLocalRotation(angle);
        }
    }
}

// ----------------------------------------------------------------------------- the end of the hand

bool Unit_BossShaper::CanLoseLeg() const
{
    // With two lost the answer is no, so five fingers come down to three at the least if the legs
    // heed it.
    constexpr int MostLost = 2;
    return _destroyedFeetCount < MostLost;
}

// What hits a finger counts whole: neither armour nor shield covers it.
void Unit_BossShaper::OnLegDamaged(const DamageInfo& damage)
{
    if (!_isPentapod || IsDead())
        return;
    // Scratches count together: with them alone it would take hours.
    const auto percent = [this] { return std::ceil(100 * HP() / MaxHP()); };
    // Rounded up to whole percents, so headway is noted only when one is crossed. Of 5000, going
    // from 4990 to 4960 stays at 100 and notes nothing; going on to 4940 gives 99 and does.
    const float before = percent();
    RestoreHP(HP() - damage.Damage);
    if (percent() < before)
        Battle::NoteActivity(Battle::Activity::Headway);
    // The fingers show what the whole hand has left, not their own hit points.
    for (const auto& leg : _legs)
        if (leg)
            leg->ShowPool(HP(), MaxHP());
    Visual().Blink();
    if (HP() <= 0)
        Dead(UnitDeathReason::Damage, damage.SourceContext);
}

void Unit_BossShaper::OnDead(UnitDeathReason reason)
{
    Unit_Boss::OnDead(reason);
    for (const auto& leg : _legs)
        if (leg)
        {
            // A finger lost earlier skips the effect, but its object is still removed with the
            // others.
            if (!leg->IsDestroyed())
                leg->ShowDeathEffect();
            leg->GetObject().Destroy();
        }
    Sound::Play("worm_death", Position());
    Battle::Tell(&BattleScreen::OnAchieved, AchievementType::DefeatShaper);
}
