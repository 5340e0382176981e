// The end of a run: the score, counted line by line, what was collected, and how each stage went.
#pragma once

#include "ui/framework/UIWindow.h"

class Fireworks;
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
    void ShowCollection();

    // Given by the template
    Ref<Fireworks> _fireworks;
    Ref<TextMesh> _title;
    Ref<Object> _laurels;
    Ref<UILayoutGroup> _scoreItems, _traps, _relics, _sigils, _stages;
    Ref<UICounter> _score;
    Ref<TextMesh> _experience;
    Ref<UIButton> _backToTitle;

    bool _isEnough = false; // he doesn't want to wait for the sum
    Running _counting;
};
