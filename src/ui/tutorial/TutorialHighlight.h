// The spotlight of a step: it darkens all but the places that matter now, takes the clicks beside
// them, and points at what is to be clicked. The places are asked for in each frame, since what
// they belong to may move.
#pragma once

#include "engine/core/Enum.h"
#include "engine/render/Renderer.h"
#include "engine/sprites/SerializedSprite.h"
#include "ui/framework/input/IControllerWindow.h"

#include <functional>
#include <optional>

class HitArea;
class SlicedSprite;
class TutorialMessageBox;

class TutorialHighlight : public Renderer, public IControllerWindow
{
public:
    struct Places // on the screen, in units of the world
    {
        std::vector<Rect> Lit;
        // With frame and arrow; none: all that are lit have a frame, and the first one the arrow.
        std::optional<Rect> Marked = {};
        std::vector<Rect> Readable = {}; // as bright, but nothing is to be pressed there
        bool IsDarkEnough = false;       // somebody else darkens the screen already
        bool IsArrowBelow = false;       // for above stands what wants to be read
        std::string_view Words = {};     // in place of the task's text, from now on
    };
    using Finder = std::function<Places()>;
    // Clear: the player sees all and can only watch. None: it points, and is in nobody's way.
    enum class Cover { Dark, Clear, None };

    struct Task
    {
        Finder Find = {};
        Cover HasCover = Cover::Dark;
        std::string Text = {};             // that the familiar says, or its key; empty: nothing
        std::function<void()> OnSkip = {}; // none: there is no way round it
        Vec2 Spot = {0, 0.6f};             // where he likes to stand, as shares of the screen
    };
    void Init(Task task);

    bool IsAnimating() const override { return false; }
    bool LetsKeysThrough() const override { return true; }
    bool TryHandleBack() override;

    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;
    static void Describe(Fields& field);

protected:
    void LateUpdate() override;

private:
    void ShowFrames();
    void PointAt(const Rect& place);

    Ref<Object> _arrow;
    Ref<HitArea> _mark; // lies where it points, and lets all clicks through: plays find the place
    Ref<TutorialMessageBox> _message;
    SerializedSprite _fill; // a plain white one

    Task _task;
    Places _places;
    std::vector<Ref<SlicedSprite>> _frames; // about each place one that stands, and its waves
    float _age = 0;                         // seconds
};
