/*
 * Lets the player spread points over the traps in a staged copy of their levels, and writes that
 * copy to the profile when he confirms. Show fills the copy and the point total before the window
 * opens; clicks on an item open the flyout, whose Chosen sets the staged level to 1. The confirm
 * button leads to Commit, directly or through a question, depending on the open mode. While the
 * window animates or its intro runs, IsBusy holds back the clicks on items, reset and confirm.
 */
#include "meta/ascension/AscensionUpgradeWindow.h"

#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIPanel.h"
#include "meta/ascension/AscensionUpgradeFlyout.h"
#include "meta/ascension/AscensionUpgradeItem.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"

#include <algorithm>

COMPONENT(AscensionUpgradeWindow, UIWindow, _items, _pointText, _flyout, _resetButton,
          _confirmButton, _backButton);

namespace
{
using GameConstants::OrderedTrapList;

constexpr int ItemsInARow = 8;
// The highest value that DiagonalOf gives, once there is at least one full row. With 24 traps it
// is 8 + 3 - 2 = 9, the diagonal of place 23 (column 7, row 2). A last row that isn't full ends at
// column 6 at the farthest, so it adds no further diagonal.
constexpr int LastDiagonal = ItemsInARow + int(OrderedTrapList.size()) / ItemsInARow - 2;
constexpr float StepTime = 0.055f; // seconds from one diagonal to the next

int DiagonalOf(int place) { return place % ItemsInARow + place / ItemsInARow; }
} // namespace

// ---------------------------------------------------------------------------------------- it opens

void AscensionUpgradeWindow::Show(int targetAscensionLevel, OpenMode openMode)
{
    _targetAscensionLevel = targetAscensionLevel;
    _openMode = openMode;
    _isCommitting = false;
    _stagedLevels.Clear();
    // The profile's levels are copied, so that choosing and resetting leave the profile alone
    // until Commit.
    for (const TrapType type : OrderedTrapList)
        _stagedLevels[type] = Profile().Game.GetAscensionUpgradeLevel(type);
    _totalPoints = Profile().Game.AscensionUpgradePoint;
    // With 3 ascensions applied and 3 points stored the total is 4, whatever the target level; a
    // larger stored number is kept. The other two modes get the stored points and no more.
    if (openMode == OpenMode::Ascend) // by one, however far he goes
        _totalPoints = std::max(_totalPoints, Profile().Game.AppliedAscensionCount() + 1);
    // Comes last, because OnInitialize reads the mode, the staged levels and the total set above.
    ShowWindow();
}

void AscensionUpgradeWindow::ShowForUnspentPoints()
{
    Show(Profile().Game.AppliedAscensionCount(), OpenMode::SpendOnly);
}

void AscensionUpgradeWindow::OnInitialize(bool isFirstTime)
{
    // Listeners are added the first time only; added at each opening, they would pile up and one
    // click would act several times.
    if (isFirstTime)
    {
        _flyout->Chosen.Add(this, [this] { OnClickFlyoutUpgrade(); });
        _resetButton->Clicked.Add(this, [this] { OnClickResetButton(); });
        _confirmButton->Clicked.Add(this, [this] { OnClickConfirmButton(); });
        _backButton->Clicked.Add(this, [this] {
            Sound::Play("metal_lock");
            HideWindow();
        });
    }
    _items->Fill<AscensionUpgradeItem>(
        OrderedTrapList, [this](AscensionUpgradeItem& item, TrapType type) {
            ItemFace face = ItemFace::Of(type);
            face.Text = AscensionUpgradeFlyout::GetDescription(type);
            item.Show(std::move(face));
            item.Clicked.Set(this, [this, &item, type] { OnClickItem(item, type); });
        });
    _confirmButton->SetText(_openMode == OpenMode::SpendOnly ? "@UI_Done"
                            : _openMode == OpenMode::Abandon ? "@UI_Ascension_Abandon"
                                                             : "@UI_Ascension_Ascend");
    if (_openMode == OpenMode::SpendOnly) // nothing ends by it
        _confirmButton->LookLike(_flyout->UpgradeButton());
    _flyout->Hide();
    Refresh();
}

void AscensionUpgradeWindow::OnShowStarted()
{
    constexpr float Unevenness = 0.008f; // seconds
    // An item on diagonal 3 starts to fall after 0.165 seconds, plus up to 0.016 by chance, so
    // that a diagonal doesn't land quite as one piece.
    for (int i = 0; i < _items->RowCount(); ++i)
        _items->Row<AscensionUpgradeItem>(i).PlayDropAnimation(
            static_cast<float>(DiagonalOf(i)) * StepTime +
            Looks::Random().Range(0, 2 * Unevenness));
    // Kept in _intro, which IsBusy asks: no trap can be chosen before the board has landed.
    _intro = StartRoutine(Coroutine_Intro());
}

