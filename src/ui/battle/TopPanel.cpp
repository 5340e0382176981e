/*
 * Shows a panel that slides in, either about a target on the field or with given words. Both kinds
 * of SetInfo fill it and set _visibleTime; LateUpdate counts that down, refreshes a living
 * target's texts and moves the panel. At 0 the panel slides out, and it is switched off once it is
 * fully up.
 */
#include "ui/battle/TopPanel.h"

#include "engine/core/Ease.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"

#include <cmath>

COMPONENT(TopPanel, Component, _panel, _name, _level, _stat1, _stat2, _state, _progress, _frame);

void TopPanel::Show(float seconds)
{
    _visibleTime = seconds;
    _panel->SetActive(true);
}

void TopPanel::SetInfo(const ITopPanelDisplayable& target, const Living& life)
{
    if (!target.IsTopPanelDisplayable())
        return;
    // One second, so whoever wants a target to stay on show has to call again before that.
    Show(1);
    _target = &target;
    // _target is a bare pointer, and this reference is what tells when it may no longer be used.
    // The two must be set together.
    _targetLife = &life;
    Fill();
}

void TopPanel::Fill()
{
    _name->SetText(_target->GetTopPanelNameString());
    _level->SetText(_target->GetTopPanelLevelString());
    _stat1->SetText(_target->GetTopPanelStat1String());
    _stat2->SetText(_target->GetTopPanelStat2String());
    _state->SetText(_target->GetTopPanelCooldownString());
    _progress->GetObject().SetActive(_target->GetTopPanelProgressBarVisible());
    _progress->SetValue(_target->GetTopPanelCooldownProgress(), Notify::No);
    FitHeight();
}

// It covers no more of the field than it has to tell.
void TopPanel::FitHeight()
{
    constexpr float OneLine = 20, Line = 12.5f; // base pixels
    const bool hasThird = _progress->GetObject().IsSelfActive() || !_state->Text().empty();
    // The third line stands below the second, so it claims the second even if that is empty. The
    // heights are 20, 32.5 or 45. The texts have to be set before this is called.
    const bool hasSecond = hasThird || !_level->Text().empty() || !_stat2->Text().empty();
    const float height = OneLine + Line * static_cast<float>(hasSecond + hasThird);
    _frame->SetSize({_frame->Size().X, height});
}

void TopPanel::SetInfo(std::string title, std::string description, int count, int maxCount)
{
    Show(2);
    // Without this, LateUpdate would write the former target's texts over these words.
    _target = nullptr;
    _name->SetText(std::move(title));
    _level->SetText(std::move(description));
    _stat1->SetText("");
    _stat2->SetText("");
    const bool isCounted = maxCount > 0;
    _state->SetText(isCounted ? Format("{0} / {1}", count, maxCount) : "");
    _progress->GetObject().SetActive(isCounted);
    // 3 of 12 fills a quarter. With a maxCount of 0 there is no division.
    _progress->SetValue(isCounted ? static_cast<float>(count) / static_cast<float>(maxCount) : 0,
                        Notify::No);
    FitHeight();
}

void TopPanel::Hide() { _visibleTime = 0; }

void TopPanel::LateUpdate()
{
    constexpr float SlideTime = 0.2f, Way = 0.51f; // seconds; units
    if (!_panel->IsSelfActive())
        return;
    const float seconds = Time::Real.Delta;
    _visibleTime = std::max(_visibleTime - seconds, 0.0f);
    // This has to come before Fill, which would otherwise call into a target that is gone. The
    // last texts stay on the panel while it slides out.
    if (_target && !_targetLife)
    {
        _target = nullptr;
        Hide();
    }
    if (_target && _visibleTime > 0)
        Fill();
    const float step = seconds / SlideTime;
    _shown = std::clamp(_shown + (_visibleTime > 0 ? step : -step), 0.0f, 1.0f);
    // At a _shown of 0 the panel is 0.51 units above its place, and at 1 it is there.
    _panel->GetTransform().SetLocalPosition({0, Way * (1 - EaseOut(_shown))});
    if (_shown <= 0)
        _panel->SetActive(false);
}
