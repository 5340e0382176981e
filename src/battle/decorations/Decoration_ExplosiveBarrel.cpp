/*
 * Turns the end of a barrel into a blast and a ring of grenades. Clicks and other blows wear down
 * the same health through the hittable object, and when it is gone DestroyDecoration removes the
 * barrel and leaves the blast to Battle::AfterBlow. Whatever the blast needs is copied beforehand,
 * since the barrel no longer exists by then.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/hits/Blast.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/throwers/Projectile_Grenade.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"

// Waits for a spark. The player may help with a few clicks.
class Decoration_ExplosiveBarrel : public Decoration_Destroyable
{
public:
    static void Describe(Fields& field)
    {
        Decoration_Destroyable::Describe(field);
        field("damage", &Decoration_ExplosiveBarrel::_damage);
    }

    void Init(Tile* tile, DecorationData data) override
    {
        Decoration_Destroyable::Init(tile, std::move(data));
        // Raised once, when it is set up; the blast and the grenades both start from this value.
        _damage = DamageForPlayer(_damage);
    }

    bool OnClick() override
    {
        constexpr float Knock = 5;
        const GameManager* manager = GameManager::Instance();
        // Once the battle is over the click is not taken and may go on to something else. Without
        // a manager it still counts.
        if (manager && manager->IsOver())
            return false;
        EffectManager::SpawnDoorFragments(Position(), 1);
        Sound::Play("doorhit", Position(), 0.5f);
        _proxyHittableObject->Damage({.Damage = Knock, .HitPosition = Position()});
        return true;
    }

protected:
    void OnHit() override { ShowSplinters(); }

    void DestroyDecoration() override
    {
        // The function below must hold copies and not the barrel itself, which is destroyed before
        // it runs.
        const Vec2 place = Position();
        const float damage = _damage;
        GetObject().Destroy();
        // Barrels beside it follow in turn.
        Battle::AfterBlow([place, damage] {
            EffectManager::SpawnExplosionCrater(place);
            // Only kills of the blast itself are added to the record here; the grenades fly on
            // their own.
            const int kills = Blast{.Range = 0.5f, .Damage = damage}.Burst(place);
            if (GameManager* manager = GameManager::Instance())
                manager->Record.KillsByObjects += kills;
            ThrowGrenades(place, damage);
        });
    }

private:
    static void ThrowGrenades(Vec2 place, float damage)
    {
        constexpr int Count = 10;
        constexpr float Share = 0.25f, Step = 45; // of the damage; degrees, more or less
        Random& random = Battle::Random();
        float angle = 0;
        // Steps vary between 36 and 54 degrees. Ten grenades make nine steps, 405 degrees on
        // average, so the ring usually closes and overlaps a little. With a damage of 20 each one
        // carries 5.
        for (int i = 0; i < Count; ++i, angle += random.Range(0.8f, 1.2f) * Step)
            SpawnAt<Projectile_Grenade>(
                "Projectile_Grenade", place, Battle::Instance()->ParentOfShots(),
                Projectile_Grenade::Throw{.Direction = Vec2{1, 0}.Turned(angle),
                                          .Damage = damage * Share,
                                          .ForceH = random.Range(0.35f, 0.65f) * 400,
                                          .ForceV = random.Range(0.4f, 1.1f) * 8,
                                          .Fuse = 1.5f});
    }

    float _damage = 20;
};
COMPONENT(Decoration_ExplosiveBarrel);
