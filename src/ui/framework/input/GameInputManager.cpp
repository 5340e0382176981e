/*
 * Turns the back key, the other keys and the pointer into events, once at the beginning of each
 * frame. Read takes them in a fixed order, and a step that uses up the frame keeps the later ones
 * from it. What a finger does comes through the camera manager, whose FollowHands tells what has
 * become of the press; the hold and its ring are built upon that here. Others stop parts of this
 * by a Request, which is counted in _blocked, so that several can block the same part at once.
 */
#include "ui/framework/input/GameInputManager.h"

#include "data/options/OptionManager.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/particles/Line.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/input/IControllerWindow.h"

#include <numbers>

COMPONENT(GameInputManager, Component, _cameraManager, _holdRing);

namespace
{
constexpr float HoldBegins = 0.2f;  // seconds of real time that a press must rest
constexpr float HoldFills = 0.3f;   // seconds until its ring is full
constexpr float KeyScrollSpeed = 4; // units a second, seen at the designed zoom
} // namespace

// ------------------------------------------------------------------------------------ blocking

GameInputManager::Request& GameInputManager::Request::operator=(Request&& other) noexcept
{
    // What this one held goes over to the other, which ends it when it is destroyed. One that is
    // just being constructed holds nothing, so the one moved from is left empty and nothing is
    // counted twice.
    std::swap(_manager, other._manager);
    std::swap(_part, other._part);
    return *this;
}

void GameInputManager::Request::End()
{
    // The manager is forgotten afterwards, so that End and then the destructor take only one off
    // the count.
    if (_manager)
        Count(-1);
    _manager = nullptr;
}

void GameInputManager::Request::Count(int change)
{
    // Block(Part::Keys) and Block() together make 2 for the keys and 1 for the other parts. When
    // one of them ends, the keys are still blocked.
    for (std::size_t part = 0; part < _manager->_blocked.size(); ++part)
        if (!_part || static_cast<std::size_t>(*_part) == part)
            _manager->_blocked[part] += change;
}

GameInputManager::Request GameInputManager::Block(std::optional<Part> part)
{
    Request request;
    // Without a manager the Request stays empty: it converts to false, and its end changes
    // nothing.
    if (Instance())
    {
        request._manager = Instance();
        request._part = part;
        request.Count(1);
    }
    return request;
}

// ----------------------------------------------------------------------------------- the frame

void GameInputManager::ResetMouseAction()
{
    _cameraManager->ForgetHands();
    _hold.reset();
    _holdShare = _tapHoldTimer = 0;
}

void GameInputManager::Start()
{
    GetObject().GetWorld().FrameBeginning.Add(this, [this] { Read(); });
}

// A std::exception out of a listener ends the reading of this frame only; what would have come
// after it is skipped, and the next frame reads anew.
void GameInputManager::Read()
try
{
    if (!IsOn())
        return;
    // Comes before any question about blocking, so a blocked manager still hears it. It uses up
    // the frame, whoever answers.
    if (BackNavigationInput::TryConsumePressedThisFrame())
    {
        if (!ControllerManager::TryHandleBack())
            BackPressed.Raise();
        return;
    }
    if (!IsBlocked(Part::Keys) && ReadKeys())
        return;
    if (Input::IsPressed(PointerButton::Right) && !IsBlocked(Part::Pointer) &&
        !ControllerManager::TopWindow())
        SecondClicked.Raise();
    if (Input::IsHeld(PointerButton::Left))
        _cameraManager->StayForPress();
    // Done in each such frame, so that a press begun before can't go on afterwards. While the
    // camera moves by itself Hovered isn't raised at all, and listeners keep the last place they
    // were told.
    if (_cameraManager->IsForceMoving() || IsBlocked(Part::Pointer))
    {
        ResetMouseAction();
        if (IsBlocked(Part::Pointer)) // what was pointed at before isn't explained any longer
            Hovered.Raise(std::nullopt);
        return;
    }
    ScrollByKeys();
    // Must come before the ring is shown, which draws the _hold and _holdShare that are set here.
    ReadHand();
    ShowHoldRing();
    Hover();
}
catch (const std::exception& error)
{
    LogError("[GameInputManager] what the player did ended by an error: {}", error.what());
}

// The view may be dragged and a press may begin over the interface. The result is dropped, so no
// tap, drag or hold is told to anybody.
void GameInputManager::ProcessScrollOverUI() { _cameraManager->FollowHands(true, true); }

