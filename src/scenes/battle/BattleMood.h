// What the place of a battle sounds and shines like: its ambience, weather, fluid and glow. The
// player may switch each of them while the battle runs. It flashes when somebody enters a portal,
// and the player may want to be shown at once where a barricade has fallen.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/audio/SoundLoop.h"

class Bloom;

class BattleMood : public Component, public BattleScreen
{
protected:
    void Awake() override;
    void OnWaveStarted(int number, bool isEndless) override;
    void OnLifeLost(int lives) override;
    void OnEnemyEntered(Unit& who) override;
    void OnBarricadeDestroyed(TileBase& tile) override;

private:
    void Follow(); // the player's settings

    Ref<Bloom> _glow;
    LoopingSound _ambience;
    bool _hasWeather = false;
};
