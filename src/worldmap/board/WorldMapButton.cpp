#include "worldmap/board/WorldMapButton.h"

#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "engine/core/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/UIBase.h"

COMPONENT(WorldMapButton, WorldMapStructure, _medal, _title);

// What was won shows on the tower; secret places look different before.
static std::string PictureOf(const WorldMapSession::PlacedStage& stage)
{
    if (stage.Gems > 0)
        return "building_tower_red_" + std::to_string(std::min(stage.Gems, 3));
    if (stage.Stage->IsLabyrinth)
        return "stage_enemy_maze";
    return stage.Stage->IsRoguelikeExpansionMode ? "stage_enemy_rift" : "building_tower";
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
    _medal->GetObject().SetActive(stage.Gems > 0);
    if (stage.Gems > 0)
        _medal->SetSprite(Medals[std::min(stage.Gems, 3) - 1]);
    _title->SetText("^CFFCF5CFF" + (_index < 0 ? _stage->OrderKey() : std::to_string(_index + 1)) +
                    "^R " + TextManager::GetLocalizedText(_stage->Name));
    _title->SetAlpha(0);
    _title->GetObject().SetParent(*titles);
}

void WorldMapButton::OnDestroy()
{
    if (_title)
        _title->GetObject().Destroy();
}

void WorldMapButton::SetTitleAlwaysVisible(bool isVisible)
{
    _isTitleAlwaysVisible = isVisible;
    ShowTitle();
}

float WorldMapButton::TitleAlpha() const { return _title->Alpha(); }

void WorldMapButton::OnToggleHover(bool isOver)
{
    WorldMapStructure::OnToggleHover(isOver);
    ShowTitle();
}

void WorldMapButton::ShowTitle()
{
    StopRoutine(_fading);
    _fading = StartRoutine(Coroutine_FadeTitle(_isTitleAlwaysVisible || IsOver() ? 1 : 0));
}

Routine WorldMapButton::Coroutine_FadeTitle(float alpha)
{
    const float before = _title->Alpha();
    for (Passage way(Time::Real, 0.3f); way.GoesOn(); co_await NextFrame())
        _title->SetAlpha(Lerp(before, alpha, EaseOut(way)));
}
