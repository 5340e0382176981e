/*
 * Works on whoever stands near a point, at once or by way of shots, and makes up the buffs that go
 * with it. Frost and DamageUnits ask the physics for a circle and act on what it holds within the
 * call. Poison clouds, poison bolts and overkill shots spawn projectiles below the battle's
 * ParentOfShots instead; for the two poisons, Laying supplies the callback that puts the buff on
 * whom they hit. Bolts and overkill shots share ThrowNear, which picks a target through AimNear.
 * Without a battle or a prefab these throw nothing.
 */
#include "battle/control/GameUtilities.h"

#include "battle/control/Battle.h"
#include "battle/control/PrefabManager.h"
#include "battle/control/hits/Hits.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/units/Unit.h"
#include "data/GameConstants.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

void GameUtilities::Frost(Vec2 place, float range, float seconds, const EffectSourceContext& source,
                          HittableObject* ignored)
{
    // A copy, for the source may be replaced: if it isn't valid and the ignored object is a unit,
    // the frost counts as that unit's doing.
    EffectSourceContext by = source;
    if (auto* unit = dynamic_cast<Unit*>(ignored); unit && !by.IsValid())
        by = EffectSourceContext::FromUnit(unit);
    // Buff and stun get the same seconds, so they are asked to last equally long. The ice profile
    // itself names no effect; what holds the unit is the stun.
    const BuffProfile ice = IceBuffProfile(seconds);
    for (Unit& unit : Hits<Unit>(Physics::InCircle(place, range, MaskOf(Layer::GroundUnit))))
    {
        if (&unit == ignored || unit.IsDead() || unit.Side() == SideType::Player)
            continue;
        unit.AddBuff(ice, by);
        unit.ComboSources.Add(by.DamageSourceIndex(), 0);
        unit.ApplyStun(seconds, by);
    }
    Sound::Play("freeze");
    Sound::Play("shatter", place);
    EffectManager::SpawnIcyExplosion(place);
    EffectManager::SpawnIce(
        place, {.Count = Looks::Random().Within(4, 5), .Speed = 1, .SpeedVariance = 0.5f});
}

int GameUtilities::DamageUnits(Vec2 place, float range, float damage,
                               const EffectSourceContext& source, SideType side,
                               HittableObject* ignored, bool hurtsObjects)
{
    // Objects are looked for only if they are to be hurt, so by default the circle finds ground
    // units alone.
    const LayerMask layers = MaskOf(Layer::GroundUnit) | (hurtsObjects ? MaskOf(Layer::Object) : 0);
    int kills = 0;
    // SideType::All lets every side through; otherwise the side must match exactly. The dead are
    // passed over, so nobody already killed is counted again.
    for (HittableObject& target : Hits<HittableObject>(Physics::InCircle(place, range, layers)))
        if (&target != ignored && !target.IsDead() &&
            (side == SideType::All || target.Side() == side))
            kills += target.Damage({.Damage = damage,
                                    .HitPosition = place,
                                    .DamageSourceIndex = source.DamageSourceIndex(),
                                    .SourceContext = source});
    return kills;
}

// ------------------------------------------------------------------------------------------- shots

namespace
{
// What a shot lays upon whom it hits.
std::function<void(HittableObject&)> Laying(BuffProfile buff, EffectSourceContext source,
                                            int activation)
{
    // Captures by value, since the callback runs when the shot hits, long after the caller's buff
    // and source may be gone. Targets that are no units take no buff.
    return [=](HittableObject& target) {
        if (auto* unit = dynamic_cast<Unit*>(&target))
            unit->AddBuff(buff, source, activation);
    };
}

// Throws poison as long as its bursts last.
class PoisonCloud : public Component
{
public:
    void Init(BuffProfile buff, EffectSourceContext source, int bursts, int perBurst)
    {
        // Buff and source have to be in place before the routine starts, because each Throw reads
        // them.
        _buff = std::move(buff);
        _source = source;
        StartRoutine(Coroutine_PoisonCloud(bursts, perBurst));
    }

private:
    Routine Coroutine_PoisonCloud(int bursts, int perBurst)
    {
        // The wait follows each burst, the last one too: with 3 bursts of 5, shots leave at about
        // 0, 0.1 and 0.2 seconds, 15 in all, and the object goes at about 0.3. With no bursts it
        // goes without a shot.
        constexpr double BetweenBursts = 0.1; // seconds
        for (; bursts > 0; --bursts)
        {
            for (int i = 0; i < perBurst; ++i)
                Throw();
            co_await GameSeconds(BetweenBursts);
        }
        GetObject().Destroy();
    }

    void Throw()
    {
        const Template* shot = PrefabManager::GetProjectilePrefab(ProjectileType::Poison);
        if (!shot)
            return;
        // One direction serves both the start and the flight, so a shot begins up to 0.04 units
        // out on the line that it then follows.
        const Vec2 direction = Battle::Random().Direction();
        const float speed = Battle::Random().Range(0.5f, 1.5f);
        const Vec2 place = GetTransform().Position() + direction * Battle::Random().Range(0, 0.04f);
        auto* thrown = shot->SpawnAt<Projectile>(
            place, Battle::Instance()->ParentOfShots(),
            Projectile::Flight{
                .Direction = direction, .Source = _source, .OnHit = Laying(_buff, _source, 0)});
        if (thrown)
            thrown->Hurry(speed);
    }

