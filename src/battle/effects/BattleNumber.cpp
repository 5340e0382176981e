/*
 * Floats numbers for damage and rewards over the battle. Show first searches the shared list
 * _shown for a young, near number of the same kind and lets Add raise its sum; otherwise it spawns
 * a new one, which Init enters in that list. The more are shown, the farther numbers merge and the
 * smaller new ones start, until plain ones are left out. LateUpdate and WayAfter give each its pop
 * and its path.
 */
#include "battle/effects/BattleNumber.h"

#include "data/GameConstants.h"
#include "engine/core/Format.h"
#include "engine/core/Looks.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/IBattleView.h"

COMPONENT(BattleNumber);

namespace
{
constexpr int ManyMachines = 3; // whoever kills with so many sees that it paid

// 0 while every number has room, 1 when no more may come.
float Crowd(int shown)
{
    constexpr float Few = 4, Many = 20;
    // 4 shown give 0, 12 give 0.5, 20 or more give 1.
    return std::clamp((static_cast<float>(shown) - Few) / (Many - Few), 0.f, 1.f);
}
} // namespace

bool BattleNumber::Sum::IsAlike(const Sum& other) const
{
    // Combo has to match because Add leaves it as it is.
    return Combo == other.Combo && Tint == other.Tint;
}

void BattleNumber::Show(const Sum& sum, Vec2 place)
{
    constexpr float LeastReach = 0.06f, MostReach = 0.6f; // units around
    constexpr float LeastTime = 0.15f, MostTime = 0.6f;   // seconds in which one goes on counting
    const Ref<IBattleView> view = IBattleView::Present;
    if (!view || GameConstants::IsCinematicMode)
        return;
    const float crowd = Crowd(ShownCount());
    const bool isSuccess = sum.Combo >= ManyMachines; // told in large letters, which need room
    // With 12 shown, a plain number takes in others within 0.33 units during its first 0.375 s.
    float nearest = isSuccess ? MostReach : Lerp(LeastReach, MostReach, crowd);
    BattleNumber* found = nullptr;
    // Measured from where a number was struck, not from where it has drifted to. Each match
    // narrows nearest, so the closest one wins.
    for (BattleNumber* other : _shown)
        if (const float distance = Distance(other->_struck, place);
            distance <= nearest &&
            other->Age() < (isSuccess ? MostTime : Lerp(LeastTime, MostTime, crowd)) &&
            other->_sum.IsAlike(sum))
        {
            nearest = distance;
            found = other;
        }
    if (found)
        return found->Add(sum);
    // At 20 shown a plain number that found no partner is dropped, while a success still comes.
    if (crowd >= 1 && !isSuccess)
        return;
    Object& parent = view->ParentOfTexts();
    if (auto* number = Spawn<BattleNumber>(
            sum.Combo > 0 ? "Effect_RewardText" : "Effect_DamageText", parent, sum, place))
        number->GetObject().SetLayer(parent.Layer());
}

void BattleNumber::Init(const Sum& sum, Vec2 place)
{
    constexpr float ReadingTime = 0.5f, LeastScale = 0.7f, ScaleOfMany = 1.1f;
    constexpr Color Reward = Color::FromBytes(0xFFFFFFFF), Success = Color::FromBytes(0xFFD23FFF);
    const bool isSuccess = sum.Combo >= ManyMachines;
    _scale = isSuccess ? ScaleOfMany : Lerp(1.f, LeastScale, Crowd(ShownCount()));
    _drift = Looks::Random().Range(-0.08f, 0.08f);
    // Must be set before Text() is called below, which reads it.
    _sum = sum;
    _struck = place;
    _shown.push_back(this);
    TextEffect::Init(Text(), place,
                     sum.Combo == 0 ? sum.Tint
                     : isSuccess    ? Success
                                    : Reward,
                     ReadingTime);
    if (isSuccess)
        Words().SetOrder(Words().Order() + 1);
}

void BattleNumber::Add(const Sum& more)
{
    _sum.Damage += more.Damage;
    _sum.Gold += more.Gold;
    _sum.EXP += more.EXP;
    Words().SetText(Text());
}

std::string BattleNumber::Text() const
{
    if (_sum.Combo == 0)
        return FormatNumber(_sum.Damage, "F0");
    // 30 gold, 12 EXP and a combo of 3 read "$30 @12x3"; a combo of 1 gets no x.
    return Format("${0} @{1}{2}", _sum.Gold, _sum.EXP,
                  _sum.Combo == 1 ? std::string() : "x" + std::to_string(_sum.Combo));
}

void BattleNumber::LateUpdate()
{
    constexpr float PopTime = 0.12f, Pop = 0.5f; // seconds; a share of its size
    // One and a half times its size at first, 1.25 times after 0.06 s, plain from 0.12 s on.
    GetTransform().SetLocalScale(_scale * (1 + Pop * std::max(1 - Age() / PopTime, 0.f)));
    TextEffect::LateUpdate();
}

// Damage hops aside; what was earned only rises.
Vec2 BattleNumber::WayAfter(float seconds) const
{
    constexpr float Speed = 0.96f, Gravity = 1.3f; // units a second
    if (_sum.Combo > 0)
        return TextEffect::WayAfter(seconds);
    // A throw that would peak about 0.35 units up after 0.74 s. Scaling the path gives small
    // numbers small arcs.
    return Vec2{_drift * seconds, Speed * seconds - 0.5f * Gravity * seconds * seconds} * _scale;
}
