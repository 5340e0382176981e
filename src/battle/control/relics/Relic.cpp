#include "battle/control/relics/Relic.h"

#include "engine/scene/Template.h"
#include "profile/UserProfile.h"

void Relic::AddAll(Object& battle)
{
    const UserStageProfile* run = UserProfile::StageProfile();
    if (!run || !run->IsRoguelikeMode)
        return;
    for (const auto& [key, count] : run->RelicItemCount)
        if (const Template* prefab = count > 0 ? Template::Find(key) : nullptr)
            if (Relic* relic = prefab->Spawn<Relic>(battle, run->GetRelicItemCount(key)))
                Battle::Instance()->AddRelic(*relic);
}
