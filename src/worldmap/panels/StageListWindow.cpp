/*
 * Fills two lists of stages, sorts the placed ones by a stored preference and moves the map to the
 * stage under the pointer. Refresh reads the preferences, collects the stages and passes them to
 * Fill, which ties the hover of a row to PointAt and its click to the board. OnInitialize notes
 * the map's view before a row can move it, and calls PointAtNewest last because that looks through
 * the finished rows. Without a board the lists still work, but pointing and clicking do nothing.
 */
#include "worldmap/panels/StageListWindow.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageMissionData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Culture.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/storage/Preferences.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UITabs.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/tooltips/StageBriefing.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/board/WorldMapCamera.h"

namespace
{
constexpr std::string_view SortingKey = "StageList_SortingType",
                           OrderKey = "StageList_SortingOrder";
constexpr float Following = 0.35f; // seconds, in which the map moves to a stage
using Sorting = StageListWindow::Sorting;

int GemsOf(const StageData& stage)
{
    const StageClearInfo* record = Profile().Game.GetStageClearInfo(stage.UniqueID);
    return record ? record->Gem : 0;
}

// Which objectives are achieved, in their order.
std::vector<bool> ObjectivesOf(const StageData& stage)
{
    const StageMissionDataGroup* missions = DataManager::GetStageMissionData(stage.UniqueID);
    const StageClearInfo* record = Profile().Game.GetStageClearInfo(stage.UniqueID);
    // Without objective data the list is empty; without a record it has its full length, all
    // false, so that a row can still show its empty boxes.
    std::vector<bool> done(missions ? missions->Datas.size() : 0);
    for (std::size_t i = 0; i < done.size(); ++i)
        done[i] = record && record->GetMissionClear(static_cast<int>(i));
    return done;
}

// By what a kind of order compares stages; those that are alike stay in the order of their names.
int RankOf(const StageData& stage, Sorting by)
{
    switch (by)
    {
    case Sorting::Order:
        return stage.OrderIndex();
    case Sorting::Gems:
        return GemsOf(stage);
    case Sorting::Tier:
        return StageBriefing::TierOf(stage).Shown;
    case Sorting::Objectives:
        return static_cast<int>(std::ranges::count(ObjectivesOf(stage), true));
    case Sorting::Name:
        break;
    }
    // Sort deals with names before it asks for ranks. Equal ranks would leave its name order
    // untouched.
    return 0;
}
} // namespace

class StageListButton : public UIButton
{
public:
    void Init(const StageData& stage, Sorting by)
    {
        _stage = stage.UniqueID;
        _number->SetText(stage.OrderKey());
        _title->SetText(stage.Name);
        _tier->SetText(by == Sorting::Tier ? TextManager::Format("@UI_MapTier_Alone",
                                                                 StageBriefing::TierOf(stage).Shown)
                                           : std::string());
        // The marks follow the order: a box for each objective, none for the tier, which is
        // written out instead, and otherwise three gems, of which two won show as two bright and
        // one grey.
        std::vector<std::string_view> marks;
        if (by == Sorting::Objectives)
            for (const bool isDone : ObjectivesOf(stage))
                marks.push_back(isDone ? "UI/mission_checkbox_check" : "UI/mission_checkbox_empty");
        else if (by != Sorting::Tier)
            for (int i = 0; i < 3; ++i)
                marks.push_back(i < GemsOf(stage) ? "UI/icon_gem" : "UI/icon_gem_gray");
        // More than three marks get narrower cells: five take 5 * 14 = 70 where they would need
        // 110, while three take 66.
        _marks->ItemSize.X = marks.size() > 3 ? 14 : 22;
        _marks->Fill<Sprite>(
            marks, [](Sprite& mark, std::string_view picture) { mark.SetSprite(picture); });
    }

    const std::string& Stage() const { return _stage; }

