// The runs that a slot has behind it, one at a time, the last one first.
#pragma once

#include "profile/run/RoguelikeRunLog.h"
#include "ui/framework/UIWindow.h"

class RunCollection;
class Sprite;
class TextMesh;
class UIButton;
class UILayoutGroup;

class RoguelikeRunHistoryWindow : public UIWindow
{
public:
    void ShowWindow(int saveSlotIndex);

    static RoguelikeRunLog::Entries LogsOf(int saveSlotIndex);
    static std::string Duration(float seconds); // "01:02:05"

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void Turn(int by);
    void DisplayRunLog(const RoguelikeRunLogEntry& entry);
    void DisplayStageItems(const RoguelikeRunLogEntry& entry);

    // Given by the template
    Ref<UIButton> _prevButton, _nextButton, _backButton;
    Ref<TextMesh> _info, _kit, _result, _score, _duration, _gems;
    Ref<Sprite> _kitPicture;
    Ref<UILayoutGroup> _stages;
    Ref<RunCollection> _collection;

    int _saveSlotIndex = -1;
    RoguelikeRunLog::Entries _logs;
    int _currentLogIndex = -1;
};
