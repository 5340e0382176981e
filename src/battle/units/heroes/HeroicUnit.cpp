/*
 * Lets a hero be sent about by the player and answer him. SetMoveTarget stores an order in
 * _moveTarget, Obey and SetOut look for a way, and Update_Move follows it. An order that finds no
 * way stays stored, and Update_Idle tries it again every half second. SpawnedPosition serves as
 * his post and moves with each order that finds a way; Update_Return leads him back there.
 */
#include "battle/units/heroes/HeroicUnit.h"

#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "battle/units/heroes/HeroSkills.h"
#include "battle/units/heroes/Remarks.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"

COMPONENT(HeroicUnit, Unit, _selectionMarker);

void HeroicUnit::Awake()
{
    Unit::Awake();
    Steering().Sharpen(2); // obeys more quickly than others turn
    PassesDoors = true;
    IsSeparationEnabled = IsPenetrationEnabled = false; // no crowd moves him from his post
    _remarks = GetObject().GetComponent<Remarks>();
}

void HeroicUnit::Init(int route, int wave)
{
    Unit::Init(route, wave);
    // The values are read, grown and written back, so this must follow Unit::Init. The hit points
    // are filled last, when the maximum is final.
    _heroLevel = HeroSkills::LevelBonus();
    SetStrength(GrownDamage(GetDamage(AttackType::Physical), GetDamage(AttackType::Magic)));
    SetMaxHP(GrownHP(MaxHP()));
    ApplyHeroSkillEffects();
    RestoreHP(MaxHP());
}

float HeroicUnit::GrownDamage(float strength, float intelligence)
{
    const UserProfile* profile = UserProfile::Instance();
    // In a run the better of the two counts, otherwise strength alone: 4 and 9 at level 2 give 11
    // in a run and 6 outside.
    return (profile && profile->IsInRun() ? std::max(strength, intelligence) : strength) +
           static_cast<float>(HeroSkills::LevelBonus());
}

float HeroicUnit::GrownHP(float own)
{
    constexpr int PerLevel = 2;
    return own + static_cast<float>(PerLevel * HeroSkills::LevelBonus());
}

std::string HeroicUnit::GetTopPanelNameString() const
{
    return _heroLevel > 0 ? TextManager::Format("@UI_OfLevel", GetBaseName(), _heroLevel)
                          : GetBaseName();
}

// ----------------------------------------------------------------------------------------- orders

bool HeroicUnit::SetMoveTarget(Vec2 targetPosition)
{
    constexpr float Touch = 0.02f; // units
    // A place in a wall is refused before anything changes, so an earlier order goes on.
    if (!Physics::InCircle(targetPosition, Touch, MaskOf(Layer::Wall)).IsEmpty())
        return false;
    // Stored before the search and kept if that fails, so that Update_Idle can try again. False
    // thus means only that he doesn't set out now.
    _moveTarget = targetPosition;
    if (Obey())
        return true;
    // The old way no longer leads where he was sent, so he stops.
    if (State() == UnitState::Move)
        Halt();
    return false;
}

bool HeroicUnit::Obey()
{
    constexpr float LongestAnswer = 0.8f; // seconds
    // Needs a stored order. He answers only if there is a way, so failed attempts stay silent.
    if (!SetOut(*_moveTarget))
        return false;
    Battle::Tell(&BattleScreen::OnHeroSent, *_moveTarget);
    Speak(LongestAnswer);
    _remarks->Say(Remarks::DialogueType::Acknowledge);
    return true;
}

bool HeroicUnit::SetOut(Vec2 target)
{
    constexpr float Patience = 0.5f; // seconds until he looks for a way again
    // Set before the search, so that a failed one has to wait as well and isn't repeated each
    // frame.
    _untilRetry = Patience;
    if (!_way.FindPathTo(Position(), target, PathfindingManager::Doors::Open))
        return false;
    // The goal becomes his post, to which Update_Return leads him after a fight.
    SpawnedPosition = target;
    SetTarget(nullptr);
    if (!IsHeld()) // else as soon as he can
        SetState(UnitState::Move);
    return true;
}

