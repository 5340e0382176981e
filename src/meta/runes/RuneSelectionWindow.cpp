/*
 * Lets the player put together the runes for one stage, and tells what they do and pay. Open
 * stores the stage in _choice before the window appears; a click on the board then goes through
 * OnClickRune into that choice, and OnChanged sounds, saves the profile and redraws through
 * Refresh. Refresh leaves the text beside the board alone, so the click handlers call Explain
 * after it. Explain keeps its rune in _explained, for the reset button to explain again. The check
 * button leads on to the battle, TryHandleBack to whoever listens to WentBack.
 */
#include "meta/runes/RuneSelectionWindow.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/DifficultyData.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "meta/runes/RuneBoard.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/widgets/UIColors.h"
#include "ui/framework/widgets/UICounter.h"
#include "ui/tooltips/texts/StatTexts.h"

#include <cmath>

// What a chosen rune does, and what it pays.
class RuneEffect : public UIButton
{
public:
    // An empty pays text leaves that place blank, as ShowEffects wants for a rune without a bonus.
    void Show(const SerializedSprite& picture, const std::string& text, const std::string& pays,
              Color color)
    {
        _picture->SetSprite(picture);
        _text->SetText(text);
        _pays->SetText(pays);
        _pays->SetColor(color);
    }

    static void Describe(Fields& field);

private:
    Ref<Sprite> _picture;
    Ref<TextMesh> _text, _pays;
};

COMPONENT(RuneEffect, UIButton, _picture, _text, _pays);
COMPONENT(RuneSelectionWindow, UIWindow, _board, _stageName, _best, _learnt, _fragments, _effects,
          _picture, _name, _pays, _text, _note, _backButton, _resetButton, _checkButton);

namespace
{
// Rounds to the nearest percent, where a plain cast would cut off: 0.126 gives 13, not 12.
int Percent(float share) { return static_cast<int>(std::lround(share * 100)); }

// The sign picks the wording, so the number goes in without it: -0.25 uses the text for costs with
// 25. Zero would count as paying, which is why the callers leave it out beforehand.
std::string PayText(float bonus)
{
    return TextManager::Format(bonus < 0 ? "@UI_Rune_Costs" : "@UI_Rune_Pays",
                               std::abs(Percent(bonus)));
}

// Without an item in the profile the bonus is 0, which the callers take as nothing to tell.
float BonusOf(DifficultyType rune, int level)
{
    const RuneItem* item = Profile().Game.GetDifficultyRuneItem(rune);
    return item ? item->GetEXPMultiplier(level) : 0;
}

SerializedSprite SignOf(DifficultyType rune)
{
    return SerializedSprite("UI/" + DataManager::GetDifficultyData(rune)->Sigil);
}

// The first case that fits wins: defeat, then a stage, then other runes, and the level if no runes
// are listed.
std::string WhereFrom(DifficultyType rune)
{
    const auto& condition = DataManager::GetDifficultyData(rune)->UnlockCondition;
    if (rune == DifficultyType::Breeze || !condition)
        return TextManager::GetLocalizedText("@UI_Rune_FromDefeat");
    if (const StageData* stage = DataManager::GetStageData(condition->Stage))
        return TextManager::Format("@UI_Rune_FromStage", TextManager::GetText(stage->Name));
    const auto& runes = condition->RuneMaxLevel;
    if (runes.Size() == 0)
        return TextManager::Format("@UI_Rune_FromLevel", condition->Level);
    // The list can't be empty here, since that case has returned above. With several runes, the
    // level of the first entry is the one that is told.
    const auto& [first, level] = *runes.begin();
    return runes.Size() == 1
               ? TextManager::Format("@UI_Rune_FromRune",
                                     TextManager::GetText("@Difficulty_" + first + "_Name"), level)
               : TextManager::Format("@UI_Rune_FromRunes", level);
}

// The list tells the main thing. All of it is told beside the rune.
std::string InShort(DifficultyType rune, int level)
{
    // Without a line break find gives npos, and substr then keeps the whole text.
    const std::string text = StatTexts::GetDifficultyRuneDesc(rune, level);
    return text.substr(0, text.find('\n'));
}
} // namespace

