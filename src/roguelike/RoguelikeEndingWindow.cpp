#include "data/roguelike/RoguelikeDataManager.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "online/attic/TelemetryManager.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/run/RoguelikeRunLog.h"
#include "roguelike/KitSelectionWindow.h"
#include "roguelike/RoguelikeEnding.h"
#include "roguelike/RunCollection.h"
#include "roguelike/RunStageRow.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/widgets/UICounter.h"
#include "worldmap/visit/Fireworks.h"

// The end of a run: the score, counted line by line, what was collected, how each stage went, and
// which kits are open now. Both ways out lead to the title, one of them on to the next run.
class RoguelikeEndingWindow : public UIWindow
{
public:
    bool TryHandleBack() override; // first it counts to the end
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnShowFinished() override;

private:
    Routine Coroutine_CountScore();
    Routine Coroutine_Celebrate();

    // Given by the template
    Ref<Fireworks> _fireworks;
    Ref<TextMesh> _title;
    Ref<Object> _laurels;
    Ref<UILayoutGroup> _scoreItems, _stages;
    Ref<RunCollection> _collection;
    Ref<UICounter> _score;
    Ref<TextMesh> _scoreName, _experience, _newKits;
    Ref<UIButton> _backToTitle, _anotherRun;

    RoguelikeRunLogEntry _run; // as the history keeps it
    bool _isEnough = false;    // he doesn't want to wait for the sum
    Running _counting;
};

// A line of the score: what was counted, and what it is worth.
class RunScoreRow : public Component
{
public:
    void Show(const RoguelikeScoreLogItem& item)
    {
        _name->SetText(item.NameKey);
        _detail->SetText(item.DetailValue < 1 ? "" : Format("{0:#,0}", item.DetailValue));
        _score->SetText(Format("{0:#,0}", item.Score));
    }
    static void Describe(Fields& field);

private:
    Ref<TextMesh> _name, _detail, _score;
};
COMPONENT(RunScoreRow, Component, _name, _detail, _score);

COMPONENT(RoguelikeEndingWindow, UIWindow, _fireworks, _title, _laurels, _scoreItems, _collection,
          _stages, _scoreName, _score, _experience, _newKits, _backToTitle, _anotherRun);

// By their names.
static std::vector<std::string> OpenKits(const UserProfile& profile)
{
    std::vector<std::string> open;
    for (const RoguelikeKitData* kit : RoguelikeDataManager::GetAllRoguelikeKitData())
        if (!kit->UnlockCondition || kit->UnlockCondition->IsUnlocked(profile.Progress()))
            open.push_back(TextManager::GetLocalizedText(kit->Name()));
    return open;
}

void RoguelikeEndingWindow::OnInitialize(bool isFirstTime)
{
    if (isFirstTime)
    {
        _backToTitle->Clicked.Add(this, [this] { TryHandleBack(); });
        _anotherRun->Clicked.Add(this, [this] {
            KitSelectionWindow::IsWanted = true;
            _isEnough = true;
            HideWindow();
        });
    }
    UserProfile& profile = *UserProfile::Instance();
    const bool isVictory = RoguelikeEnding::IsWon(profile);
    const int best = profile.Stat.RoguelikeMaxScore;
    const std::vector<std::string> known = OpenKits(profile);
    RoguelikeEnding::Win(profile);
    std::string newKits;
    for (const std::string& kit : OpenKits(profile))
        if (!Contains(known, kit))
            AddToList(newKits, kit);
    _newKits->GetObject().Parent()->SetActive(!newKits.empty());
    _newKits->SetText(newKits);
    const bool isBest = best > 0 && profile.Stat.RoguelikeMaxScore > best;
    _scoreName->SetText(isBest ? "@UI_Roguelike_BestScore" : "@UI_Score");
    Sound::Play(isVictory ? "awesome" : "tutorial");
    _title->SetText(isVictory                     ? "@UI_Victory"
                    : profile.Stage.Run.IsGivenUp ? "@UI_Roguelike_GivenUp"
                                                  : "@UI_Defeat");
    _laurels->SetActive(isVictory);
    // The bonus for a won run is all of it once more.
    _experience->SetText(Format("{0:#,0}", RoguelikeEnding::Experience(profile) * (1 + isVictory)));
    _scoreItems->SetRowCount(0);
    _score->Set(0);
    _stages->Fill<RunStageRow>(profile.Stage.Run.StageInfos,
                               [](RunStageRow& row, const auto& stage) { row.Show(stage); });
    // The battle has written it down if it was lost, and this window if it was won.
    profile.Stage.RecordRoguelikeRunLog();
    if (!profile.Stage.RoguelikeRunLogs().empty())
        _run = profile.Stage.RoguelikeRunLogs().back();
    TelemetryManager::UploadRoguelikeRunLog(isVictory ? &_run.ScoreDetails : nullptr);
    _collection->Show(_run);
}

void RoguelikeEndingWindow::OnShowFinished()
{
    _isEnough = false;
    _counting = StartRoutine(Coroutine_CountScore());
    if (UserProfile::Instance()->Stage.Run.IsCleared)
        StartRoutine(Coroutine_Celebrate());
}

// Rockets beside the window and above it, as long as it is read.
Routine RoguelikeEndingWindow::Coroutine_Celebrate()
{
    constexpr int Rockets = 20;
    constexpr float First = 0.5f, Between = 0.7f;               // seconds
    constexpr float Narrow = 2.6f, Wide = 3.1f, Highest = 1.7f; // units
    Random& random = Looks::Random();
    co_await RealSeconds(First);
    for (int rocket = 0; rocket < Rockets; ++rocket)
    {
        const Vec2 to = {random.Range(Narrow, Wide) * static_cast<float>(random.Sign()),
                         random.Range(0, Highest)};
        _fireworks->Launch({to.X, -Highest}, to);
        co_await RealSeconds(Between);
    }
}

Routine RoguelikeEndingWindow::Coroutine_CountScore()
{
    constexpr float Height = 196, Highest = 17, BetweenLines = 0.18f; // base pixels; seconds
    const auto& items = _run.ScoreDetails;
    const auto count = static_cast<float>(std::max<std::size_t>(items.size(), 1));
    _scoreItems->ItemSize.Y = -std::min(Height / count, Highest);
    int sum = 0;
    for (std::size_t shown = 0; shown < items.size(); ++shown)
    {
        _scoreItems->SetRowCount(static_cast<int>(shown) + 1);
        _scoreItems->Row<RunScoreRow>(static_cast<int>(shown)).Show(items[shown]);
        _score->RunTo(sum += items[shown].Score);
        if (!_isEnough)
            Sound::Play("coinpickup", 0.5f);
        for (Passage way(Time::Real, BetweenLines); !_isEnough && way.GoesOn();
             co_await NextFrame())
            _isEnough = Input::IsPressed(PointerButton::Left);
    }
    _score->Set(_run.TotalScore);
}

bool RoguelikeEndingWindow::TryHandleBack()
{
    if (_counting)
        return _isEnough = true;
    return UIWindow::TryHandleBack();
}