    static void Describe(Fields& field);

private:
    Ref<TextMesh> _number, _title, _tier;
    Ref<UILayoutGroup> _marks;
    std::string _stage;
};
COMPONENT(StageListButton, UIButton, _number, _title, _tier, _marks);

COMPONENT(StageListWindow, UIWindow, _stages, _uniqueStages, _tabs, _sortingButton, _orderButton);

// Sorts twice: first by name, then by rank. The second pass must be stable, since that alone keeps
// stages of equal rank in the order of their names.
std::vector<const StageData*> StageListWindow::Sort(std::vector<const StageData*> stages,
                                                    Sorting by, bool isDescending)
{
    const auto nameOf = [](const StageData* stage) { return TextManager::GetText(stage->Name); };
    // Compares the translated names by the rules of the current culture, so the order can change
    // with the language.
    std::ranges::stable_sort(stages, [&](const StageData* one, const StageData* other) {
        return Culture::Current().IsBefore(nameOf(one), nameOf(other));
    });
    if (by == Sorting::Name)
    {
        if (isDescending)
            std::ranges::reverse(stages);
        return stages;
    }
    std::ranges::stable_sort(stages, [&](const StageData* one, const StageData* other) {
        const int first = RankOf(*one, by), second = RankOf(*other, by);
        // Descending turns the comparison round, not the list, so ties run from A to Z both ways.
        // With A at 1 gem and B and C at 3, it gives B, C, A; reversing the ascending list would
        // give C, B, A.
        return isDescending ? first > second : first < second;
    });
    return stages;
}

void StageListWindow::OnInitialize(bool isFirstTime)
{
    // Relies on Objectives being the last of the enum. The Names in Refresh must keep the same
    // order and number.
    constexpr int SortingCount = static_cast<int>(Sorting::Objectives) + 1;
    if (isFirstTime)
    {
        const auto turn = [this](std::string_view key, int count) {
            Sound::Play("clunk");
            // Steps to the next value and wraps round: with five orders, 4 becomes 5 % 5 = 0. With
            // a count of 2 it flips the direction.
            Preferences::Set(key, (Preferences::Whole(key) + 1) % count);
            Refresh();
        };
        // The handler copies turn, which is a local and would be gone by the time of the click if
        // it were held by reference.
        _sortingButton->Clicked.Add(this, [=] { turn(SortingKey, SortingCount); });
        _orderButton->Clicked.Add(this, [=] { turn(OrderKey, 2); });
    }
    _board = GetObject().Parent()->GetInChildren<WorldMapBoard>();
    if (_board)
        _viewBefore = _board->Eye().Position();
    Refresh();
    PointAtNewest();
}

// What he has most likely come for: a stage that is still to be won, or the one he has played last.
void StageListWindow::PointAtNewest()
{
    // Takes the open, unwon stage with the highest order index; of two with the same index, the
    // first one met. If the wanted stage has no row, the focus isn't set here.
    const StageData* newest = nullptr;
    for (const WorldMapSession::PlacedStage& placed : WorldMapSession().Stages())
        if (placed.IsOpen && !placed.IsWon &&
            (!newest || newest->OrderIndex() < placed.Stage->OrderIndex()))
            newest = placed.Stage;
    const std::string& wanted = newest ? newest->UniqueID : Profile().Game.LastPlayedStageID;
    for (int i = 0; i < _stages->RowCount(); ++i)
        if (auto& row = _stages->Row<StageListButton>(i); row.Stage() == wanted)
            ControllerManager::Focus(&row);
}

void StageListWindow::OnHideStarted()
{
    Sound::Play("swoosh");
    // This needs the board, so it comes before the board is let go; the other way round, the map
    // would stay at the last stage pointed at.
    PointAt(nullptr);
    _board = nullptr; // its rows pass below the pointer while it goes
}

