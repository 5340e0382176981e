/*
 * Builds message boxes from templates, fits them to their texts and shows them one after another.
 * A box is made, given its buttons and then either shown or put in the queue that all boxes share.
 * A click runs the button's action and destroys the box; being disabled is what brings up the next
 * one, so closing and losing the window take the same path. Boxes beside another are shown at once
 * and never become the current one.
 */
#include "ui/framework/MessageBox.h"

#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Log.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIToggle.h"
#include "ui/framework/input/ControllerManager.h"

#include <cmath>

COMPONENT(MessageBox);

namespace
{
constexpr int LeastWidth = 320, LeastHeight = 120; // base pixels

// A bare name is looked up under "UI/", so "coin" becomes "UI/coin"; a name that holds a slash is
// taken as it is.
SerializedSprite IconOf(const std::string& name)
{
    return SerializedSprite(name.find('/') == name.npos ? "UI/" + name : name);
}
} // namespace

void MessageBox::Describe(Fields& field)
{
    field("box", &MessageBox::_box);
    field("frame", &MessageBox::_frame);
    field("message", &MessageBox::_messageText);
    field("iconText", &MessageBox::_iconText);
    field("note", &MessageBox::_noteText);
    field("icon", &MessageBox::_iconSprite);
    field("rim", &MessageBox::_rim);
    field("buttons", &MessageBox::_buttons);
    field("toggle", &MessageBox::_toggleButton);
    field("toggleText", &MessageBox::_toggleText);
    field("finalScale", &MessageBox::_finalScale);
}

void MessageBox::Awake()
{
    // The height and the button places must be noted before anything is resized, because ResizeTo
    // measures from them.
    _authoredHeight = _frame->Size().Y;
    // The index serves as Button and as the place in _buttonHeights, so the template must list its
    // buttons in the order of the enum, and no more than ButtonCount.
    for (std::size_t i = 0; i < _buttons.size(); ++i)
        if (UIButton* button = _buttons[i].Get())
        {
            _buttonHeights[i] = button->GetTransform().LocalPosition().Y;
            button->Clicked.Add(this, [this, i] { Close(static_cast<Button>(i)); });
        }
    // The action is looked up at each toggle, since it is set only after the box has been made.
    if (_toggleButton)
        _toggleButton->Toggled.Add(this, [this](bool isOn) {
            if (_toggleAction)
                _toggleAction(isOn);
        });
}

// ------------------------------------------------------------------------------------- making

MessageBox& MessageBox::Make(std::string_view name, const std::string& message, Object& parent)
{
    MessageBox* box = Spawn<MessageBox>(name, parent);
    if (!box)
        throw std::runtime_error("there is no message box " + std::string(name));
    box->_messageText->SetText(message);
    box->FitMessage();
    return *box;
}

void MessageBox::Enqueue(MessageBox& box)
{
    if (_currentMessageBox)
    {
        // Turning it off doesn't destroy it: _isShown is still false, and OnDisable leaves such a
        // box alone.
        box.GetObject().SetActive(false);
        _messageBoxQueue.push_back(&box);
        return;
    }
    _currentMessageBox = &box;
    box.Show();
}

void MessageBox::SetButton(Button button, const std::string& text, Action action)
{
    // Boxes with one button and with two share a template, so a button is turned on when it gets
    // its text and action. TryHandleBack goes by this too.
    _buttons[static_cast<std::size_t>(button)]->GetObject().SetActive(true);
    _buttons[static_cast<std::size_t>(button)]->SetText(text);
    _buttonActions[button] = std::move(action);
}

MessageBox& MessageBox::CreateMessageBox(const std::string& message, Object& parent,
                                         const std::string& button1Message, Action button1Action)
{
    MessageBox& box = Make("MessageBox", message, parent);
    box.SetButton(Center, button1Message, std::move(button1Action));
    Enqueue(box);
    return box;
}

MessageBox& MessageBox::CreateMessageBox(const std::string& message, Object& parent,
                                         const std::string& button1Message, Action button1Action,
                                         const std::string& button2Message, Action button2Action,
                                         bool isBig)
{
    MessageBox& box = Make(isBig ? "MessageBoxBig" : "MessageBox", message, parent);
    box.SetButton(Left, button1Message, std::move(button1Action));
    box.SetButton(Right, button2Message, std::move(button2Action));
    Enqueue(box);
    return box;
}

