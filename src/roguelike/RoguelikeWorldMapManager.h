// The map of a run. Between two battles it shows what was won, lets the player open his parcels,
// and asks what has to be asked. When the run is over, it tells how it went.
#pragma once

#include "worldmap/WorldMapManager.h"

class TextMesh;
class UILayoutGroup;
class UIWindow;

class RoguelikeWorldMapManager : public WorldMapManager
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    std::string_view MusicOfMap() const override { return "WorldMapRoguelike"; }
    std::string LastStage() const override;
    void OnChosen(const WorldMapButton& tower) override;
    Routine Coroutine_Visit() override;
    Routine Coroutine_AskQuestions();
    Routine Coroutine_AskAfterShopping();
    Routine Coroutine_ShowUntilClosed(std::string window);
    void ShowRun(); // kit, relics and what the next battle begins with

    // Given by the scene
    Ref<TextMesh> _runInformation;
    Ref<UILayoutGroup> _relics;

    bool _isAtLeisure = false, _hasNewRelics = false;
};
