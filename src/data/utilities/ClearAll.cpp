/*
 * Empties the whole preference store from Start, without selection or confirmation.
 */
#include "data/utilities/ClearAll.h"

#include "engine/scene/Template.h"
#include "engine/storage/Preferences.h"

COMPONENT(ClearAll);

void ClearAll::Start() { Preferences::DeleteAll(); }
