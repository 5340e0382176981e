/*
 * Reads the input anew each frame and writes it into rows and texts. Typing is switched on in
 * Start and off again in OnDisable, so that it does not outlast the page. Pressed keys, wheel and
 * typed text gather in fields from frame to frame, whereas touches and held buttons are shown from
 * the present state alone.
 */
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/input/WindowEvents.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"

// Shows keys, pointer, wheel and touches as they arrive.
class GalleryKeys : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;
    void OnDisable() override;

private:
    void ShowKeys();
    void ShowPointer();
    void ShowTouches();

    Ref<UILayoutGroup> _keys;    // the last ones, the newest first; held ones are bright
    Ref<UILayoutGroup> _touches; // a ring for each
    Ref<TextMesh> _pointer, _typed;
    std::vector<KeyCode> _pressed;
    std::string _text;
    float _wheel = 0;
};

COMPONENT(GalleryKeys, Component, _keys, _touches, _pointer, _typed);

void GalleryKeys::Start() { SetTyping(true); }
void GalleryKeys::OnDisable() { SetTyping(false); }

void GalleryKeys::Update()
{
    ShowKeys();
    ShowPointer();
    ShowTouches();
}

void GalleryKeys::ShowKeys()
{
    constexpr std::size_t Most = 6;
    if (const KeyCode key = Input::PressedKey(); key != KeyCode::None)
    {
        // A key pressed again gets a second entry, and both are bright while it is held. Past six
        // entries, the oldest falls off the end.
        _pressed.insert(_pressed.begin(), key);
        _pressed.resize(std::min(_pressed.size(), Most));
        _keys->SetRowCount(static_cast<int>(_pressed.size()));
    }
    // Done each frame and not only after a press, because the brightness must follow the release
    // of a key.
    for (std::size_t i = 0; i < _pressed.size(); ++i)
    {
        Object& row = _keys->Row(static_cast<int>(i));
        auto& label = *row.GetInChildren<TextMesh>();
        label.SetText(LabelOf(_pressed[i]));
        auto& cap = *row.GetInChildren<SlicedSprite>();
        // The text has to be set before this, as the cap is measured from it. A label 10 wide gets
        // the least width of 36, one 50 wide gets 66.
        cap.SetSize({std::max(36.f, label.Layout().Width() + 16), 36});
        cap.SetAlpha(Input::IsHeld(_pressed[i]) ? 1 : 0.55f);
    }
}

void GalleryKeys::ShowPointer()
{
    // A running sum, so the text shows where the wheel has got to and not just its latest turn.
    _wheel += Input::Wheel();
    std::string buttons;
    for (int i = 0; i < static_cast<int>(PointerButton::Count); ++i)
        if (const auto button = static_cast<PointerButton>(i); Input::IsHeld(button))
            buttons += Format(" ^Cffcf5cff{0}^R", NameOf(button));
    const auto place = Input::PointerPosition();
    _pointer->SetText(
        place ? Format("{0:F0}, {1:F0}{2}\nWheel {3:F0}", place->X, place->Y, buttons, _wheel)
              : "Outside the window");

    constexpr std::size_t MostLetters = 40;
    _text += Input::TypedText();
    // The text is dropped as a whole, by Backspace as well as by length. The length is in bytes,
    // so letters that take several reach the limit sooner.
    if (Input::IsPressed(KeyCode::Backspace) || _text.size() > MostLetters)
        _text.clear();
    _typed->SetText(_text.empty() ? "Type something" : _text);
}

void GalleryKeys::ShowTouches()
{
    const auto& touches = Input::Touches();
    // Sets the rows before they are filled, so that each touch has a ring and a lifted finger
    // loses its own.
    _touches->SetRowCount(static_cast<int>(touches.size()));
    const Camera& camera = *Camera::InOrder(GetObject().GetWorld()).back();
    for (std::size_t i = 0; i < touches.size(); ++i)
    {
        Object& ring = _touches->Row(static_cast<int>(i));
        // The ring goes to the finger's place in the world, whatever place the group gave its row.
        ring.GetTransform().SetPosition(camera.ScreenToWorld(touches[i].Position));
        ring.GetInChildren<TextMesh>()->SetText(std::to_string(touches[i].Finger));
    }
}
