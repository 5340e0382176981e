/*
 * Writes a stage's record into the texts, gems and slots of one row. Whether the stage was cleared
 * decides between the part for victories and the reason for a defeat, whose words WhyLost puts
 * together.
 */
#include "roguelike/RunStageRow.h"

#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "ui/framework/widgets/UIColors.h"
#include "ui/tooltips/ItemSlot.h"

COMPONENT(RunStageRow, Component, _number, _name, _exp, _soulFragments, _reason, _gems, _won,
          _runes);

void RunStageRow::Show(const RoguelikeStageInfo& stage)
{
    const StageData* data = stage.StageData();
    _number->SetText(std::to_string(stage.StageIndex + 1));
    // Without data for the stage, its unique ID stands in for the name.
    _name->SetText(data ? data->Name : stage.StageUniqueID);
    _name->SetColor(stage.IsHardMode ? UIColors::Bad : UIColors::Text);
    _won->SetActive(stage.IsCleared());
    _reason->GetObject().SetActive(!stage.IsCleared());
    _reason->SetText(WhyLost(stage));
    // With Gem at 2 and three sprites, the first two show a gem and the last an empty socket.
    for (int i = 0; const Ref<Sprite>& gem : _gems)
        gem->SetSprite(i++ < stage.Gem ? "UI/gem" : "UI/gem-socket");
    _exp->SetText(Format("{0:#,0}", stage.EXP));
    _soulFragments->SetText(Format("{0:#,0}", stage.RewardSoulFragments));
    std::vector<ItemFace> runes;
    for (const auto& [type, level] : stage.DifficultyRunes)
        runes.push_back(ItemFace::OfRune(type, level));
    ItemSlot::ShowAll(*_runes, runes);
}

std::string RunStageRow::WhyLost(const RoguelikeStageInfo& stage)
{
    // A stage that is neither cleared nor lost gets an empty reason.
    if (!stage.IsDefeated)
        return {};
    if (stage.DefeatWave < 1) // it was not even entered
        return TextManager::GetLocalizedText("@UI_Roguelike_GivenUp");
    std::string text = TextManager::Format("@UI_Roguelike_LostInWave", stage.DefeatWave);
    text += ' ';
    // NoUnit has to be sorted out before EnemyData is asked; the wave stays in the text either
    // way.
    text += stage.DefeatedBy == NoUnit
                ? TextManager::GetLocalizedText("@UI_Roguelike_GivenUp")
                : TextManager::Format(
                      "@UI_Roguelike_LostTo",
                      TextManager::GetLocalizedText(EnemyData::Of(stage.DefeatedBy).Name.front()));
    return text;
}