void StageListWindow::Refresh()
{
    constexpr std::string_view Names[] = {"@UI_Maplist_SortByOrder", "@UI_Maplist_SortByName",
                                          "@UI_Maplist_SortByGem", "@UI_Maplist_SortByTier",
                                          "@UI_Maplist_SortByObjectives"};
    // A stored number outside the range falls to the nearer end, so Names is never read past its
    // bounds.
    const int by = std::clamp(Preferences::Whole(SortingKey), 0, int(std::size(Names)) - 1);
    const bool isDescending = Preferences::Whole(OrderKey) == 1;
    _sortingButton->SetText(std::string(Names[by]));
    _orderButton->SetText(isDescending ? "@UI_Maplist_DescendingOrder"
                                       : "@UI_Maplist_AscendingOrder");

    std::vector<const StageData*> stages, uniqueStages;
    for (const WorldMapSession::PlacedStage& placed : WorldMapSession().Stages())
        stages.push_back(placed.Stage);
    // A release build lists a unique map only if it is released and has brought at least one gem;
    // other builds list them all.
    for (const StageData& stage : DataManager::GetStageDatasForUniqueMapToken())
        if (!GameConstants::IsReleaseVersion || (stage.Released && GemsOf(stage) > 0))
            uniqueStages.push_back(&stage);
    // Few players ever find one of the others.
    _tabs->SetTexts(uniqueStages.empty() ? std::vector<std::string>{"@UI_Maplist_Campaign"}
                                         : std::vector<std::string>{"@UI_Maplist_Campaign",
                                                                    "@UI_Maplist_UniqueMaps"});
    Fill(*_stages, Sort(std::move(stages), static_cast<Sorting>(by), isDescending));
    // These stay in the order of the data. The sorting still decides which marks their rows show.
    Fill(*_uniqueStages, uniqueStages);
}

void StageListWindow::Fill(UILayoutGroup& rows, const std::vector<const StageData*>& stages)
{
    const int by = Preferences::Whole(SortingKey);
    rows.Fill<StageListButton>(stages, [&](StageListButton& row, const StageData* stage) {
        row.Init(*stage, static_cast<Sorting>(by));
        // The handlers keep the bare pointer, so the stage data must outlive the rows.
        row.HoverBegan.Set(this, [this, stage] { PointAt(stage); });
        row.Clicked.Set(this, [this, stage] {
            // Looked up at the click, not at the filling: the board is gone once hiding has begun,
            // and a stage may have no tower.
            WorldMapButton* tower = _board ? _board->ButtonOf(stage->UniqueID) : nullptr;
            if (!tower)
                return;
            // What comes first is told on the map, and the list stays beside it.
            const Ref<WorldMapBoard> board = _board;
            if (!WorldMapSession().MustLayStages())
            {
                // Hiding clears _board and sends the eye back to its old view. That is why the
                // board is held in a local copy and why the move to the tower comes after this
                // call.
                HideWindow();
                board->Eye().GoTo(tower->Position(), board->Eye().CurrentScale(), Following);
            }
            board->Chosen.Raise(*tower);
        });
    });
}

// The map beside the list moves there; with none, back to where the player has left it.
void StageListWindow::PointAt(const StageData* stage)
{
    constexpr float BesideList = 1.5f; // units from the middle of the screen
    if (!_board)
        return;
    // A stage without a tower leaves the eye where it is; only a null stage sends it back.
    const WorldMapButton* tower = stage ? _board->ButtonOf(stage->UniqueID) : nullptr;
    _board->HighlightButton(tower);
    WorldMapCamera& eye = _board->Eye();
    // The distance is divided by the scale so that it looks the same at each zoom: at scale 0.5
    // the eye stops 3 map units left of the tower, at scale 2 it stops 0.75.
    if (tower)
        eye.GoTo(tower->Position() - Vec2{BesideList / eye.CurrentScale(), 0}, eye.CurrentScale(),
                 Following);
    else if (!stage)
        eye.GoTo(_viewBefore, eye.CurrentScale(), Following);
}
