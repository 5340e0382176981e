/*
 * Lets orbs drift together and merge, until one that has grown out of five becomes a blood golem.
 * Fly drives it: twice a second the orb looks around, swallows those that touch it, and takes its
 * direction from the rest; between looks it keeps drifting that way. A merge adds up counts and
 * deaths by route and starts the life time anew, and the deaths decide the route of the golem.
 */
#include "battle/control/Battle.h"
#include "battle/control/IBloodOrb.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

// Hangs where many have died, and drifts to others of its kind. What has grown out of five gets up.
class Projectile_BloodOrb : public Projectile, public IBloodOrb
{
public:
    void Init(Flight flight) override
    {
        constexpr float Slowest = 30, Fastest = 90; // degrees a second
        Projectile::Init(std::move(flight));
        IgnoreCollision();
        Random& looks = Looks::Random();
        _spin = looks.Range(Slowest, Fastest) * (looks.OneIn(2) ? 1.0f : -1.0f);
        // A random first wait keeps orbs that appear together from all looking in the same frame.
        _untilLook = Battle::Random().Range(0, BetweenLooks);
        ShowSize();
    }

    // The time has to be above 0, as ShowSize divides by _longest.
    void Gather(const OrderedMap<int, int>& deathsByRoute, float seconds) override
    {
        constexpr float Least = 0.9f, Most = 1.1f;
        _deathsByRoute = deathsByRoute;
        _longest = seconds * Battle::Random().Range(Least, Most);
        SetLifeTime(_longest);
    }

protected:
    void Fly(float seconds) override
    {
        constexpr float DriftSpeed = 0.08f; // units a second
        _age += seconds;
        if ((_untilLook -= seconds) <= 0)
        {
            _untilLook = BetweenLooks;
            LookForOthers();
            // A merge in LookForOthers may have ended this orb; moving and drawing it must stop
            // here.
            if (!IsLiving()) // it has got up
                return;
        }
        SetPosition(Position() + _way * (DriftSpeed * seconds));
        GetTransform().SetLocalRotation(GetTransform().LocalRotation() + _spin * seconds);
        ShowSize();
    }

private:
    static constexpr float BetweenLooks = 0.5f; // seconds

    // It grows in the first quarter of its time, and shrinks from then on.
    void ShowSize() const
    {
        constexpr float First = 0.2f, Full = 0.75f, Growing = 0.25f, PerOrb = 0.2f;
        // With _longest 8, the size at 1 s is halfway from 0.2 to 0.75, about 0.48, and at 5 s,
        // half through the shrinking, 0.375.
        const float share = std::min(_age / _longest, 1.0f);
        const float size = share < Growing ? Lerp(First, Full, share / Growing)
                                           : Full * (1 - (share - Growing) / (1 - Growing));
        constexpr float LeastFlicker = 0.9f, MostFlicker = 1.1f;
        MainSprite()->SetScale(std::max(size, 0.01f) * (1 + PerOrb * static_cast<float>(_count)) *
                               Looks::Random().Range(LeastFlicker, MostFlicker));
    }

    void LookForOthers()
    {
        constexpr float Reach = 0.32f, Touching = 0.05f; // units
        Vec2 sum;
        for (Projectile_BloodOrb& other :
             Hits<Projectile_BloodOrb>(Physics::InCircle(Position(), Reach, MaskOf(Layer::Shot))))
        {
            // IsLiving() asks about this orb: once a merge has made it get up, it must swallow no
            // more.
            if (&other == this || !IsLiving())
                continue;
            const Vec2 way = other.Position() - Position();
            if (way.Length() < Touching)
                Swallow(other);
            else
                sum += way;
        }
        // Plain differences are added, so a farther orb pulls harder than a near one.
        _way = sum.Normalized();
    }

    void Swallow(Projectile_BloodOrb& other)
    {
        constexpr int Enough = 5;
        constexpr float LeastTime = 4, MoreTime = 1.5f, FullGrown = 0.25f; // seconds; a share
        _count += other._count;
        for (const auto& [route, deaths] : other._deathsByRoute)
            _deathsByRoute[route] += deaths;
        other.End();
        Sound::Play("bloodorb_merge", Position());
        if (_count >= Enough)
            return GetUp();
        // Two single orbs merged get 7 s, of which 1.75 count as lived: the orb stands at full
        // size and has 5.25 s left.
        _longest = LeastTime + MoreTime * static_cast<float>(_count);
        _age = _longest * FullGrown;
        SetLifeTime(_longest - _age);
    }

    void GetUp()
    {
        int busiest = 0, most = 0;
        for (const auto& [route, deaths] : _deathsByRoute)
            if (deaths > most)
            {
                busiest = route;
                most = deaths;
            }
        EffectManager::SpawnDistortionRing(Position(), {0.2f, 1, 0.4f, 1, 9});
        Units::Spawn(UnitType::BloodGolem, Position(), busiest);
        End();
    }

    OrderedMap<int, int> _deathsByRoute;
    int _count = 1;                  // of orbs that it has grown out of
    float _age = 0, _longest = 5;    // seconds
    float _spin = 0, _untilLook = 0; // degrees a second; seconds
    Vec2 _way;                       // to the others
};
COMPONENT(Projectile_BloodOrb);
