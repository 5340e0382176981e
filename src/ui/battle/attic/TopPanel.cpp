/*
 * Shows a title, a description and an optional count, then takes them away by itself. SetInfo
 * fills in the texts and sets a two-second timer; LateUpdate runs it down, slides the panel and
 * switches it off once it is fully hidden. Another SetInfo renews the timer but keeps _shown, so a
 * visible panel doesn't slide in again.
 */
#include "ui/battle/attic/TopPanel.h"

#include "engine/core/Format.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"

#include <cmath>

COMPONENT(TopPanel, Component, _panel, _name, _level, _state, _progress, _frame);

// It covers no more of the field than it has to tell.
void TopPanel::FitHeight()
{
    constexpr float OneLine = 20, Line = 12.5f; // base pixels
    const bool hasThird = _progress->GetObject().IsSelfActive() || !_state->Text().empty();
    const bool hasSecond = hasThird || !_level->Text().empty();
    // Each bool counts as 0 or 1: a title alone gives 20, a description makes it 32.5, and a count
    // 45 even without a description.
    const float height = OneLine + Line * static_cast<float>(hasSecond + hasThird);
    _frame->SetSize({_frame->Size().X, height});
}

void TopPanel::SetInfo(std::string title, std::string description, int count, int maxCount)
{
    _visibleTime = 2;
    _panel->SetActive(true);
    _name->SetText(std::move(title));
    _level->SetText(std::move(description));
    const bool isCounted = maxCount > 0;
    _state->SetText(isCounted ? Format("{0} / {1}", count, maxCount) : "");
    _progress->GetObject().SetActive(isCounted);
    _progress->SetValue(isCounted ? static_cast<float>(count) / static_cast<float>(maxCount) : 0,
                        Notify::No);
    // Comes last, because it measures by the texts and the bar's active state set above.
    FitHeight();
}

void TopPanel::LateUpdate()
{
    constexpr float SlideTime = 0.2f, Way = 0.51f; // seconds; units
    if (!_panel->IsSelfActive())
        return;
    const float seconds = Time::Real.Delta;
    _visibleTime = std::max(_visibleTime - seconds, 0.0f);
    const float step = seconds / SlideTime;
    _shown = std::clamp(_shown + (_visibleTime > 0 ? step : -step), 0.0f, 1.0f);
    _panel->GetTransform().SetLocalPosition({0, Way * (1 - EaseOut(_shown))});
    if (_shown <= 0)
        _panel->SetActive(false);
}
