/*
 * Shows what the player should know of a stage and leads into its battle. Show stores the stage
 * and opens the window; ShowStage then makes one StageBriefing, from which the place, the
 * objectives and, outside a run, the records are filled. For a stage with gems and experience,
 * ShowRecords also starts a routine that asks the ranking service. Its answers are kept in
 * RankCache, which outlives the window, while OnHideStarted stops the routine and its request.
 */
#include "worldmap/panels/StageWindow.h"

#include "battle/control/results/BattleMissions.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/ServiceSettings.h"
#include "data/TextKeys.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Json.h"
#include "engine/render/TextureRenderer.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/widgets/UIColors.h"
#include "ui/tooltips/ItemSlot.h"
#include "ui/tooltips/StageBriefing.h"

#include <algorithm>
#include <limits>

// One objective, with what it unlocks.
class StageMissionIndicator : public Component
{
public:
    void Show(const std::string& text, bool isDone, const ItemFace& prize)
    {
        constexpr float Room = 290, RoomBesidePrize = 215; // base pixels
        _check->SetActive(isDone);
        // Without a prize its slot is hidden and the text gets that room too, 290 instead of 215.
        _text->ChangeStyle().FitWidth = prize ? RoomBesidePrize : Room;
        _text->SetText(text);
        _prize->GetObject().SetActive(bool(prize));
        _prize->Show(prize);
        _prize->SetDim(prize.IsOwned);
        _prize->SetChecked(prize.IsOwned);
    }

    static void Describe(Fields& field);

private:
    Ref<Object> _check;
    Ref<TextMesh> _text;
    Ref<ItemSlot> _prize;
};
COMPONENT(StageMissionIndicator, Component, _check, _text, _prize);

// A sign with a line.
class StageFact : public Component
{
public:
    void Show(std::string_view icon, const std::string& text)
    {
        // Callers pass the bare name of the picture; its folder is added here.
        _icon->SetSprite(SerializedSprite("UI/" + std::string(icon)));
        _text->SetText(text);
    }

    static void Describe(Fields& field);

private:
    Ref<Sprite> _icon;
    Ref<TextMesh> _text;
};
COMPONENT(StageFact, Component, _icon, _text);

// A number below its name.
class StageRecord : public Component
{
public:
    void Show(std::string_view name, const std::string& value)
    {
        _name->SetText(std::string(name));
        _value->SetText(value);
    }

    static void Describe(Fields& field);

private:
    Ref<TextMesh> _name, _value;
};
COMPONENT(StageRecord, Component, _name, _value);

COMPONENT(StageWindow, UIWindow, _title, _tier, _desc, _goal, _map, _mapFrame, _belowMap, _gems,
          _goalIcon, _visitors, _facts, _objectives, _missions, _takenRunes, _records, _rankMark,
          _runesMark, _rank, _runes, _backButton, _startButton, _runesButton);

namespace
{
// One unlocked rune is enough, but the profile must also keep its winnings and have reached the
// runes.
bool MayChooseRunes()
{
    const auto isUnlocked = [](DifficultyType rune) {
        return Profile().Game.IsDifficultyRuneUnlocked(rune);
    };
    return Profile().KeepsWinnings() && Profile().Game.HasReachedRunes() &&
           std::ranges::any_of(GameConstants::AllRunes, isUnlocked);
}

// Zero and negative numbers become a dash, which is how a missing record is shown.
std::string Number(std::int64_t value) { return value > 0 ? Format("{0:#,0}", value) : "-"; }

// What the ranking service has answered; it isn't asked again within a minute.
struct CachedRankData
{
    double LastUpdateTime; // seconds of real time
    // The score that was asked about. A new record differs from it, and so makes the entry stale
    // before its minute is over.
    int Score;
    // Rank counts from 1. EntryCount stays 0 when the reply doesn't name it.
    std::int64_t EntryCount, Rank;

