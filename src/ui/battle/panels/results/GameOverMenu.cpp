#include "ui/battle/panels/results/GameOverMenu.h"

#include "battle/control/Battle.h"
#include "battle/control/BattleResults.h"
#include "battle/control/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "data/DataManager.h"
#include "data/progress/DifficultyData.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Looks.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/ParticleSystem.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "profile/UserProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/BattleExit.h"
#include "ui/battle/panels/results/DefeatHints.h"
#include "ui/battle/panels/results/EXPBonus.h"
#include "ui/battle/panels/results/ResultsSummary.h"
#include "ui/battle/panels/results/UnlockNews.h"
#include "ui/framework/ControllerManager.h"
#include "ui/framework/GameInputManager.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/UITooltipPanel.h"

COMPONENT(GameOverMenu);

namespace
{
constexpr int AllGems = 3;

// When the music comes to its end.
float GemDelay(const BattleResult& result) { return result.IsFlawless ? 6.9f : 5.66f; }

// Quick at first, and slower and slower.
float Ease(float time, float duration)
{
    constexpr float Quarter = 1.57f;
    return std::sin(Quarter * std::sin(Quarter * std::min(time / duration, 1.f)));
}

// Of so many together; the lower row first.
Vec2 PlaceOfRuneBox(int index, int count)
{
    constexpr float LowerRow = 0.1f, UpperRow = 1, Distance = 1.2f;
    constexpr int MostInRow = 4;
    const int lower = count <= 3 ? count : count == 4 ? 2 : std::min((count + 1) / 2, MostInRow);
    const bool isLower = index < lower;
    const int inRow = isLower ? lower : count - lower;
    const int place = isLower ? index : index - lower;
    const float left = -Distance * static_cast<float>(inRow - 1) / 2;
    return {left + Distance * static_cast<float>(place), isLower ? LowerRow : UpperRow};
}
} // namespace

void GameOverMenu::Describe(Fields& field)
{
    field("victoryWindow", &GameOverMenu::_victoryWindow);
    field("defeatWindow", &GameOverMenu::_defeatWindow);
    field("blackCover", &GameOverMenu::_blackCover);
    field("shopGold", &GameOverMenu::_shopGoldUI);
    field("titleText", &GameOverMenu::_titleText);
    field("objectiveText", &GameOverMenu::_objectiveText);
    field("killCountText", &GameOverMenu::_statTotalKillCountText);
    field("maxComboText", &GameOverMenu::_statMaxComboText);
    field("earnedGoldText", &GameOverMenu::_statEarnedGoldText);
    field("damageDealtText", &GameOverMenu::_statTotalDamageDealtText);
    field("expText", &GameOverMenu::_expText);
    field("multiplierText", &GameOverMenu::_multiplierText);
    field("totalText", &GameOverMenu::_totalText);
    field("shopGoldText", &GameOverMenu::_shopGoldText);
    field("experience", &GameOverMenu::_experience);
    field("summary", &GameOverMenu::_summary);
    field("gems", &GameOverMenu::_gemSprites);
    field("hints", &GameOverMenu::_hints);
    field("doneButton", &GameOverMenu::_doneButton);
    field("restartButton", &GameOverMenu::_restartButton);
    field("endlessButton", &GameOverMenu::_endlessButton);
    field("skipButton", &GameOverMenu::_skipButton);
    field("screenshotModeButton", &GameOverMenu::_screenshotModeButton);
    field("stagesButton", &GameOverMenu::_stagesButton);
    field("defeatDoneButton", &GameOverMenu::_defeatDoneButton);
    field("defeatRestartButton", &GameOverMenu::_defeatRestartButton);
    field("fireworks", &GameOverMenu::_fireworks);
    field("tooltip", &GameOverMenu::_tooltip);
}

void GameOverMenu::Awake()
{
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
    for (const auto& done : {_doneButton, _defeatDoneButton})
        done->Clicked.Add(this, [this] { OnClickExitGame(); });
    for (const auto& restart : {_restartButton, _defeatRestartButton})
        restart->Clicked.Add(this, [this] { OnClickRestartGame(); });
    _endlessButton->Clicked.Add(this, [this] { OnClickEndless(); });
    _skipButton->Clicked.Add(this, [this] { SkipShow(); });
    _experience->DescriptionProvider = [this] {
        const auto line = [](std::string_view label, std::int64_t value) {
            return Format("{0}: {1:#,0}\n", TextManager::GetLocalizedText(label), value);
        };
        const std::int64_t total =
            BattleResults(*GameManager::Instance()).GetPayment(_result.Gems).EXP;
        return line("@UI_TotalXP", total) + line("@UI_PreviousXP", _result.LastEXP) + "\n" +
               TextManager::GetLocalizedText("@UI_XP_Rule");
    };
    _screenshotModeButton->Clicked.Add(this, [this] { SetScreenshotMode(!_isScreenshotModeOn); });
    _stagesButton->Clicked.Add(this, [this] { OnClickStages(); });
    if (auto* cover = _blackCover->GetComponent<UIItem>())
        cover->Clicked.Add(this, [this] { SkipShow(); });
}

