// A number or a word over the battlefield: damage hops aside, all else rises; then it fades. It
// goes on in a pause.
#pragma once

#include "engine/core/Color.h"
#include "engine/scene/Component.h"

#include <string>

class TextMesh;
class VisualObject;

class TextEffect : public Component
{
public:
    static void Describe(Fields& field);

    enum class Motion { Rise, Jump };
    void Init(const std::string& message, Color color, float duration, Motion motion);
    // A spoken line, which stays over its speaker.
    void Init(const std::string& message, const VisualObject& speaker, float duration);

    static int ActiveDamageTextCount() { return _damageTexts; }

protected:
    void OnDestroy() override;

private:
    Routine Coroutine_Follow(Ref<const VisualObject> speaker);
    Routine Coroutine_MoveUp(float duration, float distance);
    Routine Coroutine_Jump(float duration, float jumpHeight, float gravity);
    Routine Coroutine_FadeOutAfterDuration(float duration, float fadeOutDuration);

    Ref<TextMesh> _text;
    bool _isDamage = false;
    static inline int _damageTexts = 0; // on the screen
};