    std::string Text() const
    {
        // The share of entries that are ahead: rank 51 of 200 gives 50 / 200 * 100 = 25.00, and
        // rank 1 gives 0.00. Without a count there is nothing to divide by, so the plain rank is
        // shown.
        return EntryCount > 0 ? TextManager::Format(
                                    "@UI_Percentile",
                                    Format("{0:N2}", double(Rank - 1) / double(EntryCount) * 100))
                              : TextManager::Format("@UI_Rank", Number(Rank));
    }
};
OrderedMap<std::string, CachedRankData> RankCache;

// Takes the two members in any order and letter case and skips others. A reply that can't be
// parsed ends in the empty catch with the rank still 0, and a rank that isn't positive counts as
// no answer.
std::optional<CachedRankData> ReadRank(const std::string& reply, int score)
{
    CachedRankData rank = {Time::Real.Now, score, 0, 0};
    try
    {
        const JsonDocument document(reply);
        for (const Json& member : document.Root())
        {
            const std::string name = InLowerCase(member.Name());
            if (name == "rank")
                rank.Rank = member.Whole();
            else if (name == "entrycount")
                rank.EntryCount = member.Whole();
        }
    }
    catch (const std::exception&)
    {}
    return rank.Rank > 0 ? std::optional(rank) : std::nullopt;
}
} // namespace

void StageWindow::Show(const StageData& stage, int roguelikeIndex)
{
    // A call while the window is open is ignored, so the stage isn't swapped under what is being
    // shown.
    if (IsWindowVisible())
        return;
    // Only the address is kept: the stage must live for as long as the window may use it.
    _stage = &stage;
    _roguelikeIndex = roguelikeIndex;
    Sound::Play("UI_Chain", 1, 1.8f);
    ShowWindow();
}

void StageWindow::OnInitialize(bool isFirstTime)
{
    // The handlers are added once and read _stage at the click, so they serve each stage shown
    // later.
    if (isFirstTime)
    {
        _backButton->Clicked.Add(this, [this] { TryHandleBack(); });
        _startButton->Clicked.Add(this, [this] { Enter(); });
        _runesButton->Clicked.Add(this, [this] {
            Sound::Play("metal_lock");
            RunesWanted.Raise(*_stage);
        });
    }
    if (!_stage) // shown alone
        _stage = DataManager::GetStageData("MillCrossing");
    ShowStage();
}

void StageWindow::ShowStage()
{
    // The button does nothing but raise RunesWanted, so it is hidden when nobody listens.
    _runesButton->GetObject().SetActive(RunesWanted.ListenerCount() > 0 && MayChooseRunes());
    const int runes = Profile().Game.GetActivatedRuneCount(_stage->UniqueID);
    const std::string words = TextManager::GetLocalizedText("@UI_StageInfoWindow_OkayButton_Title");
    _runesButton->SetText(runes > 0 ? Format("{0} ({1})", words, runes) : words);
    const StageBriefing briefing(*_stage, _roguelikeIndex);
    ShowPlace(briefing);
    ShowMissions(briefing);
    Profile().IsInRun() ? ShowRecordsOfRun() : ShowRecords(briefing);
}

void StageWindow::OnHideStarted()
{
    // Ends the routine as well as the request it waits on, so that no late answer writes into a
    // closed window.
    StopRoutine(_asking);
    _request.Stop();
    Sound::Play("Dart_hit_1");
    Sound::Play("UI_Chain");
}

void StageWindow::Enter()
{
    Sound::Play("metal_lock");
    Sound::Play("UI_IngameUpgrade");
    BattleRoad::Enter(GetObject().GetWorld(), *_stage);
}