void RuneSelectionWindow::Open(const StageData& stage)
{
    // This has to come before ShowWindow, or OnInitialize would take the choice of an earlier
    // opening or fall back to the first stage.
    _choice.emplace(stage);
    ShowWindow();
}

void RuneSelectionWindow::OnInitialize(bool isFirstTime)
{
    // The handlers are added at the first opening and stay. Added again, they would answer one
    // click twice.
    if (isFirstTime)
        Connect();
    // The fallback needs at least one stage in the data.
    if (!_choice) // shown alone
        _choice.emplace(DataManager::GetStageDatas().front());
    _stageName->SetText(TextManager::GetText(_choice->Stage().Name));
    _board->Open();
    // Sets the counters at once instead of letting them run from the numbers of an earlier stage.
    // Explain with Count then brings back the general help, and resets _explained.
    Refresh(true);
    Explain(DifficultyType::Count);
}

void RuneSelectionWindow::OnShowFinished() { _board->ShowNews(); }

void RuneSelectionWindow::Connect()
{
    _board->PointedAt.Add(this, [this](DifficultyType rune) { Explain(rune); });
    _board->Raised.Add(this, [this](DifficultyType rune) { OnClickRune(rune, true); });
    _board->Lowered.Add(this, [this](DifficultyType rune) { OnClickRune(rune, false); });
    _board->NewsShown.Add(this, [this] { Refresh(true); });
    _backButton->Clicked.Add(this, [this] { TryHandleBack(); });
    _resetButton->Clicked.Add(this, [this] { OnClickResetButton(); });
    _checkButton->Clicked.Add(this, [this] { OnClickCheckButton(); });
}

// While something new is shown, it only goes on.
bool RuneSelectionWindow::TryHandleBack()
{
    // The comma runs GoOn first and then returns true: the step back counts as handled, but the
    // window stays open and WentBack isn't raised.
    if (_board->IsShowingNews())
        return _board->GoOn(), true;
    HideWindow();
    WentBack.Raise();
    return true;
}

// --------------------------------------------------------------------------------------- choosing

void RuneSelectionWindow::OnClickRune(DifficultyType rune, bool isRaised)
{
    // Breeze and Infinity don't take part in the shortcuts: with Control or Shift held, a click
    // raises them just as a plain one does.
    const bool makesHarder = rune != DifficultyType::Breeze && rune != DifficultyType::Infinity;
    const int before = _choice->LevelOf(rune);
    // Control acts on the whole choice, not just on the clicked rune. If that rune was chosen, the
    // others are cleared too, though Infinity is kept; if it wasn't, ChooseAll runs. Shift raises
    // the one rune fully. Lowering ignores both keys.
    if (!isRaised)
        OnChanged(_choice->Lower(rune));
    else if (makesHarder && Input::IsControlHeld())
        OnChanged(before > 0 ? _choice->Clear(true) : _choice->ChooseAll());
    else
        OnChanged(_choice->Raise(rune, makesHarder && Input::IsShiftHeld()));
    // Comes after the change, because the description and the pay of the next level depend on the
    // new level.
    Explain(rune);
}

void RuneSelectionWindow::OnClickResetButton()
{
    // Refresh labels the button by the same CanClear test. Both have to stay alike, or the button
    // would do something other than it says.
    OnChanged(_choice->CanClear() ? _choice->Clear() : _choice->ChooseAll());
    Explain(_explained);
}

