/*
 * Reads a save file once and then answers from memory what it holds, as conditions and as text for
 * the player. The constructor fills _parts and _lastWrite; the other methods don't open the file
 * again, so later changes to it go unseen. If the file is missing or can't be read, the conditions
 * are false and both descriptions say that there is no data.
 */
#include "scenes/title/SavedModes.h"

#include "data/texts/TextManager.h"
#include "engine/core/Log.h"
#include "engine/storage/Files.h"

#include <algorithm>
#include <ctime>

SavedModes::SavedModes(const std::filesystem::path& file)
{
    const SaveFile saved(file);
    if (!saved.Exists())
        return;
    try
    {
        // Only what is asked for here is read: DescribeCampaign needs Game, the questions about
        // the run need Stage.
        _parts.Read(saved.ReadAll(), SavedParts::Game | SavedParts::Stage);
        _lastWrite = Files::LastWrite(file);
        // Set last, so that a failure on the way leaves it false and half-read parts are not used.
        _isRead = true;
    }
    catch (const std::exception& error)
    {
        LogWarning("Roguelike save check failed: {0}", error.what());
    }
}

bool SavedModes::HasRoguelikeSaveData() const
{
    const RoguelikeRun& run = _parts.Stage.Run;
    return _isRead && !run.IsCleared &&
           (!run.StageInfos.empty() || _parts.Stage.RoguelikeRunLogPending) && !run.IsLost();
}

bool SavedModes::HasPlayedRoguelikeMode() const
{
    // A run that is over counts too: one lost with stages behind it can't be continued, but was
    // played.
    return HasRoguelikeSaveData() ||
           (_isRead && (_parts.Stage.Run.IsCleared || !_parts.Stage.Run.StageInfos.empty()));
}

std::string SavedModes::LastSave() const
{
    const std::time_t time = std::chrono::system_clock::to_time_t(_lastWrite);
    // The format needs 16 characters and the closing zero. If a longer one did not fit, strftime
    // would leave the contents undefined.
    char text[32];
    std::strftime(text, sizeof(text), "%Y-%m-%d %H:%M", std::localtime(&time));
    return TextManager::Format("@UI_SaveSlot_LastSave", text);
}

static std::string Line(std::string_view name, int number)
{
    // The break stands in front, so lines can be strung together with none left over at the end.
    return Format("\n{0}: {1}", TextManager::GetLocalizedText(name), number);
}

std::string SavedModes::DescribeRun() const
{
    if (!HasRoguelikeSaveData())
        return TextManager::GetLocalizedText("@UI_NoSaveData");
    const RoguelikeRun& run = _parts.Stage.Run;
    const auto won = std::count_if(run.StageInfos.begin(), run.StageInfos.end(),
                                   [](const auto& stage) { return stage.IsCleared(); });
    return LastSave() + "\n" +
           TextManager::Format("@UI_SaveSlot_StageProgress", won, RoguelikeRun::StageCount) +
           Line("@UI_Relic", run.RelicCount()) + Line("@UI_Ascension_Name", run.Ascension);
}

std::string SavedModes::DescribeCampaign() const
{
    if (!_isRead)
        return TextManager::GetLocalizedText("@UI_NoSaveData");
    const UserGameProfile& game = _parts.Game;
    // A stage counts once it has a gem: with 0, 1 and 3 gems, two are beaten.
    const auto beaten = std::count_if(game.StageClearInfo.begin(), game.StageClearInfo.end(),
                                      [](const auto& stage) { return stage.Value.Gem > 0; });
    return LastSave() + Line("@UI_Level", game.Level()) +
           Line("@UI_ConquerorLevel", game.CalcCurrentConquerorLevel()) +
           Line("@UI_Ascension_Name", game.AscensionCount) + "\n" +
           TextManager::Format("@UI_SaveSlot_BeatenStages", beaten);
}
