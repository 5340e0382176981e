/*
 * Shows the kill streak with its meter, the wrath level with its own, and gold on its way to the
 * purse. Events from the battle set texts and visibility, while Update animates what they left
 * behind: the swelling of the number, the trembling of the meter, and which items can be pointed
 * at. Both items explain themselves in the shared tooltip panel, and pointing at the wrath item
 * long enough also marks its help page as known. Start has to note the resting place of the meter
 * before Update first moves it.
 */
#include "battle/control/GameManager.h"
#include "battle/control/KillStreakController.h"
#include "battle/control/waves/SpawnManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/core/Format.h"
#include "engine/math/Noise.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIProgressBar.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/Purse.h"
#include "ui/battle/panels/lessons/HelpPages.h"
#include "ui/framework/UITooltipPanel.h"

#include <cmath>

// How fast the player kills, and how angry he has made them. A level of the streak pays: its gold
// flies from here to the purse.
class KillStreakPanel : public BattlePanel
{
public:
    void OnKillStreakChanged(int kills, int level) override;
    void OnKillStreakGold(int gold, float seconds) override;
    void OnWrathChanged(int level) override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void Explain(const std::string& title, const std::string& text, const UIItem& beside);
    Routine Coroutine_FlyGold(float seconds);

    Ref<Object> _streak, _wrath, _gold;
    Ref<TextMesh> _killsText, _unitText, _levelText, _wrathText, _goldText;
    Ref<UIProgressBar> _meter, _wrathMeter;
    Ref<UIItem> _item, _wrathItem;
    float _punch = 0; // of the number, that grows with each kill
    Vec2 _rest;       // of the meter, that trembles when the next level is near
    // What ShowBeside returned last; both items share it, and Hide is given it so that the right
    // tooltip goes.
    int _tooltip = 0;
    double _wrathPointedAt = 0; // real time
};

COMPONENT(KillStreakPanel, Component, _streak, _wrath, _gold, _killsText, _unitText, _levelText,
          _wrathText, _goldText, _meter, _wrathMeter, _item, _wrathItem);

void KillStreakPanel::Start()
{
    _item->HoverBegan.Add(this, [this] {
        std::string rewards = GameManager::Instance()->KillStreak().GetRewardTooltipText(false);
        // Cuts the line breaks at the end. If there is nothing but line breaks, the search gives
        // npos, adding 1 wraps it to 0, and the whole text is erased.
        rewards.erase(rewards.find_last_not_of('\n') + 1);
        Explain("@UI_AnimaEngine",
                TextManager::GetLocalizedText("@UI_AnimaEngine_Desc") + "\n\n" + rewards, *_item);
    });
    _wrathItem->HoverBegan.Add(this, [this] {
        Explain("@Tutorial_Popup_Wrath_Title", "@Tutorial_Popup_Wrath_Desc", *_wrathItem);
        _wrathPointedAt = Time::Real.Now;
    });
    // The page says the same.
    _wrathItem->HoverEnded.Add(this, [this] {
        // Passing over the item quickly doesn't count as having read it; only a hover of two real
        // seconds or more does, also while the game is paused.
        constexpr double Reading = 2; // seconds
        auto* help = GameUIManager::Panel<HelpPages>();
        if (help && Time::Real.Now - _wrathPointedAt >= Reading)
            help->OnKnown(StandaloneTutorialType::Wrath);
    });
    for (const Ref<UIItem>& item : {_item, _wrathItem})
        item->HoverEnded.Add(this,
                             [this] { GameUIManager::Panel<UITooltipPanel>()->Hide(_tooltip); });
    // Trembling is added to this place each frame rather than to the present one, so the meter
    // cannot drift away.
    _rest = _meter->GetTransform().LocalPosition();
    // The number given is ignored: the handler reads the level from the spawner, so this shows the
    // right state from the start.
    OnWrathChanged(0);
}

void KillStreakPanel::Explain(const std::string& title, const std::string& text,
                              const UIItem& beside)
{
    _tooltip = GameUIManager::Panel<UITooltipPanel>()->ShowBeside(title, text, beside.GetObject(),
                                                                  UITooltipPanel::Side::Right);
}

