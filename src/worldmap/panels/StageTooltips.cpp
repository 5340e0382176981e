#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Time.h"
#include "ui/tooltips/StageBriefing.h"
#include "ui/tooltips/TooltipController.h"
#include "worldmap/attic/StageButton.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapButton.h"

// Asked in each frame for as long as one looks at a stage, it reads the level once.
static TooltipText TextOf(const StageData& stage, int indexInRun)
{
    constexpr double Memory = 0.5; // seconds
    static struct
    {
        std::string Stage;
        int Index = -1;
        double Until = 0;
        TooltipText Text;
    } last;
    if (last.Stage != stage.UniqueID || last.Index != indexInRun || Time::Real.Now > last.Until)
        last = {stage.UniqueID, indexInRun, 0, StageBriefing(stage, indexInRun).Tooltip()};
    last.Until = Time::Real.Now + Memory;
    return last.Text;
}

// The first click only picks a tower out. Who lays a card reads what that one does.
static TooltipText TextOf(const WorldMapButton& tower)
{
    const auto* board = tower.GetObject().GetInParents<WorldMapBoard>();
    if (board && board->IsOffering())
        return {};
    TooltipText words = TextOf(tower.GetStageData(), tower.RoguelikeIndex());
    if (!tower.IsOpen())
        return words;
    const bool isNext = board && board->IsChosenByNextClick(tower);
    const char* way = WorldMapSession().MustLayStages() ? "@UI_MustPlayStageCardsToProceed"
                      : isNext                          ? "@UI_WorldMap_ClickToEnter"
                                                        : "@UI_WorldMap_ClickTwice";
    words.Text += "\n\n^CFFCF5CFF" + TextManager::GetLocalizedText(way) + "^R";
    return words;
}

static const bool AreExplained[] = {
    TooltipController::Explain<WorldMapButton>(
        [](const WorldMapButton& tower) { return TextOf(tower); }),
    TooltipController::Explain<StageButton>(
        [](const StageButton& button) { return TextOf(button.GetStageData(), -1); }),
};
