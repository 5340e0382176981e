#include "ui/framework/input/GameInputManager.h"

#include "data/options/OptionManager.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Line.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/input/IControllerWindow.h"

#include <numbers>

COMPONENT(GameInputManager, Component, _cameraManager, _holdRing, _zoomMin, _zoomMax);

namespace
{
constexpr float DragThreshold = 0.08f; // units; a shorter move is a tap
constexpr float HoldBegins = 0.2f;     // seconds of real time that a press must rest
constexpr float HoldFills = 0.3f;      // seconds until its ring is full
constexpr float KeyScrollSpeed = 4;    // units a second, seen at the designed zoom
constexpr float ZoomOvershoot = 0.3f;  // that a pinch may reach beyond the limit

// What is left after a sixtieth of a second
constexpr float KeptOvershoot = 0.9f;
constexpr float KeptWayOfZoom = 0.7f;
constexpr float KeptDelta = 0.6f;

float AfterFrame(float keptInSixtieth) { return std::pow(keptInSixtieth, Time::Real.Delta * 60); }
} // namespace

// ------------------------------------------------------------------------------------ blocking

GameInputManager::Request& GameInputManager::Request::operator=(Request&& other) noexcept
{
    std::swap(_manager, other._manager);
    std::swap(_part, other._part);
    return *this;
}

void GameInputManager::Request::End()
{
    if (_manager)
        Count(-1);
    _manager = nullptr;
}

void GameInputManager::Request::Count(int change)
{
    for (std::size_t part = 0; part < _manager->_blocked.size(); ++part)
        if (!_part || static_cast<std::size_t>(*_part) == part)
            _manager->_blocked[part] += change;
}

GameInputManager::Request GameInputManager::Block(std::optional<Part> part)
{
    Request request;
    if (Instance())
    {
        request._manager = Instance();
        request._part = part;
        request.Count(1);
    }
    return request;
}

// ----------------------------------------------------------------------------------- the frame

void GameInputManager::ResetZoom() { _zoomCurrent = _cameraManager->CurrentScale(); }

void GameInputManager::ResetMouseAction()
{
    _cameraManager->StopScrollMomentum();
    _mouseDelta = {};
    _isMouseDown = _isDragging = _isZooming = false;
    _hold.reset();
    _holdShare = _tapHoldTimer = 0;
    ResetZoom();
}

void GameInputManager::Update()
{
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
    if (_cameraManager->IsForceMoving() || IsBlocked(Part::Pointer))
    {
        ResetMouseAction();
        return;
    }
    ScrollByKeys();
    ReadPress(false);
    Pinch(false);
    ZoomCamera();
    Drag();
    ShowHoldRing();
    Hover();
    _lastTouchCount = Input::Touches().size();
}

void GameInputManager::ProcessScrollOverUI()
{
    ReadPress(true);
    Pinch(true);
    ZoomCamera();
    _isDragged = true; // no taps, no holds
    Drag();
    _lastTouchCount = Input::Touches().size();
}

bool GameInputManager::IsOverInterface(Vec2 pixel) const
{
    return UIPointer::TopmostAt(GetObject().GetWorld(), pixel);
}

Vec2 GameInputManager::ToField(Vec2 pixel) const { return _cameraManager->ScreenToField(pixel); }

// ------------------------------------------------------------------------------------ the keys

static bool IsPressed(GameKeyType type, int slot = 0)
{
    return Input::IsPressed(OptionManager::GetKeyCode(type, slot));
}

// Of the two that some actions have.
static bool IsAnyPressed(GameKeyType type) { return IsPressed(type, 0) || IsPressed(type, 1); }

bool GameInputManager::ReadKeys()
{
    const KeyRules rules = AskKeyRules ? AskKeyRules() : KeyRules{};
    _areKeysOfTrapMenu = rules.IsTrapMenuOpen;
    const IControllerWindow* window = ControllerManager::TopWindow();
    const bool isWindowOpen = window && !window->LetsKeysThrough();
    if (!rules.IsTrapMenuOpen || isWindowOpen)
    {
        ReadBattleKeys(rules, isWindowOpen);
        return false;
    }
    constexpr GameKeyType Upgrades[] = {GameKeyType::TrapUpgrade1, GameKeyType::TrapUpgrade2,
                                        GameKeyType::TrapUpgrade3};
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
    return false;
}

