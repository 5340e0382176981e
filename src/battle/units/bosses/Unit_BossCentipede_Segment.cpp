/*
 * One link of the worm: a body that can be hit but has no life of its own. Damage goes on to the
 * head, whose change of hit points comes back to all links through ShowHP. The head calls Follow
 * from front to back, and each link draws closer to the one ahead, turns, moves its boots by the
 * way it has made, and bites barricades in the head's name. When the worm is slain, Burst frees
 * the link from the head and lets it go off in its turn.
 */
#include "battle/units/bosses/Unit_BossCentipede_Segment.h"

#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/SegmentVisualHandler.h"
#include "battle/units/bosses/Unit_BossCentipede.h"
#include "battle/units/kinds/siege/Siege.h"
#include "data/options/OptionManager.h"
#include "engine/core/Log.h"
#include "engine/math/Looks.h"
#include "engine/physics/CircleCollider.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Unit_BossCentipede_Segment, HittableObject, _visualHandler, _leftBoot, _rightBoot);

void Unit_BossCentipede_Segment::Init(Unit_BossCentipede* head, VisualObject* targetToFollow,
                                      int index)
{
    _head = head;
    _targetToFollow = targetToFollow;
    _index = index;
    SetSide(head->Side());
    // The collider has to be told the side too, or it would be found as one of the other side.
    GetObject().GetComponent<CircleCollider>()->SetEnemySide(Side() == SideType::Enemy);
    _visualHandler->Initialize({0, 0, 0, 1});

    // No two pairs of boots are alike.
    const std::string boot = fmt::format("centipede_boot_{}", index + 1);
    for (const Ref<Object>& side : {_leftBoot, _rightBoot})
        side->GetComponent<Sprite>()->SetSprite(boot);
    // Needs _targetToFollow, set above.
    BunchUp();
    ShowHP(head->HP(), head->MaxHP());
}

// ---------------------------------------------------------------------------------- it can be hurt

const HittableObject& Unit_BossCentipede_Segment::Whole() const
{
    return _head ? static_cast<const HittableObject&>(*_head) : *this;
}

// A lost head counts as death, so this can still be asked while the link waits to burst.
bool Unit_BossCentipede_Segment::IsDead() const { return !_head || _head->IsDead(); }

bool Unit_BossCentipede_Segment::IsTargettable() const { return _head && _head->IsTargettable(); }

// The head shows its own numbers, far away; here stands what has hit.
void Unit_BossCentipede_Segment::TakeDamage(const DamageInfo& damage)
{
    if (damage.Kind == DamageType::Once && damage.Damage > 0 && OptionManager::ShowDamage())
        EmitDamageText(damage.Damage, damage.HitPosition);
    // The link's own points aren't touched here. They change when the head, having taken the
    // damage, calls ShowHP on every link.
    _head->Damage(damage);
}

void Unit_BossCentipede_Segment::ShowHP(float hp, float maxHP)
{
    SetMaxHP(maxHP);
    RestoreHP(hp);
}

void Unit_BossCentipede_Segment::Blink() { _visualHandler->Blink(); }

// ------------------------------------------------------------------------------------- it follows

void Unit_BossCentipede_Segment::BunchUp()
{
    _place = _targetToFollow->Position();
    SetPosition(_place);
}

