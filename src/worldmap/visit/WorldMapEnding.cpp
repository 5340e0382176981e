#include "worldmap/visit/WorldMapEnding.h"

#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "engine/audio/Music.h"
#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/storage/Preferences.h"
#include "engine/ui/UIButton.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/UIWindow.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/board/WorldMapCamera.h"
#include "worldmap/visit/Fireworks.h"

COMPONENT(WorldMapEnding, Component, _fireworks, _shade, _window, _good, _keeper, _crown);

// Each game has its ending, a sample player's too. The first slot has the name that was once that
// of all.
static std::string Seen()
{
    const int slot = UserProfile::Instance()->SlotIndex();
    return "DidWatchEndingMessage" + (slot != 0 ? std::to_string(slot) : "");
}

void WorldMapEnding::Forget() { Preferences::Delete(Seen()); }

// Only over land that he has won in this life: what he has seen doesn't travel with his slot.
bool WorldMapEnding::IsDue()
{
    return !Preferences::Has(Seen()) &&
           UserProfile::Instance()->Game.IsStageCleared(GameConstants::Stage_Last);
}

void WorldMapEnding::Init(WorldMapBoard& board)
{
    _board = &board;
    _shade->SetAlpha(0);
    _good->Clicked.Add(this, [this] { _window->HideWindow(); });
    StartRoutine(Coroutine_Celebrate());
}

Routine WorldMapEnding::Coroutine_Celebrate()
{
    constexpr float Shade = 0.15f, Falls = 0.6f; // seconds
    {
        const LoweredMusic quiet(0.3f);
        co_await Ended(StartRoutine(Coroutine_Salute()));
        Sound::Play("awesome");
        WorldMapCamera& eye = _board->Eye(); // whose land makes room for the window
        eye.GoTo({_land.Max.X, _land.Centre().Y}, eye.ZoomMin(), Falls);
        for (Passage way(Time::Real, Falls); way.GoesOn(); co_await NextFrame())
            _shade->SetAlpha(Shade * way);
        _window->ShowWindow(false);
        Preferences::Set(Seen(), 1); // whoever left before will see all of it
        co_await Ended(StartRoutine(Coroutine_Crown()));
    }
    const Running rockets = StartRoutine(Coroutine_GoOn());
    co_await Until([this] { return !_window->IsWindowVisible(); });
    StopRoutine(rockets);
    _board->Eye().GoTo(_land.Centre(), 1, Falls);
    for (Passage way(Time::Real, Falls); way.GoesOn(); co_await NextFrame())
        _shade->SetAlpha(Shade * (1 - way));
    GetObject().Destroy();
}

// From far above he sees all that he has taken. The first ones take their time, the last ones can't
// wait.
Routine WorldMapEnding::Coroutine_Salute()
{
    constexpr float Rising = 2, First = 0.5f, Least = 0.1f, Faster = 0.9f; // seconds; a factor
    constexpr float Height = 1.1f, Aside = 0.35f, Sky = 1.4f;              // units
    constexpr std::size_t Named = 1;                                       // towers at a time
    std::vector<Ref<WorldMapButton>> towers;
    for (const WorldMapSession::PlacedStage& stage : WorldMapSession().Stages())
        if (WorldMapButton* tower = _board->ButtonOf(stage.Stage->UniqueID); tower && stage.IsWon)
        {
            towers.push_back(tower);
            _land = _land.Joined({tower->Position(), tower->Position()});
        }
    WorldMapCamera& eye = _board->Eye();
    co_await Ended(eye.GoTo(_land.Centre(), eye.ZoomMin(), Rising));
    float interval = First;
    for (std::size_t i = 0; i < towers.size() + Named; ++i)
    {
        if (i >= Named)
            towers[i - Named]->SetTitleAlwaysVisible(false);
        if (i < towers.size())
        {
            const Vec2 from = eye.ToInterface(towers[i]->Position());
            towers[i]->SetTitleAlwaysVisible(true);
            _fireworks->Launch(from, {from.X + Looks::Random().Range(-Aside, Aside),
                                      std::min(from.Y + Height, Sky)});
        }
        co_await RealSeconds(interval);
        interval = std::max(interval * Faster, Least);
    }
    co_await RealSeconds(First);
}

// It falls on his head, which gives way.
Routine WorldMapEnding::Coroutine_Crown()
{
    constexpr float Before = 0.7f, Falls = 0.35f, Gives = 0.4f; // seconds
    constexpr float Height = 2.2f, Pressed = 0.12f;             // units; of his height
    Transform &crown = _crown->GetTransform(), &keeper = _keeper->GetTransform();
    const Vec2 place = crown.LocalPosition();
    crown.SetLocalPosition(place + Vec2{0, Height});
    co_await RealSeconds(Before);
    for (Passage way(Time::Real, Falls); way.GoesOn(); co_await NextFrame())
        crown.SetLocalPosition(place + Vec2{0, Height * (1 - way * way)});
    Sound::Play("clunk");
    for (Passage way(Time::Real, Gives); way.GoesOn(); co_await NextFrame())
    {
        const float pressed = Pressed * std::cos(way * 9) * (1 - way);
        keeper.SetLocalScale({1 + pressed, 1 - pressed});
    }
}

// Volleys beside the window, until he has read enough.
Routine WorldMapEnding::Coroutine_GoOn()
{
    constexpr int Volleys = 20, Rockets = 5;
    constexpr float Between = 0.25f, Pause = 2.8f;   // seconds
    constexpr Rect Sky = {{-3, 0.5f}, {0.8f, 1.6f}}; // units
    Random& random = Looks::Random();
    for (int rocket = 0; rocket < Volleys * Rockets; ++rocket)
    {
        const Vec2 to = {random.Range(Sky.Min.X, Sky.Max.X), random.Range(Sky.Min.Y, Sky.Max.Y)};
        _fireworks->Launch({to.X * 0.8f, -2}, to);
        co_await RealSeconds(rocket % Rockets == Rockets - 1 ? Pause : Between);
    }
}
