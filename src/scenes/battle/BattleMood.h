// What the place of a battle sounds and shines like: its ambience, weather, fluid and glow. The
// player may switch each of them while the battle runs.
#pragma once

#include "engine/audio/SoundLoop.h"

class Bloom;

class BattleMood : public Component
{
protected:
    void Awake() override;

private:
    void Follow(); // the player's settings

    Ref<Bloom> _glow;
    LoopingSound _ambience;
    bool _hasWeather = false;
};
