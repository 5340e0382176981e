#include "battle/control/stats/DifficultyCurve.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIButton.h"
#include "ui/battle/BattlePanel.h"
#include "ui/framework/UIBase.h"

// Gives gold away for stronger enemies, and so for more experience. It is there as long as a battle
// goes on and the purse is full enough.
class SacrificeButton : public BattlePanel
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<UIButton> _button;
};

COMPONENT(SacrificeButton, Component, _button);

namespace
{
constexpr int Price = GameConstants::GoldSacrificeCost; // something has to be left

// What it has brought so far, and what another one would make of it.
std::string Effects(std::string_view beginning)
{
    const float now = GameManager::Instance()->SacrificeDifficulty;
    const auto line = [now](std::string_view key, float (*share)(float)) {
        const auto percent = [&](float sacrifices) {
            return static_cast<int>(std::lround(100 * share(sacrifices)));
        };
        return "\n" + TextManager::Format(key, percent(now), percent(now + 1));
    };
    const auto weight = [](float sacrifices) { // of somebody as light as a peasant
        const float stage = GameManager::Instance()->StageDifficulty();
        return DifficultyCurve::Mass(1, stage + sacrifices) / DifficultyCurve::Mass(1, stage) - 1;
    };
    return TextManager::GetLocalizedText(beginning) + "\n" +
           line("@UI_Sacrifice_Experience", DifficultyCurve::Sacrificed) +
           line("@UI_Sacrifice_Health", DifficultyCurve::Sacrificed) +
           line("@UI_Sacrifice_Weight", weight) + Format("\n\n^CFFCF5CFF${0:#,0}^R", Price);
}

bool CanSacrifice()
{
    const GameManager& battle = *GameManager::Instance();
    return !battle.IsOver() && battle.WholeGold() > Price;
}

void Sacrifice()
{
    if (!CanSacrifice())
        return;
    GameManager& battle = *GameManager::Instance();
    battle.AddGold(-Price, GoldChangeReason::Sacrifice);
    ++battle.SacrificeDifficulty;
    Sound::Play("rune_putdown");
}
} // namespace

void SacrificeButton::Start()
{
    _button->GetObject().GetComponent<UITooltipObject>()->DescriptionProvider = [] {
        return Effects("@UI_HUD_SacrificeGoldButton_Desc");
    };
    _button->Clicked.Add(this, [this] {
        if (CanSacrifice())
            Ask(Effects("@UI_Sacrifice_Question"), [] { Sacrifice(); });
    });
}

void SacrificeButton::Update()
{
    _button->GetObject().SetActive(GameManager::Instance()->IsStarted() && CanSacrifice() &&
                                   !IsPlayerNew());
}
