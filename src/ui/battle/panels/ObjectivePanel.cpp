/*
 * Shows the goals, the wave and the clock of a battle, and folds itself down to the news and the
 * wave when the goals would be in the way. The battle's callbacks store title, lines and news, and
 * Fill builds the whole text anew from them. LateUpdate decides in each frame whether the panel is
 * visible and folded, lets old news expire and sets the clock. It calls Fill only when folding or
 * news have changed, so whatever else alters the stored text must call Fill itself.
 */
#include "ui/battle/panels/ObjectivePanel.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "data/progress/DifficultyData.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIItem.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/world/WorldTerrainEffects.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/battle/panels/news/BattleMessages.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/tooltips/texts/LandTexts.h"
#include "ui/tooltips/texts/StatTexts.h"
#include "ui/tutorial/TutorialManager.h"

COMPONENT(ObjectivePanel, Component, _panel, _frame, _title, _text, _time, _item, _differences);

// What runes and land change here.
static std::string Differences()
{
    UserProfile* profile = UserProfile::Instance();
    std::string text;
    if (!profile || !UserProfile::SelectedStageData)
        return text;
    for (const auto& [rune, level, bonus] : profile->Stage.RunesInForce())
        text += TextManager::GetLocalizedText(Format("@Difficulty_{0}_ColorCode", rune->Type)) +
                TextManager::GetText(rune->Name()) +
                "^R: " + StatTexts::GetDifficultyRuneDesc(*rune, level) + "\n";
    // The rune lines already end in a line break, so the extra one leaves an empty line before the
    // land's part.
    if (WorldTerrainEffects::EffectsUnlocked(*profile))
        if (const auto land = WorldTerrainEffects::Calculate(*profile); !land.Sources.empty())
            text += (text.empty() ? "" : "\n") + LandTexts::GetTerrainEffectsDesc(land);
    return text;
}

void ObjectivePanel::Start()
{
    _differences->DescriptionProvider = Differences;
    // Decided once, at the start; the description itself comes from the provider.
    _differences->GetObject().SetActive(!Differences().empty());
    if (UserProfile* profile = UserProfile::Instance(); profile && UserProfile::SelectedStageData)
        _land = LandTexts::OfAllLandInShort(*profile);
    Fill();
}

void ObjectivePanel::OnObjectivesKnown(const std::string& title,
                                       const std::vector<std::string>& lines, bool hasTimer)
{
    _titleText = title;
    _lines = lines;
    _hasTimer = hasTimer;
    Fill();
}

// Without an end, there is only the time.
void ObjectivePanel::OnWavesKnown(std::span<const std::shared_ptr<WaveData>>, bool isEndless)
{
    // Keeps the title, drops the goal lines and turns the clock on.
    if (isEndless)
        OnObjectivesKnown(_titleText, {}, true);
}

void ObjectivePanel::OnObjectiveDecided(int line, bool isDone)
{
    // The colour is written into the stored line itself, so it remains when the panel unfolds
    // later. An index outside the lines throws.
    std::string& text = _lines.at(static_cast<std::size_t>(line));
    text = (isDone ? "^C9FE56EFF" : "^CFF9384FF") + text + "^R";
    constexpr double Reading = 6; // seconds
    // News adds up, and each decision restarts the six seconds for all of it: a second one after
    // four seconds keeps both for ten in total.
    _news += text + "\n";
    _newsUntil = Time::Real.Now + Reading;
    Fill();
}

std::string ObjectivePanel::WaveText() const
{
    const SpawnManager* spawner = SpawnManager::Instance();
    const GameManager* battle = GameManager::Instance();
    if (!spawner || !battle)
        return {};
    // Before the start this tells totals. The number of goals is added only while folded, since
    // otherwise the goals themselves can be read.
    if (!battle->IsStarted())
    {
        std::string all;
        if (_isFolded && !_lines.empty())
            all = TextManager::Count("@UI_TotalGoals", std::ssize(_lines));
        if (!spawner->IsEndlessMode())
            AddToList(all, TextManager::Count("@UI_TotalWaves", spawner->WaveCount()));
        else if (battle->Goal() == VictoryCondition::Endless) // elsewhere the goal ends it
            AddToList(all, TextManager::GetLocalizedText("@UI_WavesWithoutEnd"));
        return all;
    }
    // With a current wave of 2 and an offset of 10, the player reads 13.
    const int number = spawner->CurrentWave() + 1 + spawner->WaveOffset();
    return spawner->IsEndlessMode()
               ? TextManager::Format("@UI_WaveNumber", number)
               : TextManager::Format("@UI_WaveOfAll", number, spawner->WaveCount());
}