MessageBox& MessageBox::CreateMessageBoxWithIcon(const std::string& message, Object& parent,
                                                 const std::string& iconDesc,
                                                 const std::string& iconSpriteName,
                                                 const RewardContents& reward, Action button1Action,
                                                 bool isBeside)
{
    MessageBox& box = Make("MessageBoxWithIcon", message, parent);
    box.SetButton(Center, "@UI_Continue", std::move(button1Action));
    // "Sword\nSharp" gives 5, hence "Sword" and "Sharp". Without a line break the end of the text
    // is taken, and the note stays empty; the second min is needed because substr throws when it
    // starts beyond the end.
    const std::size_t nameEnd = std::min(iconDesc.find('\n'), iconDesc.size());
    box._iconText->SetText(iconDesc.substr(0, nameEnd));
    box._noteText->SetText(iconDesc.substr(std::min(nameEnd + 1, iconDesc.size())));
    box.FitNote();
    box._iconSprite->SetSprite(IconOf(iconSpriteName));
    box.FitIcon();
    box._rim->SetSprite(SerializedSprite(Format("UI/slot_{0}", reward.Rarity)));
    if (auto* icon = box._iconSprite->GetObject().GetComponent<RewardDifficultyButton>())
        icon->Contents = reward;
    if (!isBeside)
        Enqueue(box);
    else
    {
        // _currentMessageBox stays as it is, so closing this box doesn't move the queue on while
        // another is being shown. The template must have a child named Cover.
        box.GetObject().FindChild("Cover")->SetActive(false);
        box.Show();
    }
    return box;
}

MessageBox& MessageBox::CreateMessageBoxWithToggle(
    const std::string& message, Object& parent, const std::string& toggleMessage,
    std::function<void(bool)> toggleAction, const std::string& button1Message, Action button1Action,
    const std::string& button2Message, Action button2Action)
{
    MessageBox& box = Make("MessageBoxWithToggle", message, parent);
    box.SetButton(Left, button1Message, std::move(button1Action));
    box.SetButton(Right, button2Message, std::move(button2Action));
    box._toggleText->SetText(toggleMessage);
    box._toggleAction = std::move(toggleAction);
    Enqueue(box);
    return box;
}

// ------------------------------------------------------------------------------------- closing

void MessageBox::Clear()
{
    // The queue is emptied before the first box goes, so nothing that happens during the
    // destruction can change the list being walked. The box on show stays.
    for (const Ref<MessageBox>& box : std::exchange(_messageBoxQueue, {}))
        if (box)
            box->GetObject().Destroy();
}

void MessageBox::StayOnTop()
{
    if (!_currentMessageBox)
        return;
    _currentMessageBox->GetObject().GetComponent<UIPanel>()->TakeKeys();
    ControllerManager::Raise(_currentMessageBox->GetObject());
}

// The action may show another box. Then those that wait go on waiting.
void MessageBox::Close(Button button)
{
    // Done before the action, so that a box made by it is shown at once instead of queueing behind
    // this one.
    if (_currentMessageBox.Get() == this)
        _currentMessageBox = nullptr;
    // The action is taken out before it runs; a second click finds none and can't run it twice.
    if (const Action action = std::exchange(_buttonActions[button], {}))
        action();
    GetObject().Destroy();
}

// Also when what it stands on is put away: nobody could answer it, and those behind it would wait
// for ever.
void MessageBox::OnDisable()
{
    // The flag is cleared first, so being disabled again by the destruction below does nothing.
    if (!std::exchange(_isShown, false))
        return;
    GetObject().Destroy();
    ShowNextMessageBox();
}

// Some may have gone with their windows.
void MessageBox::ShowNextMessageBox()
{
    // Goes on until a box is really on show. An entry whose box is gone counts as empty and is
    // skipped, and so is one that Show destroys because its parent is out of sight.
    while (!_currentMessageBox && !_messageBoxQueue.empty())
    {
        _currentMessageBox = _messageBoxQueue.front();
        _messageBoxQueue.erase(_messageBoxQueue.begin());
        if (_currentMessageBox)
            _currentMessageBox->Show();
    }
}

// Several may stand side by side: the key is for whichever lies on top.
bool MessageBox::TryHandleBack()
{
    if (!GetObject().IsActive())
        return false;
    // The key is used up while the box swells, so it neither closes the box nor reaches what lies
    // behind.
    if (_isAnimating)
        return true;
    const auto isShown = [this](Button button) {
        return _buttons[static_cast<std::size_t>(button)] &&
               _buttons[static_cast<std::size_t>(button)]->GetObject().IsActive();
    };
    if (isShown(Right))
        OnClickRightButton();
    else if (isShown(Center) || _buttonActions[Center]) // another box may have its button
        OnClickCenterButton();
    return true;
}

// -------------------------------------------------------------------------------------- showing

void MessageBox::ResizeTo(int x, int y)
{
    constexpr float TextMargin = 40; // base pixels at both sides together
    if (x < LeastWidth || y < LeastHeight)
    {
        LogWarning("MessageBox: ResizeTo: parameter is too small");
        return;
    }
    const Vec2 size = {static_cast<float>(x), static_cast<float>(y)};
    _frame->SetSize(size);
    _messageText->ChangeStyle().WrapWidth = size.X - TextMargin;
    // The frame grows on both sides of its middle, so its lower edge sinks by half: from 120 to
    // 180 pixels the buttons go down by 30. Measuring from the authored places keeps repeated
    // calls from adding up.
    const float lower = (size.Y - _authoredHeight) / 2 / PixelsPerUnit;
    for (std::size_t i = 0; i < _buttons.size(); ++i)
        if (UIButton* button = _buttons[i].Get())
        {
            Transform& place = button->GetTransform();
            place.SetLocalPosition({place.LocalPosition().X, _buttonHeights[i] - lower});
        }
}

