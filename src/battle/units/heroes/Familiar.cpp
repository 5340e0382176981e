/*
 * Moves the companion by a small state machine. Each frame Update first takes up a waiting hint,
 * then lets the handler of the current state choose a target, steer or set the position;
 * UpdateStrike may add a recoil, and Fly turns the velocity into movement. Idle picks a target,
 * Moving flies to it, and arrival leads to Focusing, Guarding or back to Idle. Orders work by
 * writing the same shared fields, _state, _moveTarget, _guardPosition, _focusingTile and _landing,
 * so a new order has to reset what the last one left there.
 */
#include "battle/units/heroes/Familiar.h"

#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/PortalGuardian.h"
#include "battle/units/Units.h"
#include "battle/units/heroes/Remarks.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"
#include "ui/framework/TweeningFunctions.h"

COMPONENT(Familiar, VisualObject, _animator, _emote, _speed, _acceleration, _damage, _cooldown,
          _attackRadius, _chainBounceRange, _igniteDuration);

using enum Remarks::DialogueType;

void Familiar::Awake()
{
    // Without the claim it neither looks up its remarks nor joins the battle's screens.
    if (!Claim(*this))
        return;
    _remarks = GetObject().GetComponent<Remarks>();
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
}

// Where the player looks; without one, in the middle of the field.
static Vec2 CentreOfAttention()
{
    if (const IBattleView* view = IBattleView::Present.Get())
        return view->RealPosition();
    const Field& field = *Field::Instance();
    return Vec2{static_cast<float>(field.Width()), static_cast<float>(field.Height())} *
           (TileSize / 2);
}

void Familiar::Start()
{
    ApplyHeroSkillEffects();
    // MoveAndWait may have been called before Start; the place it set must not be overwritten
    // then.
    if (_state != State::Waiting)
        SetPosition(CentreOfAttention());
}

void Familiar::Update()
{
    constexpr float BetweenDecisions = 0.5f; // seconds
    const float seconds = Time::Game.Delta;
    // While game time stands still nothing is decided, moved or struck.
    if (seconds <= 0)
        return;
    CheckStandAloneTutorial();
    _sinceDecision += seconds;
    switch (_state)
    {
    case State::Idle:
        // The time runs on in the other states too, so after a flight longer than half a second
        // the first decision in Idle comes at once. HandleGuard sets it below zero to make this
        // wait longer.
        if (_sinceDecision > BetweenDecisions)
        {
            HandleIdle();
            _sinceDecision = 0;
        }
        break;
    case State::Moving:
        HandleMoving(seconds);
        break;
    case State::Waiting:
        HandleWaiting(seconds);
        break;
    case State::Focusing:
        HandleFocusing(seconds);
        break;
    case State::Guarding:
        HandleGuard();
        break;
    }
    // It strikes in whatever state it is. This comes before Fly, so that the recoil already moves
    // it in the same frame.
    UpdateStrike(seconds);
    Fly(seconds);
    ShowFlight();
    PlaceEmote();
}

// ----------------------------------------------------------------------------- one for each state

static Vec2 Somewhere(Vec2 around, Vec2 reach)
{
    Random& chance = Battle::Random();
    const float x = chance.Range(-reach.X, reach.X);
    return around + Vec2{x, chance.Range(-reach.Y, reach.Y)};
}

// In units. Whoever still has to go round a wall is far.
static float WayLeft(const Unit& enemy)
{
    const Field& field = *Field::Instance();
    const Tile* tile = field.GetTile(enemy.Position());
    const int tiles =
        tile ? field.Paths().WayLeft(enemy.Route(), enemy.IsFlying(), tile->GetCell()) : 0;
    return static_cast<float>(tiles) * TileSize;
}