// ------------------------------------------------------------------------------------ it opens

void GameOverMenu::OnResults(const BattleResult& result)
{
    if (!GetObject().IsSelfActive())
        Open(result);
}

void GameOverMenu::Open(const BattleResult& result)
{
    const GameManager& battle = *GameManager::Instance();
    _result = result;
    _isVictory = battle.State() == BattleState::Won;
    _isEndless = battle.Goal() == VictoryCondition::Endless;
    _isScaleDone = _skipShow = _gemShowFinished = _isShowFinished = false;
    _isScreenshotModeOn = _messageBoxDisplayed = false;

    if (GameUIManager* hub = GameUIManager::Instance())
        hub->CloseTools();
    ControllerManager::Raise(GetObject());
    GetObject().SetActive(true);
    const bool isCounted = _isVictory || _isEndless;
    _victoryWindow->SetActive(isCounted);
    _defeatWindow->SetActive(!isCounted);
    _windowTransform = isCounted ? _victoryWindow : _defeatWindow;
    _windowTransform->GetTransform().SetLocalScale(0);
    HideButtons();
    if (isCounted)
        ShowVictory();
    else
        ShowDefeat();
    StartRoutine(Coroutine_Show());
}

void GameOverMenu::HideButtons()
{
    for (const auto& button :
         {_doneButton, _restartButton, _endlessButton, _screenshotModeButton, _stagesButton})
        button->GetObject().SetActive(false);
    _skipButton->GetObject().SetActive(_windowTransform == _victoryWindow);
}

void GameOverMenu::ShowVictory()
{
    _titleText->SetText(_isEndless           ? "@UI_EndlessGameover"
                        : _result.IsFlawless ? "@UI_FlawlessVictory"
                                             : "@UI_Victory");
    for (const auto& text : {_statTotalKillCountText, _statMaxComboText, _statEarnedGoldText,
                             _statTotalDamageDealtText, _expText, _totalText, _shopGoldText})
        text->SetText("0");
    _multiplierText->SetText({});
    _summary->Clear();
    for (const auto& gem : _gemSprites)
        gem->GetObject().SetActive(false);

    const UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    const StageClearInfo* record =
        profile && stage ? profile->Game.GetStageClearInfo(stage->UniqueID) : nullptr;
    _gainedShopGold = record ? record->ShopGold : 0;
    _currentShopGoldDisplay = 0;
    _shopGoldUI->SetActive(
        profile && (profile->IsInRun() || _isEndless || profile->Game.GetUnlockedRuneCount() > 0));
    const int seconds = static_cast<int>(GameManager::Instance()->Record.EndedAt);
    _objectiveText->SetText(_isEndless
                                ? TextManager::Format("@UI_PlayTime", seconds / 60, seconds % 60)
                            : stage ? stage->Name
                                    : std::string());
}

// A run ends with the first stage that is lost.
void GameOverMenu::ShowDefeat()
{
    _hints->Fill();
    UserProfile* profile = UserProfile::Instance();
    if (!profile || !profile->IsInRun())
        return;
    if (RoguelikeStageInfo* stage = profile->Stage.CurrentRoguelikeStageInfo();
        stage && !std::exchange(stage->IsDefeated, true))
        BattleResults(*GameManager::Instance()).LeaveLostRun();
}

// ------------------------------------------------------------------------------------ the show

