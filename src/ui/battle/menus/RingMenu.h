// Round buttons in a ring about something on the field, which stays in its middle. All else is
// darkened, and the battle runs slowly as long as it is open.
//
// The view may move when it opens, and the ring with it. A hand aims at what the eye saw a moment
// ago, so a button is hit there as well, and nothing is called off by a press that misses.
#pragma once

#include "battle/control/TimeManager.h"
#include "ui/battle/field/FieldTool.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/tooltips/TooltipText.h"

#include <deque>
#include <optional>
#include <vector>

class Renderer;
class UISlot;

class RingMenu : public FieldTool
{
public:
    bool IsOpen() const override { return _isOpen; }
    void Close() override; // it shrinks, and may be opened again meanwhile
    bool TakeTap(Vec2 place, TileBase* tile) override;

    static void Describe(Fields& field);

protected:
    // Whoever opens adds the buttons anew.
    enum class Uncover { IfLiked, Always }; // at the edge of the screen
    void Open(Uncover uncover = Uncover::IfLiked);
    void ClearButtons();
    enum class Stand { OnRing, BesideIt };
    UISlot& AddButton(Vec2 at, const std::string& icon, Stand = Stand::OnRing); // at base pixels
    UISlot& Button(std::size_t index) const { return *_buttons[index]; }
    std::size_t ButtonCount() const { return _used; }
    void MakeRoom(Vec2 at); // for something else there, in units from the middle

    // Beside the ring, as long as it is open. None: where no companions stand.
    void Explain(const TooltipText& words, std::optional<UITooltipPanel::Side> side = {});
    void StopExplaining();
    Rect Area() const; // of all its buttons, on the screen

    // Its second half doesn't mean what has come in between.
    bool IsDoubleClick() const;

    virtual Vec2 Place() const = 0;     // of the field
    virtual bool HasTarget() const = 0; // without one it closes
    virtual void OnPressed(std::size_t button) = 0;
    virtual void OnPointed(std::size_t /*button*/, bool /*isOver*/) {}
    virtual void OnClosed() {}

    void Awake() override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    void BringIntoView(Uncover uncover) const;
    void Follow();
    void Trail();
    UITooltipPanel::Side SideOfWords() const;
    void Animate();

    Ref<Object> _ring;   // parent of the buttons
    Ref<Renderer> _line; // that joins them
    Ref<Renderer> _cover;

    std::vector<Ref<UISlot>> _buttons; // used again at each opening
    std::size_t _used = 0;
    float _reach = 0;  // units from the middle to the farthest button
    Rect _extent = {}; // of all their middles, seen from there
    struct Seen
    {
        double Time; // seconds of real time
        Vec2 Place;  // of its middle, on the screen
    };
    std::deque<Seen> _seen; // since a moment ago
    bool _isOpen = false;
    double _pressedAt = -1;         // seconds of real time: a button, or the ground beside it
    float _darkness = 0, _size = 0; // 0 to 1: there is none yet, or all of it
    TimeManager::Request _slowness;

    Ref<UITooltipPanel> _tooltip;
    int _tooltipNumber = -1; // of the words that are shown
    std::optional<UITooltipPanel::Side> _wantedSide;
};
