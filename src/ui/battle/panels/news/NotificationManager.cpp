/*
 * Keeps a list of notices, each known by kind and place and owning one icon copied from _pattern.
 * ShowNotice adds or renews an entry; HideNotice and the end of the battle merely set its End to
 * 0. LateUpdate alone removes entries, then moves each remaining icon to the border or hides it if
 * its place is in sight. Those that point outwards may also speak through Warn, which keeps silent
 * for a while after a warning has come in through ShowMessage.
 */
#include "ui/battle/panels/news/NotificationManager.h"

#include "battle/control/Battle.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/ui/UIItem.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/ObjectivePanel.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/IBattleView.h"

#include <algorithm>

COMPONENT(NotificationIcon, Component, _back, _icon);
COMPONENT(NotificationManager, Component, _pattern);

// ------------------------------------------------------------------------------------ its pointer

void NotificationIcon::Show(BattleScreen::Notice kind, Vec2 place, Vec2 direction)
{
    constexpr float TipOfPicture = 180;     // degrees: it is drawn pointing to the left
    constexpr float DiscOfPicture = 0.043f; // units from its middle, away from the tip
    using enum BattleScreen::Notice;
    GetTransform().SetPosition(place);
    // Only the back turns; the icon on it stays upright. For a direction of 90 degrees the turn is
    // -90, which brings the left-pointing tip to the top.
    _back->GetTransform().SetLocalRotation(direction.Angle() - TipOfPicture);
    _icon->GetTransform().SetLocalPosition(direction.Normalized() * -DiscOfPicture);
    _icon->SetSprite(SerializedSprite(kind == Unit     ? "UI/icon_boss"
                                      : kind == Portal ? "UI/icon_portal"
                                      : kind == Hint   ? "UI/icon_help"
                                                       : "UI/icon_damage"));
    // Show comes every frame while the icon points. Starting over each time would hold the blink
    // at its beginning, so only a hidden icon starts anew.
    if (!GetObject().IsSelfActive())
        _time = 0;
    GetObject().SetActive(true);
}

void NotificationIcon::Update()
{
    constexpr float Rise = 0.1f, Fall = 0.5f; // seconds of game time
    _time = std::fmod(_time + Time::Game.Delta, Rise + Fall);
    // Rises from 0 to 1 in 0.1 seconds and sinks to 0.4 in the next 0.5, then starts again. At
    // 0.35 seconds it is 0.7.
    const float alpha = _time < Rise ? _time / Rise : 1 - 0.6f * (_time - Rise) / Fall;
    _back->SetAlpha(alpha);
    _icon->SetAlpha(alpha);
}

// ----------------------------------------------------------------------------------- who points

NotificationManager::Info* NotificationManager::Find(Notice kind, Vec2 place)
{
    // Places are compared exactly, so whoever renews or hides a notice must give the same
    // coordinates as before. The pointer holds only until _notices changes.
    const auto found = std::ranges::find_if(
        _notices, [&](const Info& one) { return one.Kind == kind && one.Place == place; });
    return found == _notices.end() ? nullptr : &*found;
}

void NotificationManager::ShowNotice(Notice kind, Vec2 place, float seconds)
{
    // A hint may also come while no battle is running; the other kinds may not.
    if (GameConstants::IsCinematicMode || (kind != Notice::Hint && !Battle::IsRunning()))
        return;
    const double end = Time::Real.Now + seconds;
    // The new end replaces the old one, even if it is earlier. The icon and the time already shown
    // are kept.
    if (Info* known = Find(kind, place))
        known->End = end;
    else
    {
        NotificationIcon* icon = Template::Copy(*_pattern, GetObject());
        // Takes the place by value, since the entry itself may move within the vector.
        icon->GetObject().GetComponent<UIItem>()->Clicked.Add(this, [this, place] {
            if (auto* view = GetObject().GetInParents<CameraManager>())
                view->FocusPoint(place);
        });
        _notices.push_back({kind, place, end, icon});
    }
}

