// Points at what happens beyond the screen's edge: a door under attack, somebody with a fuse. In
// sight, nothing needs a pointer. A click on one leads there.
#pragma once

#include "engine/math/Vector.h"
#include "ui/battle/BattlePanel.h"

#include <optional>

class Sprite;

// One pointer at the edge. It blinks, and stands still in a pause.
class NotificationIcon : public Component
{
public:
    void Show(BattleScreen::Notice kind, Vec2 place, Vec2 direction);
    static void Describe(Fields& field);

protected:
    void Update() override;

private:
    Ref<Sprite> _back, _icon;
    float _time = 0; // of the present blink
};

class NotificationManager : public BattlePanel
{
public:
    void ShowNotice(Notice kind, Vec2 place, float seconds) override;
    void HideNotice(Notice kind, Vec2 place) override;
    void ShowMessage(Message kind, const std::string& text, float seconds) override;
    void OnPhaseChanged(BattleState state) override;

    // Where the straight line from the middle to a place leaves the box around it; none: the place
    // lies inside.
    static std::optional<Vec2> CalcBorderPoint(Vec2 place, Vec2 halfBox);

    static void Describe(Fields& field);

protected:
    void LateUpdate() override;

private:
    struct Info
    {
        Notice Kind;
        Vec2 Place; // of the field
        double End; // real time
        Ref<NotificationIcon> Icon;
        float Shown = 0; // seconds
    };
    void Warn(Notice kind) const;
    Info* Find(Notice kind, Vec2 place);

    Ref<NotificationIcon> _pattern;
    std::vector<Info> _notices;
    double _nextMessage = 0; // real time
};