Routine GameOverMenu::Coroutine_Show()
{
    StartRoutine(_result.IsFlawless && _isVictory ? Coroutine_Fireworks(7, 0.21f, 0.2f)
                 : _isVictory || _isEndless       ? Coroutine_Fireworks(2, 0.04f, 0.2f)
                                                  : Coroutine_Fireworks(0, 0, 0));
    StartRoutine(Coroutine_StartShowGemSequence(GemDelay(_result)));
    co_await Coroutine_ScaleIn();
    _isScaleDone = true;

    const bool isCounted = _isVictory || _isEndless;
    if (isCounted)
        co_await Coroutine_Tallies();

    UserProfile* profile = UserProfile::Instance();
    if (const auto& stage = UserProfile::SelectedStageData; profile && stage)
    {
        UnlockReport report(*GameManager::Instance(), *profile, *stage);
        std::vector<UnlockNews> news;
        if (profile->IsInRun())
            news = _isVictory ? report.OfRun() : news;
        else
            news = _isVictory ? report.OfVictory(_result.IsFirstClear) : report.OfDefeat();
        co_await Coroutine_Announce(std::move(news));
    }

    if (isCounted)
    {
        co_await Until([this] { return _gemShowFinished; });
        co_await Coroutine_WaitFixedTime(0.2f);
        _restartButton->GetObject().SetActive(!_isEndless && !(profile && profile->IsInRun()));
        _endlessButton->GetObject().SetActive(_isVictory && !_isEndless);
        _screenshotModeButton->GetObject().SetActive(true);
        const StageData* next = BattleExit::NextStage();
        _stagesButton->GetObject().SetActive(next);
        _doneButton->SetText(next ? "@UI_Results_NextStage" : "@UI_Done");
        co_await Coroutine_ShowButton(_doneButton);
    }
    _isShowFinished = true;
}

Routine GameOverMenu::Coroutine_ScaleIn()
{
    constexpr float Duration = 0.3f, Over = 1.05f, Settling = 10; // seconds; scales a second
    Transform& window = _windowTransform->GetTransform();
    for (float time = 0; time < Duration; co_await NextFrame())
    {
        time += Time::Real.Delta;
        window.SetLocalScale(Over * Ease(time, Duration));
    }
    for (float scale = Over; scale > 1; co_await NextFrame())
    {
        scale = std::max(scale - Settling * Time::Real.Delta, 1.f);
        window.SetLocalScale(scale);
    }
    window.SetLocalScale(1);
}

Routine GameOverMenu::Coroutine_Tallies()
{
    const BattleRecord& record = GameManager::Instance()->Record;
    StartRoutine(Coroutine_PlaySoundForDuration(3, 1));
    const auto count = [this](Ref<TextMesh> text, float delay, float duration, double target) {
        StartRoutine(Coroutine_AnimateNumber(text, delay, duration, 0, std::llround(target)));
    };
    count(_statTotalDamageDealtText, 0, 3, record.DamageDealt);
    count(_statEarnedGoldText, 0.1f, 2.5f, record.GoldEarned);
    count(_statTotalKillCountText, 0.2f, 2, record.Kills);
    count(_statMaxComboText, 0.3f, 1, record.BestCombo);
    count(_expText, 0.4f, 2, static_cast<double>(_result.EXP));
    co_await Coroutine_WaitFixedTime(1);
    co_await Coroutine_Summary();

    const BattleEconomy::Payment paid =
        BattleResults(*GameManager::Instance()).GetPayment(_result.Gems);
    const auto& stage = UserProfile::SelectedStageData;
    const std::int64_t shown = stage && stage->IsLabyrinth
                                   ? paid.EXP
                                   : std::max<std::int64_t>(paid.EXP - _result.LastEXP, 0);
    if (shown > 0)
    {
        const float duration = std::max(std::floor(std::log10(static_cast<float>(shown))) - 2, 1.f);
        StartRoutine(Coroutine_PlaySoundForDuration(duration, 1.2f));
        StartRoutine(Coroutine_AnimateNumber(_totalText, 0, duration, 0, shown));
    }
    co_await Coroutine_WaitFixedTime(1);
    _multiplierText->SetText(Format("×{0:F2}", Truncate(paid.Ratio, 2)));
    co_await Until([this] { return _gemShowFinished; });
}

