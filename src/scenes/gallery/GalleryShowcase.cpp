#include "scenes/gallery/GalleryShowcase.h"

#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "data/DataManager.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Animator.h"
#include "engine/ui/HitArea.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/ControllerManager.h"

COMPONENT(GalleryShowcase);

namespace
{
Vec2 MakeBattlefield(World& world)
{
    DataManager::Init();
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
    Battle::Build(world.Battle().AddChild("Field"), std::move(level), 1);
    return Field::Instance()->GetTile(Cell{4, 3})->Position();
}
} // namespace

void GalleryShowcase::Describe(Fields& field) { field("camera", &GalleryShowcase::_camera); }

void GalleryShowcase::Update()
{
    if (BackNavigationInput::TryConsumePressedThisFrame())
        ControllerManager::TryHandleBack();
}

void GalleryShowcase::Start()
{
    constexpr Vec2 SmallestView = {1.6f, 0.9f}, Screen = {6.4f, 3.6f}; // units
    constexpr float Margin = 1.15f;

    const Template* wanted = ShownTemplate.empty() ? nullptr : Template::Need(ShownTemplate);
    if (!wanted)
        return;
    World& world = GetObject().GetWorld();
    const Vec2 place = MakeBattlefield(world);
    const bool isInterface = wanted->Prototype().GetInChildren<HitArea>(Object::Whose::All);
    Component* shown = isInterface ? wanted->Spawn<Component>(world.Screen())
                                   : wanted->SpawnAt<Component>(place, world.Battle());
    if (!shown)
        return;
    if (auto* window = shown->GetObject().GetComponent<UIWindow>())
        return window->ShowWithoutTransition(); // as it lies on the screen
    shown->GetObject().SetActive(true);
    if (!isInterface)
        for (Component* part : shown->GetObject().GetAllInChildren<Component>())
            part->SetEnabled(dynamic_cast<Renderer*>(part) || dynamic_cast<Animator*>(part));

    const Rect bounds = BoundsBelow(shown->GetObject(), world.Screen());
    const Vec2 size = bounds.Size() * Margin;
    const float share = std::max(size.X / Screen.X, size.Y / Screen.Y);
    _camera->SetBaseSize(isInterface ? Screen * std::max(share, 1.f)
                                     : Screen * std::max(share, SmallestView.X / Screen.X));
    _camera->GetTransform().SetPosition(size == Vec2{} ? place : bounds.Centre());
}