// The more runes there are, the higher they sound.
void RuneSelectionWindow::OnChanged(bool hasChanged)
{
    // The choice has already been changed when this runs, so the count includes the clicked rune:
    // one rune sounds at 0.96, five at 1.2. Saving and redrawing happen even if nothing has
    // changed.
    const int count = _choice->Count();
    if (!hasChanged)
        Sound::Play("rune_putdown");
    else if (count == 0)
        Sound::Play("rune_deselect");
    else
        Sound::Play("rune_select", 1, 0.9f + 0.06f * static_cast<float>(count));
    Profile().Save();
    Refresh(false);
}

void RuneSelectionWindow::OnClickCheckButton()
{
    // Enter gets the stage alone, so the runes have to be fixed in the profile before it is
    // called.
    Profile().Game.FixDifficultyRunes(_choice->Stage().UniqueID);
    Sound::Play("metal_lock");
    Sound::Play("UI_IngameUpgrade");
    BattleRoad::Enter(GetObject().GetWorld(), _choice->Stage());
}

// ---------------------------------------------------------------------------------- what is shown

// By name, and by level from the second one on.
static std::string TellBest(const StageClearInfo& record)
{
    std::string text;
    // A recorded rune without data is skipped. Level 1 goes without a number, so levels 1 and 3
    // read as a bare name and a name with 3.
    for (const auto& [rune, level] : record.ClearRunes)
        if (const DifficultyData* data = DataManager::GetDifficultyData(rune))
            AddToList(text, TextManager::GetText(data->Name()) +
                                (level > 1 ? " " + std::to_string(level) : ""));
    return text;
}

void RuneSelectionWindow::Refresh(bool isNew)
{
    const StageData& stage = _choice->Stage();
    // A fresh view sets its numbers at once; after a click they run to the new value.
    const auto show = [isNew](UICounter& counter, int number) {
        isNew ? counter.Set(number) : counter.RunTo(number);
    };
    show(*_learnt, Percent(Profile().Stage.CalcExpRatio(stage.UniqueID)));
    show(*_fragments, Profile().Game.NextShopGold(stage));

    const StageClearInfo* record = Profile().Game.GetStageClearInfo(stage.UniqueID);
    // The record is null if the profile has none for the stage. That and a record without runes
    // both leave the line empty.
    _best->SetText(record && record->ClearRunes.Size() > 0
                       ? TextManager::Format("@UI_Rune_Best", record->ClearRunes.Size(),
                                             record->ClearMaxRuneEXPMultiplier)
                       : std::string());
    // The template must put a UITooltipObject on the same object as _best, since the result is
    // used untested. The title copies the text that was set just above, so the order matters.
    auto& words = *_best->GetObject().GetComponent<UITooltipObject>();
    words.Title = _best->Text();
    words.Description = record ? TellBest(*record) : std::string();
    _resetButton->SetText(_choice->CanClear() ? "@UI_Rune_Clear" : "@UI_Rune_All");
    _board->Refresh(*_choice);
    ShowEffects();
}

void RuneSelectionWindow::ShowEffects()
{
    // The rows follow the order of AllRunes, not the order in which the player chose.
    std::vector<DifficultyType> chosen;
    for (const DifficultyType rune : GameConstants::AllRunes)
        if (_choice->LevelOf(rune) > 0)
            chosen.push_back(rune);
    _effects->Fill<RuneEffect>(chosen, [this](RuneEffect& row, DifficultyType rune) {
        const int level = _choice->LevelOf(rune);
        const float bonus = BonusOf(rune, level);
        row.Show(SignOf(rune), InShort(rune, level), bonus != 0 ? PayText(bonus) : std::string(),
                 bonus < 0 ? UIColors::Bad : UIColors::Good);
        // Set rather than the Add of Connect, because this runs again at each refresh. The rune is
        // captured by value, as it has to outlive the call.
        row.HoverBegan.Set(this, [this, rune] { Explain(rune); });
    });
}

