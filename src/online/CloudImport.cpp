/*
 * Installs a fetched copy while a scene of its own is up, then goes on to the map or the title.
 * Slot and state are handed over in statics, which Open sets before the transition because Start
 * reads them in the new scene.
 */
#include "online/CloudImport.h"

#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "profile/UserProfile.h"
#include "profile/slots/CloudManager.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"

COMPONENT(CloudImport);

void CloudImport::Open(World& world, int slotIndex, bool isDataBroken)
{
    // A call during a transition is dropped before it can change the statics.
    if (SceneTransition::IsUnderWay())
        return;
    _slotIndex = slotIndex;
    _isDataBroken = isDataBroken;
    SceneTransition::Transition(world, "CloudImporter");
}

void CloudImport::Start()
{
    const bool isOpenSlot = _slotIndex == IntoOpenSlot;
    // The install runs for either target; the profile is read anew only if it succeeded into the
    // open slot.
    if (CloudManager::InstallImport(_slotIndex, _isDataBroken) && isOpenSlot)
    {
        UserProfile::Close(); // an older copy is brought up to date when it is read
        UserProfile::Init();
    }
    SceneTransition::Transition(GetObject().GetWorld(), isOpenSlot ? BattleRoad::Map : "Title");
}

// Nobody leaves here.
void CloudImport::Update() { BackNavigationInput::TryConsumePressedThisFrame(); }
