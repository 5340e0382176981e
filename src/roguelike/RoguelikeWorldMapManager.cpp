/*
 * Runs the map between the battles of a run. Awake begins or continues the run, Start sends a
 * profile without a run to the other map, and Coroutine_Visit then leads through the steps in
 * order: ending, soul fragments, parcels, questions. After that Update watches for new relics and
 * starts another round of questions once no window is open. The flags _isAtLeisure and
 * _hasNewRelics keep these rounds from overlapping. ShowRun is called after each step that may
 * have changed the run, to bring kit, relics and the bottom bar up to date.
 */
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "online/attic/TelemetryManager.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "roguelike/RoguelikeEnding.h"
#include "roguelike/RoguelikeOffers.h"
#include "roguelike/RoguelikeRewards.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"
#include "ui/tooltips/ItemSlot.h"
#include "worldmap/WorldMapManager.h"
#include "worldmap/bars/MenuBar.h"
#include "worldmap/bars/WindowButton.h"
#include "worldmap/bars/WorldMapBottomBar.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/cards/CardRewardDisplay.h"
#include "worldmap/cards/WorldMapTileHand.h"
#include "worldmap/panels/StageWindow.h"
#include "worldmap/panels/WorldMapShopWindow.h"
#include "worldmap/visit/MapLesson.h"

// The map of a run. Between two battles it shows what was won, lets the player open his parcels,
// and asks what has to be asked. When the run is over, it tells how it went.
class RoguelikeWorldMapManager : public WorldMapManager
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    std::string_view MusicOfMap() const override { return "WorldMapRoguelike"; }
    std::string LastStage() const override;
    void OnChosen(const WorldMapButton& tower) override;
    Routine Coroutine_Visit() override;
    Routine Coroutine_AskQuestions();
    Routine Coroutine_AskAfterShopping();
    Routine Coroutine_ShowUntilClosed(std::string window);
    void ShowRun(); // kit, relics and what the next battle begins with

    // Given by the scene
    Ref<TextMesh> _runInformation;
    Ref<UILayoutGroup> _relics;

    // The first is true only while no visit or round of questions is under way. The second waits
    // until then, so a change of relics in the meantime isn't lost.
    bool _isAtLeisure = false, _hasNewRelics = false;
};

COMPONENT(RoguelikeWorldMapManager, WorldMapManager, _runInformation, _relics);

// The title has asked for a new run, or the saved one goes on.
void RoguelikeWorldMapManager::Awake()
{
    WorldMapManager::Awake();
    if (!UserProfile::Instance()) // his slot can't be read
        return;
    UserProfile& profile = *UserProfile::Instance();
    RoguelikeRun& run = profile.Stage.Run;
    // A reserved kit means that a new run was asked for. What the old run still has to settle must
    // come before Begin, which puts the new one in its place.
    if (const std::string kit = RoguelikeRun::ReservedKit(); !kit.empty())
    {
        if (RoguelikeEnding::IsWon(profile) && !run.IsCleared) // he left before he was told
        {
            run.Continue(); // the score counts the run's own things
            RoguelikeEnding::Win(profile);
        }
        // Sent while the old run's stages are still there to be logged.
        if (profile.Stage.RoguelikeRunLogPending && !run.StageInfos.empty()) // it was abandoned
            TelemetryManager::UploadRoguelikeRunLog(nullptr);
        run.Begin(kit, RoguelikeRun::ReservedAscension());
        profile.Save();
    }
    else if (!profile.IsInRun())
        run.Continue();
    // Without this, the next time this map wakes, after a battle for instance, it would find the
    // kit again and begin another run.
    RoguelikeRun::ClearReserved();
}

void RoguelikeWorldMapManager::Start()
{
    // Returns before anything is bound or started, as this map has nothing to show outside a run.
    if (UserProfile* profile = UserProfile::Instance(); profile && !profile->IsInRun())
        return BattleRoad::GoToMap(GetObject().GetWorld());
    // Only notes the change. The questions wait for Update, because this may be raised while the
    // shop or another window is open.
    ProfileLinks::RelicsChanged.Add(this, [this] { _hasNewRelics = true; });
    WorldMapManager::Start();
}

Routine RoguelikeWorldMapManager::Coroutine_Visit()
{
    {
        // Lasts to the end of the inner block, so it is released before the shop, the menu and the
        // lesson get their turn, and also when the run is over.
        const Hold hold(*this);
        OpenMap();
        ShowRun();
        // Nothing is opened or flown while the change of scene still runs.
        co_await Until([] { return !SceneTransition::IsUnderWay(); });
        // A run that is over leads to the title, and the remaining steps are skipped. _isAtLeisure
        // stays false, so Update asks nothing either.
        if (RoguelikeEnding::IsOver())
        {
            co_await Ended(StartRoutine(Coroutine_ShowUntilClosed("RoguelikeEndingWindow")));
            co_return SceneTransition::Transition(GetObject().GetWorld(), "Title");
        }
        co_await Ended(StartRoutine(Coroutine_FlySoulFragments()));
        // The parcels come before the questions, so that what the player takes is already in the
        // run when RoguelikeOffers looks for something to ask.
        if (RoguelikeRewards(*UserProfile::Instance()).HasPendingRewards())
            co_await Ended(StartRoutine(Coroutine_ShowUntilClosed("RoguelikeRewardBox")));
        co_await Ended(StartRoutine(Coroutine_AskQuestions()));
    }
    WorldMapShopWindow::ForceRefreshShop();
    _menuBar->Refresh();
    _lesson->ShowNext();
    _isAtLeisure = true;
}