void HeroicUnit::Halt()
{
    // Where he stands becomes his post, or he would want to go back to the old one. The order
    // itself is left alone.
    SpawnedPosition = Position();
    SetState(UnitState::Idle);
}

void HeroicUnit::Update_Move()
{
    const Tile& tile = *CurrentTile();
    // On spiked walls the tile decides where he moves, not his way.
    if (tile.GetType() == TileType::SpikedWall)
        return MoveTo(tile.Direction == Facing::None ? Vec2{} : DirectionVector(tile.Direction));
    using enum AStarUnitController::Progress;
    // Without an order he counts as arrived. Only arriving deletes the order; with no way left,
    // Halt keeps it for Update_Idle.
    switch (_moveTarget ? _way.Follow(Position()) : Arrived)
    {
    case OnTheWay:
        return MoveTo(_way.NextPathPoint() - Position());
    case NoWay:
        return Halt();
    case Arrived:
        _moveTarget.reset();
        _way.Clear();
        SetState(UnitState::Idle);
    }
}

// An order that he couldn't follow yet isn't forgotten; meanwhile he defends himself.
void HeroicUnit::Update_Idle()
{
    // The wait runs only while an order is open, and each attempt starts it anew through SetOut.
    if (_moveTarget && (_untilRetry -= Time::Game.Delta) <= 0 && Obey())
        return;
    Unit::Update_Idle();
}

// Round all that lies between.
void HeroicUnit::Update_Return()
{
    // Goes by SetOut and not by Obey, so he returns without a word. If there is no way, he stays
    // where he is, and Update_Idle tries the stored place again.
    _moveTarget = SpawnedPosition;
    if (!SetOut(SpawnedPosition))
        Halt();
}

// ----------------------------------------------------------------------------------- what he says

void HeroicUnit::SetSelected(bool isSelected)
{
    constexpr float LongestAnswer = 0.5f; // seconds
    // Being selected again while he already is must not make him speak once more.
    if (std::exchange(_isSelected, isSelected) == isSelected)
        return;
    if (_selectionMarker)
        _selectionMarker->SetActive(isSelected);
    if (isSelected)
        Speak(LongestAnswer);
}

void HeroicUnit::Speak(float longest)
{
    constexpr float Shortest = 0.3f; // seconds
    // A new answer cuts off the old one, so that two never sound together.
    StopRoutine(_voice);
    _voice = StartRoutine(Coroutine_Voice(Looks::Random().Range(Shortest, longest)));
}

// Some of his syllables, one after the other.
Routine HeroicUnit::Coroutine_Voice(float duration)
{
    constexpr float LeastPause = 0.2f, MostPause = 0.5f, Deep = 0.6f, High = 0.8f;
    Random& chance = Looks::Random();
    // Only the pauses count, so at least one syllable is heard. For 0.3 seconds it is one or two:
    // a first pause of 0.2 leaves room for a second, one of 0.4 doesn't.
    for (float elapsed = 0; elapsed < duration;)
    {
        Sound::Play("familiar_voice_" + std::to_string(chance.Within(1, 4)), Position(), 1,
                    chance.Range(Deep, High));
        const float pause = chance.Range(LeastPause, MostPause);
        co_await GameSeconds(pause);
        elapsed += pause;
    }
}

void HeroicUnit::OnSkillBegin(const UnitSkillInfo& skill)
{
    Unit::OnSkillBegin(skill);
    // The basic skill is his ordinary attack and gets that remark; the others have their own.
    _remarks->Say(skill.IsBasic ? Remarks::DialogueType::Attacking : Remarks::DialogueType::Skill);
}

void HeroicUnit::OnKill(HittableObject&) { _remarks->Say(Remarks::DialogueType::Killing); }
