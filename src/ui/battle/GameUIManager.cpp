/*
 * Hands taps, commands and Back to the panels of the battle, one after another until one accepts.
 * Start gathers the panels and connects the input, and AskPanels is the loop behind nearly all the
 * questions. Update keeps noting when a tool was last in use, which TryHandleBack needs to
 * recognise a press that came too late. Tools are found by their type, so a new one derived from
 * FieldTool takes part without further registration.
 */
#include "ui/battle/GameUIManager.h"

#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/ui/HitArea.h"
#include "ui/battle/companions/FamiliarMenu.h"
#include "ui/battle/field/FieldTool.h"
#include "ui/battle/field/TerrainCommands.h"
#include "ui/battle/menus/TrapMenu.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/tutorial/TutorialManager.h"

COMPONENT(GameUIManager);

void GameUIManager::Awake()
{
    Claim(*this);
    BattlePanel::Awake();
}

void GameUIManager::Start()
{
    _panels = GetObject().GetAllInChildren<BattlePanel>(Object::Whose::All);
    // The hub is a panel as well. Left in the list, its TryHandleBack would ask itself without
    // end.
    std::erase(_panels, this);
    GameInputManager* input = GameInputManager::Instance();
    // Without input the list is still filled, so IsPlayerIdle and CloseTools keep working.
    if (!input)
        return;
    input->Tapped.Add(this, [this](Vec2 place) { Tap(place); });
    input->Commanded.Add(this, [this](auto command) { Command(command); });
    input->BackPressed.Add(this, [this] { TryHandleBack(); });
    input->SecondClicked.Add(this, [this] { PutAway(); });
    // The two menus are looked up once, but the rules are worked out anew whenever they are asked
    // for.
    input->AskKeyRules = [menu = Ref(Panel<TrapMenu>()), familiar = Ref(Panel<FamiliarMenu>())] {
        GameInputManager::KeyRules rules;
        rules.IsTrapMenuOpen = (menu && menu->IsOpen()) || (familiar && familiar->IsOpen());
        rules.IsTutorialRunning = TutorialManager::IsWatchingTutorial();
        rules.AllowsBuilding = TutorialManager::IsAllowed(TrapType::Count);
        rules.AllowsCompany = !rules.IsTutorialRunning && !TutorialManager::IsTeachingToBuild();
        return rules;
    };
}

// Stops at the first panel that says true, so the order of _panels decides who goes first, and
// those behind it aren't asked at all.
template <class F> bool GameUIManager::AskPanels(F takes) const
{
    for (BattlePanel* panel : _panels)
        if (takes(*panel))
            return true;
    return false;
}

bool GameUIManager::IsPlayerIdle() const
{
    return !AskPanels([](BattlePanel& panel) {
        const auto* tool = dynamic_cast<const FieldTool*>(&panel);
        return tool && tool->IsOpen();
    });
}

void GameUIManager::CloseTools(const FieldTool* except)
{
    // A loop of its own, since no tool may end it early. With no exception given, all tools are
    // closed.
    for (BattlePanel* panel : _panels)
        if (auto* tool = dynamic_cast<FieldTool*>(panel); tool && tool != except)
            tool->Close();
}

bool GameUIManager::IsMeantBehind(const HitArea& panel)
{
    // True if the pointer is over the panel while the tile behind it holds a trap, an entrance or
    // an exit. The same pixel is converted twice: through the panel's camera for the hit area,
    // through the battle's view for the tile.
    const auto* view = dynamic_cast<const CameraManager*>(IBattleView::Present.Get());
    const Camera* camera = Camera::Showing(panel.GetObject());
    const auto pixel = Input::PointerPosition();
    if (!view || !camera || !pixel || !Field::Instance() ||
        !panel.Contains(camera->ScreenToWorld(*pixel)))
        return false;
    const TileBase* tile = Field::Instance()->GetTopTile(view->ScreenToField(*pixel));
    return tile && (tile->InstalledTrap() || tile->IsStartingPoint || tile->IsFinishPoint());
}

// With the battle, its taps and keys are over.
static bool IsBattleOver()
{
    const GameManager* battle = GameManager::Instance();
    return battle && battle->IsOver();
}

void GameUIManager::Tap(Vec2 place)
{
    if (IsBattleOver())
        return;
    // Off the field there is no tile and no flash, but the panels still hear of the tap.
    TileBase* tile = Field::Instance() ? Field::Instance()->GetTopTile(place) : nullptr;
    if (tile)
        EffectManager::SpawnUITappedTileFlash(tile->Position());
    AskPanels([&](BattlePanel& panel) { return panel.TakeTap(place, tile); });
}

void GameUIManager::Command(const GameInputManager::Command& command)
{
    if (!IsBattleOver())
        AskPanels([&](BattlePanel& panel) { return panel.TakeCommand(command); });
}

bool GameUIManager::HasTool() const
{
    // Wider than IsPlayerIdle: the quick upgrade and sell modes count here, though no FieldTool is
    // open.
    return !IsPlayerIdle() || AskPanels([](BattlePanel& panel) {
        const auto* quick = dynamic_cast<const TerrainCommands*>(&panel);
        return quick && (quick->IsUpgradeMode() || quick->IsSellMode());
    });
}

void GameUIManager::Update()
{
    // Renewed in each frame with a tool, so it stands at the last such frame afterwards. Real time
    // runs on while a question halts the battle.
    if (HasTool())
        _toolSeenAt = Time::Real.Now;
}

bool GameUIManager::PutAway()
{
    // Putting away on purpose forgets the time, so a Back right after it isn't swallowed as late.
    _toolSeenAt.reset();
    return AskPanels([](BattlePanel& panel) {
        // Only tools and the terrain commands are asked, so a second click can't make another
        // panel react to Back.
        return (dynamic_cast<FieldTool*>(&panel) || dynamic_cast<TerrainCommands*>(&panel)) &&
               panel.TryHandleBack();
    });
}

// While the view leads the player somewhere, he opens nothing over it.
bool GameUIManager::TryHandleBack()
{
    // Saying true uses the press up without any effect.
    if (const GameInputManager* input = GameInputManager::Instance();
        input && input->IsBlocked(GameInputManager::Part::Keys))
        return true;
    // A trap leaves the hand by itself when the gold is spent, and quick teaching ends with the
    // last trap. Whoever wanted to put it away just then doesn't want a menu.
    constexpr float TooLate = 1; // seconds
    // Taking the time out lets it swallow one press at most. If the tool vanished at 10.0, a Back
    // at 10.6 does nothing and another at 10.8 reaches the panels, as would a first one at 11.2.
    const auto toolSeenAt = std::exchange(_toolSeenAt, std::nullopt);
    if (!HasTool() && toolSeenAt && Time::Real.Now - *toolSeenAt < TooLate)
        return true;
    return AskPanels([](BattlePanel& panel) { return panel.TryHandleBack(); });
}
