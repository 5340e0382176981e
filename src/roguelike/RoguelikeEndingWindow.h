// The end of a run: the score, counted line by line, what was collected, how each stage went, and
// which kits are open now. Both ways out lead to the title, one of them on to the next run.
#pragma once

#include "profile/run/RoguelikeRunLog.h"
#include "ui/framework/UIWindow.h"

class Fireworks;
class RunCollection;
class TextMesh;
class UIButton;
class UICounter;
class UILayoutGroup;

class RoguelikeEndingWindow : public UIWindow
{
public:
    bool TryHandleBack() override; // first it counts to the end
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnShowFinished() override;

private:
    Routine Coroutine_CountScore();
    Routine Coroutine_Celebrate();

    // Given by the template
    Ref<Fireworks> _fireworks;
    Ref<TextMesh> _title;
    Ref<Object> _laurels;
    Ref<UILayoutGroup> _scoreItems, _stages;
    Ref<RunCollection> _collection;
    Ref<UICounter> _score;
    Ref<TextMesh> _scoreName, _experience, _newKits;
    Ref<UIButton> _backToTitle, _anotherRun;

    RoguelikeRunLogEntry _run; // as the history keeps it
    bool _isEnough = false;    // he doesn't want to wait for the sum
    Running _counting;
};