// Decides where to go; it sets out with its next decision.
void Familiar::HandleIdle()
{
    // The first rule that fits wins: a target already chosen, its post, an enemy at a portal, the
    // unit it follows, new prey, a stroll. A target is only stored here; the decision after that,
    // half a second later, changes to Moving.
    constexpr float PortalWatch = 0.8f, Sight = 0.7f; // units
    constexpr float FirstWarning = 1.6f; // from there somebody who reads it can still send him
    constexpr Vec2 Strolls = {0.4f, 0.3f}, Patrol = {0.2f, 0.15f}, Beside = {0.1f, 0.1f};
    constexpr int StrollsIn100 = 20;
    if (_moveTarget)
    {
        _state = State::Moving;
        return;
    }
    // Points are drawn around the post and not around where it is now, so it doesn't drift away
    // over many patrols.
    if (_guardPosition)
    {
        _moveTarget = Somewhere(*_guardPosition, Patrol);
        return;
    }
    for (const Tile* tile : Field::Instance()->Tiles())
        if (tile->IsPortal())
        {
            // Given once, as _hasWarned is never reset. Nearest measures the straight line,
            // WayLeft the path, so an enemy just behind a wall with a long way round does not set
            // it off.
            if (!_hasWarned && !_remarks->IsSpeaking() &&
                Units::Nearest(tile->Position(), FirstWarning, [](const Unit& unit) {
                    return PortalGuardian::IsPrey(unit) && WayLeft(unit) <= FirstWarning;
                }))
            {
                _hasWarned = true;
                _remarks->Say(PortalProximity);
            }
            // Goes between the two: an enemy at x 2.0 and a portal at 2.6 give 2.3. The followed
            // unit has to be dropped, or HandleMoving would replace this target in the next frame
            // of flight.
            if (const Unit* enemy = PortalGuardian::FindPrey(tile->Position(), PortalWatch))
            {
                _unitToFollow = nullptr;
                _moveTarget = (enemy->Position() + tile->Position()) / 2;
                return _remarks->Say(PortalProximity);
            }
        }
    if (_unitToFollow)
    {
        _moveTarget = _unitToFollow->Position() + _unitFollowOffset;
        return;
    }
    // The offset is drawn once for each new prey and then kept, so it stays on one side of the
    // unit instead of jumping about.
    if (Unit* enemy = PortalGuardian::FindPrey(Position(), Sight))
    {
        _unitFollowOffset = Somewhere({}, Beside);
        _unitToFollow = enemy;
        _moveTarget = enemy->Position() + _unitFollowOffset;
        return Laugh();
    }
    // One decision in five, so with nothing else to do it strolls about every 2.5 seconds.
    if (Battle::Random().Next(100) < StrollsIn100)
        _moveTarget = Somewhere(CentreOfAttention(), Strolls);
}

void Familiar::HandleMoving(float seconds)
{
    constexpr float Far = 1.92f, Near = 0.32f, There = 0.06f; // units
    constexpr float Hurry = 3, Push = 4;
    // Tiles and units are asked anew each frame, since a unit walks on. A post is left out: there
    // _moveTarget is the patrol point.
    if (!_guardPosition)
    {
        if (_focusingTile)
            _moveTarget = _focusingTile->Position();
        else if (_unitToFollow)
            _moveTarget = _unitToFollow->Position() + _unitFollowOffset;
    }
    if (!_moveTarget)
    {
        _state = State::Idle;
        return;
    }
    // The velocity is only bent towards the wanted one, by no more than the acceleration allows in
    // this frame. With a speed of 5 and an acceleration of 1 it gains at most 1 unit a second each
    // second; hurrying to a tile it aims for 15 and gains up to 4.
    const Vec2 way = *_moveTarget - Position();
    const float distance = way.Length();
    const bool isHurrying = _focusingTile && distance > Far;
    const Vec2 wanted = way.Normalized() * (_speed * _speedMultiplier * (isHurrying ? Hurry : 1));
    _velocity += (wanted - _velocity)
                     .Limited(_acceleration * (isHurrying ? Push : 1) * seconds * _speedMultiplier);
    // A landing once begun goes on whatever the distance, until Land itself ends it.
    if (_focusingTile && (distance < Near || _landing))
        return Land(*_moveTarget, seconds);
    if (distance < There)
    {
        _state = _guardPosition ? State::Guarding : State::Idle;
        _moveTarget.reset();
    }
}

