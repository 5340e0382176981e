// Asks or tells the player something. One box is shown at a time; the others wait in a queue. One
// whose window is put away has ended, whether it was answered or not.
#pragma once

#include "ui/framework/input/IControllerWindow.h"
#include "ui/framework/widgets/RewardDifficultyButton.h"

#include <array>

class SizedSprite;
class Sprite;
class TextMesh;
class UIButton;
class UIToggle;

class MessageBox : public Component, public IControllerWindow
{
public:
    using Action = std::function<void()>;

    // Texts may be keys. A box becomes a child of `parent`.
    static MessageBox& CreateMessageBox(const std::string& message, Object& parent,
                                        const std::string& button1Message, Action button1Action);
    // The back key presses the second button.
    static MessageBox& CreateMessageBox(const std::string& message, Object& parent,
                                        const std::string& button1Message, Action button1Action,
                                        const std::string& button2Message, Action button2Action,
                                        bool isBig = false);
    // The first line of `iconDesc` names the icon, what follows explains it. One that comes beside
    // another doesn't wait for it.
    static MessageBox& CreateMessageBoxWithIcon(const std::string& message, Object& parent,
                                                const std::string& iconDesc,
                                                const std::string& iconSpriteName,
                                                const RewardContents& reward, Action button1Action,
                                                bool isBeside = false);
    static MessageBox& CreateMessageBoxWithToggle(
        const std::string& message, Object& parent, const std::string& toggleMessage,
        std::function<void(bool)> toggleAction, const std::string& button1Message,
        Action button1Action, const std::string& button2Message, Action button2Action);

    static MessageBox* CurrentMessageBox() { return _currentMessageBox.Get(); }
    static void Clear(); // those that wait; a change of scene calls it
    // By what comes up while the player is asked something, and mustn't lie over that.
    static void StayOnTop();

    void OnClickCenterButton() { Close(Center); }
    void OnClickLeftButton() { Close(Left); }
    void OnClickRightButton() { Close(Right); }
    bool TryHandleBack() override;
    bool IsAnimating() const override { return _isAnimating; }

    void ResizeTo(int x, int y); // base pixels, at least 320 × 120
    // Of several boxes with icons side by side, one has the button for all, in the middle below.
    void LeaveButtonToOthers();
    void ShareButton(float middle); // units from this box

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void OnDisable() override;

private:
    enum Button { Center, Left, Right, ButtonCount };

    static MessageBox& Make(std::string_view name, const std::string& message, Object& parent);
    static void Enqueue(MessageBox& box); // or make it the current one
    static void ShowNextMessageBox();
    void SetButton(Button button, const std::string& text, Action action);
    void Show();
    void Close(Button button);
    void FitMessage();
    void FitIcon();
    void FitNote();
    void GrowBy(float height); // base pixels

    Routine Coroutine_Show();

    // Given by the template. What a kind of box doesn't have is none.
    Ref<Object> _box;
    Ref<SizedSprite> _frame;
    Ref<TextMesh> _messageText, _iconText, _noteText;
    Ref<Sprite> _iconSprite, _rim;
    std::vector<Ref<UIButton>> _buttons; // in the middle, left and right
    Ref<UIToggle> _toggleButton;
    Ref<TextMesh> _toggleText;
    float _finalScale = 1.3f;

    std::array<Action, ButtonCount> _buttonActions;
    std::array<float, ButtonCount> _buttonHeights{}; // units, as authored
    float _authoredHeight = 0;                       // base pixels
    std::function<void(bool)> _toggleAction;
    bool _isShown = false; // else it waits for its turn
    bool _isAnimating = false;

    static inline std::vector<Ref<MessageBox>> _messageBoxQueue;
    static inline Ref<MessageBox> _currentMessageBox;
};
