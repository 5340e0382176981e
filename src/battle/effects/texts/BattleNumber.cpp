/*
 * Shows damage and kill rewards as floating numbers and keeps a crowd of them readable. Show is
 * the way in: it measures the crowd, lets a reward push out the fresh damage number at its place,
 * then adds the sum to a near number of its kind or spawns a new one if there is room. The static
 * _shown holds the live numbers; Init enters them, OnDestroy takes them out, and crowding, merging
 * and the search for a free place all read it.
 */
#include "battle/effects/texts/BattleNumber.h"

#include "battle/units/Units.h"
#include "data/GameConstants.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/input/IBattleView.h"

COMPONENT(BattleNumber);

namespace
{
constexpr int ManyMachines = 3; // whoever kills with so many sees that it paid

// 0 while every number has room, 1 when no more may come.
float Crowd(int shown)
{
    constexpr float Few = 2, Many = 12;
    // With 7 numbers shown this is (7 - 2) / 10 = 0.5.
    return std::clamp((static_cast<float>(shown) - Few) / (Many - Few), 0.f, 1.f);
}
} // namespace

bool BattleNumber::Sum::IsSuccess() const { return Combo >= ManyMachines; }

bool BattleNumber::Sum::IsAlike(const Sum& other) const
{
    // Damage joins only damage of the same tint, and never a reward. Among rewards, combos of 1
    // and 2 may join, as may 3 and 4, but not 2 and 3.
    if (Combo == 0 || other.Combo == 0)
        return Combo == other.Combo && Tint == other.Tint;
    return IsSuccess() == other.IsSuccess();
}

void BattleNumber::Show(const Sum& sum, Vec2 place)
{
    const Ref<IBattleView> view = IBattleView::Present;
    if (!view || GameConstants::IsCinematicMode)
        return;
    const float crowd = Crowd(ShownCount());
    // Comes before the spawning, so that the dropped number no longer takes up a place there.
    if (sum.Combo > 0)
        DropLastBlow(place);
    if (BattleNumber* found = FindAlike(sum, place, crowd))
        return found->Add(sum);
    // Joining was tried first. In a full crowd a sum that found no partner is left out, unless it
    // is a success.
    if (crowd >= 1 && !sum.IsSuccess())
        return;
    Object& parent = view->ParentOfTexts();
    if (auto* number = Spawn<BattleNumber>(
            sum.Combo > 0 ? "Effect_RewardText" : "Effect_DamageText", parent, sum, place))
        number->GetObject().SetLayer(parent.Layer());
}

// The nearest one that still counts on.
BattleNumber* BattleNumber::FindAlike(const Sum& sum, Vec2 place, float crowd)
{
    constexpr float ReachOfBlows = 0.06f, MostReach = 0.6f;                    // units
    constexpr float LeastTime = 0.15f, MostTime = 0.6f, TimeOfRewards = 0.85f; // seconds
    const bool isDamage = sum.Combo == 0;
    // At a crowd of 0.5, damage joins within 0.33 units and 0.375 seconds.
    float nearest = isDamage ? Lerp(ReachOfBlows, MostReach, crowd) : MostReach;
    const float longest = isDamage ? Lerp(LeastTime, MostTime, crowd) : TimeOfRewards;
    BattleNumber* found = nullptr;
    for (BattleNumber* other : _shown)
        if (const float distance = Distance(other->_struck, place);
            distance <= nearest && other->SinceRenewed() < longest && other->_sum.IsAlike(sum))
        {
            // The limit shrinks to the best match so far, so the nearest one wins. Distances run
            // between the places that were struck, not between those where the numbers are drawn.
            nearest = distance;
            found = other;
        }
    return found;
}

// What a kill pays stands in place of what the last blow did.
void BattleNumber::DropLastBlow(Vec2 place)
{
    constexpr float SamePlace = 0.2f; // units
    const auto isLastBlow = [&](const BattleNumber* other) {
        return other->_sum.Combo == 0 && other->Age() == 0 &&
               Distance(other->_struck, place) < SamePlace;
    };
    const auto blow = std::ranges::find_if(_shown, isLastBlow);
    if (blow == _shown.end())
        return;
    // The object is fetched before the erase, which makes the iterator invalid. OnDestroy later
    // finds nothing left to remove.
    Object& gone = (*blow)->GetObject();
    _shown.erase(blow); // at once, so that nothing more adds to it
    gone.Destroy();
}

// Numbers stand above one another, not on one another.
Vec2 BattleNumber::FreePlace(Vec2 place)
{
    constexpr Vec2 Room = {0.3f, 0.1f}; // units
    constexpr int MostSteps = 3;
    // From a Y of 1.0 it tries 1.0, 1.1 and 1.2 against where the others have moved by now; if all
    // are taken, it returns 1.3 untested.
    for (int step = 0; step < MostSteps; ++step, place.Y += Room.Y)
        if (std::ranges::none_of(_shown, [&](const BattleNumber* other) {
                const Vec2 apart = other->_shownAt + other->WayAfter(other->Age()) - place;
                return std::abs(apart.X) < Room.X && std::abs(apart.Y) < Room.Y;
            }))
            break;
    return place;
}