// The traps land one diagonal after the other, and each a little higher.
Routine AscensionUpgradeWindow::Coroutine_Intro()
{
    // Fall matches the 0.16 seconds of the items' own drop, so each clunk comes as its diagonal
    // lands: diagonal 2 at 0.16 + 2 * 0.055 = 0.27 seconds. Whoever changes one of these times has
    // to change the other.
    constexpr double Fall = 0.16, End = 0.05; // seconds
    co_await RealSeconds(Fall);
    for (int diagonal = 0; diagonal <= LastDiagonal; ++diagonal)
    {
        Sound::Play("clunk", 1, 0.9f + 0.045f * static_cast<float>(diagonal));
        if (diagonal == 0)
            Sound::Play("boulder_smash", 0.6f, 0.75f);
        co_await RealSeconds(StepTime);
    }
    Sound::Play("puff");
    Sound::Play("ui_chime");
    StartRoutine(Coroutine_Shake(ContentsWindow(), 0.12f, 0.03f));
    // The wait keeps the routine alive, and with it IsBusy, a moment beyond the last sound.
    co_await RealSeconds(End);
}

// ------------------------------------------------------------------------------ the player chooses

int AscensionUpgradeWindow::RemainPoints() const
{
    // Counted anew from the staged levels at each call, so there is no second number to keep in
    // step: 5 points with 3 traps chosen leave 2.
    int points = _totalPoints;
    for (const auto& [type, level] : _stagedLevels)
        points -= level;
    return points;
}

AscensionUpgradeItem& AscensionUpgradeWindow::ItemOf(TrapType type) const
{
    // The rows were filled from OrderedTrapList, so a trap's place in the list is its row. The
    // type has to be in the list; Count, for one, must be sorted out by the caller.
    const auto place = std::ranges::find(OrderedTrapList, type) - OrderedTrapList.begin();
    return _items->Row<AscensionUpgradeItem>(static_cast<int>(place));
}

void AscensionUpgradeWindow::Refresh()
{
    for (const auto& [type, level] : _stagedLevels)
        ItemOf(type).SetUpgraded(level > 0);
    UpdatePointText();
}

void AscensionUpgradeWindow::UpdatePointText()
{
    _pointText->SetText(TextManager::Format("@UI_Ascension_Upgrade_Point", RemainPoints()));
}

void AscensionUpgradeWindow::OnClickItem(AscensionUpgradeItem& item, TrapType type)
{
    // Asked before CloseFlyout, which sets the type back to Count. A click on the open trap thus
    // only closes its flyout, while a click on another closes the old one and goes on to open the
    // new.
    const bool wasOpen = _flyout->CurrentTrapType() == type;
    if (IsBusy() || (CloseFlyout() && wasOpen))
        return;
    Sound::Play("ui_trapbutton_push");
    // Measured from the middle of the contents, since the flyout takes the sign of X to pick its
    // side.
    _flyout->Show(type, item.Position() - ContentsWindow()->GetTransform().Position(),
                  _stagedLevels[type] > 0, RemainPoints() > 0);
    item.SetOpen(true);
    // The focus moves on to the flyout's button only if the panel has one at all; CloseFlyout
    // hands it back to the item.
    if (auto* panel = GetObject().GetComponent<UIPanel>(); panel && panel->Focused())
        panel->Focus(&_flyout->UpgradeButton());
}

bool AscensionUpgradeWindow::CloseFlyout()
{
    const TrapType type = _flyout->CurrentTrapType();
    if (type == TrapType::Count)
        return false;
    // Item and focus are both looked up before Hide, after which the type is gone and the focused
    // button is no longer active.
    AscensionUpgradeItem& item = ItemOf(type);
    auto* panel = GetObject().GetComponent<UIPanel>();
    const bool hadFocus = panel && panel->Focused() == &_flyout->UpgradeButton();
    _flyout->Hide();
    item.SetOpen(false);
    if (hadFocus)
        panel->Focus(&item);
    return true;
}

void AscensionUpgradeWindow::OnClickFlyoutUpgrade()
{
    const TrapType type = _flyout->CurrentTrapType();
    if (type == TrapType::Count)
        return;
    // A trap that is chosen already needs no further point and passes, though the exchange below
    // then finds 1 and plays nothing.
    if (_stagedLevels[type] == 0 && RemainPoints() < 1)
    {
        Sound::Play("clunk", 0.8f, 0.65f);
        if (!_refusing) // it would come to rest where it is caught
            _refusing = StartRoutine(Coroutine_Shake(&_pointText->GetObject(), 0.18f, 0.035f));
        return;
    }
    // The exchange itself spends the point, because RemainPoints counts the staged levels. If it
    // gives 0 from here on, this was the last point, and the other sound is played.
    if (std::exchange(_stagedLevels[type], 1) == 0)
    {
        ItemOf(type).PlayPurchaseFX();
        Sound::Play("anvil");
        Sound::Play(RemainPoints() > 0 ? "UI_GemImpact" : "UI_Levelup");
        UpdatePointText();
        StartRoutine(Coroutine_PunchPoints());
        StartRoutine(Coroutine_Shake(ContentsWindow(), 0.08f, 0.02f));
    }
    CloseFlyout();
}

