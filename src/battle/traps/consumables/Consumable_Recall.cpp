/*
 * Sends a limited number of units back to their entrance, taking them in the order in which
 * FindTargets yields them. The limit is a described field, so a template can set it, and the top
 * panel shows the same number.
 */
#include "battle/effects/EffectManager.h"
#include "battle/pathfinding/RouteField.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/units/Unit.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"

// A return ticket: somebody begins his way anew. Bosses don't travel, and nor does he whose way
// begins nowhere any more.
class Consumable_Recall : public ConsumableTrap
{
public:
    static void Describe(Fields& field)
    {
        ConsumableTrap::Describe(field);
        field("travellers", &Consumable_Recall::_travellers);
    }
    std::string GetTopPanelStat1String() const override
    {
        return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_MaxTargetUnitCount"),
                      _travellers);
    }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        int left = _travellers;
        for (HittableObject& target : FindTargets())
        {
            Unit* unit = dynamic_cast<Unit*>(&target);
            if (left == 0)
                break;
            // Whoever can't travel is skipped without using up a place, so a boss at the head
            // doesn't cost the next one his journey. The route is checked for null before its
            // starting points are read.
            if (!unit || unit->IsBossUnit() || !unit->GetRouteInfo() ||
                unit->GetRouteInfo()->StartingPoints.empty())
                continue;
            unit->ReturnToEntrance();
            // The position is read after the return, not before it.
            EffectManager::SpawnDemonSummonEffect(unit->Position());
            --left;
        }
        // Sound and flash come even when nobody has travelled.
        Sound::Play("teleporter", Position());
        EffectManager::SpawnTeleporterFlash(Position());
    }

private:
    int _travellers = 1;
};
COMPONENT(Consumable_Recall);