void BattleNumber::Init(const Sum& sum, Vec2 place)
{
    // A throng of 0.2 lifts the number by 0.2 units; from 0.4 on it gets the full 0.4.
    constexpr float ReadingTime = 0.5f, LeastScale = 0.7f, // seconds
        HeightOverThrong = 0.4f, Early = 2.5f;             // units; a hundred are many already
    constexpr Color Reward = Color::FromBytes(0xFFFFFFFF), Success = Color::FromBytes(0xFFD23FFF);
    const bool isSuccess = sum.IsSuccess();
    _room = Lerp(1.f, LeastScale, Crowd(ShownCount()));
    _drift = Looks::Random().Range(-0.08f, 0.08f);
    _sum = sum;
    _struck = place;
    // Above a throng, so that one sees where it dies.
    _shownAt =
        FreePlace(place + Vec2{0, HeightOverThrong * std::min(Early * Units::Throng(), 1.f)});
    // Entered only after its room and place are worked out, so that it neither counts itself nor
    // makes way for itself.
    _shown.push_back(this);
    TextEffect::Init(Text(), _shownAt,
                     sum.Combo == 0 ? sum.Tint
                     : isSuccess    ? Success
                                    : Reward,
                     ReadingTime);
    if (isSuccess)
        Words().SetOrder(Words().Order() + 1);
}

// An ordinary blow is told in passing.
float BattleNumber::Scale() const
{
    constexpr float Heavy = 0.25f, OfOrdinary = 0.62f, OfMany = 1.1f;
    if (_sum.IsSuccess())
        return OfMany;
    // An ordinary blow in a full crowd shrinks to 0.7 * 0.62 = 0.434, while a success ignores the
    // crowd.
    return _room * (_sum.Combo > 0 || _sum.Share >= Heavy ? 1 : OfOrdinary);
}

void BattleNumber::Add(const Sum& more)
{
    constexpr float Longest = 2.5f; // seconds that kills add up before it begins anew
    if (more.Combo > 0 && Age() - _begun > Longest)
    {
        // Taking over the new combo keeps the comparison below from seeing a difference and
        // multiplying.
        _sum = {.Combo = more.Combo};
        _begun = Age();
    }
    _sum.Damage += more.Damage;
    _sum.Share = std::max(_sum.Share, more.Share);
    _sum.Gold += more.Gold;
    // While the combos are equal, EXP stays unmultiplied and the text shows the factor. At the
    // first difference the old sum is multiplied, once: 10 at combo 1 plus 10 at combo 2 becomes
    // 10 + 20 = 30. This needs the old combo, so it must come before the maximum is taken.
    if (more.Combo != _sum.Combo && !std::exchange(_sum.IsMultiplied, true))
        _sum.EXP *= _sum.Combo;
    _sum.EXP += more.EXP * (_sum.IsMultiplied ? more.Combo : 1);
    _sum.Combo = std::max(_sum.Combo, more.Combo);
    Words().SetText(Text());
    if (_sum.Combo > 0)
        Renew();
}

std::string BattleNumber::Text() const
{
    if (_sum.Combo == 0)
        return FormatNumber(_sum.Damage, "F0");
    // Gold 5 and EXP 30 from two machines read "$5 @30x2"; once multiplied, the factor is left off
    // because EXP already contains it.
    return Format("${0:#,0} @{1:#,0}{2}", _sum.Gold, _sum.EXP,
                  _sum.Combo == 1 || _sum.IsMultiplied ? std::string()
                                                       : "x" + std::to_string(_sum.Combo));
}

void BattleNumber::LateUpdate()
{
    constexpr float PopTime = 0.12f, Pop = 0.3f; // seconds; a share of its size
    // Starts at 1.3 times its size, is at 1.15 after 0.06 seconds and settles at 0.12. Each Renew
    // sets off the pop again.
    GetTransform().SetLocalScale(Scale() * (1 + Pop * std::max(1 - SinceRenewed() / PopTime, 0.f)));
    TextEffect::LateUpdate();
}

// Damage hops aside; what was earned only rises.
Vec2 BattleNumber::WayAfter(float seconds) const
{
    constexpr float Speed = 0.96f, Gravity = 1.3f; // units a second
    if (_sum.Combo > 0)
        return TextEffect::WayAfter(seconds);
    // Before scaling, the hop peaks after 0.96 / 1.3 = 0.74 seconds at about 0.35 units, then
    // falls. It is worked out from the age alone, not step by step, so FreePlace can ask where a
    // number is now.
    return Vec2{_drift * seconds, Speed * seconds - 0.5f * Gravity * seconds * seconds} * Scale();
}
