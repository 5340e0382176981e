#include "ui/framework/transitions/SceneTransition.h"

#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "engine/ui/UIAnchor.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/framework/MessageBox.h"

#include <algorithm>

COMPONENT(SceneTransition, Component, _sign);

namespace
{
constexpr float StoneSize = 50; // base pixels, as in the template
constexpr float Seconds = 0.5f; // to close, and to open again
} // namespace

// The new scene may ask for another one as soon as it starts.
bool SceneTransition::IsUnderWay()
{
    return _current &&
           (!_current->_isCovered || _current->GetObject().GetWorld().IsChangingScene());
}

void SceneTransition::Transition(World& world, std::string_view sceneName, const char* overlay)
{
    if (IsUnderWay() || world.IsChangingScene())
        return;
    if (_current)
        _current->GetObject().Destroy(); // the last one still opens
    _current = Spawn<SceneTransition>(overlay, world.Lasting(), std::string(sceneName));
}

void SceneTransition::Awake()
{
    const Vec2 half =
        UIAnchor::BaseScreen * 0.5f +
        UIAnchor::CalcOffset(UIHorizontalAnchorType::Right, UIVerticalAnchorType::Top);
    const int columns = static_cast<int>(std::ceil(half.X / StoneSize)),
              rows = static_cast<int>(std::ceil(half.Y / StoneSize)); // on each side
    _farthest = std::hypot(static_cast<float>(columns), static_cast<float>(rows)) * StoneSize /
                PixelsPerUnit;
    for (int row = -rows; row < rows; ++row)
        for (int column = -columns; column < columns; ++column)
        {
            auto* stone = Spawn<Sprite>("SceneTransitionStone", GetObject());
            const Vec2 place = {static_cast<float>(column) + 0.5f, static_cast<float>(row) + 0.5f};
            stone->GetTransform().SetLocalPosition(place * (StoneSize / PixelsPerUnit));
            _stones.emplace_back(stone);
        }
    Cover(0);
}

void SceneTransition::Init(std::string sceneName)
{
    StartRoutine(Coroutine_Transition(std::move(sceneName)));
}

// From the middle outwards, each stone a little later than its neighbour. They go the same way: the
// last ones leave by the corners, and none is left lying on the new ground.
void SceneTransition::Cover(float share, bool isOpening)
{
    constexpr float LastBegins = 0.6f; // of the whole time
    const auto grow = [share](Object& what, float begin) {
        const float own = std::clamp((share - begin) / (1 - LastBegins), 0.0f, 1.0f);
        const float size = own * (2 - own);
        what.GetTransform().SetLocalScale({size, size});
        what.SetActive(own > 0);
    };
    for (const Ref<Sprite>& stone : _stones)
    {
        const float away = stone->GetTransform().LocalPosition().Length() / _farthest;
        grow(stone->GetObject(), LastBegins * (isOpening ? 1 - away : away));
    }
    grow(*_sign, LastBegins);
}

Routine SceneTransition::Coroutine_Close()
{
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        Cover(way);
}

Routine SceneTransition::Coroutine_Open()
{
    for (float passed = 0; passed < Seconds; passed += std::min(Time::Real.Delta, 0.05f))
    {
        Cover(1 - passed / Seconds, true);
        co_await NextFrame();
    }
}

Routine SceneTransition::Coroutine_Transition(std::string sceneName)
{
    World& world = GetObject().GetWorld();
    co_await Coroutine_Close();
    co_await NextFrame();

    MessageBox::Clear();
    if (UserProfile* profile = UserProfile::Instance())
        profile->Stage.IsEndless = UserProfile::ForceInfiniteMode;
    world.ChangeScene(sceneName);
    _isCovered = true;
    co_await Until([this] { return !GetObject().GetWorld().IsChangingScene(); });
    constexpr float Settling = 0.15f; // seconds, in which the new scene gets ready unseen
    co_await RealSeconds(Settling);
    co_await Coroutine_Open();
    GetObject().Destroy();
}
