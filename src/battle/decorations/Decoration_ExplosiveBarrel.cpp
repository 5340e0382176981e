#include "battle/control/Battle.h"
#include "battle/control/Blast.h"
#include "battle/control/GameManager.h"
#include "battle/decorations/Decoration_Destroyable.h"
#include "battle/effects/EffectManager.h"
#include "data/GameConstants.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"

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
        const UserProfile* profile = UserProfile::Instance();
        if (!profile)
            return;
        const int steps = profile->IsInRun()
                              ? std::max(profile->Stage.RoguelikeStageCursor(), 0)
                              : std::min(profile->Game.Level(), GameConstants::MaxLevel) - 1;
        _damage *=
            1 + static_cast<float>(std::max(steps, 0)) *
                    (profile->IsInRun() ? GameConstants::RoguelikeHelpfulObjectDamageBonusPerLevel
                                        : GameConstants::HelpfulObjectDamageBonusPerLevel);
    }

    bool OnClick() override
    {
        constexpr float Knock = 5;
        const GameManager* manager = GameManager::Instance();
        if (manager && manager->IsOver())
            return false;
        EffectManager::SpawnDoorFragments(Position(), 1);
        Sound::Play("doorhit", Position(), 0.5f);
        _proxyHittableObject->Damage({.Damage = Knock, .HitPosition = Position()});
        return true;
    }

    bool IsStuckIgnored(Vec2 place) const override
    {
        return Rect::Around(Position(), {TileSize, TileSize}).Contains(place);
    }

    void OnHPChanged(float currentHP, float lastHP) override
    {
        if (lastHP <= 0)
            return;
        EffectManager::SpawnWoodchips(Position(), 3);
        ShowDamagingEffect(1);
        Decoration_Destroyable::OnHPChanged(currentHP, lastHP);
    }

protected:
    void DestroyDecoration() override
    {
        const Vec2 place = Position();
        const float damage = _damage;
        GetObject().Destroy();
        // Barrels beside it follow in turn.
        Battle::AfterBlow([place, damage] {
            EffectManager::SpawnExplosionCrater(place);
            const int kills = Blast{.Range = 0.5f, .Damage = damage}.Burst(place);
            if (GameManager* manager = GameManager::Instance())
                manager->Record.KillsByObjects += kills;
        });
    }

private:
    float _damage = 20;
};
COMPONENT(Decoration_ExplosiveBarrel);
