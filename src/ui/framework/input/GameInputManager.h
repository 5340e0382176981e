// What the player does to the battlefield, told as events with places of the field, and as commands
// for keys. It knows nothing of what stands there. A press that begins on the interface never comes
// here, nor does a key while a window is open. All of it goes on in a pause. It is read before the
// battle moves, so that what is pressed still stands there.
#pragma once

#include "engine/core/Enum.h"
#include "engine/core/Event.h"
#include "engine/scene/Single.h"

#include <array>
#include <functional>
#include <optional>

class CameraManager;
class Line;

// What a key asks for. Those up to SelectHero belong to the battle, the others to a trap's open
// menu.
ENUM(BattleCommand, ToggleTutorialMenu, ExitGame, ToggleZoom, Pause, GameSpeed, CallNextWave, Menu,
     RestoreLastSetup, Consumable, Trap, SelectFamiliar, SelectHero, TrapUpgrade, TrapRally,
     FocusToFamiliar);

class GameInputManager : public Component, public Single<GameInputManager>
{
public:
    static void Describe(Fields& field);

    // ------------------------------------------------------------------------- the pointer
    // A press becomes one of three things: a tap, a drag or a hold.

    struct Press
    {
        Vec2 Place;
        bool HoldsView = false; // set, a drag means something else than to move the view
    };
    Event<Press&> Pressed;
    Event<Vec2> Tapped;
    Event<Vec2> Dragged; // in each frame, with the place of the hand; mostly the view follows it
    Event<Vec2> LetGo;   // after a drag

    // It has rested for a moment. Who has a use for that place says so: then a ring fills, and when
    // it is full comes HoldFinished. That comes without a ring where it is too early for what the
    // player wants; but until then the press may still become a tap.
    struct Hold
    {
        Vec2 Place;
        enum class Answer { NoUse, TooEarly, Begun } Use = Answer::NoUse;
    };
    Event<Hold&> Held;
    Event<Vec2> HoldFinished;

    Event<> SecondClicked;              // with the right button, also over the interface
    Event<std::optional<Vec2>> Hovered; // in each frame; none: over the interface, or nowhere

    // ------------------------------------------------------------------------------ the keys

    struct Command
    {
        BattleCommand What;
        int Index = 0; // of the trap on the belt, the consumable, the upgrade
    };
    Event<Command> Commanded;
    Event<> BackPressed; // when no open window has answered it

    // What holds for keys now; the battle's interface answers it whenever a frame begins.
    struct KeyRules
    {
        bool IsTrapMenuOpen = false; // then only its own keys count, and that for the zoom
        bool IsTutorialRunning = false;
        bool AllowsBuilding = false; // in the tutorial
        bool AllowsCompany = true;   // to be called by keys
    };
    std::function<KeyRules()> AskKeyRules;

    // ---------------------------------------------------------------------------- blocking

    enum class Part { Pointer, Keys, Scrolling, Count };
    // Keeps the player's hands off as long as somebody holds it. The back key is always heard.
    class [[nodiscard]] Request
    {
    public:
        Request() = default;
        Request(Request&& other) noexcept { *this = std::move(other); }
        Request& operator=(Request&& other) noexcept;
        ~Request() { End(); }

        void End();
        explicit operator bool() const { return static_cast<bool>(_manager); }

    private:
        friend class GameInputManager;
        void Count(int change);

        Ref<GameInputManager> _manager;
        std::optional<Part> _part; // none: all
    };
    static Request Block() { return Block(std::nullopt); } // all of it
    static Request Block(std::optional<Part> part);
    bool IsBlocked(Part part) const { return _blocked[static_cast<std::size_t>(part)] > 0; }

    void ResetMouseAction(); // whatever was begun is forgotten

    // Scrolls and zooms although the interface lies over the field, and does nothing else: while
    // the results show the battlefield. Blocked otherwise, it is called once a frame.
    void ProcessScrollOverUI();

protected:
    void Awake() override { Claim(*this); }
    void Start() override;

private:
    void Read();
    bool ReadKeys(); // true: the frame is over for the pointer
    void ReadBattleKeys(const KeyRules& rules, bool isWindowOpen);
    void ReadZoomKey();
    void ScrollByKeys();
    void ReadHand();
    void BeginPress();
    void HoldStill();
    void ShowHoldRing();
    void Hover();

    Ref<CameraManager> _cameraManager;
    Ref<Line> _holdRing;
    bool _areKeysOfTrapMenu = false;
    bool _holdsView = false;
    float _tapHoldTimer = 0; // seconds of real time that the press has rested
    bool _wasHoldAsked = false;
    std::optional<Vec2> _hold; // where it rests
    bool _isHoldShown = false; // by the ring
    float _holdShare = 0;      // of the ring

    std::array<int, static_cast<std::size_t>(Part::Count)> _blocked{};
};
