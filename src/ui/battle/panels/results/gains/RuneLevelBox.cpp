/*
 * Plays the growth of one rune as a bar that fills up once for each level gained. Count sets the
 * box to the state before the battle and starts the coroutine, which fills the bar to the present
 * experience and destroys the box. Whoever spawned it can tell the end by that. ShowLevel has to
 * come before ShowShare, which reads the cost that it stores.
 */
#include "ui/battle/panels/results/gains/RuneLevelBox.h"

#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIProgressBar.h"
#include "ui/framework/input/ControllerManager.h"

COMPONENT(RuneLevelBox, Component, _box, _name, _experience, _icon, _bar, _button);

// What it takes to go on from a level; 0: it is the last.
static std::int64_t CostOfLevel(const RuneItem& rune, int level)
{
    const bool isLast = !rune.DifficultyData || level >= rune.DifficultyData->MaxLevel();
    // GetNeedExp counts from the very beginning, so the level before is taken off. If level 1
    // needs 100 in all and level 2 needs 250, level 2 costs 150.
    return isLast ? 0 : rune.GetNeedExp(level) - rune.GetNeedExp(std::max(level - 1, 0));
}

// With those numbers, 175 points at level 2 are 75 of 150, a share of 0.5. The last level has no
// cost and shows a full bar.
static float ShareOfLevel(const RuneItem& rune, std::int64_t exp)
{
    const int level = rune.GetMaxLevel(exp);
    const std::int64_t cost = CostOfLevel(rune, level);
    const std::int64_t learnt = exp - rune.GetNeedExp(std::max(level - 1, 0));
    return cost > 0 ? static_cast<float>(learnt) / static_cast<float>(cost) : 1;
}

void RuneLevelBox::Count(const RuneItem& rune, const std::string& icon, float seconds, int boxes)
{
    ControllerManager::Raise(GetObject());
    _rune = rune;
    _icon->SetSprite("UI/" + icon);
    _button->Clicked.Set(this, [this] { GetObject().Destroy(); });
    ShowLevel(rune.GetMaxLevel(rune.PreviousEXP));
    ShowShare(ShareOfLevel(rune, rune.PreviousEXP));
    // Eight boxes play at an eighth of the volume each, so that together they aren't louder than
    // one.
    StartRoutine(Coroutine_Count(seconds, 1.f / static_cast<float>(std::max(boxes, 1))));
}

// Its window is put away, and nobody sees the rest.
void RuneLevelBox::OnDisable() { GetObject().Destroy(); }

void RuneLevelBox::ShowLevel(int level)
{
    constexpr const char* Numbers[] = {"", " I", " II", " III", " IV", " V"};
    // Levels beyond the fifth show the name without a numeral.
    _name->SetText(_rune.Name() + (level < std::ssize(Numbers) ? Numbers[level] : ""));
    _levelUpEXP = CostOfLevel(_rune, level);
}

// The points in the text are worked back from the share, so they run along with the bar: 0.5 of
// 150 reads as 75.
void RuneLevelBox::ShowShare(float share)
{
    _share = share;
    _bar->SetValue(share);
    _experience->SetText(
        _levelUpEXP == 0 ? "@SkillUI_MaxLevel"
                         : TextManager::Format(
                               "@UI_RuneEXP", std::llround(share * static_cast<float>(_levelUpEXP)),
                               _levelUpEXP));
}

// Each level comes a semitone higher and quicker than the one before.
Routine RuneLevelBox::Coroutine_Count(float seconds, float volume)
{
    constexpr float Growing = 0.25f, Settling = 0.05f, Over = 0.05f; // seconds; of its size
    constexpr float Semitone = 1.0594f, HighestPitch = 2, FirstShare = 0.54f, Quicker = 0.92f,
                    ShortestFill = 0.08f; // seconds
    // It grows to 1.05 of its size, then settles back to 1.
    for (Passage way(Time::Real, Growing); way.GoesOn(); co_await NextFrame())
        _box->GetTransform().SetLocalScale(EaseOut(way) * (1 + Over));
    for (Passage way(Time::Real, Settling); way.GoesOn(); co_await NextFrame())
        _box->GetTransform().SetLocalScale(1 + Over * (1 - way));

    int level = _rune.GetMaxLevel(_rune.PreviousEXP);
    const int last = _rune.GetMaxLevel(_rune.EXP);
    // With one level at most, each fill gets the full time. With more, a time of 1 second gives
    // fills of 0.54, then about 0.50 and 0.46, down to 0.08 at the least.
    const bool isSingleLevel = level >= last - 1;
    if (!isSingleLevel)
        seconds *= FirstShare;
    for (float pitch = 1; level < last; pitch = std::min(pitch * Semitone, HighestPitch))
    {
        co_await Coroutine_Fill(1, seconds);
        Sound::Play(isSingleLevel ? "UI_Levelup" : "anvil", volume, pitch);
        seconds = std::max(seconds * Quicker, ShortestFill);
        ShowLevel(++level);
        // On the last level the bar stays full instead of starting over.
        ShowShare(_levelUpEXP == 0 ? 1 : 0);
    }
    co_await Coroutine_Fill(ShareOfLevel(_rune, _rune.EXP), seconds);
    GetObject().Destroy();
}

Routine RuneLevelBox::Coroutine_Fill(float target, float seconds)
{
    // Only the first fill is eased. The later ones run evenly, so the bar doesn't slow down at
    // every level.
    const bool isFirst = std::exchange(_isFirst, false);
    const float start = _share;
    for (Passage way(Time::Real, seconds); way.GoesOn(); co_await NextFrame())
        ShowShare(Lerp(start, target, isFirst ? EaseInOut(way) : float{way}));
}
