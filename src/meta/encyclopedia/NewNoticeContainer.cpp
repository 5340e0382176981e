/*
 * Creates notices for tips and met enemies and stacks the visible ones at the side of the battle.
 * A notice waits by itself and asks HasRoom before it shows; Update then gives it its height. It
 * also destroys itself, so the list holds references that may have become empty.
 */
#include "meta/encyclopedia/NewNoticeContainer.h"

#include "battle/control/Battle.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"
#include "meta/encyclopedia/Encyclopedia.h"
#include "meta/encyclopedia/NewNoticeButton.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/UI_HeroStatus.h"
#include "ui/battle/panels/lessons/HelpPages.h"

#include <algorithm>

COMPONENT(NewNoticeContainer, Component, _newNoticePrefab);

void NewNoticeContainer::Awake()
{
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
}

void NewNoticeContainer::Start()
{
    constexpr float Seconds = 10;
    // NoUnit makes the notice a tip. Tips have no delay, while enemies get 5 seconds.
    if (auto* help = GameUIManager::Panel<HelpPages>())
        help->TipAnnounced.Add(
            this, [this](StandaloneTutorialType tip) { NewNotify(tip, NoUnit, 0, Seconds); });
    if (auto* hero = GameUIManager::Panel<UI_HeroStatus>())
        _heroPanel = hero->GetObject().FindChild("Panel");
}

void NewNoticeContainer::OnUnitMet(Unit& unit)
{
    constexpr float Delay = 5, Seconds = 10;
    if (!Encyclopedia::IsEnemyUnit(unit.GetType()))
        return;
    // The encyclopedia takes its new marks from this list, whether or not the notice is ever seen.
    Encyclopedia::News().push_back(unit.GetType());
    NewNotify(StandaloneTutorialType::Count, unit.GetType(), Delay, Seconds);
}

void NewNoticeContainer::NewNotify(StandaloneTutorialType newTuto, UnitType newUnit,
                                   float showDelay, float hideTime)
{
    auto* notice = Template::Copy(*_newNoticePrefab, GetObject());
    notice->GetObject().SetActive(true);
    notice->Init(newTuto, newUnit, showDelay, hideTime);
    _notices.push_back(notice);
}

// Below them, achievements are told.
bool NewNoticeContainer::HasRoom() const
{
    // An active hero panel takes the room of one notice.
    const int most = _heroPanel && _heroPanel->IsActive() ? 2 : 3;
    return std::ranges::count_if(
               _notices, [](const auto& notice) { return notice && notice->IsShown(); }) < most;
}

// Those that are seen close up when one above them has left.
void NewNoticeContainer::Update()
{
    constexpr float BelowHero = 56, Step = 38; // base pixels
    // Goes first, as the loop below uses the notices without checking them.
    std::erase_if(_notices, [](const auto& notice) { return !notice; });
    // With the hero panel the notices are at -56 and -94, without it at 0, -38 and -76. Waiting
    // ones are passed over and leave no gap.
    float height = _heroPanel && _heroPanel->IsActive() ? -BelowHero : 0;
    for (const Ref<NewNoticeButton>& notice : _notices)
        if (notice->IsShown())
        {
            notice->GetTransform().SetLocalPosition(
                {notice->GetTransform().LocalPosition().X, height / PixelsPerUnit});
            height -= Step;
        }
}
