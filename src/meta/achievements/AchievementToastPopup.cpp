#include "engine/audio/Sound.h"
#include "engine/input/Input.h"
#include "engine/math/Ease.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/SaveFile.h"
#include "meta/achievements/AchievementManager.h"
#include "meta/achievements/AchievementWindow.h"
#include "profile/ProfileLinks.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/widgets/UIRow.h"
#include "ui/tutorial/TutorialManager.h"

// Tells what was just achieved, one after the other, and that nothing can be saved, once until it
// works again. It lies over the game and is in nobody's way: taps go through it, it takes no keys,
// and what was achieved waits until no window is open, which may only now tell of the same thing.
// It makes way for one that opens, and comes back after it if there was no time to read it.
class AchievementToastPopup : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    bool IsPressed() const; // in this frame
    Routine Coroutine_TellAchievement();
    Routine Coroutine_TellProblem();
    Routine Coroutine_Show(double seconds, bool makesWay, std::function<void()> wasSeen);
    Routine Coroutine_Slide(float from, float to);

    Ref<UIRow> _achievementItem;
    Running _life;
    float _calm = 0;                           // seconds without anything to read
    static inline bool _isProblemTold = false; // that of the last save
};

COMPONENT(AchievementToastPopup, Component, _achievementItem);

void AchievementToastPopup::Start()
{
    ProfileLinks::Bought.Add(this, [](auto) { AchievementManager::Check(); });
    ProfileLinks::CardPlayed.Add(this, [](bool isLandTakenBack) {
        if (isLandTakenBack)
            AchievementManager::SetAchievement(AchievementType::ReclaimTile);
        AchievementManager::Check();
    });
    AchievementManager::Check();
}

// Also while a lesson points at the field, which it would cover.
static bool IsPlayerReading()
{
    const TutorialManager* lesson = TutorialManager::Instance();
    return ControllerManager::TopWindow() || TutorialManager::IsWatchingTutorial() ||
           (lesson && lesson->ShownStep() != TutorialType::None);
}

void AchievementToastPopup::Update()
{
    constexpr float Calm = 0.5f; // seconds, since one window often follows another
    _calm = IsPlayerReading() ? 0 : _calm + Time::Real.Delta;
    const bool canSave = SaveFile::Problem().empty();
    _isProblemTold &= !canSave;
    if (!_life && !canSave && !_isProblemTold)
        _life = StartRoutine(Coroutine_TellProblem());
    else if (!_life && !AchievementManager::News.empty() && _calm > Calm)
        _life = StartRoutine(Coroutine_TellAchievement());
}

// What nobody could read stays news: where the scene changes, the next one shows it again.
Routine AchievementToastPopup::Coroutine_TellAchievement()
{
    constexpr double Shown = 5; // seconds
    AchievementWindow::ShowAchievement(*_achievementItem, AchievementManager::News.front());
    Sound::Play("UI_Achievement");
    co_await Ended(
        StartRoutine(Coroutine_Show(Shown, true, [] { AchievementManager::News.pop_front(); })));
}

Routine AchievementToastPopup::Coroutine_TellProblem()
{
    constexpr double Shown = 15; // seconds, since it may come in the heat of a battle
    _achievementItem->SetPicture(SerializedSprite("UI/icon_warning"));
    _achievementItem->Tell(
        {.Title = "@UI_NotSaved", .Text = "@UI_NotSaved_Desc", .TitleColor = UIColors::Bad});
    co_await Ended(StartRoutine(Coroutine_Show(Shown, false, [] { _isProblemTold = true; })));
}

Routine AchievementToastPopup::Coroutine_Show(double seconds, bool makesWay,
                                              std::function<void()> wasSeen)
{
    constexpr double Pause = 0.1, Glance = 1.5; // seconds
    constexpr float Hidden = -2.7f;             // units from its place
    _achievementItem->GetObject().SetActive(true);
    co_await Ended(StartRoutine(Coroutine_Slide(Hidden, 0)));
    const double start = Time::Real.Now;
    const auto isOver = [&](double after) {
        return IsPressed() || (makesWay && IsPlayerReading()) || Time::Real.Now >= start + after;
    };
    co_await Until([&] { return isOver(Glance); });
    if (IsPressed() || Time::Real.Now >= start + Glance)
    {
        wasSeen();
        co_await Until([&] { return isOver(seconds); });
    }
    co_await Ended(StartRoutine(Coroutine_Slide(0, Hidden)));
    _achievementItem->GetObject().SetActive(false);
    co_await RealSeconds(Pause);
}

// A press sends it away, and reaches what lies below all the same.
bool AchievementToastPopup::IsPressed() const
{
    const Object& item = _achievementItem->GetObject();
    const Camera* camera = Camera::Showing(item);
    const auto pointer = Input::PointerPosition();
    return camera && pointer && Input::IsPressed(PointerButton::Left) &&
           BoundsBelow(item, item.GetWorld().Screen()).Contains(camera->ScreenToWorld(*pointer));
}

Routine AchievementToastPopup::Coroutine_Slide(float from, float to)
{
    constexpr float Seconds = 0.3f;
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        _achievementItem->GetTransform().SetLocalPosition({Lerp(from, to, EaseOut(way)), 0});
}