// Entry by entry, with what each adds to the factor.
Routine GameOverMenu::Coroutine_Summary()
{
    constexpr float Pause = 0.3f, Longer = 0.07f; // seconds; pitch that each rune adds
    const UserProfile* profile = UserProfile::Instance();
    if (!profile)
        co_return;
    const std::vector<EXPBonus> bonuses =
        EXPBonus::Of(*GameManager::Instance(), *profile, _isVictory && _result.IsFlawless);

    // In a run, feats raise the soul fragments as well: from what they were without them.
    float featFactor = 1;
    if (profile->IsInRun())
        for (const EXPBonus& bonus : bonuses)
            featFactor *= bonus.RaisesShopGold ? bonus.Multiplier : 1;
    const auto countShopGold = [this](int target, float duration) {
        StartRoutine(
            Coroutine_AnimateNumber(_shopGoldText, 0, duration, _currentShopGoldDisplay, target));
        _currentShopGoldDisplay = target;
    };
    if (_gainedShopGold > 0)
        countShopGold(std::clamp(static_cast<int>(std::nearbyint(
                                     static_cast<float>(_gainedShopGold) / featFactor)),
                                 1, _gainedShopGold),
                      0.5f);

    float factor = 1;
    int runes = 0;
    std::optional<EXPBonus::Group> group;
    for (const EXPBonus& bonus : bonuses)
    {
        if (group != bonus.Kind)
        {
            if (group == EXPBonus::Group::Runes)
                co_await Coroutine_LevelledRunes(runes);
            group = bonus.Kind;
            _summary->BeginGroup(group == EXPBonus::Group::Runes ? "@UI_Runes" : "@UI_Feats");
        }
        if (bonus.Kind == EXPBonus::Group::Runes)
            Sound::Play("shaker", 1, 1 + Longer * static_cast<float>(++runes));
        factor += bonus.Multiplier - 1;
        _multiplierText->SetText(Format("×{0:F2}", Truncate(factor, 2)));

        UIItem& item = _summary->Add(bonus.ColorCode + bonus.Name);
        const int percent = static_cast<int>(std::nearbyint((bonus.Multiplier - 1) * 100));
        const std::string text = (bonus.Desc.empty() ? "" : bonus.Desc + "\n") +
                                 Format("^CFFCF5CFF+{0}\u00A0%", percent);
        item.HoverBegan.Add(this, [this, &item, name = bonus.Name, text] {
            _tooltipIndex = _tooltip->ShowBeside(name, text, item.GetObject());
        });
        item.HoverEnded.Add(this, [this] { _tooltip->Hide(_tooltipIndex); });

        co_await Coroutine_WaitFixedTime(Pause);
        if (bonus.RaisesShopGold && profile->IsInRun() && _gainedShopGold > 0)
            countShopGold(
                std::min(_gainedShopGold,
                         static_cast<int>(std::nearbyint(
                             bonus.Multiplier * static_cast<float>(_currentShopGoldDisplay)))),
                0.2f);
    }
    if (group == EXPBonus::Group::Runes)
        co_await Coroutine_LevelledRunes(runes);
}

// Boxes beside each other, in which the experience of runes is counted.
Routine GameOverMenu::Coroutine_LevelledRunes(int runeCount)
{
    constexpr int MostAtOnce = 8;
    UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    if (profile->IsInRun() || !stage)
        co_return;
    const std::vector<DifficultyType> levelled =
        UnlockReport(*GameManager::Instance(), *profile, *stage).LevelledRunes();
    const int count = static_cast<int>(levelled.size());
    const int groups = (count + MostAtOnce - 1) / MostAtOnce;
    const float left = GemDelay(_result) - 1.3f - 0.3f * static_cast<float>(runeCount);
    const float playTime =
        groups > 0 ? std::min(std::max(left, 0.3f) / static_cast<float>(groups), 1.f) : 0;
    for (int first = 0; first < count && !_skipShow; first += MostAtOnce)
    {
        const int together = std::min(count - first, MostAtOnce);
        std::vector<Ref<MessageBox>> boxes;
        for (int i = 0; i < together; ++i)
        {
            const DifficultyType type = levelled[static_cast<std::size_t>(first + i)];
            MessageBox& box = MessageBox::CreateMessageBoxRuneLevelUp(
                *profile->Game.GetDifficultyRuneItem(type), *GetObject().Parent(),
                DataManager::GetDifficultyData(type)->Icon, playTime, together,
                [this] { _messageBoxDisplayed = false; });
            box.GetTransform().SetLocalPosition(PlaceOfRuneBox(i, together));
            boxes.push_back(&box);
        }
        _messageBoxDisplayed = true;
        Sound::Play("rune_select");
        co_await Until([this] { return !_messageBoxDisplayed || _skipShow; });
        if (_skipShow)
            for (const auto& box : boxes)
                if (box)
                    box->OnClickCenterButton();
    }
}