// ------------------------------------------------------------------------------------ the keys

static bool IsPressed(GameKeyType type, int slot = 0)
{
    return Input::IsPressed(OptionManager::GetKeyCode(type, slot));
}

// Of the two that some actions have.
static bool IsAnyPressed(GameKeyType type) { return IsPressed(type, 0) || IsPressed(type, 1); }

bool GameInputManager::ReadKeys()
{
    // Heard even while a window is open, but not while a key is being bound, or binding this one
    // would also mute.
    if (IsPressed(GameKeyType::Mute) && !ControllerManager::IsWaitingForKey())
        OptionManager::ToggleMute();
    // With nobody to ask, the defaults hold: no trap menu and no tutorial, so all keys of the
    // battle count.
    const KeyRules rules = AskKeyRules ? AskKeyRules() : KeyRules{};
    // Kept for ScrollByKeys later in the frame. While keys are blocked it grows old, but then
    // ScrollByKeys returns before it matters.
    _areKeysOfTrapMenu = rules.IsTrapMenuOpen;
    const IControllerWindow* window = ControllerManager::TopWindow();
    const bool isWindowOpen = window && !window->LetsKeysThrough();
    // A window that keeps the keys goes before the trap menu: the menu's own keys rest as long as
    // it lies on top.
    if (!rules.IsTrapMenuOpen || isWindowOpen)
    {
        ReadBattleKeys(rules, isWindowOpen);
        return false;
    }
    constexpr GameKeyType Upgrades[] = {GameKeyType::TrapUpgrade1, GameKeyType::TrapUpgrade2,
                                        GameKeyType::TrapUpgrade3};
    // The first one pressed wins and is sent as 0, 1 or 2. True keeps the pointer from being read
    // in the same frame.
    for (int i = 0; i < 3; ++i)
        if (IsPressed(Upgrades[i]))
        {
            Commanded.Raise({BattleCommand::TrapUpgrade, i});
            return true;
        }
    if (IsPressed(GameKeyType::TrapRally))
    {
        Commanded.Raise({BattleCommand::TrapRally});
        return true;
    }
    if (IsPressed(GameKeyType::SelectFamiliar))
        Commanded.Raise({BattleCommand::FocusToFamiliar});
    ReadZoomKey();
    return false;
}

void GameInputManager::ReadZoomKey()
{
    if (!IsPressed(GameKeyType::Zoom))
        return;
    // A press begun at the old zoom is called off first, so that it doesn't end as a tap on the
    // changed view.
    _cameraManager->CallOffPress();
    _cameraManager->ToggleZoom(false);
    Commanded.Raise({BattleCommand::ToggleZoom}); // a ring that is open is to close
}

void GameInputManager::ReadBattleKeys(const KeyRules& rules, bool isWindowOpen)
{
    // Raises the command if its condition holds and hands the condition back, so that a caller can
    // go on only where nothing was sent.
    const auto command = [this](bool isGiven, BattleCommand what, int index = 0) {
        if (isGiven)
            Commanded.Raise({what, index});
        return isGiven;
    };
    const bool isFree = !rules.IsTutorialRunning;
    command(isFree && Input::IsPressed(KeyCode::F1), BattleCommand::ToggleTutorialMenu);
    if (isFree && !isWindowOpen)
    {
        ReadZoomKey();
        command(IsAnyPressed(GameKeyType::Pause), BattleCommand::Pause);
        command(IsPressed(GameKeyType::GameSpeed), BattleCommand::GameSpeed);
        command(IsPressed(GameKeyType::CallNextWave), BattleCommand::CallNextWave);
        command(IsPressed(GameKeyType::Menu), BattleCommand::Menu);
        command(IsPressed(GameKeyType::RestoreLastSetup), BattleCommand::RestoreLastSetup);
    }
    // Stands outside the conditions around it: it works in the tutorial and with a window open.
    // LeftAlt must be down in the frame in which F12 is pressed.
    command(Input::IsPressed(KeyCode::F12) && Input::IsHeld(KeyCode::LeftAlt),
            BattleCommand::ExitGame);
    if (isWindowOpen)
        return;
    if (isFree)
    {
        command(IsAnyPressed(GameKeyType::Consumable1), BattleCommand::Consumable, 0);
        command(IsAnyPressed(GameKeyType::Consumable2), BattleCommand::Consumable, 1);
    }
    constexpr int PlacesOnBelt = 9;
    // AllowsBuilding matters only in the tutorial; otherwise the belt can be used whatever it
    // says. Key slot i stands for place i, from 0 to 8.
    if (isFree || rules.AllowsBuilding)
        for (int i = 0; i < PlacesOnBelt; ++i)
            command(IsPressed(GameKeyType::Trap, i), BattleCommand::Trap, i);
    // Pressed in the same frame, the familiar's key wins and the hero's isn't asked.
    if (rules.AllowsCompany &&
        !command(IsPressed(GameKeyType::SelectFamiliar), BattleCommand::SelectFamiliar))
        command(IsPressed(GameKeyType::SelectHero), BattleCommand::SelectHero);
}

