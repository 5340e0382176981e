#include "ui/battle/panels/lessons/HelpPages.h"

#include "battle/control/Battle.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/decorations/platforms/MovingPlatform.h"
#include "battle/grid/Field.h"
#include "battle/units/Unit.h"
#include "battle/units/Units.h"
#include "battle/units/heroes/Familiar.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/core/Contains.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/OtherWindows.h"
#include "ui/battle/panels/lessons/BattleAdvice.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/tutorial/TutorialManager.h"
#include "ui/tutorial/TutorialMenu.h"
#include "ui/tutorial/TutorialPage.h"

#include <algorithm>

COMPONENT(HelpPages);

using Page = StandaloneTutorialType;

static bool IsNew(Page page)
{
    const UserGameProfile* game = UserProfile::GameProfile();
    return game && game->IsStandaloneTutorialAvailable(page);
}

// --------------------------------------------------------------------------------------- windows

void HelpPages::ShowHint(const std::string& tutorial)
{
    const auto page = FindValue<Page>(tutorial);
    if (auto* lessons = TutorialManager::Instance(); lessons && page)
        lessons->ShowTutorial(*page);
}

void HelpPages::Offer(Page page)
{
    if (IsNew(page) && !Contains(_offered, page))
        _offered.push_back(page);
}

static bool IsPlayerBusy()
{
    return TutorialManager::IsWatchingTutorial() || ControllerManager::TopWindow() ||
           Input::IsHeld(PointerButton::Left);
}

static bool IsAdvised()
{
    const auto* advice = GameUIManager::Panel<BattleAdvice>();
    return advice && advice->IsTellingWhereToBuild();
}

// In the thick of a fight nobody wants to read.
static bool IsThronged()
{
    constexpr int Throng = 10; // enemies
    return Units::EnemyCount() >= Throng;
}

void HelpPages::Update()
{
    constexpr float Leisure = 0.7f; // seconds
    // All visitors are dead, or he has seen some come by themselves.
    constexpr int Some = 2; // waves
    const SpawnManager& spawner = *SpawnManager::Instance();
    if (_isWaveCallable && (spawner.CurrentWave() >= Some ||
                            (Units::EnemyCount() == 0 && spawner.RemainingSpawnCount() == 0)))
        Offer(Page::NextWave);
    std::erase_if(_offered, [](Page page) { return !IsNew(page); }); // he has read it
    if (_offered.empty())
    {
        _breath = {}; // there is nothing to wait for
        return;
    }
    // While somebody is in the lair, or all is about to end, nobody wants a window. What finds no
    // quiet moment is new in the next battle, too.
    const bool isFighting =
        GameManager::Instance()->IsStarted() &&
        (Units::EnemyCount() > 0 || spawner.RemainingSpawnCount() > 0 || spawner.IsSpawnFinished());
    // While the battle stands still for a page, neither a fight nor an advice that he can't pay for
    // ends, and what he holds is put away.
    GameUIManager& hub = *GameUIManager::Instance();
    const bool isOccupied = !_breath && (isFighting || IsAdvised() || !hub.IsPlayerIdle());
    _leisure = IsPlayerBusy() || isOccupied ? 0 : _leisure + Time::Real.Delta;
    if (_leisure < Leisure)
        return;
    hub.CloseTools();
    TutorialManager::Instance()->ShowTutorial(_offered.front());
    _breath = {};
}

void HelpPages::Start()
{
    if (Familiar* familiar = Familiar::Instance())
        familiar->QueueHints();
    const auto platforms = Field::Instance()->GetObject().GetAllInChildren<MovingPlatform>();
    if (std::ranges::any_of(platforms, [](const auto* one) { return !one->IsFakeWall(); }))
        Offer(Page::MovingWall);
}

void HelpPages::OnKnown(Page page)
{
    std::erase(_offered, page);
    if (IsNew(page))
        TutorialManager::Instance()->HideTutorial(page);
}

// Who calls waves by himself needs nobody to tell him that he may, but perhaps what it leads to.
void HelpPages::OnWaveRushed(int)
{
    OnKnown(Page::NextWave);
    if (GameManager::Instance()->WrathLevel() > 0)
        Offer(Page::Wrath);
}