void GameInputManager::ReadBattleKeys(const KeyRules& rules, bool isWindowOpen)
{
    const auto command = [this](bool isGiven, BattleCommand what, int index = 0) {
        if (isGiven)
            Commanded.Raise({what, index});
        return isGiven;
    };
    const bool isFree = !rules.IsTutorialRunning;
    command(isFree && Input::IsPressed(KeyCode::F1), BattleCommand::ToggleTutorialMenu);
    if (isFree && !isWindowOpen)
    {
        if (IsPressed(GameKeyType::Zoom))
        {
            _cameraManager->ToggleZoom(false);
            Commanded.Raise({BattleCommand::ToggleZoom}); // whatever is open is to close
        }
        command(IsAnyPressed(GameKeyType::Pause), BattleCommand::Pause);
        command(IsPressed(GameKeyType::GameSpeed), BattleCommand::GameSpeed);
        command(IsPressed(GameKeyType::CallNextWave), BattleCommand::CallNextWave);
        command(IsPressed(GameKeyType::Menu), BattleCommand::Menu);
        command(IsPressed(GameKeyType::RestoreLastSetup), BattleCommand::RestoreLastSetup);
    }
    if (IsPressed(GameKeyType::Mute))
    {
        const bool isMuted = !(OptionManager::IsMuteBGM() && OptionManager::IsMuteSFX());
        OptionManager::SetMuteBGM(isMuted);
        OptionManager::SetMuteSFX(isMuted);
    }
    command(Input::IsPressed(KeyCode::F12) && Input::IsHeld(KeyCode::LeftAlt),
            BattleCommand::ExitGame);
    if (isWindowOpen)
        return;
    if (isFree || rules.AllowsConsumables)
    {
        command(IsAnyPressed(GameKeyType::Consumable1), BattleCommand::Consumable, 0);
        command(IsAnyPressed(GameKeyType::Consumable2), BattleCommand::Consumable, 1);
    }
    constexpr int PlacesOnBelt = 9;
    if (isFree || rules.AllowsBuilding)
        for (int i = 0; i < PlacesOnBelt; ++i)
            command(IsPressed(GameKeyType::Trap, i), BattleCommand::Trap, i);
    if (!command(IsPressed(GameKeyType::SelectFamiliar), BattleCommand::SelectFamiliar))
        command(IsPressed(GameKeyType::SelectHero), BattleCommand::SelectHero);
}

void GameInputManager::ScrollByKeys()
{
    const IControllerWindow* window = ControllerManager::TopWindow();
    if (IsBlocked(Part::Keys) || IsBlocked(Part::Scrolling) || window || _areKeysOfTrapMenu)
        return;
    const auto held = [](GameKeyType type) {
        const auto isHeld = [type](int slot) {
            return Input::IsHeld(OptionManager::GetKeyCode(type, slot));
        };
        return isHeld(0) || isHeld(1) ? 1.f : 0.f;
    };
    const Vec2 way = {held(GameKeyType::ScrollRight) - held(GameKeyType::ScrollLeft),
                      held(GameKeyType::ScrollUp) - held(GameKeyType::ScrollDown)};
    if (way == Vec2{})
        return;
    _cameraManager->StopScrollMomentum();
    _cameraManager->MoveByPlayer(
        way * (-KeyScrollSpeed * Time::Real.Delta / _cameraManager->CurrentScale()));
}

// --------------------------------------------------------------------------------- the pointer

void GameInputManager::ReadPress(bool worksOverInterface)
{
    const auto& touches = Input::Touches();
    if (touches.size() != 1)
    {
        _isMouseDown = _isMouseDown && !touches.empty();
        return;
    }
    const Input::Touch& touch = touches.front();
    _mousePosition = touch.Position;
    if (_lastTouchCount > 1)
        _prevMousePosition = touch.Position; // the finger that stays doesn't pull the view along
    if (touch.State != Input::Touch::Phase::Began ||
        (!worksOverInterface && IsOverInterface(touch.Position)))
        return;
    _cameraManager->StopScrollMomentum();
    _mouseDelta = {};
    _startMousePosition = _prevMousePosition = touch.Position;
    Press press{ToField(touch.Position)};
    if (!worksOverInterface)
        Pressed.Raise(press);
    _isMouseDown = !press.IsUsedUp;
    _isDragged = _wasHoldAsked = false;
    _tapHoldTimer = 0;
}

// By two fingers, or by the wheel.
void GameInputManager::Pinch(bool worksOverInterface)
{
    const auto& touches = Input::Touches();
    const float pinch = Input::Pinch();
    _isPinching = false;
    if (touches.size() == 2)
    {
        const auto &one = touches[0], &other = touches[1];
        _mouseDelta = {};
        _isDragging = _isDragged = _isMouseDown; // the finger that stays is no tap
        _hold.reset();
        _cameraManager->StopScrollMomentum();
        if (!worksOverInterface &&
            (IsOverInterface(one.Position) || IsOverInterface(other.Position)))
            return;
        _zoomPlace = (one.Position + other.Position) * 0.5f;
        const Vec2 before = _zoomPlace - (one.Change + other.Change) * 0.5f;
        _cameraManager->MoveByPlayer(_cameraManager->ScreenToField(_zoomPlace) -
                                     _cameraManager->ScreenToField(before));
    }
    else if (const auto pointer = Input::PointerPosition();
             pinch != 1 && pointer && (worksOverInterface || !IsOverInterface(*pointer)))
        _zoomPlace = *pointer;
    else
        return;
    _isPinching = _isZooming = true;
    _zoomCurrent = std::clamp(_zoomCurrent * pinch, _zoomMin, _zoomMax + ZoomOvershoot);
}

