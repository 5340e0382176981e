// The older way to choose a stage: all of them on a square grid. It is reached only when its scene,
// "StageMap", is opened directly.
#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/scene/Component.h"
#include "profile/world/StageGrid.h"

#include <memory>
#include <set>

class DifficultyManager;
class Line;
class RewardWindow;
class StageButton;
class UIItem;
class WorldMapCamera;

class StageManager : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    StageButton& Show(const StageData& stage);
    void OnClickStageButton(const StageData& stage);
    void GoToTitle();
    int FindUnrewardedMission(const std::string& stage) const; // -1: there is none
    Routine Coroutine_Visit();

    // Given by the scene
    Ref<WorldMapCamera> _eye;
    Ref<Object> _stages, _cursor;
    Ref<Line> _line;
    Ref<DifficultyManager> _stageWindow;
    Ref<RewardWindow> _rewardWindow;
    Ref<UIItem> _backButton;

    std::unique_ptr<StageGrid> _grid;
    OrderedMap<std::string, Ref<StageButton>> _buttons;
    static inline std::set<std::string, std::less<>> _known; // since the program started
};
