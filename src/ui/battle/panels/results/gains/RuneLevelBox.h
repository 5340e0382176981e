// Tells what a rune has learnt in a battle: its experience runs into the bar, level by level, and
// then the box goes. A click is enough to send it away.
#pragma once

#include "data/progress/RuneItem.h"
#include "engine/scene/Component.h"

class Sprite;
class TextMesh;
class UIButton;
class UIProgressBar;

class RuneLevelBox : public Component
{
public:
    // Takes so many seconds. Each of several boxes side by side is as much quieter.
    void Count(const RuneItem& rune, const std::string& icon, float seconds, int boxes = 1);

    static void Describe(Fields& field);

protected:
    void OnDisable() override;

private:
    void ShowLevel(int level); // from 0
    void ShowShare(float share);
    Routine Coroutine_Count(float seconds, float volume);
    Routine Coroutine_Fill(float target, float seconds);

    // Given by the template
    Ref<Object> _box;
    Ref<TextMesh> _name, _experience;
    Ref<Sprite> _icon;
    Ref<UIProgressBar> _bar;
    Ref<UIButton> _button;

    RuneItem _rune;
    float _share = 0;             // of the level on the bar
    std::int64_t _levelUpEXP = 0; // of that level; 0: it knows all
    bool _isFirst = true;         // which begins and ends gently
};
