/*
 * Keeps a list of the living enemy bosses and shows their health as one bar. Spawning or being
 * shown puts a boss on the list through Track, Update refreshes the sums while the list isn't
 * empty, and a death takes him off and closes the panel after the last. ShowPanel hides the
 * objective while the bosses are shown. Beside that, it moves the view to a boss who enters and
 * counts the slain frogs for an unlock.
 */
#include "ui/battle/panels/waves/BossInfoPanel.h"

#include "battle/control/Battle.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/ConsumableSlots.h"
#include "ui/battle/panels/ObjectivePanel.h"
#include "ui/framework/input/CameraManager.h"

#include <algorithm>

COMPONENT(BossInfoPanel, Component, _panel, _nameText, _hpText, _hpBar);

// The centipede shows itself when it first acts.
void BossInfoPanel::OnUnitSpawned(Unit& unit)
{
    if (!unit.IsBossUnit() || unit.OriginSide() != SideType::Enemy)
        return;
    // The centipede is tracked from here on too, so he counts as alive while the panel may still
    // be hidden.
    Track(unit);
    if (unit.GetType() == UnitType::Boss_Centipede)
        return;
    ShowPanel(true);
    if (unit.SpawnWave >= 0 && !Battle::Ask(&BattleScreen::IsPlayerBuilding))
    {
        // An introduction still running is stopped first, so that two of them don't move the view
        // at once.
        StopRoutine(_introducing);
        _introducing = StartRoutine(Coroutine_Introduce(unit.Position()));
    }
}

// Nobody shall miss who enters there, nor what meets him on his way. Whoever is building keeps the
// place that he is aiming at, also if he has only begun there.
Routine BossInfoPanel::Coroutine_Introduce(Vec2 entrance)
{
    constexpr float ToSee = 1; // seconds
    auto* view = dynamic_cast<CameraManager*>(IBattleView::Present.Get());
    if (!view)
        co_return;
    // Shift is given the way from the present position to the entrance, not the entrance itself.
    view->Shift(entrance - view->RealPosition());
    co_await RealSeconds(ToSee);
    co_await Until([] { return !Battle::Ask(&BattleScreen::IsPlayerBuilding); });
    view->ComeBack();
}

void BossInfoPanel::OnBossShown(Unit& unit)
{
    Track(unit);
    ShowPanel(true);
}

void BossInfoPanel::ShowPanel(bool isShown)
{
    _panel->SetActive(isShown);
    if (auto* objective = GameUIManager::Panel<ObjectivePanel>())
        objective->SetHidden(isShown);
}

void BossInfoPanel::Track(Unit& unit)
{
    // A boss can arrive here twice, by spawning and by being shown; he is listed once, but the
    // name is set each time.
    if (!Contains(_aliveBossUnits, &unit))
        _aliveBossUnits.push_back(&unit);
    _nameText->SetText(unit.GetBaseName());
}

void BossInfoPanel::ShowHP()
{
    // Bosses with 300 of 1000 and 500 of 1000 read "800 / 2,000" and fill the bar to 0.4.
    // References that have become empty are passed over, and a total of 0 leaves the bar empty
    // instead of dividing by it.
    float current = 0, most = 0;
    for (const auto& unit : _aliveBossUnits)
        if (unit)
        {
            current += unit->HP();
            most += unit->MaxHP();
        }
    current = std::max(current, 0.f);
    _hpBar->SetValue(most > 0 ? current / most : 0);
    _hpText->SetText(
        Format("{0:#,0} / {1:#,0}", static_cast<int>(current), static_cast<int>(most)));
}

void BossInfoPanel::Update()
{
    if (BossAlive())
        ShowHP();
}

void BossInfoPanel::OnUnitDied(const UnitDeath& death)
{
    const auto known = std::ranges::find(_aliveBossUnits, Ref<Unit>(&death.Who));
    if (known == _aliveBossUnits.end())
        return;
    // A frog that goes through the portal isn't slain and doesn't count. CountFrog runs while
    // known still points into the list, so it must not change that list.
    if (death.Who.GetType() == UnitType::Boss_Frog &&
        death.Reason != UnitDeathReason::EnterPortal && death.Reason != UnitDeathReason::Count)
        CountFrog(death.Who.Position());
    _aliveBossUnits.erase(known);
    if (!BossAlive()) // one may live who hasn't shown himself yet
        ShowPanel(false);
}

// Whoever has slain all of it has earned a second place for consumables.
void BossInfoPanel::CountFrog(Vec2 place)
{
    constexpr int All = 17;
    UserProfile* profile = UserProfile::Instance();
    // The count rises before the other conditions are asked, so it also goes on where winnings
    // aren't kept.
    if (++_bossFrogDeathCount < All || !profile || !profile->KeepsWinnings())
        return;
    // Read before DefeatBossFrog is set, so it tells how many places there were before this
    // victory.
    const bool isSlotNew = profile->Stage.ConsumableDeckSize() == 1;
    profile->Game.DefeatBossFrog = true;
    profile->Save();
    if (isSlotNew)
        GameUIManager::Panel<ConsumableSlots>()->OpenSecond(place);
    Battle::Tell(&BattleScreen::OnAchieved, AchievementType::DefeatFrog);
}