// As high as its lines.
void ObjectivePanel::Fill()
{
    constexpr float LineHeight = 11, Height = 22, Width = 214; // base pixels
    const GameManager* battle = GameManager::Instance();
    std::string text = _isFolded ? _news : "";
    // The land's effects stand above the rest, and only until the battle starts.
    if (!_land.empty() && battle && !battle->IsStarted())
        text = "^C9FE56EFF" + _land + "^R\n" + text;
    if (!_isFolded)
        for (const std::string& line : _lines)
            text += line + "\n";
    text += WaveText();
    // A line break at the end would count as one more line and make the frame too high.
    if (text.ends_with('\n'))
        text.pop_back();
    _title->SetText(_titleText);
    _text->SetText(text);
    // The text has to be set before its lines are counted. Three lines give 22 + 3 * 11 = 55.
    _frame->SetSize({Width, Height + LineHeight * static_cast<float>(_text->Layout().LineCount())});
}

// While the panel is switched off it takes up no area.
Rect ObjectivePanel::Area() const { return _panel->IsActive() ? _frame->Bounds() : Rect{}; }

void ObjectivePanel::LateUpdate()
{
    constexpr float BelowLoadout = -0.42f; // units
    _panel->GetTransform().SetLocalPosition(
        {0, LoadOutMenu::IsLoadOutEnabled() ? BelowLoadout : 0});
    const GameManager* battle = GameManager::Instance();
    constexpr std::ptrdiff_t Few = 3; // lines, that cover nothing
    constexpr float Far = 0.9f;       // of the view: he wants to see the whole field
    constexpr float Reading = 8;      // seconds, for whoever has just come
    const auto* view = GetObject().GetInParents<CameraManager>();
    const GameUIManager* hub = GameUIManager::Instance();
    const auto* messages = GameUIManager::Panel<BattleMessages>();
    // Whoever builds may want to do so behind it.
    _panel->SetActive(!_isHidden && !(hub && hub->IsPlayerBuilding()) &&
                      !(messages && messages->IsHinting()) &&
                      !GameUIManager::IsMeantBehind(*_item->GetObject().GetComponent<HitArea>()));
    // Time spent in a tutorial does not count as reading time, nor does time while the panel is
    // hidden.
    const bool isTaught = TutorialManager::IsWatchingTutorial(); // who looks elsewhere
    if (_panel->IsActive() && !isTaught)
        _seen += Time::Real.Delta;
    // Pointing at the item keeps it open. A started battle folds it; before that, it takes a
    // tutorial or more than eight seconds of reading, and also over three goals or a view scaled
    // below 0.9. Three goals at scale 1 therefore stay open until the start.
    const bool isFolded = battle && !_item->IsOver() &&
                          (battle->IsStarted() ||
                           ((isTaught || _seen > Reading) &&
                            (std::ssize(_lines) > Few || (view && view->CurrentScale() < Far))));
    const bool isOld = !_news.empty() && Time::Real.Now > _newsUntil;
    if (isOld)
        _news.clear();
    // The exchange stands first because it must run in every frame: behind a true isOld it would
    // be skipped, and _isFolded would keep its old value while Fill reads it.
    if (isFolded != std::exchange(_isFolded, isFolded) || isOld)
        Fill();
    // Without a timer the value is negative, which empties the text below.
    const int seconds = _hasTimer ? static_cast<int>(Battle::Now()) : -2;
    // The text is set only when the whole second changes; 125 becomes 2:05.
    if (seconds != std::exchange(_shownSeconds, seconds))
        _time->SetText(seconds < 0 ? std::string()
                                   : Format("{0}:{1:00}", seconds / 60, seconds % 60));
}
