/*
 * Sets up options and texts before telemetry and achievements, and hangs the profile's
 * end-of-frame work on the world's lasting object, not on a scene's.
 */
#include "scenes/OpenGame.h"

#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/scene/World.h"
#include "meta/achievements/AchievementManager.h"
#include "online/attic/TelemetryManager.h"
#include "profile/UserProfile.h"

void OpenGame(World& world)
{
    OptionManager::Init();
    TextManager::Init();
    UserProfile::SetEncryption(true);
    world.FrameEnding.Add(&world.Lasting(), UserProfile::EndFrame);
    TelemetryManager::Init(world.Lasting());
    AchievementManager::Init();
}
