// Round buttons in a ring about something on the field, which stays in its middle. All else is
// darkened, and the battle runs slowly as long as it is open.
//
// Its buttons stand on the screen from the first moment and stay there: at the edge the ring is
// pushed inwards, and if the view moves, that brings its middle back to where it belongs.
#pragma once

#include "battle/control/TimeManager.h"
#include "engine/sprites/SerializedSprite.h"
#include "ui/battle/field/FieldTool.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/tooltips/texts/TooltipText.h"

#include <optional>
#include <vector>

class MoveCommandButtons;
class Renderer;
class UISlot;

class RingMenu : public FieldTool
{
public:
    bool IsOpen() const override { return _isOpen && HasTarget(); }
    void Close() override; // it shrinks, and may be opened again meanwhile
    bool TakeTap(Vec2 place, TileBase* tile) override;
    bool TakeCommand(const GameInputManager::Command& command) override;

    static void Describe(Fields& field);

protected:
    // Whoever opens adds the buttons anew.
    enum class View { MovesIfLiked, Rests }; // at the edge of the screen
    void Open(View view = View::MovesIfLiked);
    void ClearButtons();
    enum class Stand { OnRing, BesideIt };
    UISlot& AddButton(Vec2 at, const std::string& icon, Stand = Stand::OnRing); // at base pixels
    UISlot& Button(std::size_t index) const { return *_buttons[index]; }
    std::size_t ButtonCount() const { return _used; }
    void MakeRoom(Vec2 at); // for something else there, in units from the middle
    // Familiar and hero, if they can be sent there: so far from the middle, towards that of the
    // screen, where there is more room. Returns where; base pixels, below 0 to the left.
    float ShowCompany(TileBase& tile, float distance);
    void HideCompany();
    // How far buttons in an area must move, in units, so that they are seen on the screen, above
    // the belt. It is seen from the place on the field.
    Vec2 WayOntoScreen(const Rect& middles) const;

    // Beside the ring, as long as it is open. None: where no companions stand.
    void Explain(const TooltipText& words, std::optional<UITooltipPanel::Side> side = {});
    void StopExplaining();
    Rect Area() const; // of all its buttons, on the screen
    virtual Rect AreaBesideWords() const { return Area(); }

    // Whatever sells or costs gold is done by the second press: the first one only explains it, and
    // that it is done next, if it can be done at all.
    bool IsPressedAgain(std::size_t button, bool canBeDone = true);
    std::optional<std::size_t> PressedButton() const { return _pressed; }
    void ExplainChoice(std::size_t button, TooltipText words,
                       std::optional<UITooltipPanel::Side> side = {});

    virtual Vec2 Place() const = 0;     // of the field
    virtual bool HasTarget() const = 0; // without one it closes
    virtual void OnPressed(std::size_t button) = 0;
    virtual void OnPointed(std::size_t /*button*/, bool /*isOver*/) {}
    virtual void OnClosed() {}

    void Awake() override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    void SetOpen(bool isOpen);
    bool IsDoubleClick() const;
    void Follow();
    UITooltipPanel::Side SideOfWords() const;
    void Animate();

    Ref<Object> _ring;   // parent of the buttons
    Ref<Renderer> _line; // that joins them
    Ref<Renderer> _cover;
    Ref<MoveCommandButtons> _company; // none: nobody is sent from here

    std::vector<Ref<UISlot>> _buttons; // used again at each opening
    std::size_t _used = 0;
    float _reach = 0;                    // units from the middle to the farthest button
    Rect _extent = {};                   // of all their middles, seen from there
    std::optional<std::size_t> _pressed; // once; its next press counts
    bool _canBeDone = false;             // what that one is for
    SerializedSprite _faceBefore;        // of that one
    bool _isOpen = false;
    double _changeTime = 0;         // seconds of real time: it has opened or closed
    std::optional<Vec2> _changedAt; // pixels: the pointer then
    float _darkness = 0, _size = 0; // 0 to 1: there is none yet, or all of it
    TimeManager::Request _slowness;

    Ref<UITooltipPanel> _tooltip;
    int _tooltipNumber = -1; // of the words that are shown
    std::optional<UITooltipPanel::Side> _wantedSide;
};
