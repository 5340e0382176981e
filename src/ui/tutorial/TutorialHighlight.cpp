/*
 * Darkens the screen around the places a step points at, frames them, and hands its words to the
 * message box. Init takes the task and runs LateUpdate once at once. Each LateUpdate asks the
 * finder for the places, cuts them as holes into the hit area, and sets frames, arrow and message
 * by them. Draw works from the same _places, so they must be found before it runs. _age drives the
 * waves, the swing of the arrow and the fading in of the dark.
 */
#include "ui/tutorial/TutorialHighlight.h"

#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIPanel.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/tutorial/TutorialMessageBox.h"

#include <algorithm>
#include <cmath>

COMPONENT(TutorialHighlight, Renderer, _arrow, _mark, _message, _fill);

namespace
{
constexpr float WaveSeconds = 1, WaveInterval = 0.25f;
// One wave starts every quarter of a second and lasts a whole one, so 4 are under way at a time.
// With the frame that stands, each place takes 5 frames.
constexpr int Waves = static_cast<int>(WaveSeconds / WaveInterval);
constexpr float QuarterTurn = 1.5707963f;

// How far a wave goes: small places send it farther.
float WaveScale(Vec2 pixels)
{
    // The larger side counts, held between 32 and 96 pixels: at 64 it is halfway, and the wave
    // grows to 1.35 times the size.
    constexpr float Small = 32, Large = 96, Far = 1.5f, Near = 1.2f;
    const float size = std::clamp(std::max(pixels.X, pixels.Y), Small, Large);
    return Lerp(Far, Near, (size - Small) / (Large - Small));
}
} // namespace

void TutorialHighlight::Init(Task task)
{
    _task = std::move(task);
    const bool isInTheWay = _task.HasCover != Cover::None;
    // With Cover::None both the hit area and the panel are off, so clicks go on to what lies
    // below. Cover::Clear keeps them on and leaves out only the darkness.
    GetObject().GetComponent<HitArea>()->SetEnabled(isInTheWay);
    GetObject().GetComponent<UIPanel>()->SetEnabled(isInTheWay);
    if (isInTheWay)
        ControllerManager::Raise(GetObject());
    _message->Init(_task.Text, _task.Spot, _task.OnSkip, !isInTheWay);
    const Rect point = Rect::Around({}, {0.1f, 0.1f});
    _mark->SetArea(point);
    _mark->SetHoles({point});
    // Finds the places now, so that the highlight needn't wait for its next turn to stand right.
    LateUpdate();
}

// Where there is no way round it, the key still leads to the menu.
bool TutorialHighlight::TryHandleBack()
{
    if (!_task.OnSkip)
        return false;
    _task.OnSkip();
    return true;
}

// ----------------------------------------------------------------------------------- each frame

void TutorialHighlight::LateUpdate()
{
    _age += Time::Real.Delta;
    _places = _task.Find ? _task.Find() : Places{};
    const Vec2 own = Position();
    std::vector<Rect> holes;
    // Places come in coordinates of the world, while the hit area counts from this object: hence
    // the shift back by its own position.
    for (const Rect& place : _places.Lit)
        holes.push_back(place.Moved(-own));
    auto& area = *GetObject().GetComponent<HitArea>();
    area.SetArea(LocalBounds());
    area.SetHoles(std::move(holes));

    // The new words are kept as the task's text, so they are said once and not again in each
    // frame. Empty words leave the last text standing.
    if (!_places.Words.empty() && _places.Words != _task.Text)
        _message->Say(_task.Text = _places.Words);
    ShowFrames();
    bool isPointing = _places.Marked || !_places.Lit.empty();
    const Camera* camera = Camera::Showing(GetObject());
    if (_task.HasCover == Cover::None && isPointing && camera) // nor at what isn't seen
        isPointing = camera->VisibleArea().Contains(
            (_places.Marked ? *_places.Marked : _places.Lit.front()).Centre());
    _arrow->SetActive(isPointing);
    _mark->GetObject().SetActive(isPointing);
    if (isPointing)
        PointAt(_places.Marked ? *_places.Marked : _places.Lit.front());
    if (_task.HasCover == Cover::None) // nothing to point at, nothing to say
        _message->GetObject().SetActive(isPointing && !_task.Text.empty());
    // Comes after the message was switched on or off, since a message that is off isn't moved.
    _message->KeepClearOf(_places.Lit);
}

