// The player's level, and how far the next one is. What he has gained runs through it, level after
// level, until he has seen enough.
#pragma once

#include "engine/scene/Component.h"

#include <cstdint>

class TextMesh;
class UIProgressBar;
class UITooltipObject;

class ExperienceBar : public Component
{
public:
    void Show(std::int64_t exp);
    Running Run(std::int64_t from, std::int64_t to);

    // The levels of a conqueror go on behind the last one.
    static int LevelAt(std::int64_t exp);

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    struct Standing
    {
        int Level;
        float Progress; // 0 to 1
    };
    static Standing At(std::int64_t exp);
    void Show(Standing standing);
    Routine Coroutine_Run(std::int64_t from, std::int64_t to);
    Routine Coroutine_Pop();

    // Given by the template
    Ref<TextMesh> _level, _sum;
    Ref<Object> _star;
    Ref<UIProgressBar> _bar;
    Ref<UITooltipObject> _words;

    Running _popping;
};