void GameInputManager::ScrollByKeys()
{
    const IControllerWindow* window = ControllerManager::TopWindow();
    // Any window on top stops the scrolling, also one that lets the other keys through.
    if (IsBlocked(Part::Keys) || IsBlocked(Part::Scrolling) || window || _areKeysOfTrapMenu)
        return;
    _cameraManager->FollowKeys(KeyScrollSpeed);
}

// --------------------------------------------------------------------------------- the pointer

void GameInputManager::ReadHand()
{
    using Now = MovableView::Press;
    // While a listener has claimed the drag by HoldsView, it is still reported but the view
    // stands.
    const Now press = _cameraManager->FollowHands(!_holdsView && !IsBlocked(Part::Scrolling));
    const Vec2 place = _cameraManager->Hand();
    if (press == Now::Began)
        return BeginPress();
    if (press == Now::Rests)
        return HoldStill();
    _hold.reset();
    // The frame of release raises both, Dragged with the last place and then LetGo.
    if (press == Now::Dragged || press == Now::LetGo)
        Dragged.Raise(place);
    if (press == Now::LetGo)
        LetGo.Raise(place);
    if (press == Now::Tapped)
        Tapped.Raise(place);
}

void GameInputManager::BeginPress()
{
    _wasHoldAsked = false;
    _tapHoldTimer = 0;
    Press press{_cameraManager->Hand()};
    Pressed.Raise(press);
    // Read after the event, as listeners set it in the Press they get by reference. It holds until
    // the next press begins.
    _holdsView = press.HoldsView;
}

void GameInputManager::HoldStill()
{
    if (_hold)
    {
        _holdShare += Time::Real.Delta / HoldFills;
        if (_holdShare < 1)
            return;
        _cameraManager->CallOffTap();
        // Emptied before listeners hear of it. As _wasHoldAsked stays set, the same press can't
        // begin a second hold.
        HoldFinished.Raise(*std::exchange(_hold, std::nullopt));
        return;
    }
    _tapHoldTimer += Time::Real.Delta;
    if (_wasHoldAsked || _tapHoldTimer < HoldBegins)
        return;
    _wasHoldAsked = true;
    Hold hold{_cameraManager->Hand()};
    Held.Raise(hold);
    // Begun shows the ring and gives up the tap at once. TooEarly fills unseen and leaves the tap
    // possible until it is full. NoUse leaves _hold empty, and this press isn't asked about again.
    _isHoldShown = hold.Use == Hold::Answer::Begun;
    if (_isHoldShown)
        _cameraManager->CallOffTap();
    if (hold.Use != Hold::Answer::NoUse)
        _hold = hold.Place;
    _holdShare = 0;
}

// It fills clockwise from above.
void GameInputManager::ShowHoldRing()
{
    constexpr float Radius = 0.2f; // units
    constexpr int Steps = 40;      // of the whole ring
    if (!_holdRing)
        return;
    _holdRing->SetEnabled(_hold && _isHoldShown);
    if (!_holdRing->IsOn())
        return;
    std::vector<Vec2> points;
    // At a share of 0.5 i runs from 0 to 20, which gives 21 points from the top over the right
    // side to the bottom.
    for (int i = 0; i <= static_cast<int>(_holdShare * Steps); ++i)
    {
        const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / Steps;
        points.push_back(Vec2{std::sin(turn), std::cos(turn)} * Radius);
    }
    _holdRing->SetPoints(std::move(points));
    _holdRing->GetTransform().SetPosition(_cameraManager->FieldToInterface(*_hold));
}

void GameInputManager::Hover()
{
    const auto pixel = Input::PointerPosition();
    const bool isOnField = pixel && !UIPointer::IsOverInterface();
    Hovered.Raise(isOnField ? std::optional(_cameraManager->ScreenToField(*pixel)) : std::nullopt);
}
