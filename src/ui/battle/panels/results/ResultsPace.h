// How fast the results are told: in their time, until the player has seen enough. Then every wait
// ends and every number stands at once.
#pragma once

#include "engine/scene/Component.h"

class TextMesh;

class ResultsPace : public Component
{
public:
    void Begin() { _isSkipped = false; }
    void Skip() { _isSkipped = true; }
    bool IsSkipped() const { return _isSkipped; }

    // Quick at first, and slower and slower: 0 to nearly 1.
    static float Ease(float time, float duration);

    Running Count(TextMesh& text, float delay, float duration, std::int64_t start,
                  std::int64_t target);
    void PlayCountingSound(float duration, float pitch);
    Routine Coroutine_WaitFixedTime(float time);

    static void Describe(Fields&) {}

private:
    Routine Coroutine_AnimateNumber(Ref<TextMesh> text, float delay, float duration,
                                    std::int64_t start, std::int64_t target);
    Routine Coroutine_PlaySoundForDuration(float duration, float pitch);

    bool _isSkipped = false;
};