// Each keeps a face that one can make out. Where many come, they get a second row, and the map
// above gives it its room.
void StageWindow::ShowVisitors(const std::vector<ItemFace>& visitors)
{
    constexpr float Width = 190, Narrowest = 18, Largest = 0.6f; // base pixels; of its size
    const int count = static_cast<int>(visitors.size());
    // Ten faces at their narrowest take 180 of the 190 pixels and stay in one row; eleven would
    // take 198 and get two.
    const int rows = static_cast<float>(count) * Narrowest > Width ? 2 : 1;
    // Rounds up, so that an odd face goes into the upper row: eleven become six and five.
    _visitors->ItemPerRow = (count + rows - 1) / rows;
    ItemSlot::ShowAll(*_visitors, visitors);
    // The extent is known only after the slots are filled. One of 380 gives a scale of 0.5, one of
    // 200 would give 0.95 and is held at 0.6; the lower bound of 1 keeps an empty row from
    // dividing by zero.
    const float scale = std::min(Width / std::max(_visitors->Extent().X, 1.f), Largest);
    _visitors->GetTransform().SetLocalScale(scale);

    Transform &map = _mapFrame->GetTransform(), &below = _belowMap->GetTransform();
    const float step = _visitors->ItemSize.Y + _visitors->ItemSpacing.Y; // downwards
    const Vec2 taken = Vec2{0, static_cast<float>(1 - rows) * step * scale} / PixelsPerUnit;
    // The frame still carries the shift of the stage before, which the position of _belowMap
    // records. So only the difference is applied, and it must be read before that position is
    // overwritten; the same layout again gives 0.
    const Vec2 more = taken - below.LocalPosition(); // than by the stage that was shown before
    below.SetLocalPosition(taken);
    // The frame moves by half of what its height loses, which holds its upper edge in place: 15
    // pixels taken make it 15 shorter and put its middle 7.5 higher.
    map.SetLocalPosition(map.LocalPosition() + more / 2);
    _mapFrame->SetSize(_mapFrame->Size() - more * PixelsPerUnit);
}

void StageWindow::ShowPlace(const StageBriefing& briefing)
{
    _title->SetText(_stage->Name);
    _tier->SetText(briefing.TierText());
    _desc->SetText(
        (_stage->SpecialRequirement.empty()
             ? std::string()
             : "^CFF9384FF" + TextManager::GetLocalizedText("@UI_SecretLevel") + ".^R ") +
        TextManager::GetText(_stage->DescOf(Profile().IsInRun())));

    // Has to come before the map is fitted, because it changes the size of _mapFrame that is read
    // below.
    ShowVisitors(briefing.Visitors());
    constexpr Vec2 Rim = {10, 8}; // base pixels
    const std::shared_ptr<const Texture> map = briefing.Picture();
    const Vec2 size = map->Size(), room = _mapFrame->Size() - Rim;
    _map->SetTexture(map);
    // The smaller ratio fits the whole picture without distorting it: 400 x 200 in a room of 200 x
    // 150 is scaled by 0.5 to 200 x 100.
    _map->SetSize(size * std::min(room.X / size.X, room.Y / size.Y) / PixelsPerUnit);

    const StageBriefing::Fact goal = briefing.Goal();
    _goal->SetText(goal.Text);
    _goalIcon->GetObject().SetActive(!goal.Text.empty());
    if (!goal.Text.empty())
        _goalIcon->SetSprite(SerializedSprite("UI/" + std::string(goal.Icon)));

    constexpr float RoomForFacts = 67, HeightOfFact = 12; // base pixels
    const std::vector<StageBriefing::Fact> facts = briefing.Facts();
    // Up to five facts get the full 12 pixels each; six share the room at about 11.2. The lower
    // bound of 1 covers an empty list.
    _facts->ItemSize.Y = -std::min(RoomForFacts / std::max(float(facts.size()), 1.f), HeightOfFact);
    _facts->Fill<StageFact>(facts, [](StageFact& row, const StageBriefing::Fact& fact) {
        row.Show(fact.Icon, fact.Text);
    });
}

void StageWindow::ShowMissions(const StageBriefing& briefing)
{
    constexpr float Room = 112, Widest = 22; // base pixels
    const StageMissionDataGroup* group = briefing.Missions();
    const auto missions = group ? group->Datas : std::vector<StageMissionData>();
    _objectives->SetActive(!missions.empty()); // stages of the player's own have none
    // Five objectives still get 22 pixels each, as 112 / 5 is 22.4; six get about 18.7.
    _missions->ItemSize.Y =
        -std::min(Room / float(std::max(missions.size(), std::size_t(1))), Widest);
    // The counter is the objective's place in the data, by which both its state and its prize are
    // looked up, so the rows must keep that order.
    _missions->Fill<StageMissionIndicator>(
        missions, [&, i = 0](StageMissionIndicator& row, const StageMissionData& mission) mutable {
            row.Show(GetMissionObjectiveDesc(mission, false), briefing.IsDone(i),
                     StageBriefing::PrizeOf(_stage->UniqueID, i));
            ++i;
        });
    _takenRunes->Fill<StageFact>(
        briefing.TakenRunes(),
        [](StageFact& row, const StageBriefing::Fact& rune) { row.Show(rune.Icon, rune.Text); });
}