// The first one of all. The battle stands still while it is celebrated, and until it is explained,
// so nothing else is explained before. What comes to light when it has ended is explained in the
// next one.
void HelpPages::OnUnlocked(const std::string& key)
{
    if (!FindValue<ConsumableTrapType>(key) || !IsNew(Page::ConsumableDesc) ||
        GameManager::Instance()->IsOver())
        return;
    _offered.push_front(Page::ConsumableDesc);
    _breath = TimeManager::Hold(0);
}

// -------------------------------------------------------------------------------- the encyclopedia

static bool IsUsefulTip(Page page)
{
    return page >= Page::UsefulTips1 && page <= Page::UsefulTips3;
}

bool HelpPages::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What != BattleCommand::ToggleTutorialMenu)
        return false;
    if (auto* menu = GetObject().Parent()->GetInChildren<TutorialMenu>())
        menu->HideWindow();
    else if (!ControllerManager::TopWindow())
        OpenEncyclopedia(std::exchange(_newTip, Page::Count));
    return true;
}

TutorialMenu* HelpPages::OpenEncyclopedia(Page tip)
{
    auto* opened = dynamic_cast<TutorialMenu*>(
        OtherWindows::Open(OtherWindows::Encyclopedia, *GetObject().Parent()));
    if (!opened)
        return nullptr;
    if (IsUsefulTip(tip)) // until it is read, it is announced again
        TutorialManager::Instance()->HideTutorial(tip);
    opened->OpenPage(tip);
    return opened;
}

// Once in a game. Whoever fights goes on, and reads it when he likes.
void HelpPages::Announce(Page page)
{
    if (!IsNew(page) || Contains(_tips, page))
        return;
    _tips.push_back(page);
    if (_tips.size() == 1)
        StartRoutine(Coroutine_TellOfTips());
}

// One after the other, in a calm moment. What doesn't get its turn is told in another battle.
Routine HelpPages::Coroutine_TellOfTips()
{
    constexpr float Reading = 11; // seconds, in which it stands there
    for (; !_tips.empty(); _tips.pop_front())
    {
        co_await Until([] { return !IsThronged(); });
        if (GameManager::Instance()->IsOver())
            co_return _tips.clear();
        TipAnnounced.Raise(_tips.front());
        co_await Until([this] { return !IsNew(_tips.front()) || _newTip == _tips.front(); });
        co_await GameSeconds(Reading);
    }
}

// A useful one is announced again until it is read.
void HelpPages::OnTipSeen(Page tip)
{
    _newTip = tip;
    if (!IsUsefulTip(tip))
        UserProfile::Instance()->Game.SetStandaloneTutorialState(tip);
}

// In the first battle the familiar itself tells what to do, and who has won so many knows it, as
// does who is on a run.
Routine HelpPages::Coroutine_AnnounceTips()
{
    constexpr float Delay = 4;   // seconds, in which the wave is announced
    constexpr int Practice = 15; // victories
    co_await GameSeconds(Delay);
    const UserProfile* profile = UserProfile::Instance();
    if (!profile || !profile->HasLessons() ||
        !profile->Progress().HasClearedStage(GameConstants::Stage_L1) ||
        profile->Stat.GetAllStageClearCount() >= Practice)
        co_return;
    const bool knowsTraits = !IsNew(Page::TrapMasteryLevel5);
    for (const Page tip : {Page::UsefulTips1, Page::UsefulTips2, Page::UsefulTips3})
        if (IsNew(tip) && (tip != Page::UsefulTips3 || knowsTraits))
            co_return Announce(tip);
}

void HelpPages::OnPhaseChanged(BattleState state)
{
    if (state == BattleState::Playing)
        StartRoutine(Coroutine_AnnounceTips());
    else if (state != BattleState::SetUp)
    {
        _offered.clear();
        _breath = {};
    }
}

void HelpPages::OnUnitSpawned(Unit& unit)
{
    constexpr int Shielded = 2; // blows; fewer need no advice
    if (unit.Side() != SideType::Enemy)
        return;
    if (unit.ModifiedArmor() > 0)
        Announce(Page::Armor);
    else if (unit.Shield() > Shielded)
        Announce(Page::Shield);
    else if (unit.Level() > 1)
        Announce(Page::MonsterLevel);
}

void HelpPages::OnUnitPoisoned(Unit& unit)
{
    if (unit.Side() == SideType::Enemy)
        Announce(Page::PoisonDamage);
}
