#include "battle/effects/texts/TextEffect.h"

#include "battle/grid/VisualObject.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/input/IBattleView.h"

#include <numbers>

COMPONENT(TextEffect);

void TextEffect::Describe(Fields& field) { field("text", &TextEffect::_text); }

void TextEffect::Init(const std::string& message, Vec2 place, Color color, float duration)
{
    constexpr float FadeTime = 0.4f; // seconds
    _place = place;
    _text->SetColor(color);
    Start(message, duration, FadeTime);
}

void TextEffect::Init(const std::string& message, const VisualObject& speaker, float duration)
{
    constexpr float FadeTime = 1; // seconds
    _speaker = &speaker;
    _spoken.push_back(this);
    Start(message, duration, FadeTime);
}

void TextEffect::Start(const std::string& message, float duration, float fadeTime)
{
    _text->SetText(message);
    _duration = duration;
    _fadeTime = fadeTime;
    Place();
}

void TextEffect::Place()
{
    constexpr Vec2 OverHead = {0, 0.24f}; // units
    if (_speaker)
        _place = _speaker->Position() + OverHead;
    const Ref<IBattleView> view = IBattleView::Present;
    if (!view)
        return;
    GetTransform().SetPosition(view->FieldToInterface(_place) + WayAfter(_age));
    if (!_speaker)
        return;
    // He may be anywhere, but he wants to be read, also beside the news of the next wave.
    constexpr Vec2 News = {0, -0.75f}, SizeOfNews = {2.2f, 0.7f}; // units, from the upper edge
    constexpr Vec2 Margin = {0.14f, 0.08f}; // keys stand out from the bell's column and the belt
    const Rect own = _text->Bounds();
    GetTransform().SetPosition(Position() +
                               view->WayIntoView({own.Min - Margin, own.Max + Margin}));
    const Camera* camera = Camera::Showing(GetObject());
    const Rect screen = camera ? camera->VisibleArea() : Rect{};
    constexpr Vec2 Bell = {0.96f, 1.2f}; // units of the lower right corner, with what is beside it
    constexpr Vec2 Hero = {0.55f, 1.8f}; // and of the upper left one, with what is above him
    if (const Rect words = _text->Bounds(); camera && words.Min.Y < screen.Min.Y + Bell.Y)
        GetTransform().SetPosition(Position() -
                                   Vec2{std::max(words.Max.X - (screen.Max.X - Bell.X), 0.0f), 0});
    else if (camera && words.Max.Y > screen.Max.Y - Hero.Y)
        GetTransform().SetPosition(Position() +
                                   Vec2{std::max(screen.Min.X + Hero.X - words.Min.X, 0.0f), 0});
    // Who speaks later stands above, or below where the news has the upper place.
    constexpr float Gap = 0.03f; // units
    const auto avoid = [this](const Rect& taken, bool isBelow) {
        const Rect words = _text->Bounds();
        if (words.Meets(taken))
            GetTransform().SetPosition(Position() + Vec2{0, isBelow
                                                                ? taken.Min.Y - words.Max.Y - Gap
                                                                : taken.Max.Y - words.Min.Y + Gap});
        return words.Meets(taken);
    };
    const auto avoidOthers = [&](bool isBelow) {
        for (const TextEffect* other : _spoken)
        {
            if (other == this)
                break;
            avoid(other->_text->Bounds(), isBelow);
        }
    };
    avoidOthers(false);
    if (!camera)
        return;
    constexpr Vec2 Counts = {1.12f, 1.2f}, Commands = {1.45f, 0.95f}; // units of the upper corners
    const float top = screen.Max.Y;
    bool isLower = false;
    for (const Rect& taken : {Rect::Around(Vec2{screen.Centre().X, top} + News, SizeOfNews),
                              Rect{{screen.Min.X, top - Counts.Y}, {screen.Min.X + Counts.X, top}},
                              Rect{screen.Max - Commands, screen.Max}})
        isLower |= avoid(taken, true);
    if (isLower)
        avoidOthers(true);
}

void TextEffect::LateUpdate()
{
    _age += Time::Real.Delta;
    Place();
    // One that stood for long goes before it has faded wholly.
    const float fading = SinceRenewed() - _duration;
    if (fading > _fadeTime)
        GetObject().Destroy();
    else if (fading > 0)
        _text->SetAlpha(1 - std::sin(std::min(fading / std::max(_duration, 0.01f), 1.f) *
                                     std::numbers::pi_v<float> / 2));
}

void TextEffect::Renew()
{
    _renewed = _age;
    _text->SetAlpha(1);
}

Vec2 TextEffect::WayAfter(float seconds) const
{
    constexpr float RiseTime = 0.6f, Height = 0.12f; // seconds, units
    return _speaker ? Vec2{} : Vec2{0, Height * std::min(seconds / RiseTime, 1.f)};
}
