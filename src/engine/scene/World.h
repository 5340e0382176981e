// Everything that lives, and the order in which a frame runs.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Object.h"

#include <array>

class World
{
public:
    static constexpr double LongestStep = 0.02; // seconds of game time
    static constexpr double LongestFrame = 0.1; // seconds; after a hitch the game runs late instead

    World();
    ~World();

    // Whatever stands below Battle is updated in every step of the battle, whatever stands below
    // Screen once a frame. Both are emptied when the scene changes; what survives that stands below
    // Lasting.
    Object& Battle() { return _battle.Root; }
    Object& Screen() { return _screen.Root; }
    Object& Lasting() { return _lasting; }

    // Runs one frame. Its game time is divided into equal steps, none longer than LongestStep.
    void Frame(double realSeconds);

    // The first active thing of this name or path, wherever it stands: "TrashArea", "HUD/LifeBar".
    Object* Find(std::string_view path);

    double Speed = 1;        // of game time, 0 is a pause; written by its one owner
    bool IsBattleOn = false; // whether the battle's clock runs
    Event<> FrameBeginning;  // before anything moves: who presses now means what he still sees
    Event<> BodiesMoving;    // begins every step of the battle
    bool IsSeen = true;      // whether this frame is to be drawn; else nobody paints for it
    Event<> Drawing;         // everything stands where it is to be seen
    Event<> FrameEnding;     // also when nothing is drawn

    // Asks for another scene, by the name of its template, whose children Battle, Screen and
    // Lasting go where their names say. It comes after the present frame. Until it has come, other
    // requests are ignored. An unknown scene is logged, and the present one stays.
    void ChangeScene(std::string_view name);
    const std::string& SceneName() const { return _sceneName; }
    bool IsChangingScene() const { return !_nextScene.empty(); }
    Event<> SceneEnding; // while all of it still stands

private:
    friend class Component;
    friend class Object;

    struct Group
    {
        Object Root;
        std::vector<Component*> Updated = {}, WithRoutines = {};
        std::array<std::vector<Component*>, static_cast<int>(StepPhase::Count)> LateStepped = {};
        unsigned Step = 0;
    };

    Group& GroupOf(const Component& component);
    void Join(Component& component);
    unsigned JoinRoutines(Component& component); // returns the present step

    static std::string NameReference(const void* reference);
    void Start();
    void Step(Group& group);
    void LateUpdate();
    void RemoveEnded();
    void EnterNextScene();

    static inline std::vector<World*> _all;

    std::int64_t _lastNumber = 0; // of an object
    Group _battle, _screen;
    Object _lasting;
    std::vector<Component*> _starting;
    std::array<std::vector<Component*>, static_cast<int>(LatePhase::Count)> _late;
    std::vector<Object*> _ended, _withEndedParts;
    std::string _sceneName, _nextScene;
};
