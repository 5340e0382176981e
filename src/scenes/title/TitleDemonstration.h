// The battle behind the title: one small level after the other, in which traps show what they can
// do to an endless crowd. It belongs to no player.
#pragma once

#include "engine/scene/Component.h"

#include <string>

class CameraManager;
class ParticleSystem;
class Sprite;

class TitleDemonstration : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    struct MapProperties
    {
        std::string Level;
        bool RunRandomSpawn = true; // the ways are full of people from the beginning
        bool ShouldBuildTrapsWithDelay = false;
        float DisplayDuration = 10; // seconds
        float SpawnInterval = 0.1f; // seconds from one creature to the next
        float CameraZoom = 1;

        static void Describe(Fields& field);
    };

    void BuildField(const MapProperties& map);
    Routine Coroutine_CycleMaps();
    Routine Coroutine_RandomSpawn();
    Routine Coroutine_Spawn(float interval);
    Routine Coroutine_Fade(float from, float to);
    Routine Coroutine_ZoomIn();
    Routine Coroutine_Drift();

    std::vector<MapProperties> _maps;
    Ref<CameraManager> _cameraManager;
    Ref<Object> _gameScreen;                 // drifts and tilts
    Ref<Sprite> _fieldFadeSprite;            // black, over the battle
    Ref<ParticleSystem> _logoParticleSystem; // bursts with the first beat

    Ref<Object> _field;
    Running _spawning;
    std::size_t _currentMap = 0;
    int _skip = 0;       // 1: to the next level, -1: back to the last one
    float _shownFor = 0; // seconds
    bool _isCyclePaused = false;
};
