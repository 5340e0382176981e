// A floating panel beside what it explains, as large as its words, never beyond the screen's edge.
// It belongs to the one who showed it last: hidden by the number that showing answered, an old
// owner never hides a new one.
#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <memory>

class PartedText;
class SizedSprite;
class TextMesh;
class Texture;
class TextureRenderer;

class UITooltipPanel : public Component
{
public:
    // Above a place of the interface, or below if there is no room; or at its side, or the other.
    enum class Side { Above, Left, Right };
    int Show(const std::string& title, const std::string& text, const Rect& beside,
             Side side = Side::Above, std::shared_ptr<const Texture> picture = {});
    int ShowBeside(const std::string& title, const std::string& text, const Object& object,
                   Side side = Side::Above);
    void Place(int number, const Rect& beside, Side side); // anew, when that has moved
    bool Hide(int number);                                 // false: it isn't his any more
    bool ForceHide();                                      // false: nothing was shown
    bool IsVisible() const;

    static void Describe(Fields& field);

private:
    // Returns the size in units.
    Vec2 Fill(const std::string& title, const std::string& text,
              std::shared_ptr<const Texture> picture, float width, bool isBeside);

    Ref<SizedSprite> _frame;
    Ref<TextMesh> _title;
    Ref<PartedText> _text;
    Ref<TextureRenderer> _picture;
    float _width = 170; // of the words, in base pixels; more where they would be too high
    int _lastNumber = 0;
    Vec2 _size; // units
};
