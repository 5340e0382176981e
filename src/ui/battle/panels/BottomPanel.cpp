#include "engine/math/Ease.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIButton.h"

#include <cmath>

// Lets what stands at the bottom of the screen slide out of the way, and back.
class BottomPanel : public Component
{
public:
    void Toggle() { SetShown(!_isShown); }
    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }
    bool IsVisible() const { return _isShown; }

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void SetShown(bool isShown);
    Routine Coroutine_Toggle();

    Ref<UIButton> _handle;
    Ref<Object> _arrow; // on the handle
    bool _isShown = true;
    float _below = 0; // units that it stands lower than when it is shown
    Running _slide;
};

COMPONENT(BottomPanel, Component, _handle, _arrow);

void BottomPanel::Awake()
{
    _handle->Clicked.Add(this, [this] { Toggle(); });
}

void BottomPanel::SetShown(bool isShown)
{
    if (isShown == std::exchange(_isShown, isShown))
        return;
    StopRoutine(_slide);
    _slide = StartRoutine(Coroutine_Toggle());
}

// From wherever it is. Only its height changes, and only by its own way: the screen may move it
// too.
Routine BottomPanel::Coroutine_Toggle()
{
    constexpr float Way = 0.42f, Duration = 0.3f; // units, seconds of real time
    _arrow->GetTransform().SetLocalRotation(_isShown ? 180 : 0);
    const float start = _below, end = _isShown ? 0 : Way;
    for (Passage way(Time::Real, Duration); way.GoesOn(); co_await NextFrame())
    {
        const float below = Lerp(start, end, EaseOut(way));
        const Vec2 place = GetTransform().LocalPosition();
        GetTransform().SetLocalPosition(place + Vec2{0, _below - below});
        _below = below;
    }
}