// --------------------------------------------------------------------------------------- records

void StageWindow::ShowGems(int count)
{
    for (int i = 0; const Ref<Sprite>& gem : _gems)
    {
        gem->SetSprite(i++ < count ? "UI/icon_gem" : "UI/icon_gem_gray");
        gem->GetObject().SetActive(!_stage->IsCreatedMap); // it has no end, and so no gems
    }
}

void StageWindow::ShowRecords(const StageBriefing& briefing)
{
    // The score is sent as an int. A larger record is cut to this limit before the cast and so
    // can't wrap into another number.
    constexpr std::int64_t HighestScore = std::numeric_limits<std::int32_t>::max();
    // Stands in for a missing record, so that the lines below need no test for null.
    const StageClearInfo none;
    const StageClearInfo& is = briefing.Record() ? *briefing.Record() : none;
    const std::pair<std::string_view, std::int64_t> values[] = {
        {"@UI_XPRecord", is.MaxEXP},
        {"@UI_EndlessRecord_NoLinebreak", is.MaxEndlessEXP},
        {"@Stats_Stage_TotalEXPGain", briefing.TotalEXP()}};
    _records->Fill<StageRecord>(values, [](StageRecord& row, const auto& value) {
        row.Show(value.first, Number(value.second));
    });
    ShowGems(is.Gem);
    _runesMark->SetActive(is.ClearRuneCount > 0);
    _runes->SetText(TextManager::Count("@UI_StageClearRuneCount", is.ClearRuneCount));

    // The mark is hidden and the old routine stopped first; otherwise an answer for the stage
    // before could appear under this one.
    _rankMark->SetActive(false);
    StopRoutine(_asking);
    if (is.Gem > 0 && is.MaxEXP > 0 && !ServiceSettings::Get().RankingAddress.empty())
        _asking = StartRoutine(Coroutine_GetRankWeb(
            _stage->UniqueID, static_cast<int>(std::min(is.MaxEXP, HighestScore))));
}

void StageWindow::ShowRecordsOfRun()
{
    // There may be no record yet; experience then shows as a dash and no gem is lit.
    const auto* record = Profile().Stage.Run.GetStageInfo(_stage->UniqueID, _roguelikeIndex);
    // The index counts from 0 and the text from 1, so 2 reads as 3. A negative index is treated as
    // the first.
    const std::pair<std::string_view, std::string> values[] = {
        {"@World_Card_Category_Dungeon",
         Format("{0} / {1}", std::max(_roguelikeIndex, 0) + 1, RoguelikeRun::StageCount)},
        {"@UI_XPRecord", Number(record ? record->EXP : 0)}};
    _records->Fill<StageRecord>(
        values, [](StageRecord& row, const auto& value) { row.Show(value.first, value.second); });
    ShowGems(record ? record->Gem : 0);
    _runesMark->SetActive(false);
    _rankMark->SetActive(false);
}

// Until there is an answer, and where there never is one, nothing stands there.
Routine StageWindow::Coroutine_GetRankWeb(std::string stage, int score)
{
    constexpr double Fresh = 60; // seconds
    // An entry is used only for the same score and within its minute; otherwise the service is
    // asked again.
    const CachedRankData* known = RankCache.Find(stage);
    if (!known || known->Score != score || Time::Real.Now > known->LastUpdateTime + Fresh)
    {
        _request.Get(ServiceSettings::Get().RankingAddress + "GetRankByScore",
                     {{"stageId", stage}, {"score", std::to_string(score)}});
        co_await Until([this] { return !_request.IsRunning(); });
        // Failed requests and unusable replies aren't stored, so the next opening asks anew. An
        // outdated entry isn't shown in their place.
        const auto rank = _request.IsSuccess() ? ReadRank(_request.Text(), score) : std::nullopt;
        if (!rank)
            co_return;
        RankCache[stage] = *rank;
    }
    // Looked up afresh, since known was null if this is the first answer for the stage. An entry
    // exists on both ways here: it was fresh, or has just been stored.
    _rank->SetText(RankCache.Find(stage)->Text());
    _rankMark->SetActive(true);
}
