// The player's small companion. Nobody can hurt it. By itself it flies about, watches the portals
// and strikes whoever comes near it; it may be sent to guard a place. It also leads the player to
// what a hint is about. How it moves stands in Familiar.cpp, its lightning in FamiliarStrikes.cpp,
// its hints in FamiliarHints.cpp.
#pragma once

#include "battle/BattleScreen.h"
#include "battle/control/TopPanelDisplayable.h"
#include "battle/grid/VisualObject.h"
#include "engine/core/Event.h"
#include "engine/scene/Single.h"
#include "profile/TutorialTypes.h"

#include <deque>
#include <functional>
#include <optional>

class Animator;
class Remarks;

class Familiar : public VisualObject,
                 public BattleScreen,
                 public ITopPanelDisplayable,
                 public Single<Familiar>
{
public:
    MEMBER_ENUM(State, Idle, Moving, Waiting, Focusing, Guarding);

    static void Describe(Fields& field);

    State CurrentState() const { return _state; }
    float Damage() const { return _damage; }     // of a stroke
    float Cooldown() const { return _cooldown; } // seconds between two

    // ------------------------------------------------------------------------------- orders

    void SetGuardState(Vec2 place); // goes there, and stays near it
    void SetFreeAction() { Clear(); }
    bool CanBeSent() const; // it isn't caged, and busy with nothing else
    bool IsGuardingTile(const TileBase* tile) const;

    // ------------------------------------------------------------- for those who teach by it

    void MoveAndWait(Vec2 place); // is there at once, and stays
    // Flies there and circles the tile; the deed is done once, when it has come.
    void FocusOnTile(TileBase* tile, std::function<void()> onArrival = {});
    TileBase* FocusingTile() const { return _focusingTile.Get(); }
    void Clear();                          // it is free again
    void ShowEmote(std::string_view name); // over it; none: hides it
    bool IsEmoteVisible() const;

    // Hints wait in a line. It leads to what the first one is about; tapped, it has it shown
    // (BattleScreen::ShowHint) and goes on to the next.
    void QueueHint(StandaloneTutorialType hint) { _hints.push_back(hint); }
    void QueueHints(); // about all that stands here and is new to the player
    // A step of the tutorial that waits for a tap as well; Count: none. Whoever answers may reserve
    // it again.
    TutorialType ReservedTutorialType = TutorialType::Count;
    Event<TutorialType> StepTapped;
    bool HasReservedTutorial() const;
    bool IsClicked(const TileBase* tile) const; // whether a tap there means it
    void DoTutorial();                          // it was tapped

    void OnPhaseChanged(BattleState state) override;

    // ------------------------------------------------------------------------------ to read

    bool IsTopPanelDisplayable() const override { return true; }
    std::string GetTopPanelNameString() const override { return "@Familiar_Name"; }
    bool GetTopPanelStatTextVisible() const override { return true; }
    std::string GetTopPanelStat1String() const override;
    std::string GetTopPanelStat2String() const override;
    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override;
    float GetTopPanelCooldownProgress() const override { return _sinceStrike / _cooldown; }

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    void HandleIdle();
    void HandleMoving(float seconds);
    void HandleWaiting(float seconds);
    void HandleFocusing(float seconds);
    void HandleGuard();
    void Land(Vec2 target, float seconds);
    void Fly(float seconds);
    void ShowFlight();
    void Laugh();
    void PlaceEmote();

    void ApplyHeroSkillEffects();
    void UpdateStrike(float seconds);
    void Strike(Unit& target);
    bool DamageUnit(Unit& unit, Vec2 from); // answers whether that killed it
    void ApplyIgnite(Unit& unit);
    Routine Coroutine_ChainBounce(Vec2 from, std::vector<Ref<Unit>> struck, int bounces);

    void CheckStandAloneTutorial();
    static TileBase* TileOfHint(StandaloneTutorialType hint);
    Routine Coroutine_Barricade();

    // Authored
    Ref<Animator> _animator;
    Ref<Object> _emote;
    float _speed = 5, _acceleration = 1;                  // units a second, and each second
    float _damage = 5, _cooldown = 3;                     // seconds
    float _attackRadius = 0.4f, _chainBounceRange = 0.6f; // units
    float _igniteDuration = 4;                            // seconds

    Ref<Remarks> _remarks;
    bool _hasWarned = false; // that somebody nears a portal, and what the player can do
    int _chainBounceCount = 0, _igniteDamagePerSecond = 0;
    float _sinceStrike = 0, _sinceSearch = 0; // seconds

    State _state = State::Idle;
    std::optional<Vec2> _moveTarget, _guardPosition;
    Vec2 _velocity;
    float _speedMultiplier = 1;
    float _sinceDecision = 0, _dampingTime = 0, _laughTime = 0, _focusingTime = 0; // seconds
    Ref<Unit> _unitToFollow;
    Vec2 _unitFollowOffset;

    struct Landing
    {
        Vec2 From;
        float Time, Duration; // seconds
    };
    std::optional<Landing> _landing;
    Ref<TileBase> _focusingTile;
    std::function<void()> _onArrival;

    std::deque<StandaloneTutorialType> _hints;
    StandaloneTutorialType _hint = StandaloneTutorialType::Count; // that it offers now
};
