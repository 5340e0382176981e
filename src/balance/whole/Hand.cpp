/*
 * Turns waiting, scripts and clicks into single frames of the real game. All of them end up in
 * Frame, which throws once the game has stopped; callers rely on that to get out of whatever they
 * were doing. A click first looks for a spot where its item is uppermost, then goes through a
 * script like any other input.
 */
#include "balance/whole/Hand.h"

#include "engine/core/Format.h"
#include "engine/render/Camera.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPointer.h"

#include <ctime>

void Hand::Frame(double seconds)
{
    const std::clock_t before = std::clock();
    _game.Frame(seconds);
    if (!_game.IsRunning())
        throw std::runtime_error("the game was left");
    // Processor time, so that a busy machine doesn't make a frame look longer than it was.
    const double taken = static_cast<double>(std::clock() - before) / CLOCKS_PER_SEC;
    if (taken > _longest.Seconds)
        _longest = {taken, _game.GetWorld().SceneName()};
    if (++_frames % FramesPerPicture == 0)
        _game.GetWorld().Drawing.Raise();
}

void Hand::Wait(double seconds, double frame)
{
    // Whole frames only: 1 second in frames of 0.3 takes 4 of them, thus 1.2 seconds.
    for (double passed = 0; passed < seconds; passed += frame)
        Frame(frame);
}

void Hand::Play(const std::string& text)
{
    Script script("play", text);
    while (script.Step(_game.GetWorld(), Options::FixedFrame))
        Frame(Options::FixedFrame);
}

void Hand::ClickAt(Vec2 pixel) { Play(Format("click {0:0} {1:0}", pixel.X, pixel.Y)); }

// In its middle, or where it looks out from below others.
std::optional<Vec2> Hand::FindPlaceOn(const UIItem& item) const
{
    constexpr Vec2 Places[] = {
        {0.5f, 0.5f}, {0.1f, 0.5f}, {0.9f, 0.5f}, {0.1f, 0.8f}, {0.5f, 0.9f}};
    for (const HitArea* area : item.GetObject().GetAllInChildren<HitArea>())
        for (const Vec2 share : Places)
        {
            const Camera* camera = Camera::Showing(area->GetObject());
            // An item may have others below it, whose areas are found here too.
            if (!camera || area->Item() != &item)
                continue;
            const Rect all = area->Area();
            // An area from 100 to 300 with a share of 0.1 is tried at 120.
            const Vec2 pixel =
                camera->WorldToScreen(area->GetTransform().ToWorld(all.Min + all.Size() * share));
            if (const HitArea* top = UIPointer::TopmostAt(_game.GetWorld(), pixel);
                top && top->Item() == &item)
                return pixel;
        }
    return {};
}

bool Hand::Click(const UIItem& item)
{
    const auto* button = dynamic_cast<const UIButton*>(&item);
    const auto place = FindPlaceOn(item);
    if (!place || (button && !button->IsInteractable()))
        return false;
    ClickAt(*place);
    return true;
}

bool Hand::Click(std::string_view path)
{
    const Object* found = Find(path);
    const auto* item = found ? found->GetInChildren<UIItem>() : nullptr;
    return item && Click(*item);
}