    BuffProfile _buff;
    EffectSourceContext _source;
};

// Who is near enough to be followed, and where he will be in a second.
struct Aim
{
    Unit* Target = nullptr;
    Vec2 Place;
};

// Picks one at random among those the box touches, not the nearest. If that one's position is
// farther than Reach, no other is tried and the shot goes astray. A target with speed 0.4 is aimed
// at 0.4 units ahead of where he stands, along his front.
Aim AimNear(Vec2 place, SideType side, const Unit* ignored)
{
    constexpr float Search = 0.48f, Reach = 1, Miss = 0.36f; // units
    std::vector<Unit*> near;
    for (Unit& unit :
         Hits<Unit>(Physics::InBox(place - Vec2{Search, Search}, place + Vec2{Search, Search},
                                   MaskOf(Layer::GroundUnit))))
        if (&unit != ignored && unit.Side() == side && unit.IsTargettable())
            near.push_back(&unit);
    if (Unit* target = Battle::Random().Item(near);
        target && Distance(target->Position(), place) <= Reach)
        return {target, target->Position() + target->FrontVector() * target->MoveSpeed()};
    // Nobody to follow: a random place in a square around the start, up to 0.36 units off on
    // either axis.
    const float x = Battle::Random().Range(-Miss, Miss);
    return {nullptr, place + Vec2{x, Battle::Random().Range(-Miss, Miss)}};
}

// Whom the shot may seek is read from flight.Targets, so AimNear must come before the flight is
// moved into the projectile. Any Direction that the caller gives is overwritten with a random one;
// FlyTo then hands over the place and, if there is one, the target.
void ThrowNear(ProjectileType type, Vec2 place, Projectile::Flight flight,
               const Unit* ignored = nullptr)
{
    const Aim aim = AimNear(place, flight.Targets, ignored);
    const Template* shot = PrefabManager::GetProjectilePrefab(type);
    if (!shot || !Battle::Instance())
        return;
    flight.Direction = Battle::Random().Direction();
    if (auto* thrown = shot->SpawnAt<Projectile>(place, Battle::Instance()->ParentOfShots(),
                                                 std::move(flight)))
        thrown->FlyTo(aim.Place, aim.Target);
}
} // namespace

void GameUtilities::SpawnPoisonCloud(Vec2 place, const BuffProfile& buff,
                                     const EffectSourceContext& source, int bursts, int perBurst)
{
    if (!Battle::Instance())
        return;
    // The cloud is an object of its own below the battle, so it doesn't depend on whatever
    // released it, and PoisonCloud destroys it after the last burst. It is put in place before the
    // component is added, since shots start from its position.
    Object& cloud = Battle::Instance()->GetObject().AddChild("PoisonCloud");
    cloud.GetTransform().SetPosition(place);
    cloud.Add<PoisonCloud>(buff, source, bursts, perBurst);
}

void GameUtilities::SpawnPoisonBolt(Vec2 place, const EffectSourceContext& source)
{
    Sound::Play("poisontrap_burst", place, 1, Looks::Random().Range(1, 1.3f));
    // Each bolt takes a new activation number for its buff, whereas all shots of a cloud pass 0.
    ThrowNear(ProjectileType::PoisonBolt, place,
              {.Direction = {},
               .Source = source,
               .Damage = 1,
               .OnHit = Laying(PoisonBoltBuff(), source, Battle::NextActivation())});
}

void GameUtilities::SpawnOverkillProjectile(const Unit& dying, float damage,
                                            const EffectSourceContext& source)
{
    // The dying unit is left out of the search, or the shot could pick the very one it comes from.
    // The damage is booked under the index for overkill projectiles instead of the one the source
    // came with.
    ThrowNear(ProjectileType::OverkillProjectile, dying.Position(),
              {.Direction = {},
               .Source = source.WithDamageSourceIndex(
                   GameConstants::DamageSourceIndex_OverkillProjectile),
               .Damage = damage},
              &dying);
}

// ------------------------------------------------------------------------------------------- buffs

BuffProfile GameUtilities::FlameBuffProfile()
{
    // The factor is multiplied by TickTime to give the value of one tick: a factor of 2 makes it 2
    // * TickTime. It is read when the profile is made, so a later change of FlameDamage doesn't
    // reach profiles already handed out.
    return {.Type = BuffType::Flame,
            .Duration = 4,
            .Effect = BuffEffectType::DamageOverTime,
            .Value = Battle::Stats().Factor(StatType::FlameDamage) * UnitBuffs::TickTime,
            .Tint = {0.15f, 0.05f, 0, 0}};
}

BuffProfile GameUtilities::IceBuffProfile(float seconds)
{
    // Duration and tint only; whoever wants the unit to stand still must stun it as well, as Frost
    // does.
    return {.Type = BuffType::Ice, .Duration = seconds, .Tint = {0, 0.3f, 0.6f, 0}};
}

BuffProfile GameUtilities::HasteBuffProfile()
{
    // Has to say that it is no debuff; the other profiles here leave that field at its default.
    return {.Type = BuffType::Haste,
            .Duration = 2.5f,
            .Effect = BuffEffectType::MoveSpeed,
            .Value = 1.3f,
            .IsDebuff = false};
}

BuffProfile GameUtilities::PoisonBoltBuff()
{
    // The value is fixed: unlike that of the flame, it depends neither on a stat nor on TickTime.
    return {.Type = BuffType::Poison,
            .Duration = 4,
            .Effect = BuffEffectType::DamageOverTime,
            .Value = 0.2f,
            .Tint = {0, 0.25f, 0, 0}};
}
