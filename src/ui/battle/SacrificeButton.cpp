/*
 * Sells the player a harder battle for gold. Each press takes the price and raises
 * SacrificeDifficulty by one, and the tooltip works out from that same count what has been gained
 * and what one more would bring. The button is shown during a tactical pause, while there is more
 * gold than the price.
 */
#include "ui/battle/SacrificeButton.h"

#include "battle/control/DifficultyCurve.h"
#include "data/texts/TextManager.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIButton.h"
#include "ui/framework/UIBase.h"

COMPONENT(SacrificeButton);

namespace
{
constexpr int Price = 1000; // gold; something has to be left

// What it has brought so far, and what another one would make of it.
std::string Effects()
{
    const float now = GameManager::Instance()->SacrificeDifficulty;
    // The share comes as a plain function pointer, so a lambda given here, like weight below, must
    // capture nothing.
    const auto line = [now](std::string_view key, float (*share)(float)) {
        const auto percent = [&](float sacrifices) {
            // Rounded to whole percent: a share of 0.125 reads 13.
            return static_cast<int>(std::lround(100 * share(sacrifices)));
        };
        return "\n" + TextManager::Format(key, percent(now), percent(now + 1));
    };
    const auto weight = [](float sacrifices) {
        return DifficultyCurve::MorePerFactor * sacrifices;
    };
    return TextManager::GetLocalizedText("@UI_HUD_SacrificeGoldButton_Desc") +
           line("@UI_Sacrifice_Experience", DifficultyCurve::Sacrificed) +
           line("@UI_Sacrifice_Health", DifficultyCurve::Sacrificed) +
           line("@UI_Sacrifice_Weight", weight) + Format("\n\n^CFFCF5CFF${0:#,0}^R", Price);
}
} // namespace

void SacrificeButton::Describe(Fields& field) { field("button", &SacrificeButton::_button); }

void SacrificeButton::Start()
{
    _button->GetObject().GetComponent<UITooltipObject>()->DescriptionProvider = Effects;
    _button->Clicked.Add(this, [] {
        // Asked again at the press, since Update doesn't look at whether the battle is over. With
        // exactly 1000 gold nothing happens; with 1001 one is left.
        GameManager& battle = *GameManager::Instance();
        if (battle.IsOver() || battle.WholeGold() <= Price)
            return;
        battle.AddGold(-Price, GoldChangeReason::Sacrifice);
        ++battle.SacrificeDifficulty;
    });
}

void SacrificeButton::Update()
{
    const TimeManager* time = TimeManager::Instance();
    _button->GetObject().SetActive(time && time->IsTacticalPauseOn() &&
                                   GameManager::Instance()->WholeGold() > Price);
}