// One after the other, each until the player has answered it.
Routine GameOverMenu::Coroutine_Announce(std::vector<UnlockNews> news)
{
    if (!news.empty() && _isVictory)
    {
        co_await Until([this] { return _gemShowFinished; });
        co_await Coroutine_WaitFixedTime(0.5f);
    }
    for (const UnlockNews& one : news)
    {
        if (!_announced.insert(one.Key).second)
            continue;
        MessageBox::CreateMessageBoxWithIcon(one.Message, *GetObject().Parent(), one.Name, one.Icon,
                                             one.Contents,
                                             [this] { _messageBoxDisplayed = false; });
        _messageBoxDisplayed = true;
        using enum UnlockNews::Fanfare;
        float untilSecond = 0.1f;
        switch (one.Played)
        {
        case Treasure:
            Sound::Play("harpoon_reload");
            Sound::Play("consumableunlock");
            StartRoutine(Coroutine_Fireworks(16, 0.01f, 0.195f));
            break;
        case Rune:
            Sound::Play("rune_select");
            StartRoutine(Coroutine_Fireworks(5, 0.04f, 0.1f));
            break;
        case Breeze:
            Sound::Play("corkpop");
            untilSecond = 0.2f;
            break;
        case Find:
            Sound::Play("UI_Accent");
            StartRoutine(Coroutine_Fireworks(5, 0.04f, 0.1f));
            break;
        case Gems:
            Sound::Play("cashregister");
            break;
        }
        if (!one.SecondSound.empty())
        {
            co_await RealSeconds(untilSecond);
            Sound::Play(one.SecondSound);
        }
        co_await Until([this] { return !_messageBoxDisplayed; });
    }
}

// ---------------------------------------------------------------------------------- what moves

Routine GameOverMenu::Coroutine_WaitFixedTime(float time)
{
    for (; time > 0 && !_skipShow; co_await NextFrame())
        time -= Time::Real.Delta;
}

Routine GameOverMenu::Coroutine_AnimateNumber(Ref<TextMesh> text, float delay, float duration,
                                              std::int64_t start, std::int64_t target)
{
    co_await Coroutine_WaitFixedTime(delay);
    for (float time = 0; time < duration && !_skipShow; co_await NextFrame())
    {
        time += Time::Real.Delta;
        const double share = std::min(time / duration, 1.f);
        const auto value =
            start + static_cast<std::int64_t>(share * static_cast<double>(target - start));
        text->SetText(Format("{0:#,0}", value));
    }
    text->SetText(Format("{0:#,0}", target));
}

Routine GameOverMenu::Coroutine_PlaySoundForDuration(float duration, float pitch)
{
    const LoopingSound sound("counting", 1, pitch, SoundChannel::Effects,
                             LoopingSound::Clock::Real);
    co_await Coroutine_WaitFixedTime(duration);
}

Routine GameOverMenu::Coroutine_Fireworks(int count, float initialDelay, float interval)
{
    constexpr Vec2 Reach = {3, 1.6f}; // units from the middle
    constexpr int Sparks = 100;
    co_await RealSeconds(initialDelay);
    for (; count > 0; --count)
    {
        Random& random = Looks::Random();
        const Vec2 place = {random.Range(-Reach.X, Reach.X), random.Range(-Reach.Y, Reach.Y)};
        const auto part = [&random] { return random.Range(0.3f, 1.f); };
        const Color color = {part(), part(), part(), 1};
        _fireworks->Emit(Sparks, GetTransform().ToWorld(place), color);
        co_await RealSeconds(interval);
    }
}

Routine GameOverMenu::Coroutine_StartShowGemSequence(float delay)
{
    const float interval = _result.Gems == 2 ? 0.4f : 0.19f;
    if (_isVictory && !_isEndless)
    {
        co_await Coroutine_WaitFixedTime(delay);
        Running last;
        for (int i = 0; i < _result.Gems; ++i)
        {
            last = StartRoutine(Coroutine_ShowGem(i));
            co_await Coroutine_WaitFixedTime(interval);
        }
        co_await Ended(last);
        co_await Coroutine_WaitFixedTime(interval);
        if (_result.Gems == AllGems)
            Sound::Play("excellent");
    }
    _gemShowFinished = true;
}

Routine GameOverMenu::Coroutine_ShowGem(int index)
{
    constexpr float Duration = 0.1f, StartScale = 8;
    Sprite& gem = *_gemSprites.at(static_cast<std::size_t>(index));
    gem.GetObject().SetActive(true);
    for (float time = 0; time < Duration; co_await NextFrame())
    {
        time += Time::Real.Delta;
        const float share = Ease(time, Duration);
        gem.SetScale(Lerp(StartScale, 1, share));
        gem.SetAlpha(share);
    }
    gem.SetScale(1);
    gem.SetAlpha(1);
    EffectManager::SpawnUISmoke(gem.Position(), {.Count = 8, .Speed = 0.6f, .Spread = 0.02f}, 231,
                                0.3f);
    Sound::Play("UI_GemImpact");
    StartRoutine(Coroutine_Shake(0.1f, 0.02f));
}