void KillStreakPanel::OnKillStreakChanged(int kills, int level)
{
    // Stays visible at 0 kills as long as a level is held.
    _streak->SetActive(kills > 0 || level > 0);
    constexpr float Gap = 0.08f; // units
    _killsText->SetText(Format("×{0}", kills));
    // The unit follows the right edge of the number, so this has to come after SetText: "×100"
    // reaches further than "×9".
    _unitText->GetTransform().SetLocalPosition(_killsText->GetTransform().LocalPosition() +
                                               Vec2{_killsText->LocalBounds().Max.X + Gap, -0.02f});
    _levelText->SetText(level > 0 ? std::to_string(level) : std::string());
    // Starts the swelling again at full size, also when the last one hasn't died down yet.
    _punch = 1;
}

void KillStreakPanel::Update()
{
    // Done before the early return below, because the wrath item needs it also while the streak is
    // hidden.
    for (const Ref<UIItem>& item : {_item, _wrathItem})
    {
        auto& area = *item->GetObject().GetComponent<HitArea>();
        area.SetEnabled(!GameUIManager::IsMeantBehind(area));
    }
    constexpr float Calm = 0.2f, Larger = 0.25f; // seconds; of its size
    if (!_streak->IsSelfActive())
        return;
    const float progress = GameManager::Instance()->KillStreak().Progress();
    _meter->SetValue(progress, Notify::No);
    constexpr float Near = 0.5f, Width = 0.01f, Speed = 20; // units; as fast as the meter is full
    // The fuller the meter, the faster it runs through the noise: at a steady 0.75 by 15 a second,
    // at 1 by 20.
    const float time = progress * Speed * static_cast<float>(Time::Real.Now);
    // Still up to half full, then wider with progress: 0.75 gives up to 0.0075 units, and from 1
    // on it stays at 0.01. The two axes read the noise along different lines, so they don't move
    // as one.
    const Vec2 trembling = Vec2{SignedNoise({time, 0}), SignedNoise({0, time})} *
                           (progress > Near ? std::min(progress, 1.0f) * Width : 0);
    _meter->GetTransform().SetLocalPosition(_rest + trembling);
    // Falls from 1 to 0 in 0.2 real seconds, and the scale with it from 1.25 to 1; after 0.1
    // seconds it is 1.125.
    _punch = std::max(_punch - Time::Real.Delta / Calm, 0.f);
    _killsText->GetTransform().SetLocalScale(1 + Larger * _punch);
}

void KillStreakPanel::OnWrathChanged(int)
{
    constexpr float Highest = GameConstants::MaxWrathLevel;
    const SpawnManager* spawner = SpawnManager::Instance();
    // Without a spawner the level is 0, which hides the wrath.
    const int level = spawner ? spawner->PresentWrath() : 0;
    _wrath->SetActive(level > 0);
    _wrathText->SetText(TextManager::Format("@UI_Wrath_Level", level));
    _wrathMeter->SetValue(static_cast<float>(level) / Highest, Notify::No);
}

void KillStreakPanel::OnKillStreakGold(int gold, float seconds)
{
    _goldText->SetText(Format("+{0:#,0}", gold));
    StartRoutine(Coroutine_FlyGold(seconds));
}

// It counts when it arrives.
Routine KillStreakPanel::Coroutine_FlyGold(float seconds)
{
    Transform& coin = _gold->GetTransform();
    const Vec2 start = _killsText->Position();
    const auto* purse = GameUIManager::Panel<Purse>();
    // Without a purse the coin has nowhere to go and only shrinks in its place.
    const Vec2 end = purse ? purse->Position() + Vec2{0.3f, -0.12f} : start;
    _gold->SetActive(true);
    for (Passage way(Time::Game, seconds); way.GoesOn(); co_await NextFrame())
    {
        const float share = way;
        // The square makes it start slowly and arrive fast: after half the time it has gone a
        // quarter of the way, while its scale has fallen evenly from 1.2 to 1.
        coin.SetPosition(Lerp(start, end, share * share));
        coin.SetLocalScale(1.2f - 0.4f * share);
    }
    _gold->SetActive(false);
}