// The last bit to a tile that it shall circle, slower and slower.
void Familiar::Land(Vec2 target, float seconds)
{
    constexpr float Slowest = 0.4f; // units a second: it may have stood still when it was sent
    // Takes twice the time that the present speed would need: 0.3 units at 0.6 a second give 1
    // second. From a standstill Slowest counts instead, which gives 1.5 seconds and avoids a
    // division by zero.
    if (!_landing)
        _landing = {Position(), 0,
                    Distance(Position(), target) / std::max(_velocity.Length(), Slowest) * 2};
    // Only after the duration was taken from it. From here the curve sets the position, and Fly
    // must not add to it.
    _velocity = {};
    _landing->Time += seconds;
    const float share =
        _landing->Duration > 0 ? std::min(_landing->Time / _landing->Duration, 1.0f) : 1;
    SetPosition(
        Lerp(_landing->From, target,
             TweeningFunctions::Tween(TweeningFunctions::TweenType::EaseOutCubic, 0, 1, share)));
    if (share < 1)
        return;
    _landing.reset();
    _state = State::Focusing;
    _focusingTime = 0;
}

void Familiar::HandleWaiting(float seconds)
{
    // Needs _moveTarget, which MoveAndWait sets together with this state. The position is set
    // afresh from it each frame, so the recoil of a stroke can't carry it away. One swing takes
    // about 3.1 seconds.
    constexpr float Pace = 2, Bobbing = 0.05f; // radians a second, units
    _focusingTime += seconds;
    SetPosition(*_moveTarget + Vec2{0, std::sin(_focusingTime * Pace) * Bobbing});
}

void Familiar::HandleFocusing(float seconds)
{
    constexpr float Circle = 0.16f, TurnSpeed = 180; // units, degrees a second
    // Emptied before the call, so the deed runs once and may itself give a new order with another
    // deed.
    if (const std::function<void()> arrived = std::exchange(_onArrival, {}))
        arrived();
    if (_state != State::Focusing) // who has sent it may have other plans by now
        return;
    _velocity = {};
    if (!_focusingTile)
    {
        _state = State::Idle;
        return;
    }
    const Vec2 centre = _focusingTile->Position();
    Vec2 offset = Position() - centre;
    // At the exact centre there is no direction that could be turned.
    if (offset == Vec2{})
        offset = {0.01f, 0};
    // The circle widens by one unit a second up to 0.16, so there is no jump from the landing
    // point to the rim. A full round takes 2 seconds.
    const float radius = std::min(offset.Length() + seconds, Circle);
    SetPosition(centre + offset.Normalized().Turned(TurnSpeed * seconds) * radius);
    _focusingTime += seconds;
    if (_hint != StandaloneTutorialType::Count)
        Battle::Tell(&BattleScreen::ShowNotice, Notice::Hint, centre, 1.0f);
}

// It looks around for a while, and flies on within its post more slowly.
void Familiar::HandleGuard()
{
    constexpr float LongestLook = 3; // seconds
    _state = State::Idle;
    // With 2 drawn, the next decision comes after 2.5 seconds; it picks the patrol point, and the
    // one after that sets out. The halved speed lasts until Clear or FocusOnTile.
    _sinceDecision = -Battle::Random().Range(0, LongestLook);
    _speedMultiplier = 0.5f;
}

// ----------------------------------------------------------------------------------------- flight

void Familiar::Fly(float seconds)
{
    constexpr float Tick = 1 / 60.0f, Drag = 0.98f;
    if (_velocity != Vec2{})
        SetPosition(Position() + _velocity * seconds);
    // Drag is applied in fixed ticks, and the rest of the time is kept for the next frame, so the
    // loss doesn't depend on the frame rate: about 30 percent of the speed is left after a second.
    for (_dampingTime += seconds; _dampingTime >= Tick; _dampingTime -= Tick)
        _velocity *= Drag;
}

// It is drawn looking to the right; upwards it shows its back.
void Familiar::ShowFlight()
{
    constexpr float Slow = 0.08f; // units a second
    // While it laughs, no other animation may replace that one.
    if (_laughTime > 0 && (_laughTime -= Time::Game.Delta) > 0)
        return;
    const bool isSideways = std::abs(_velocity.X) >= std::abs(_velocity.Y);
    // Below this speed it keeps the side it last looked to, or it would flip to and fro while
    // nearly still.
    if (std::abs(_velocity.X) > Slow)
        MainSprite()->SetFlippedX(_velocity.X < 0);
    _animator->Play(_velocity.Length() < Slow ? "Idle"
                    : isSideways              ? "LookRight"
                    : _velocity.Y > 0         ? "LookLeft"
                                              : "Idle");
}

void Familiar::Laugh()
{
    _laughTime = 1;
    _animator->Play("Laugh");
}

