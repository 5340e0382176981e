/*
 * Fills a small panel for one trap type at a time and passes the press of its button on as Chosen,
 * without changing any upgrade itself. The type it holds is also its open state: Show sets it and
 * Hide puts it back to Count. Whoever hears Chosen therefore has to read CurrentTrapType before
 * calling Hide.
 */
#include "meta/ascension/AscensionUpgradeFlyout.h"

#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"

#include <algorithm>

COMPONENT(AscensionUpgradeFlyout, Component, _titleText, _descText, _upgradedMark, _upgradeButton);

void AscensionUpgradeFlyout::Awake()
{
    _upgradeButton->Clicked.Add(this, [this] { Chosen.Raise(); });
}

std::string AscensionUpgradeFlyout::GetDescription(TrapType type)
{
    // A type whose own key has no text gets the common placeholder.
    const std::string key = Format("@{0}_AscensionUpgrade_Desc", type);
    return TextManager::GetLocalizedText(
        TextManager::HasLocalizedText(key) ? key : "@UI_Ascension_Upgrade_Desc_Placeholder");
}

void AscensionUpgradeFlyout::Show(TrapType type, Vec2 place, bool isAlreadyUpgraded,
                                  bool hasPointLeft)
{
    constexpr float Aside = 1.2f, Lowest = -0.35f, Highest = 0.4f; // units
    constexpr float Small = 0.85f, NearlyLarge = 0.94f;
    // Read before the type is overwritten, for it picks the size at which the opening starts.
    const bool wasOpen = _currentTrapType != TrapType::Count;
    _currentTrapType = type;
    // A trap at X 2 gets the panel at 0.8, one at -2 gets it at -0.8, and a Y of 0.6 is held at
    // 0.4.
    GetTransform().SetLocalPosition(
        {place.X + (place.X < 0 ? Aside : -Aside), std::clamp(place.Y, Lowest, Highest)});
    const TrapData* trap = DataManager::GetTrapData(type);
    _titleText->SetText(trap ? trap->Name : std::string(NameOf(type)));
    _descText->SetText(GetDescription(type));
    _upgradeButton->GetObject().SetActive(!isAlreadyUpgraded);
    _upgradeButton->SetText(hasPointLeft ? "@UI_Ascension_Upgrade_Button"
                                         : "@UI_Ascension_Upgrade_NoPoint");
    _upgradedMark->GetObject().SetActive(isAlreadyUpgraded);
    GetObject().SetActive(true);
    // Two openings at once would both set the scale.
    StopRoutine(_opening);
    _opening = StartRoutine(Coroutine_Open(wasOpen ? NearlyLarge : Small));
}

void AscensionUpgradeFlyout::Hide()
{
    _currentTrapType = TrapType::Count;
    GetObject().SetActive(false);
}

Routine AscensionUpgradeFlyout::Coroutine_Open(float from)
{
    constexpr float Seconds = 0.1f;
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        GetTransform().SetLocalScale(Lerp(from, 1, EaseOut(way)));
}