Routine GameOverMenu::Coroutine_ShowButton(Ref<UIButton> button)
{
    constexpr float Duration = 0.1f, StartScale = 8;
    button->GetObject().SetActive(true);
    for (float time = 0; time < Duration; co_await NextFrame())
    {
        time += Time::Real.Delta;
        button->GetTransform().SetLocalScale(Lerp(StartScale, 1, Ease(time, Duration)));
    }
    button->GetTransform().SetLocalScale(1);
    EffectManager::SpawnUISmoke(button->Position(), {.Count = 11, .Speed = 0.7f, .Spread = 0.24f},
                                231, 0.6f);
    EffectManager::SpawnUIFlasher(button->Position(), "UI/hud_nextwavebutton_flash", 1, 0.2f);
    Sound::Play("boulder_smash");
    StartRoutine(Coroutine_Shake(0.1f, 0.02f));
    _skipButton->GetObject().SetActive(false);
}

Routine GameOverMenu::Coroutine_Shake(float duration, float size)
{
    Transform& window = _windowTransform->GetTransform();
    const Vec2 rest = _isScreenshotModeOn ? window.LocalPosition() : Vec2{};
    for (const double end = Time::Real.Now + duration; Time::Real.Now < end; co_await NextFrame())
        window.SetLocalPosition(
            rest + Vec2{Looks::Random().Range(-size, size), Looks::Random().Range(-size, size)});
    window.SetLocalPosition(rest);
}

Routine GameOverMenu::Coroutine_MoveWindowToPosition(Vec2 target)
{
    constexpr float Duration = 0.3f;
    Transform& window = _windowTransform->GetTransform();
    const Vec2 start = window.LocalPosition();
    for (float time = 0; time < Duration; co_await NextFrame())
    {
        time += Time::Real.Delta;
        const float a = std::sin(std::min(time / Duration, 1.f) * std::numbers::pi_v<float> / 2);
        window.SetLocalPosition(Lerp(start, target, a * a / (a * a + (1 - a) * (1 - a))));
    }
    window.SetLocalPosition(target);
}

Routine GameOverMenu::Coroutine_Hide()
{
    constexpr float Shrinking = 15; // scales a second
    for (float scale = 1; scale > 0; co_await NextFrame())
    {
        scale -= Shrinking * Time::Real.Delta;
        _windowTransform->GetTransform().SetLocalScale(std::max(scale, 0.f));
    }
    GetObject().SetActive(false);
}

// ------------------------------------------------------------------------------- what is pressed

bool GameOverMenu::TryHandleBack()
{
    if (!_isScaleDone)
        return true;
    if (_isScreenshotModeOn)
        SetScreenshotMode(false);
    else if (_isShowFinished)
        OnClickExitGame();
    else
        SkipShow();
    return true;
}

void GameOverMenu::SetScreenshotMode(bool isOn)
{
    constexpr Vec2 OutOfSight = {0, -2.7f};
    if (!_isShowFinished || _windowTransform != _victoryWindow)
        return;
    Sound::Play("swoosh");
    StopRoutines();
    _isScreenshotModeOn = isOn;
    _blackCover->SetActive(!isOn);
    StartRoutine(Coroutine_MoveWindowToPosition(isOn ? OutOfSight : Vec2{}));
}

void GameOverMenu::Update()
{
    if (GameInputManager* input = GameInputManager::Instance(); input && _isScreenshotModeOn)
        input->ProcessScrollOverUI();
}

void GameOverMenu::OnClickExitGame()
{
    if (!_isShowFinished)
        return SkipShow();
    if (_isVictory || _isEndless)
        BattleExit::GoOn(GetObject().GetWorld());
    else
        BattleExit::ExitGame(GetObject().GetWorld(), false);
}

void GameOverMenu::OnClickStages()
{
    if (!_stages)
        _stages = Spawn<UIWindow>("StageList", *GetObject().Parent());
    _stages->ShowWindow();
}

void GameOverMenu::OnClickRestartGame()
{
    if (_isShowFinished)
        BattleExit::ExitGame(GetObject().GetWorld(), true);
}

void GameOverMenu::OnClickEndless()
{
    if (!_isShowFinished)
        return;
    StartRoutine(Coroutine_Hide());
    BattleExit::OnClickEndless();
}