// ----------------------------------------------------------------------------------------- orders

void Familiar::SetGuardState(Vec2 place)
{
    // Clear comes first, as it would wipe the new post. It keeps _unitToFollow, which is dropped
    // here so that the old chase isn't taken up when the post is given up.
    Clear();
    _unitToFollow = nullptr;
    _moveTarget = _guardPosition = place;
    _state = State::Moving;
    _remarks->Say(Acknowledge);
}

// A hint on offer holds it back even if it is about no tile and it flies about freely.
bool Familiar::CanBeSent() const { return IsOn() && !_focusingTile && !HasReservedTutorial(); }

bool Familiar::IsGuardingTile(const TileBase* tile) const
{
    constexpr float Same = 0.01f; // units
    return tile && _guardPosition && Distance(*_guardPosition, tile->Position()) < Same;
}

void Familiar::MoveAndWait(Vec2 place)
{
    _state = State::Waiting;
    // Set at once, without a flight. With the time back at zero the bobbing starts from this very
    // height.
    SetPosition(place);
    _moveTarget = place;
    _guardPosition.reset();
    _landing.reset();
    _velocity = {};
    _focusingTime = 0;
}

void Familiar::FocusOnTile(TileBase* tile, std::function<void()> onArrival)
{
    constexpr float Near = 0.64f, Start = 0.7f; // units, a share of its speed
    // A deed of an earlier order that hasn't run yet is replaced and lost.
    _focusingTile = tile;
    _onArrival = std::move(onArrival);
    _state = State::Moving;
    _guardPosition.reset();
    _landing.reset();
    _focusingTime = 0;
    _speedMultiplier = 1;
    if (!tile)
        return;
    // So near, its slow acceleration would make it creep. It gets a push that grows as the way
    // shrinks: at 0.32 units and a speed of 5 it starts with 1.75 a second.
    const Vec2 way = tile->Position() - Position();
    if (way.Length() < Near)
        _velocity = way.Normalized() * ((1 - way.Length() / Near) * _speed * Start);
}

void Familiar::Clear()
{
    // The velocity and the followed unit stay: it glides on, and may take up the chase with its
    // next decision.
    _state = State::Idle;
    _moveTarget.reset();
    _guardPosition.reset();
    _focusingTile = nullptr;
    _focusingTime = 0;
    _landing.reset();
    _speedMultiplier = 1;
}

// ----------------------------------------------------------------------------------------- emotes

void Familiar::ShowEmote(std::string_view name)
{
    _emote->SetActive(!name.empty());
    if (name.empty())
        return;
    _emote->GetComponent<Sprite>()->SetSprite(SerializedSprite("InGame/" + std::string(name)));
    // Placed now, or it could show for a frame where it was last hidden.
    PlaceEmote();
}

bool Familiar::IsEmoteVisible() const { return _emote->IsSelfActive(); }

void Familiar::PlaceEmote()
{
    constexpr Vec2 Above = {0, 0.28f};        // units
    constexpr float Pace = 6, Breath = 0.06f; // radians a second
    if (!IsEmoteVisible())
        return;
    // While the familiar circles or bobs, the emote hangs still over the tile or the waiting
    // place.
    const Vec2 anchor = _state == State::Focusing && _focusingTile ? _focusingTile->Position()
                        : _state == State::Waiting                 ? *_moveTarget
                                                                   : Position();
    _emote->GetTransform().SetPosition(anchor + Above);
    _emote->GetTransform().SetLocalScale(
        1 + Breath * static_cast<float>(std::sin(Time::Game.Now * Pace)));
}

// ---------------------------------------------------------------------------------------- to read

std::string Familiar::GetTopPanelStat1String() const
{
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Damage"),
                  FloatToFormattedString(_damage));
}

std::string Familiar::GetTopPanelStat2String() const
{
    // The key holds the state's name, so a renamed state needs its text under the new key.
    return TextManager::GetLocalizedText(fmt::format("@Familiar_State_{}", NameOf(_state)));
}

std::string Familiar::GetTopPanelCooldownString() const
{
    // With a cooldown of 3 and 1.2 seconds since the stroke it reads 1.8; once it is ready, the
    // text is empty.
    const float left = _cooldown - _sinceStrike;
    return _sinceStrike > 0 && left > 0 ? fmt::format("{:.1f}", left) : std::string();
}
