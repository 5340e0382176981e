/*
 * Spawns the template named in ShownTemplate and fits the camera to it. Start first turns away the
 * names that NeedOf lists, then builds the battle that the prototype calls for, and only then
 * spawns the template, which so finds its surroundings in place. A window is shown by a routine
 * one frame later and leaves the camera alone; anything else is measured and framed at once.
 * Without a usable name nothing is built, and only Update goes on.
 */
#include "scenes/gallery/GalleryShowcase.h"

#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Animator.h"
#include "engine/ui/HitArea.h"
#include "online/maps/DownloadedMapWindow.h"
#include "scenes/battle/BattleScene.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/ControllerManager.h"

#include <algorithm>

COMPONENT(GalleryShowcase);

namespace
{
FieldData DrawLevel()
{
    // Nine cells by seven, with the ends of the route in columns 1 and 7 of the middle row. Start
    // puts its object on {4, 3}, halfway between them, so that cell has to follow if the drawing
    // changes.
    FieldData level;
    level.Title = "Showcase";
    level.Tileset = "dungeon";
    level.Field = {"111111111", //
                   "100000001", //
                   "100000001", //
                   "1A0000091", //
                   "100000001", //
                   "100000001", //
                   "111111111"};
    level.Routes = {{"A", "9"}};
    return level;
}

// Panels ask the battle, and one another.
bool IsOfInterface(const Object& prototype)
{
    return prototype.GetInChildren<BattlePanel>(Object::Whose::All) ||
           prototype.GetInChildren<LoadOutMenu>(Object::Whose::All);
}

void MakeBattle(World& world, bool hasInterface)
{
    constexpr Vec2 OutOfSight = {100, 0}; // units
    BattleScene::BuildRules(world.Battle().AddChild("Field"), DrawLevel(),
                            *DataManager::GetStageData(GameConstants::Stage_L1), 1);
    // If the template is itself the HUD, a second one must not be made. Otherwise one has to exist
    // for the panels, but far enough aside not to be in the picture.
    if (!hasInterface)
        Spawn<GameUIManager>("HUD", world.Screen())
            ->GetObject()
            .GetTransform()
            .SetLocalPosition(OutOfSight);
}
} // namespace

std::string_view GalleryShowcase::NeedOf(std::string_view name)
{
    using Need = std::pair<std::string_view, std::string_view>;
    // Names are compared whole: Unit is held back, Unit_Knight is not. The views point at
    // literals, so the one returned outlives this table.
    constexpr Need Needs[] = {
        {"Unit", "a creature that extends it, as Unit_Knight"},
        {"HeroicUnit", "a hero who extends it, as Unit_Heroic_Necromancer"},
        {"PagedWindow", "a window that extends it and has pages, as MasterUpgradeWindow"},
        {"TutorialHighlight", "a lesson that points at something"},
        {"TitleNewGameSubMenu", "the title, from which it is opened"}};
    const auto need = std::ranges::find(Needs, name, &Need::first);
    return need == std::end(Needs) ? std::string_view() : need->second;
}

void GalleryShowcase::Describe(Fields& field) { field("camera", &GalleryShowcase::_camera); }

void GalleryShowcase::Update()
{
    // The answer is dropped: if nothing handles the press, it is used up and the scene stays.
    if (BackNavigationInput::TryConsumePressedThisFrame())
        ControllerManager::TryHandleBack();
}

void GalleryShowcase::Start()
{
    constexpr Vec2 SmallestView = {1.6f, 0.9f}, Screen = {6.4f, 3.6f}; // units
    constexpr float Margin = 1.15f;

    const bool canStand = !ShownTemplate.empty() && NeedOf(ShownTemplate).empty();
    const Template* wanted = canStand ? Template::Need(ShownTemplate) : nullptr;
    if (!wanted)
        return;
    World& world = GetObject().GetWorld();
    // Has to come before MakeBattle, which dereferences the data of a stage.
    DataManager::Init();
    const Object& prototype = wanted->Prototype();
    if (IsOfInterface(prototype))
        MakeBattle(world, prototype.GetComponent<GameUIManager>());
    else if (!prototype.GetComponent<DownloadedMapWindow>()) // it builds the fields that it lists
        Battle::Build(world.Battle().AddChild("Field"), DrawLevel(), 1);
    const Vec2 place = CentreOf(Cell{4, 3});
    // A different question from IsOfInterface, which only chooses the kind of battle: whatever has
    // a HitArea in it goes on the screen, the rest onto the field.
    const bool isInterface = prototype.GetInChildren<HitArea>(Object::Whose::All);
    Component* shown = isInterface ? wanted->Spawn<Component>(world.Screen())
                                   : wanted->SpawnAt<Component>(place, world.Battle());
    if (!shown)
        return;
    if (auto* window = shown->GetObject().GetComponent<UIWindow>())
        return void(StartRoutine(Coroutine_Show(window))); // as it lies on the screen
    shown->GetObject().SetActive(true);
    if (!isInterface)
        for (Component* part : shown->GetObject().GetAllInChildren<Component>())
            part->SetEnabled(dynamic_cast<Renderer*>(part) || dynamic_cast<Animator*>(part));

    const Rect bounds = BoundsBelow(shown->GetObject(), world.Screen());
    const Vec2 size = bounds.Size() * Margin;
    // The direction that needs more room decides. Bounds of 2 by 1 grow to 2.3 by 1.15, which are
    // shares of about 0.36 and 0.32, so the view becomes 2.3 by 1.29.
    const float share = std::max(size.X / Screen.X, size.Y / Screen.Y);
    // Interface gets at least the whole 6.4 by 3.6. Other things are enlarged until the view is
    // down to 1.6 by 0.9, a share of 0.25.
    _camera->SetBaseSize(isInterface ? Screen * std::max(share, 1.f)
                                     : Screen * std::max(share, SmallestView.X / Screen.X));
    // Something without any extent gives no centre to aim at, so the camera looks at the middle of
    // the field.
    _camera->GetTransform().SetPosition(size == Vec2{} ? place : bounds.Centre());
}

// Once all around it has begun.
Routine GalleryShowcase::Coroutine_Show(Ref<UIWindow> window)
{
    co_await NextFrame();
    window->ShowWithoutTransition();
}
