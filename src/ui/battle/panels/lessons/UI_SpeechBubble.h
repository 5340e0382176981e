// The familiar's speech: a bubble over a place of the field. A text types itself out to the chatter
// of a small voice; a press completes it, the next one leads on to the next text.
#pragma once

#include "engine/scene/Single.h"

#include <functional>
#include <string>
#include <vector>

class Familiar;
class SlicedSprite;
class TextMesh;

class UI_SpeechBubble : public Component, public Single<UI_SpeechBubble>
{
public:
    // The point of the bubble that stands at the place, from its middle: {0, -1} is its lower edge,
    // {1, 0} its right one.
    static constexpr Vec2 Below = {0, -1};

    // When the last text has been read, the deed is done; never, if something else is said before.
    void Show(std::vector<std::string> texts, Vec2 place, std::function<void()> onRead = {},
              float startDelay = 0, Vec2 anchor = Below);
    // Over the familiar, wherever it flies. Without one nobody speaks, and the deed isn't done.
    void ShowOnFamiliar(std::vector<std::string> texts, std::function<void()> onRead = {},
                        float startDelay = 0, Vec2 anchor = Below);
    void Hide();
    bool IsVisible() const;

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    Routine Coroutine_Speak(std::vector<std::string> texts, std::function<void()> onRead,
                            float startDelay);
    void ShowText(const std::string& text);
    void Chatter();
    void PlaceBubble();

    Ref<SlicedSprite> _background;
    Ref<TextMesh> _text;
    Ref<Object> _cursor, _arrow;           // "go on", and the tail
    Vec2 _backgroundMargin = {0.1f, 0.1f}; // units, for both sides together

    Ref<const Familiar> _speaker; // none: a place speaks
    Vec2 _inFieldPosition, _anchor;
    float _inFieldPositionOffset = 0; // units above it, from which the bubble settles
    double _nextVoice = 0;            // real time
};