// None: how runes are used.
void RuneSelectionWindow::Explain(DifficultyType rune)
{
    _explained = rune;
    // Count stands for no rune, so it is ruled out before IsKnown is asked.
    const bool isKnown = rune != DifficultyType::Count && RuneChoice::IsKnown(rune);
    _picture->GetObject().SetActive(isKnown);
    std::string title, text, flavor, pays;
    if (rune == DifficultyType::Count)
    {
        title = "@UI_RuneWindow_HelpButton_Title";
        text = TextManager::GetLocalizedText("@UI_RuneWindow_HelpButton_Desc") + "\n^CCFC3E6FF" +
               TextManager::GetLocalizedText("@UI_Rune_Keys") + "^R";
    }
    else if (!isKnown)
    {
        title = "@UI_Rune_Unknown";
        text = WhereFrom(rune);
    }
    else
    {
        const int level = _choice->LevelOf(rune), highest = RuneChoice::HighestLevelOf(rune);
        _picture->SetSprite(SignOf(rune));
        title = DataManager::GetDifficultyData(rune)->Name();
        // A rune that isn't chosen has level 0 and is described as it would be at level 1.
        text = StatTexts::GetDifficultyRuneDesc(
            rune, std::max(level, 1), !Profile().Game.IsStageCleared(_choice->Stage().UniqueID));
        flavor = "\n^CA89DC2FF" +
                 TextManager::GetLocalizedText(DataManager::GetDifficultyData(rune)->Flavor()) +
                 "^R";
        // Tells what one more level would pay: at level 2 of 4 that is level 3, and for an
        // unchosen rune level 1. At the highest level pays stays empty.
        if (const float next = BonusOf(rune, level + 1); next != 0 && level < highest)
        {
            pays = TextManager::Format("@UI_Rune_Next", level + 1, PayText(next));
            _pays->SetColor(next < 0 ? UIColors::Bad : UIColors::Good);
        }
    }
    _name->SetText(title);
    _pays->SetText(pays);
    // NoteOn is asked about known runes alone, since it reads their item. The note must also be
    // set before the room is measured, because its height counts below.
    _note->SetText(isKnown ? NoteOn(rune) : std::string());
    // The joke is left out where there is no room for it above the note.
    const auto heightOf = [](const TextMesh& text) {
        return text.GetTransform().LocalPosition().Y * PixelsPerUnit;
    };
    // Measured from the top of the text down to the upper edge of the note, which is placed by its
    // middle. With the text at 40, and a note at -60 that is 20 high, the room is 100 - 10 = 90.
    const float room = heightOf(*_text) - heightOf(*_note) - _note->Layout().Height() / 2;
    // The height is known only once the text is set, so the long form is tried first and replaced
    // if it is too high.
    _text->SetText(text + flavor);
    if (_text->Layout().Height() > room)
        _text->SetText(text);
}

std::string RuneSelectionWindow::NoteOn(DifficultyType rune) const
{
    // The first note that fits is shown, so the order is the priority: a rune that can't be
    // changed says so even if a mission wants it.
    if (!_choice->MayChange(rune))
        return TextManager::GetLocalizedText("@UI_Rune_AfterVictory");
    if (_choice->IsWanted(rune))
        return "^CFFCF5CFF" + TextManager::GetLocalizedText("@UI_Rune_Wanted");
    if (_choice->IsNewHere(rune))
        return "^C7FE3E0FF" + TextManager::GetLocalizedText("@UI_Rune_NewHere");
    if (rune == DifficultyType::Breeze)
        return TextManager::GetLocalizedText("@Difficulty_Breeze_Note");
    // Breeze has returned by now; any other rune that gets here needs an item in the profile. Once
    // no more experience is needed for a next level, the note stays empty.
    const RuneItem& item = *Profile().Game.GetDifficultyRuneItem(rune);
    const std::int64_t needed = item.GetNeedExpForNextLevel(item.EXP);
    return needed > 0 ? TextManager::Format("@UI_RuneEXP", item.EXP, needed) : std::string();
}