void AscensionUpgradeWindow::OnClickResetButton()
{
    if (IsBusy())
        return;
    CloseFlyout();
    bool wasAny = false;
    // Each level goes to 0 at once, before anything moves; the items keep their upgraded look
    // until Coroutine_Reset reaches them. The |= has no short circuit, so the loop clears every
    // level even after it has found one.
    for (auto& [type, level] : _stagedLevels)
        wasAny |= std::exchange(level, 0) > 0;
    if (wasAny)
        StartRoutine(Coroutine_Reset());
}

Routine AscensionUpgradeWindow::Coroutine_Reset()
{
    constexpr double Step = 0.03; // seconds
    Sound::Play("shaker", 0.9f);
    UpdatePointText();
    // Runs against the order of the intro, from the last diagonal to the first. A diagonal without
    // an upgraded trap is passed over without sound or wait, so a single trap is reset without
    // delay.
    for (int diagonal = LastDiagonal; diagonal >= 0; --diagonal)
    {
        bool wasAny = false;
        for (int i = 0; i < _items->RowCount(); ++i)
            if (auto& item = _items->Row<AscensionUpgradeItem>(i);
                DiagonalOf(i) == diagonal && item.IsUpgraded())
            {
                item.PlayResetFX();
                wasAny = true;
            }
        if (!wasAny)
            continue;
        Sound::Play("puff", 0.5f, 1.15f - 0.02f * static_cast<float>(diagonal));
        co_await RealSeconds(Step);
    }
    Refresh(); // he may have chosen again meanwhile
    Sound::Play("ui_chime", 1, 0.95f);
}

// ---------------------------------------------------------------------------------- and decides

void AscensionUpgradeWindow::OnClickConfirmButton()
{
    if (IsBusy())
        return;
    CloseFlyout();
    Sound::Play("metal_lock");
    // Spending points ends no world, so this mode is committed without a question.
    if (_openMode == OpenMode::SpendOnly)
        return Commit();
    std::string question = TextManager::GetLocalizedText("@UI_Ascension_LastQuestion");
    // Points left over don't forbid going on; the question merely gets a second line with their
    // number.
    if (RemainPoints() > 0)
        question +=
            "\n^CFFCF5CFF" + TextManager::Format("@UI_Ascension_PointsLeft", RemainPoints()) + "^R";
    MessageBox::CreateMessageBox(question, GetObject(), "@UI_Yes", [this] { Commit(); }, "@UI_No",
                                 {});
}

void AscensionUpgradeWindow::Commit()
{
    // A second call does nothing. The flag stays set until the next Show, and meanwhile it makes
    // TryHandleBack swallow the key and keeps OnHideFinished from raising Left.
    if (std::exchange(_isCommitting, true))
        return;
    Sound::Play("consumableunlock");
    // The new life and what it was chosen for are saved together, before the door closes.
    UserProfile& player = *UserProfile::Instance();
    const bool isNewLife = _openMode != OpenMode::SpendOnly;
    if (isNewLife)
        player.Ascension(_targetAscensionLevel);
    player.Game.ApplyAscensionUpgrades(_stagedLevels, _totalPoints);
    player.Save();
    if (!isNewLife)
        return HideWindow();
    SceneTransition::Transition(GetObject().GetWorld(), BattleRoad::Map, "LoadingDoor");
}

bool AscensionUpgradeWindow::TryHandleBack()
{
    // One step back at a time: an open flyout closes first, then a running commit takes the key
    // without effect, and only then does the window itself handle it.
    return CloseFlyout() || _isCommitting || UIWindow::TryHandleBack();
}

void AscensionUpgradeWindow::OnHideFinished()
{
    // Raised when the player leaves an ascent or abandonment unconfirmed. Spending points has
    // nothing to return from.
    if (!_isCommitting && _openMode != OpenMode::SpendOnly)
        Left.Raise();
}

// ---------------------------------------------------------------------------------------- motions

Routine AscensionUpgradeWindow::Coroutine_Shake(Ref<Object> what, float seconds, float size)
{
    const Vec2 rest = what->GetTransform().LocalPosition();
    const auto draw = [size] { return Looks::Random().Range(-size, size); };
    // At the end of the way the resting place is set exactly, so no random offset remains.
    for (Passage way(Time::Real, seconds); way.GoesOn(); co_await NextFrame())
        what->GetTransform().SetLocalPosition(way < 1 ? rest + Vec2{draw(), draw()} : rest);
}

Routine AscensionUpgradeWindow::Coroutine_PunchPoints()
{
    constexpr float Seconds = 0.12f, Larger = 0.12f;
    // Jumps to 1.12 at once and eases back to 1.
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        _pointText->GetTransform().SetLocalScale(1 + Larger * (1 - EaseOut(way)));
}
