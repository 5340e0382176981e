/*
 * Gems pop in one by one at the pace that ResultsPace sets, over words that say what each is won
 * by. Begin must come first: it hides the gems, dims the words and stores the count that the
 * sequence later runs through. Landed is raised as each gem comes to rest.
 */
#include "ui/battle/panels/results/ResultsGems.h"

#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "ui/battle/panels/results/ResultsPace.h"

COMPONENT(ResultsGems);

static constexpr float MissedAlpha = 0.55f; // of the words below a gem

void ResultsGems::Describe(Fields& field)
{
    field("gems", &ResultsGems::_gemSprites);
    field("rules", &ResultsGems::_rules);
}

void ResultsGems::Awake() { _pace = GetObject().GetInParents<ResultsPace>(); }

static std::string RuleOf(int gem, int startLife)
{
    // Seeks the fewest lives that still earn this gem. If the count first reached 2 at 10 of 20
    // lives, the second gem would name 10. When nothing below startLife is enough, the search
    // stops there and the words ask for all lives.
    int lives = 1;
    while (lives < startLife && GameConstants::CalcGemCount(lives, startLife) < gem)
        ++lives;
    return lives == startLife ? TextManager::Count("@UI_Results_Gem_AllLives", lives)
           : gem > 1          ? TextManager::Format("@UI_Results_Gem_Lives", lives)
                              : TextManager::GetLocalizedText("@UI_Victory");
}

void ResultsGems::Begin(const BattleResult& result)
{
    _gemCount = result.Gems;
    for (const auto& gem : _gemSprites)
        gem->GetObject().SetActive(false);
    for (std::size_t i = 0; i < _rules.size(); ++i)
    {
        _rules[i]->SetText(RuleOf(static_cast<int>(i) + 1, GameManager::Instance()->StartLife()));
        _rules[i]->SetAlpha(MissedAlpha);
    }
}

Routine ResultsGems::Coroutine_StartShowGemSequence(float delay)
{
    const float interval = _gemCount == 2 ? 0.4f : 0.19f;
    co_await _pace->Coroutine_WaitFixedTime(delay);
    Running last;
    for (int i = 0; i < _gemCount; ++i)
    {
        last = StartRoutine(Coroutine_ShowGem(i));
        co_await _pace->Coroutine_WaitFixedTime(interval);
    }
    // The pop itself heeds no skip, and skipped waits let the gems overlap. So the last one is
    // awaited before the closing sound, which is kept for a full set.
    co_await Ended(last);
    co_await _pace->Coroutine_WaitFixedTime(interval);
    if (_gemCount == static_cast<int>(_gemSprites.size()))
        Sound::Play("excellent");
}

Routine ResultsGems::Coroutine_ShowGem(int index)
{
    constexpr float Duration = 0.1f, StartScale = 8;
    // The index must fit both lists, for at() throws beyond their end.
    Sprite& gem = *_gemSprites.at(static_cast<std::size_t>(index));
    gem.GetObject().SetActive(true);
    for (float time = 0; time < Duration; co_await NextFrame())
    {
        time += Time::Real.Delta;
        const float share = ResultsPace::Ease(time, Duration);
        gem.SetScale(Lerp(StartScale, 1, share));
        gem.SetAlpha(share);
    }
    // The last frame may overshoot Duration and the eased share need not be exactly 1, so the end
    // values are set outright.
    gem.SetScale(1);
    gem.SetAlpha(1);
    _rules.at(static_cast<std::size_t>(index))->SetAlpha(1);
    EffectManager::SpawnUISmoke(gem.Position(), {.Count = 12, .Speed = 0.9f, .Spread = 0.2f}, 231,
                                0.5f);
    Sound::Play("UI_GemImpact");
    Landed.Raise();
}
