/*
 * Turns a placed stage into a tower with a picture, a medal and two texts: the number alone, or
 * the number with the name. Init settles all of these once and leaves both texts invisible.
 * Afterwards PlaceTitle sets where the whole title stands, and repeated calls of ShowTitle fade
 * the texts towards the wanted one.
 */
#include "worldmap/board/WorldMapButton.h"

#include "battle/level/LevelSource.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/UIBase.h"
#include "worldmap/board/WorldMapTile.h"

COMPONENT(WorldMapButton, WorldMapStructure, _medal, _number, _title);

// In the campaign, labyrinths and the growing lair keep their own building. A tower that was won
// has the stone of its dungeon, until a victory with many runes makes a finer one of it.
static std::string PictureOf(const WorldMapSession::PlacedStage& placed)
{
    constexpr int MostGems = 3;
    const StageData& stage = *placed.Stage;
    const bool isInRun = placed.Index >= 0;
    const bool isDrawn = !stage.IsLabyrinth && !stage.IsRoguelikeExpansionMode;
    if (!isInRun && !isDrawn)
        return stage.IsLabyrinth ? "stage_enemy_maze" : "stage_enemy_rift";
    if (placed.Gems < 1)
        return "building_tower";
    // Nine runes still give picture 4 and ten give 5, however many gems there are beyond the
    // first; neither gets a tileset ending.
    if (!isInRun && placed.Runes >= 5)
        return placed.Runes < 10 ? "building_tower_red_4" : "building_tower_red_5";
    // Outside a run, one to four runes make three stars even of a single gem. In a run runes do
    // not count, so two gems give two stars.
    const int stars = isInRun || placed.Runes < 1 ? std::min(placed.Gems, MostGems) : MostGems;
    const std::string picture = "building_tower_red_" + std::to_string(stars);
    const auto level = isDrawn ? LevelSource::ReadText(stage.Level) : std::nullopt;
    return level ? picture + "_" + LevelSource::ReadUnchecked(*level).Tileset : picture;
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
    const std::string picture = PictureOf(stage);
    _body->SetSprite(picture);
    // PictureOf returns such a name only for one gem or more, so the index into Medals stays
    // within 0 to 2.
    const bool hasMedal = picture.starts_with("building_tower_red");
    _medal->GetObject().SetActive(hasMedal);
    if (hasMedal)
        _medal->SetSprite(Medals[std::min(stage.Gems, 3) - 1]);
    const std::string number =
        "^CFFCF5CFF" + (_index < 0 ? _stage->OrderKey() : std::to_string(_index + 1));
    _number->SetText(number);
    _title->SetText(number + "^R  " + TextManager::GetLocalizedText(_stage->Name));
    _number->SetAlpha(0);
    _title->SetAlpha(0);
    // From here on the title no longer hangs below the tower, which is why OnDestroy has to remove
    // it separately.
    _title->GetObject().SetParent(*titles);
}

void WorldMapButton::OnDestroy()
{
    if (_title)
        _title->GetObject().Destroy();
}

// In every second column it is lifted, so that neighbours stand clear of each other.
void WorldMapButton::PlaceTitle(float size)
{
    constexpr float AboveFoot = 0.5f, Lifted = 0.08f, Else = 0.026f; // units
    const int column = GetObject().GetInParents<WorldMapTile>()->GridPos().Column;
    Transform& title = _title->GetTransform();
    title.SetLocalScale(size);
    // Only the lift grows with size: at 0.5 the title stands 0.54 above the foot in an even
    // column, 0.513 in an odd one.
    title.SetPosition(Position() + Vec2{0, AboveFoot + (column % 2 == 0 ? Lifted : Else) * size});
}

Rect WorldMapButton::BoundsOf(Title title) const
{
    return title == Title::Whole ? _title->Bounds() : _number->Bounds();
}

float WorldMapButton::TopOfTitle() const
{
    return _shown != Title::None ? BoundsOf(_shown).Max.Y - Position().Y : 0;
}

Rect WorldMapButton::Signs() const
{
    constexpr Rect Place = {{-0.12f, -0.05f}, {0.17f, 0.14f}}; // units from the tower's foot
    return Place.Moved(Position());
}

void WorldMapButton::ShowTitle(Title title)
{
    constexpr float Seconds = 0.3f;
    _shown = title;
    // One call is one step: with frames of 0.06 seconds the step is 0.2, and a full fade takes
    // five calls.
    const float step = Time::Real.Delta / Seconds;
    const auto fade = [step](TextMesh& text, bool isShown) {
        text.SetAlpha(std::clamp(text.Alpha() + (isShown ? step : -step), 0.f, 1.f));
    };
    fade(*_number, title == Title::Number);
    fade(*_title, title == Title::Whole);
}
