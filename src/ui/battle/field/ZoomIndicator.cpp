#include "engine/scene/Template.h"
#include "profile/TutorialTypes.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/tutorial/TutorialManager.h"

// Shows for a moment how near the player looks, whenever that has changed. The middle is the view
// as it is designed.
class ZoomIndicator : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override { _gauge->SetActive(false); }
    void LateUpdate() override;

private:
    Ref<Object> _gauge, _cursor;           // given by the template
    float _lastZoom = 1, _visibleTime = 0; // seconds left
};
COMPONENT(ZoomIndicator, Component, _gauge, _cursor);

void ZoomIndicator::LateUpdate()
{
    constexpr float BarSize = 0.44f, Seconds = 1, Near = 0.035f; // units; it still counts as 1
    const auto* view = GetObject().GetInParents<CameraManager>();
    if (_visibleTime > 0 && (_visibleTime -= Time::Real.Delta) <= 0)
        _gauge->SetActive(false);
    if (!view || view->CurrentScale() == _lastZoom ||
        TutorialManager::TutorialCursor() < TutorialType::Start)
        return;
    _lastZoom = view->CurrentScale();
    const float way = std::abs(_lastZoom - 1) < Near ? 0 : _lastZoom - 1;
    const float farthest = way < 0 ? 1 - view->ZoomMin() : view->ZoomMax() - 1;
    const float share = farthest > 0 ? std::clamp(way / farthest, -1.f, 1.f) : 0;
    _cursor->GetTransform().SetLocalPosition({0, BarSize / 2 * share});
    _gauge->SetActive(true);
    _visibleTime = Seconds;
}