// A long message makes its box higher. Where more than buttons stands below it, it has its place.
void MessageBox::FitMessage()
{
    constexpr float RoomForButtons = 74; // base pixels, with all margins
    if (_iconText || _toggleButton)
        return;
    const Vec2 size = _frame->Size();
    // A message 100 high in a frame of 120 lacks 100 + 74 - 120 = 54, and the frame becomes 174. A
    // short message never shrinks it.
    const float missing = _messageText->Layout().Height() + RoomForButtons - size.Y;
    if (missing > 0)
        ResizeTo(static_cast<int>(size.X), static_cast<int>(std::ceil(size.Y + missing)));
}

// Icons are drawn for different places, and fill the rim all alike.
void MessageBox::FitIcon()
{
    constexpr float Size = 42; // base pixels
    // The longer side decides: 84 by 60 pixels is scaled by 0.5 to 42 by 30. An empty picture
    // keeps its scale, which avoids a division by zero.
    const Vec2 own = _iconSprite->LocalBounds().Size() * PixelsPerUnit;
    if (const float larger = std::max(own.X, own.Y); larger > 0)
        _iconSprite->SetScale(Size / larger);
}

void MessageBox::FitNote()
{
    if (!_noteText->Text().empty())
        GrowBy(_noteText->Layout().Height());
}

// The frame grows downwards, and all of it moves up again.
void MessageBox::GrowBy(float height)
{
    const auto lower = [](Transform& place, float pixels) {
        place.SetLocalPosition(place.LocalPosition() - Vec2{0, pixels / PixelsPerUnit});
    };
    // For a height of 40 the frame goes down by 20, so its upper edge stays in place within the
    // box; the button goes down by 40 and the whole box up by 20. A negative height shrinks it
    // likewise.
    _frame->SetSize(_frame->Size() + Vec2{0, height});
    lower(_frame->GetTransform(), height / 2);
    lower(_buttons[Center]->GetTransform(), height);
    lower(_box->GetTransform(), -height / 2);
}

void MessageBox::LeaveButtonToOthers()
{
    constexpr float Room = 38; // base pixels that the button takes
    constexpr float Note = 52; // that all of them keep for a note, so that they are equally high
    // FitNote has already added the note's height. A note of 20 gives 52 - 20 - 38 = -6 here, so
    // 14 in all, the same as without a note; only notes above 52 make a box higher. Each call
    // takes the room away again, so call it once.
    const float own = _noteText->Text().empty() ? 0 : _noteText->Layout().Height();
    _buttons[Center]->GetObject().SetActive(false);
    GrowBy(std::max(Note - own, 0.f) - Room);
}

void MessageBox::ShareButton(float middle)
{
    constexpr float Below = -1.5f; // units
    // Comes first because it moves both the box and the button; the place below is worked out from
    // where the box ends up.
    LeaveButtonToOthers();
    _buttons[Center]->GetObject().SetActive(true);
    // The place is given from outside the box, so the box's own position and scale are taken out:
    // middle 2.6 with the box at 0, 1.1 and scale 1.3 gives 2, -2.
    _buttons[Center]->GetTransform().SetLocalPosition(
        (Vec2{middle, Below} - _box->GetTransform().LocalPosition()) / _finalScale);
}

void MessageBox::Show()
{
    ControllerManager::Raise(GetObject());
    GetObject().SetActive(true);
    // Asked after turning it on, since a parent that is off still keeps it out of sight.
    _isShown = IsOn();
    if (_isShown)
        StartRoutine(Coroutine_Show());
    else
        GetObject().Destroy(); // what it stands on is out of sight
}

// It swells a little beyond its size, and settles.
Routine MessageBox::Coroutine_Show()
{
    constexpr float Excess = 0.05f, GrowthTime = 0.25f, SettleTime = 0.05f; // of scale; seconds
    constexpr float QuarterTurn = 1.57f;
    const auto apply = [this](float scale) { _box->GetTransform().SetLocalScale({scale, scale}); };
    _isAnimating = true;
    // Starts a fifth of the way in, so the first frame already shows a visible box. With the
    // default scale it swells to about 1.35 and settles at 1.3, in real time.
    for (float timer = GrowthTime / 5; timer < GrowthTime;)
    {
        timer = std::min(timer + Time::Real.Delta, GrowthTime);
        apply(std::sin(QuarterTurn * timer / GrowthTime) * (_finalScale + Excess));
        co_await NextFrame();
    }
    for (Passage way(Time::Real, SettleTime); way.GoesOn(); co_await NextFrame())
        apply(_finalScale + (1 - std::sin(QuarterTurn * way)) * Excess);
    // Sets the exact scale, which the last step of the loop may miss.
    apply(_finalScale);
    _isAnimating = false;
}
