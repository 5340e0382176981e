/*
 * Turns the battle's calls into large lines of text, one GameTextMessage for each MessageType.
 * ShowMessage picks the line, colour and movement for a Message; from then on that line runs and
 * ends by itself. LateUpdate places what is up: the hint first, since its height decides how far
 * down the news may begin, then the news from top to bottom. A won or lost battle clears all lines
 * and the countdown of blocked ways.
 */
#include "ui/battle/panels/news/BattleMessages.h"

#include "battle/control/Battle.h"
#include "battle/units/Units.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/ObjectivePanel.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/battle/panels/news/GameTextMessage.h"
#include "ui/framework/input/ControllerManager.h"

COMPONENT(BattleMessages, Component, _lines, _hint, _news, _halted, _waysBlocked, _info, _warning,
          _reward, _danger);

void BattleMessages::ShowMessage(Message kind, const std::string& text, float seconds)
{
    if (GameConstants::IsCinematicMode)
        return;
    // What is only news stands in the middle of the fight.
    constexpr float ShareInThrong = 0.6f;
    // Shortens and shrinks the lines that use it. At a throng of 0.5 it is 0.8, so a reward of 3
    // seconds stays for 2.4, at 0.8 of its size.
    const float share = Lerp(1.f, ShareInThrong, Units::Throng());
    // Holds `seconds` by reference, so a case that shortens it must do so before calling this. The
    // duration is filled in here, which is why the manners below name none.
    const auto show = [&](MessageType line, GameTextMessage::Manner manner) {
        manner.Duration = seconds;
        // The entries of _lines must stand in the order of MessageType; at() throws if one is
        // lacking.
        _lines.at(static_cast<std::size_t>(line))->ShowMessage(text, manner);
    };
    switch (kind)
    {
    case Message::Warning:
        // The boss is known by his finished text, not by a kind of his own. A caller has to pass
        // the localized words; the bare key would get the ordinary shaking warning.
        if (text == TextManager::GetLocalizedText("@UI_BossEnter")) // nothing is said as loudly
            return show(MessageType::Warning,
                        {.Color = _danger, .PulseScale = true, .Scale = 1.3f});
        return show(MessageType::Warning,
                    {.Color = _warning, .ShakeMagnitude = 0.03f, .ShakeDuration = 0.5f});
    case Message::Reward:
        seconds *= share;
        return show(MessageType::KillStreak,
                    {.Color = _reward, .PulseScale = true, .Scale = share});
    case Message::Discovery: // once in a battle, and worth a look from the thickest fight
        return show(MessageType::Discovery, {.Color = _reward, .PulseScale = true});
    case Message::Hint:
        return show(MessageType::Hint, {.Color = _info});
    case Message::Plain:
        seconds *= share;
        return show(MessageType::Info, {.Color = _info, .PulseScale = true, .Scale = share});
    }
}

void BattleMessages::HideMessage(MessageType type)
{
    _lines.at(static_cast<std::size_t>(type))->HideMessage();
}

void BattleMessages::LateUpdate()
{
    const TimeManager* time = TimeManager::Instance();
    const auto& warning = *_lines.at(static_cast<std::size_t>(MessageType::Warning));
    // Asked anew each frame, so it gives way to a warning or a window and comes back by itself
    // when that is gone.
    _halted->SetActive(time && time->IsTacticalPauseOn() && !ControllerManager::TopWindow() &&
                       !warning.GetObject().IsSelfActive());
    // Y grows upwards, so what reaches down into the news is negative: a hint 0.5 high gives
    // -0.65.
    float top = -PlaceHint();
    constexpr float Gap = 0.03f; // units
    if (const auto* objective = GameUIManager::Panel<ObjectivePanel>())
        if (const Rect taken = objective->Area(); !taken.IsEmpty())
            top = std::min(top, taken.Min.Y - _news->GetTransform().Position().Y - Gap);
    StackNews(top);
}

bool BattleMessages::IsHinting() const
{
    return _lines.at(static_cast<std::size_t>(MessageType::Hint))->GetObject().IsSelfActive();
}

// Nobody fights behind the objective. Where something else stands in its place, a hint stands below
// that, before the news.
float BattleMessages::PlaceHint()
{
    constexpr float Lower = 0.42f, Board = 0.15f; // units; of its edges
    const auto* objective = GameUIManager::Panel<ObjectivePanel>();
    const bool isTaken = LoadOutMenu::IsLoadOutEnabled() || (objective && objective->IsHidden());
    _hint->GetTransform().SetLocalPosition({0, isTaken ? -Lower : 0});
    // Without a hint to be read, nothing is reserved and the news moves up again.
    return isTaken && IsHinting() ? _hint->GetInChildren<TextMesh>()->LocalBounds().Size().Y + Board
                                  : 0;
}

// What comes later stands below what is still read.
void BattleMessages::StackNews(float top)
{
    constexpr float Gap = 0.03f; // units
    for (std::size_t i = 0; i < _news->ChildCount(); ++i)
    {
        Object& line = _news->Child(i);
        const auto* words = line.GetInChildren<TextMesh>();
        // A silent line is passed over and leaves no hole. The order is that of the children, not
        // of arrival.
        if (!words || !words->GetObject().IsActive())
            continue;
        const float height = words->LocalBounds().Size().Y;
        // A line is placed by its middle. From a top of 0, one 0.4 high stands at -0.2, and the
        // next begins at -0.43.
        line.GetTransform().SetLocalPosition({0, top - height / 2});
        top -= height + Gap;
    }
}

// 0: there is a way again.
void BattleMessages::OnWaysBlocked(float secondsLeft)
{
    _waysBlocked->GetObject().SetActive(secondsLeft > 0);
    // Rounded up, so 2.1 seconds read as 3 and the count doesn't show 0 while the way is still
    // blocked.
    _waysBlocked->SetText(TextManager::Count("@UI_Workshop_PathBlockWarning",
                                             static_cast<int>(std::ceil(secondsLeft))));
}

void BattleMessages::OnPhaseChanged(BattleState state)
{
    if (state != BattleState::Won && state != BattleState::Lost)
        return;
    for (const auto& line : _lines)
        line->HideMessage();
    OnWaysBlocked(0); // who has given up needn't hurry any more
}