// Fingers hold what they have touched, a wheel's notches are smoothed.
void GameInputManager::ZoomCamera()
{
    if (_cameraManager->IsForceZoom())
        _isZooming = false;
    if (!_isZooming)
    {
        ResetZoom();
        return;
    }
    constexpr float Rest = 0.001f;
    if (!_isPinching && _zoomCurrent > _zoomMax)
    {
        _zoomCurrent = _zoomMax + (_zoomCurrent - _zoomMax) * AfterFrame(KeptOvershoot);
        if (_zoomCurrent < _zoomMax + Rest)
            _zoomCurrent = _zoomMax;
    }
    const float way = _zoomCurrent - _cameraManager->CurrentScale();
    const bool isThere = Input::Touches().size() > 1 || std::abs(way) < Rest;
    _cameraManager->SetZoomAround(
        _zoomPlace, isThere ? _zoomCurrent : _zoomCurrent - way * AfterFrame(KeptWayOfZoom));
    _isZooming = _isPinching || !isThere || _zoomCurrent > _zoomMax;
}

void GameInputManager::Drag()
{
    if (_isMouseDown && Input::Touches().size() == 1)
    {
        if (!_isDragging &&
            Distance(ToField(_mousePosition), ToField(_startMousePosition)) > DragThreshold)
        {
            _isDragging = _isDragged = true;
            _hold.reset();
            _prevMousePosition = _mousePosition; // no jump by the threshold
        }
        const bool isReleased = Input::Touches().front().State == Input::Touch::Phase::Ended;
        if (_isDragging)
            Scroll();
        else if (!isReleased)
            HoldStill();
        if (isReleased)
            EndPress();
    }
    if (!_isMouseDown)
    {
        _isDragging = false;
        _hold.reset();
    }
}

// The field follows the hand.
void GameInputManager::Scroll()
{
    if (!IsBlocked(Part::Scrolling))
    {
        const Vec2 way = ToField(_mousePosition) - ToField(_prevMousePosition);
        _cameraManager->MoveByPlayer(way);
        // Measured over some frames, so that a hand that has come to rest throws nothing.
        if (Input::Touches().front().State != Input::Touch::Phase::Ended && Time::Real.Delta > 0)
            _mouseDelta = Lerp(way / (Time::Real.Delta * 60), _mouseDelta, AfterFrame(KeptDelta));
    }
    _prevMousePosition = _mousePosition;
    Dragged.Raise(ToField(_mousePosition));
}

void GameInputManager::HoldStill()
{
    if (_hold)
    {
        _holdShare += Time::Real.Delta / HoldFills;
        if (_holdShare < 1)
            return;
        const Vec2 place = *std::exchange(_hold, std::nullopt);
        _isDragged = true;
        HoldFinished.Raise(place);
        return;
    }
    _tapHoldTimer += Time::Real.Delta;
    if (_isDragged || _wasHoldAsked || _tapHoldTimer < HoldBegins)
        return;
    _wasHoldAsked = true;
    Hold hold{ToField(_mousePosition)};
    Held.Raise(hold);
    _isDragged = hold.Use == Hold::Answer::Refused;
    if (hold.Use == Hold::Answer::Begun)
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
    _holdRing->SetEnabled(_hold.has_value());
    if (!_hold)
        return;
    std::vector<Vec2> points;
    for (int i = 0; i <= static_cast<int>(_holdShare * Steps); ++i)
    {
        const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / Steps;
        points.push_back(Vec2{std::sin(turn), std::cos(turn)} * Radius);
    }
    _holdRing->SetPoints(std::move(points));
    _holdRing->GetTransform().SetPosition(_cameraManager->FieldToInterface(*_hold));
}

void GameInputManager::EndPress()
{
    const Vec2 place = ToField(_mousePosition);
    const bool wasHolding = std::exchange(_hold, std::nullopt).has_value();
    _isMouseDown = false;
    if (_isDragging)
    {
        if (!IsBlocked(Part::Scrolling)) // let go while it moves, the view glides on
            _cameraManager->ScrollWithMomentum(_mouseDelta);
        LetGo.Raise(place);
    }
    else if (!_isDragged && !wasHolding)
        Tapped.Raise(place);
}

void GameInputManager::Hover()
{
    const auto pixel = Input::PointerPosition();
    const bool isOnField = pixel && !UIPointer::IsOverInterface();
    Hovered.Raise(isOnField ? std::optional(ToField(*pixel)) : std::nullopt);
}
