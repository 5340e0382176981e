// A frame that tells of one thing: name and level, a bar, its numbers and its story, one below the
// other. What there isn't takes no room.
#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <string>

class PartedText;
class SizedSprite;
class TextMesh;
class UIProgressBar;
struct ObjectInfo;

class InfoCard : public Component
{
public:
    Vec2 Show(ObjectInfo info); // answers its size in units; it hangs from its upper left corner

    static void Describe(Fields& field);

private:
    // Answers its height in base pixels.
    static float Put(TextMesh& mesh, std::string words, Vec2 corner);

    Ref<SizedSprite> _frame;
    Ref<TextMesh> _title, _level, _stats, _progressText;
    Ref<PartedText> _text;
    Ref<UIProgressBar> _progress;
};
