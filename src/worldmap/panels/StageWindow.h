// What awaits the player on a stage, what he has reached there, and what else there is to reach.
// From here the battle begins.
#pragma once

#include "engine/core/Event.h"
#include "engine/net/WebRequest.h"
#include "ui/framework/UIWindow.h"

class SlicedSprite;
class Sprite;
class StageBriefing;
class TextMesh;
class TextureRenderer;
class UIButton;
class UILayoutGroup;
struct ItemFace;
struct StageData;

class StageWindow : public UIWindow
{
public:
    // The second is the stage's place on the way of a run. While the window is open, nothing.
    void Show(const StageData& stage, int roguelikeIndex = -1);

    // The player wants to choose runes for it. Without a listener, he isn't asked.
    Event<const StageData&> RunesWanted;
    void ShowStage(); // also anew, since chosen runes change what awaits him

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnHideStarted() override;

private:
    void ShowPlace(const StageBriefing& briefing);
    void ShowVisitors(const std::vector<ItemFace>& visitors);
    void ShowMissions(const StageBriefing& briefing);
    void ShowGems(int count);
    void ShowRecords(const StageBriefing& briefing);
    void ShowRecordsOfRun();
    void Enter();
    Routine Coroutine_GetRankWeb(std::string stage, int score);

    // Given by the template
    Ref<TextMesh> _title, _tier, _desc, _goal;
    Ref<TextureRenderer> _map;
    Ref<SlicedSprite> _mapFrame;
    Ref<Object> _belowMap; // gems, goal and visitors
    std::vector<Ref<Sprite>> _gems;
    Ref<Sprite> _goalIcon;
    Ref<UILayoutGroup> _visitors, _facts, _missions, _takenRunes, _records;
    Ref<Object> _objectives, _rankMark, _runesMark;
    Ref<TextMesh> _rank, _runes;
    Ref<UIButton> _backButton, _startButton, _runesButton;

    const StageData* _stage = nullptr;
    int _roguelikeIndex = -1;
    WebRequest _request;
    Running _asking;
};
