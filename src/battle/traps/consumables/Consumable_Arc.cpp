#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Traps.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

// A cable end that lashes about. Its lightning leaps from one to the next and grows on the way; one
// death on it is forgiven, the next ends it, and so does a first strike that kills.
class Consumable_Arc : public ConsumableTrap
{
public:
    std::string GetTopPanelStat1String() const override
    {
        return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Damage"),
                      FloatToFormattedString(ModifiedDamage() *
                                             Battle::Stats().Factor(StatType::LightningDamage)));
    }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        Sound::Play("zap", Position());
        if (Unit* first = NearestTarget(); first && !_isLeaping)
        {
            _isLeaping = true;
            StartRoutine(Coroutine_Leap(first));
        }
    }

    // While it leaps, the cable is gone, but not yet forgotten.
    void OnAttackOver() override
    {
        if (_isLeaping)
            MainSprite()->SetScale(0);
        else
            Traps::Remove(*this);
    }
    bool IsUnitInSight() const override { return !_isLeaping && NearestTarget(); }

    bool IsInReach(const HittableObject& target) const override
    {
        return !Physics::FirstAlong(Position(), target.Position() - Position(),
                                    MaskOf(Layer::Wall));
    }

private:
    static Unit* NextAfter(const std::vector<Ref<Unit>>& struck, Vec2 place)
    {
        constexpr float Reach = 0.8f; // units
        return Units::Nearest(place, Reach, [&](const Unit& unit) {
            return unit.IsTrapTarget() && !Contains(struck, &unit);
        });
    }

    Routine Coroutine_Leap(Ref<Unit> next)
    {
        constexpr float Pause = 0.2f, Stun = 0.1f; // seconds
        constexpr float Growth = 0.1f;             // a share for each leap
        std::vector<Ref<Unit>> struck;
        EffectManager::Bolt bolt = {.Source = EffectSourceContext::FromTrap(this),
                                    .Damage = ModifiedDamage(),
                                    .Stun = Stun};
        int deathsLeft = 0; // that it survives
        for (Vec2 from = Position(); next;)
        {
            const Vec2 to = next->Position();
            struck.push_back(next);
            if (EffectManager::CreateLightning(*next, bolt, from) && deathsLeft-- == 0)
                break;
            if (struck.size() == 1)
                deathsLeft = 1;
            else
                bolt.Damage += Growth * ModifiedDamage();
            co_await GameSeconds(Pause);
            from = to;
            next = NextAfter(struck, from);
        }
        Traps::Remove(*this);
    }

    bool _isLeaping = false;
};
COMPONENT(Consumable_Arc);
