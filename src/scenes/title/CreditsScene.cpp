/*
 * Scrolls the credits upwards and then returns to the title. Start puts the text together and
 * begins a routine, which lifts the black cover and ends the scene after a time. Meanwhile Update
 * moves the text from the first frame on, recolours the handle and watches for a wish to leave.
 * Both go by real time.
 */
#include "data/texts/TextManager.h"
#include "engine/input/Input.h"
#include "engine/math/Looks.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "engine/storage/Resources.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/transitions/SceneTransition.h"

// Names and licences read the same everywhere. Whatever else is said stands there by its key.
static std::string Credits()
{
    std::string text = Resources::Read("credits.txt").value_or("");
    // A key reaches from '@' to the next '^' or line break. If neither follows, length becomes
    // huge, and substr and replace cut it to what is left of the text.
    for (auto at = text.find('@'); at != text.npos; at = text.find('@', at))
    {
        const auto length = text.find_first_of("^\n", at) - at;
        const std::string said = TextManager::GetLocalizedText(text.substr(at, length));
        text.replace(at, length, said);
        // Goes on behind what was put in. An '@' in there would otherwise be taken for a key
        // again, perhaps without end.
        at += said.size();
    }
    return text;
}

// Tells who made all this, line by line, until somebody has seen enough.
class CreditsScene : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override
    {
        _text->SetText(Credits());
        StartRoutine(Coroutine_FadeIn());
    }

    void Update() override
    {
        constexpr std::string_view Parts[] = {"33", "44", "55", "66", "77", "88",
                                              "99", "AA", "BB", "CC", "DD", "EE"};
        std::string color = "^C";
        // Three pairs and the fixed FF make eight digits after ^C, such as ^C33AAEEFF.
        for (int part = 0; part < 3; ++part)
            color += Looks::Random().Item(Parts);
        _handle->SetText(color + "FFMarrowby");

        // The lower edge of the text, which comes to rest at 0. From -6 that takes 6 / 0.15 = 40
        // seconds.
        const float lastLine = _text->Position().Y + _text->LocalBounds().Min.Y;
        if (lastLine < 0) // it stays in the middle
            _text->GetTransform().Move({0, _scrollingSpeed * Time::Real.Delta});
        if (BackNavigationInput::TryConsumePressedThisFrame() ||
            Input::IsReleased(PointerButton::Left))
            SceneTransition::Transition(GetObject().GetWorld(), "Title");
    }

private:
    Routine Coroutine_FadeIn()
    {
        co_await RealSeconds(0.3);
        for (float alpha = 1; alpha > 0; alpha -= Time::Real.Delta)
        {
            _screen->SetColor({0, 0, 0, alpha});
            co_await NextFrame();
        }
        // The loop ends without drawing the step that reaches 0, so the last trace of black goes
        // here.
        _screen->SetColor({0, 0, 0, 0});
        co_await RealSeconds(_longest);
        SceneTransition::Transition(GetObject().GetWorld(), "Title");
    }

    Ref<TextMesh> _text;
    Ref<TextMesh> _handle;         // of the author, in ever other colours
    Ref<Sprite> _screen;           // black, over all
    float _scrollingSpeed = 0.15f; // units a second
    // Counted from the end of the fade. Some 101 seconds have then passed, enough for about 15
    // units at the default speed; a longer text needs more.
    float _longest = 100;          // seconds
};
COMPONENT(CreditsScene, Component, _text, _handle, _screen, _scrollingSpeed, _longest);
