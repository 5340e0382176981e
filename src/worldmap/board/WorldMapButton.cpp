#include "worldmap/board/WorldMapButton.h"

#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/UIBase.h"
#include "worldmap/board/WorldMapTile.h"

COMPONENT(WorldMapButton, WorldMapStructure, _medal, _title);

// In the campaign, labyrinths and the growing lair keep their own building, and victories with
// runes make finer towers.
static std::string PictureOf(const WorldMapSession::PlacedStage& stage)
{
    constexpr int MostGems = 3;
    const bool isInRun = stage.Index >= 0;
    if (!isInRun && stage.Stage->IsLabyrinth)
        return "stage_enemy_maze";
    if (!isInRun && stage.Stage->IsRoguelikeExpansionMode)
        return "stage_enemy_rift";
    if (stage.Gems < 1)
        return "building_tower";
    const int kind = isInRun || stage.Runes < 1 ? std::min(stage.Gems, MostGems)
                     : stage.Runes < 5          ? 3
                     : stage.Runes < 10         ? 4
                                                : 5;
    return "building_tower_red_" + std::to_string(kind);
}

void WorldMapButton::Init(const WorldMapSession::PlacedStage& stage, Ref<Object> titles)
{
    constexpr std::string_view Medals[] = {"tile_decor_bronze", "tile_decor_silver",
                                           "tile_decor_gold"};
    GetObject().SetName("Tower_" + stage.Stage->UniqueID);
    auto& explained = *GetObject().GetComponent<UIBase>();
    explained.TooltipObject = this;
    explained.Caption = &_title->GetObject();
    _stage = stage.Stage;
    _index = stage.Index;
    _isOpen = stage.IsOpen;
    _body->SetSprite(PictureOf(stage));
    const bool hasMedal = PictureOf(stage).starts_with("building_tower_red");
    _medal->GetObject().SetActive(hasMedal);
    if (hasMedal)
        _medal->SetSprite(Medals[std::min(stage.Gems, 3) - 1]);
    _title->SetText("^CFFCF5CFF" + (_index < 0 ? _stage->OrderKey() : std::to_string(_index + 1)) +
                    "^R\n" + TextManager::GetLocalizedText(_stage->Name));
    _title->SetAlpha(0);
    _title->GetObject().SetParent(*titles);
}

void WorldMapButton::OnDestroy()
{
    if (_title)
        _title->GetObject().Destroy();
}

// In every second column it is lifted, so that neighbours stand clear of each other.
Rect WorldMapButton::PlaceTitle(float size)
{
    constexpr float AboveFoot = 0.5f, Lifted = 0.08f, Else = 0.026f; // units
    const int column = GetObject().GetInParents<WorldMapTile>()->GridPos().Column;
    Transform& title = _title->GetTransform();
    title.SetLocalScale(size);
    title.SetPosition(Position() + Vec2{0, AboveFoot + (column % 2 == 0 ? Lifted : Else) * size});
    return _title->Bounds();
}

float WorldMapButton::TopOfTitle() const
{
    return _isTitleShown ? _title->Bounds().Max.Y - Position().Y : 0;
}

void WorldMapButton::ShowTitle(bool isShown)
{
    if (std::exchange(_isTitleShown, isShown) == isShown)
        return;
    StopRoutine(_fading);
    _fading = StartRoutine(Coroutine_FadeTitle(isShown ? 1 : 0));
}

Routine WorldMapButton::Coroutine_FadeTitle(float alpha)
{
    const float before = _title->Alpha();
    for (Passage way(Time::Real, 0.3f); way.GoesOn(); co_await NextFrame())
        _title->SetAlpha(Lerp(before, alpha, EaseOut(way)));
}