void NotificationManager::HideNotice(Notice kind, Vec2 place)
{
    // Real time is past 0, so the next LateUpdate takes it away, icon included. Nothing is erased
    // here, where the list may just be gone through.
    if (Info* known = Find(kind, place))
        known->End = 0;
}

// Where somebody else warns, the pointer's own words would only cover his.
void NotificationManager::ShowMessage(Message kind, const std::string&, float)
{
    constexpr double Pause = 2;
    if (kind == Message::Warning)
        _nextMessage = Time::Real.Now + Pause;
}

void NotificationManager::OnPhaseChanged(BattleState state)
{
    if (state == BattleState::Won || state == BattleState::Lost)
        for (Info& notice : _notices)
            notice.End = 0;
}

std::optional<Vec2> NotificationManager::CalcBorderPoint(Vec2 place, Vec2 halfBox)
{
    // How many times too far away the place is, on the worse axis. In a half box of 4 by 2, a
    // place at (6, 2) gives 1.5 and ends at (4, 1.33). Exactly on the edge counts as outside. Both
    // halves must be above 0.
    const float beyond = std::max(std::abs(place.X) / halfBox.X, std::abs(place.Y) / halfBox.Y);
    return beyond < 1 ? std::nullopt : std::optional(place / beyond);
}

// Again and again, as long as it goes on.
void NotificationManager::Warn(Notice kind) const
{
    // Who only comes, as a boss does, has been announced.
    const bool isBreakingIn = kind == Notice::Door || kind == Notice::Barricade;
    const char* text = kind == Notice::Object ? "@UI_DwarfAttack"
                       : isBreakingIn         ? "@UI_UnderAttack"
                                              : nullptr;
    // Called every frame for each icon that points. _nextMessage isn't moved here but in
    // ShowMessage, when a warning arrives.
    if (!text || Time::Real.Now < _nextMessage)
        return;
    Battle::Tell(&BattleScreen::ShowMessage, Message::Warning, TextManager::GetLocalizedText(text),
                 3.0f);
}

void NotificationManager::LateUpdate()
{
    constexpr Vec2 Display = {0.7f, 0.85f}; // units at the edges that purse, waves and belt take
    // Done before the camera is asked for, so notices run out even when nothing can be placed.
    std::erase_if(_notices, [](const Info& notice) {
        if (notice.End > Time::Real.Now)
            return false;
        notice.Icon->GetObject().Destroy();
        return true;
    });
    const Camera* camera = Camera::Showing(GetObject());
    if (!camera || !IBattleView::Present)
        return;
    const Rect screen = camera->VisibleArea();
    const Vec2 half = screen.Size() / 2 - Display;
    const auto* objective = GameUIManager::Panel<ObjectivePanel>();
    const Rect taken = objective ? objective->Area() : Rect{};
    for (std::size_t i = 0; i < _notices.size(); ++i) // a warning may bring another notice
    {
        // A copy, because Warn may lead to a new notice and the vector may then move its entries.
        // For the same reason Shown is written through the index.
        const Info notice = _notices[i];
        const Vec2 way = IBattleView::Present->FieldToInterface(notice.Place) - screen.Centre();
        const std::optional<Vec2> border = CalcBorderPoint(way, half);
        // Whoever hasn't followed a hint by then doesn't want to; it waits where it is.
        constexpr float Enough = 10; // seconds
        // Shown grows only while the icon points, so the ten seconds of a hint don't run while its
        // place is in sight.
        if (!border || (notice.Kind == Notice::Hint && notice.Shown > Enough))
        {
            notice.Icon->GetObject().SetActive(false);
            continue;
        }
        _notices[i].Shown += Time::Real.Delta;
        constexpr float Radius = 0.24f; // units, with its tip
        Vec2 place = screen.Centre() + *border;
        // Slides below the objective and keeps its X. With the lower edge at 3 it stands at 2.76.
        // It still points along the true way.
        if (Rect::Around(place, Vec2{2, 2} * Radius).Meets(taken))
            place.Y = taken.Min.Y - Radius;
        notice.Icon->Show(notice.Kind, place, way);
        Warn(notice.Kind);
    }
}
