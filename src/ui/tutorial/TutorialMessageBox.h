// What the familiar says about a step, with the way out for those who know it all. It keeps clear
// of the places that are lit.
#pragma once

#include "engine/scene/Component.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

class SlicedSprite;
class TextMesh;
class UIButton;

class TutorialMessageBox : public Component
{
public:
    // A text or its key, empty: nothing is said. Without a way to skip there is no button for it.
    // Beside a battle that goes on it keeps clear of the panels as well.
    void Init(const std::string& text, Vec2 spot, std::function<void()> skip, bool isBesideBattle);
    void Say(const std::string& text);              // something else
    void KeepClearOf(std::span<const Rect> places); // on the screen

    static void Describe(Fields& field);

private:
    void FitBubble();

    Ref<TextMesh> _text;
    Ref<UIButton> _skip;
    Ref<SlicedSprite> _bubble;
    Vec2 _lower, _upper; // corners of all that belongs to it, seen from its place; base pixels
    std::vector<Vec2>
        _spots; // where it may stand, as shares of the screen; the first is liked best
    std::size_t _spot = 0;
    bool _isBesideBattle = false;
};