void TutorialHighlight::ShowFrames()
{
    const std::vector<Rect> framed = _places.Marked ? std::vector{*_places.Marked} : _places.Lit;
    // Frames are added when places need more and are never taken away; those left over are
    // switched off below.
    while (_frames.size() < framed.size() * (1 + Waves))
        _frames.push_back(Spawn<SlicedSprite>("TutorialFrame", GetObject()));
    for (std::size_t i = 0; i < _frames.size(); ++i)
    {
        SlicedSprite& frame = *_frames[i];
        // Frames lie in groups of 5 for each place, the standing one first: frame 7 is wave 2 of
        // place 1.
        const std::size_t place = i / (1 + Waves), wave = i % (1 + Waves);
        // Each wave starts a quarter second after the one before it: wave 2 stays hidden until
        // _age reaches 0.5.
        const float begun = _age - static_cast<float>(wave) * WaveInterval;
        frame.GetObject().SetActive(place < framed.size() && (wave == 0 || begun >= 0));
        if (!frame.GetObject().IsSelfActive())
            continue;
        const Vec2 pixels = framed[place].Size() * PixelsPerUnit;
        // A quarter of a sine: the wave starts fast and slows down as it fades. Halfway through
        // its second it has gone 0.71 of the way and has 0.29 of its alpha left. The standing
        // frame stays at 0, in full size and strength.
        const float way =
            wave == 0 ? 0 : std::sin(std::fmod(begun, WaveSeconds) / WaveSeconds * QuarterTurn);
        frame.GetTransform().SetPosition(framed[place].Centre());
        frame.GetTransform().SetLocalScale(Lerp(1, WaveScale(pixels), way));
        frame.SetSize(pixels);
        frame.SetAlpha(1 - way);
    }
}

// From above, or from below where there is no room.
void TutorialHighlight::PointAt(const Rect& place)
{
    constexpr float Away = 0.2f, Swing = 0.04f, Height = 0.4f; // units
    constexpr float Pace = 5;                                  // radians a second
    const Camera* camera = Camera::Showing(GetObject());
    // The arrow needs 0.4 units over the place: with the upper edge of the view at 5, a place that
    // ends at 4.7 gets it from below.
    const bool isAbove =
        !_places.IsArrowBelow && (!camera || place.Max.Y + Height < camera->VisibleArea().Max.Y);
    const float away = Away + Swing * std::sin(_age * Pace);
    _arrow->GetTransform().SetPosition(
        {place.Centre().X, isAbove ? place.Max.Y + away : place.Min.Y - away});
    _arrow->GetTransform().SetRotation(isAbove ? 180 : 0);
    _mark->GetTransform().SetPosition(place.Centre());
}

// -------------------------------------------------------------------------------------- darkness

Rect TutorialHighlight::LocalBounds() const { return Rect::Around({}, {20, 20}); } // any screen

// Cut along all edges of the places, the screen falls into cells that are either lit or dark.
void TutorialHighlight::Draw(Canvas& canvas)
{
    constexpr float Darkness = 0.45f, FadeIn = 0.25f; // seconds
    if (_task.HasCover != Cover::Dark || _places.IsDarkEnough)
        return;
    const Rect screen = LocalBounds().Moved(Position());
    std::vector<Rect> bright = _places.Lit;
    bright.insert(bright.end(), _places.Readable.begin(), _places.Readable.end());
    std::vector<float> columns = {screen.Min.X, screen.Max.X}, rows = {screen.Min.Y, screen.Max.Y};
    for (const Rect& place : bright)
    {
        // One place inside the screen gives 4 columns of edges and 4 rows, so 9 cells, and the one
        // in the middle stays lit.
        columns.insert(columns.end(), {place.Min.X, place.Max.X});
        rows.insert(rows.end(), {place.Min.Y, place.Max.Y});
    }
    std::ranges::sort(columns);
    std::ranges::sort(rows);
    const Color night = GetColor().WithAlpha(Darkness * std::min(_age / FadeIn, 1.f));
    // A single point of the white sprite is stretched over the whole quad, so that it is filled
    // evenly.
    const Vec2 white = _fill.Frame().Uv.Centre();
    Use(canvas, *_fill.Frame().Page);
    for (std::size_t x = 1; x < columns.size(); ++x)
        for (std::size_t y = 1; y < rows.size(); ++y)
        {
            const Rect cell = {{columns[x - 1], rows[y - 1]}, {columns[x], rows[y]}};
            // No edge runs through a cell, so its middle speaks for all of it. As each cell is
            // drawn once at most, places that overlap do no harm.
            const auto isLit = [middle = cell.Centre()](const Rect& place) {
                return place.Contains(middle);
            };
            // Edges that coincide leave cells without any size between them; these are passed
            // over.
            if (!cell.IsEmpty() && std::ranges::none_of(bright, isLit))
                canvas.AddQuad(Affine{}, cell, Rect{white, white}, night);
        }
}
