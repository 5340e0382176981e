// A notice at the side of a battle. It opens the encyclopedia at what it tells of.
#pragma once

#include "data/types/UnitTypes.h"
#include "engine/ui/UIButton.h"
#include "profile/TutorialTypes.h"

class Sprite;
class TextMesh;
class UIProgressBar;

class NewNoticeButton : public UIButton
{
public:
    void Init(StandaloneTutorialType newTuto, UnitType newUnitType, float showDelay,
              float hideTime);
    bool IsShown() const { return _isShown; }
    void OpenEncyclopediaWindow();

    static void Describe(Fields& field);

private:
    Routine Coroutine_Life(float showDelay, float hideTime);
    Routine Coroutine_SlideIn();

    Ref<Object> _contents; // aside until it is shown
    Ref<Sprite> _picture;
    Ref<TextMesh> _titleText, _topicText;
    Ref<UIProgressBar> _progressBar;
    Ref<Object> _key; // that opens a tip

    StandaloneTutorialType _tutorialType = StandaloneTutorialType::Count;
    UnitType _lastEncounterUnit = NoUnit;
    bool _isShown = false;
};