void Unit_BossCentipede_Segment::Follow(float spacing, float speedRatio)
{
    constexpr float Pull = 15; // a second: share of the way that it is behind
    constexpr float BetweenPuffs = 0.3f, BetweenBites = 0.5f, Width = 0.15f, Reach = 0.1f;
    constexpr float BiteShare = 0.25f;
    // At ratio 1 and a step of 0.02 seconds this is 0.3 of the way. At a run with ratio 6 it would
    // be 1.8; the limit of 1 keeps the link from shooting past its place.
    const float share = std::min(Pull * speedRatio * Time::Game.Delta, 1.0f);
    // The one ahead has already moved in this step, which is why the order of the calls matters.
    const Vec2 from = _place, ahead = _targetToFollow->Position();
    const Vec2 direction = (ahead - from).Normalized();
    // Aims at the point that lies the spacing behind the one ahead. A link that is close enough
    // waits and is not pushed back.
    if (Distance(ahead, from) > spacing)
        _place = Lerp(from, ahead - direction * spacing, share);
    SetPosition(_place);
    // Flat on the ground, each lies below the one before it.
    constexpr float BelowTheLast = 0.0001f;
    // From 0.0001 behind the head for the first link to 0.0012 for the twelfth.
    GetTransform().SetDepth(_head->GetTransform().Depth() +
                            BelowTheLast * static_cast<float>(_index + 1));
    if (direction != Vec2{})
    {
        const float turn = GetTransform().Rotation();
        // Turns by the same share as it moves, and the shorter way round.
        GetTransform().SetRotation(turn +
                                   std::remainder(direction.Angle() + 90 - turn, 360.0f) * share);
    }
    // Takes the way really made, so the boots rest when the link does.
    March(Distance(from, Position()));

    const Vec2 side = GetTransform().Right();
    if ((_untilDust -= Time::Game.Delta) <= 0)
    {
        _untilDust = BetweenPuffs;
        for (float along : {-Width, Width})
            EffectManager::SpawnSmallSmoke(Position() + side * along, 1, 1);
    }
    if ((_untilGrinding -= Time::Game.Delta) < 0)
    {
        _untilGrinding = BetweenBites;
        // A quarter of the head's damage every half second, half as much as the head bites. The
        // head is named as the one who does it.
        Siege::Grind(*_head, Position(), Reach, _head->GetDamage(AttackType::Physical) * BiteShare,
                     Siege::What::Barricades);
    }
}

// Its boots take turns, and each pair is a little later than the one before.
void Unit_BossCentipede_Segment::March(float way)
{
    constexpr float Stride = 0.04f, StridesPerUnit = 26, Delay = 0.9f; // units; radians
    _marched += way;
    // A full stride takes 2 pi / 26, about 0.24 units. With 0.9 radians between neighbours, the
    // wave repeats after about seven links.
    const float phase = _marched * StridesPerUnit - Delay * static_cast<float>(_index);
    const auto step = [&](const Ref<Object>& boot, float part) {
        Transform& place = boot->GetTransform();
        place.SetLocalPosition({place.LocalPosition().X, std::sin(phase + part) * Stride});
    };
    step(_leftBoot, 0);
    // Half a turn later, so one boot goes forward while the other goes back.
    step(_rightBoot, std::numbers::pi_v<float>);
}

// ---------------------------------------------------------------------------------------- its end

void Unit_BossCentipede_Segment::Burst()
{
    // Its parent was the head's object. Under the battle it can outlast the head and wait for its
    // turn.
    GetObject().SetParent(Battle::Instance()->GetObject());
    // From here on it is a mere picture and must not be hit any more.
    GetObject().GetComponent<CircleCollider>()->SetEnabled(false);
    StartRoutine(Coroutine_Burst());
}

Routine Unit_BossCentipede_Segment::Coroutine_Burst()
{
    constexpr float Delay = 0.07f; // seconds
    // The bursts run from front to back: the first link after 0.07 seconds, the twelfth after
    // 0.84.
    co_await GameSeconds(Delay * static_cast<float>(_index + 1));
    const Vec2 place = Position();
    EffectManager::SpawnBloodExplosion(place, {0.7f, 12, _index % 3 != 0});
    // Thrown twice, as it wears two boots, with the same number that Init used for their sprite.
    EffectManager::SpawnParts(place, {"centipede_boot_", _index + 1, _index + 1, 0.5f, 2});
    EffectManager::SpawnParts(place, {"centipede_boot_", _index + 1, _index + 1, 0.5f, 2});
    EffectManager::SpawnParts(place, {"centipede_plate_", 1, 2, 0.5f, 2});
    GetObject().Destroy();
}