Routine RoguelikeWorldMapManager::Coroutine_ShowUntilClosed(std::string window)
{
    const Ref<UIWindow> shown = Spawn<UIWindow>(window, GetObject());
    shown->ShowWindow();
    // The routine waits for the window to be closed, and only then shows the run, with whatever
    // was taken or changed there.
    co_await Until([shown] { return !shown->IsWindowVisible(); });
    ShowRun();
}

Routine RoguelikeWorldMapManager::Coroutine_AskQuestions()
{
    // The offers are built anew from the profile each time round, so an answer can bring up a
    // further question. The loop ends when Next has none, which means that each answer must settle
    // its own question.
    while (auto question = RoguelikeOffers(*UserProfile::Instance()).Next())
    {
        using enum RoguelikeOffers::Topic;
        // A gift leaves nothing to choose: it is answered at once, and its cards are then shown
        // without a Choose. For the others the answer is given by the player's choice.
        CardRewardDisplay::Offer offer{.Title = question->Title, .Cards = question->Cards};
        if (question->About == Gift)
            question->Answer(0);
        else
            offer.Choose = question->Answer;
        // To is the place on the map for what was chosen: the mastery button for traps, the row of
        // relics for relics and gifts. Other topics than these and runes leave it unset.
        if (question->About == Trap)
            offer.To = _menuBar->MasteryButton().GetTransform().Position();
        else if (question->About == Relic || question->About == Gift)
            offer.To = _relics->GetTransform().Position();
        else if (question->About == Rune)
            offer.To = Vec2{};
        const Running shown = _hand->Rewards().Show(std::move(offer));
        co_await Ended(shown);
        ShowRun();
    }
    _hand->ShowFaces(); // the stage's card asks for no more runes
    co_await Ended(StartRoutine(Coroutine_FlySoulFragments())); // some relics bring them
}

// A relic that was bought may have a question of its own.
Routine RoguelikeWorldMapManager::Coroutine_AskAfterShopping()
{
    const Hold hold(*this);
    ShowRun();
    co_await Ended(StartRoutine(Coroutine_AskQuestions()));
    // Gives back the leisure that Update took away before it started this routine.
    _isAtLeisure = true;
}

void RoguelikeWorldMapManager::Update()
{
    WorldMapManager::Update();
    // An open window, such as the shop, puts the questions off to a later frame. _hasNewRelics
    // stays set until then.
    if (!_isAtLeisure || !_hasNewRelics || ControllerManager::TopWindow())
        return;
    // Both are cleared before the routine starts, or the next frame would start a second one
    // beside it. Relics that come during the questions set the flag again and lead to another
    // round.
    _isAtLeisure = _hasNewRelics = false;
    StartRoutine(Coroutine_AskAfterShopping());
}

std::string RoguelikeWorldMapManager::LastStage() const
{
    // Before there is a current stage, the answer is an empty string.
    const auto* stage = UserProfile::Instance()->Stage.Run.CurrentStageInfo();
    return stage ? stage->StageUniqueID : std::string();
}

// A stage that is won stays won.
void RoguelikeWorldMapManager::OnChosen(const WorldMapButton& tower)
{
    // As long as stage cards must be laid, no tower can be chosen, and the cards shake instead. A
    // tower that isn't open only gives a sound.
    if (WorldMapSession().MustLayStages())
        return _hand->ShakeStageCards();
    if (!tower.IsOpen())
        return void(Sound::Play("smack1"));
    _stageWindow->Show(tower.GetStageData(), tower.RoguelikeIndex());
}

void RoguelikeWorldMapManager::ShowRun()
{
    const RoguelikeRun& run = UserProfile::Instance()->Stage.Run;
    const RoguelikeKitData* kit = RoguelikeDataManager::GetRoguelikeKitData(run.SelectedKit);
    // A kit that isn't in the data shows its plain key. The ascension is added only above 0.
    std::string name = kit ? TextManager::GetLocalizedText(kit->Name()) : run.SelectedKit;
    if (run.Ascension > 0)
        AddToList(name, TextManager::Format("@UI_Ascension_Level", run.Ascension));
    _runInformation->SetText(name);

    _relics->Fill<ItemSlot>(run.RelicItems, [](ItemSlot& slot, const RelicItem& relic) {
        slot.Show(ItemFace::OfRelic(relic.Index()));
        // A relic whose value is 0 or less shows no number.
        const bool counts = relic.StatusValue > 0 && !relic.Is("Uncommon_ScrollofTownPortal");
        slot.SetCount(counts ? Format("{0:#,0}", relic.StatusValue) : ""); // that one in battles
        // A disabled relic keeps its place in the row and is only dimmed.
        slot.SetDim(relic.Disabled);
    });
    // Brings the lives, experience and gold along, so callers of ShowRun needn't refresh the bar
    // themselves.
    _bottomBar->ShowGold();
}
