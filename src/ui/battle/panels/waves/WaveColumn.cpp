/*
 * Lists the next few waves as bars, lets the player scroll through them and call one, and shows
 * the time left. Nearly every event ends in Fill, which reads the spawner anew and gives each row
 * its wave, so the column keeps little state: how many waves are skipped and whether calling is
 * allowed. Bars report clicks with the spawner's index, and Call decides whether to ask first. A
 * tap on an entrance or portal goes the other way, from the field to the bars.
 */
#include "ui/battle/panels/waves/WaveColumn.h"

#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/grid/Field.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/CallWaveButton.h"
#include "ui/battle/panels/waves/WaveBar.h"
#include "ui/framework/UITooltipPanel.h"

COMPONENT(WaveColumn, Component, _bars, _frame, _earlier, _later, _time, _most);

constexpr float BarHeight = 33; // base pixels from one to the next

void WaveColumn::Start()
{
    // Has to be there before Fill, which does nothing without it.
    _tooltip = GameUIManager::Panel<UITooltipPanel>();
    _earlier->Clicked.Add(this, [this] { Browse(-_most); });
    _later->Clicked.Add(this, [this] { Browse(_most); });
    Fill();
}

template <class F> void WaveColumn::ForEachBar(F act) const
{
    for (int i = 0; i < _bars->RowCount(); ++i)
        act(_bars->Row<WaveBar>(i));
}

void WaveColumn::Fill()
{
    const SpawnManager* spawner = SpawnManager::Instance();
    const GameManager* battle = GameManager::Instance();
    if (!spawner || !battle || !_tooltip)
        return; // endless waves are told before the column starts, which fills it then
    constexpr float Top = 22, Bottom = 7; // base pixels of the frame above and below the bars
    // One wave for each turn of the wheel, however many notches it reports. The frame gets the
    // same handler as the bars, so the gaps between them scroll too.
    const auto turn = [this](float notches) { Browse(notches < 0 ? 1 : -1); };
    _frame->GetObject().GetComponent<UIItem>()->Wheeled.Set(this, turn);
    // Before the battle starts the present wave is itself still to come; afterwards the one behind
    // it is next.
    const int next = spawner->CurrentWave() + (battle->IsStarted() ? 1 : 0);
    // With 12 waves, the battle running and wave index 3 present, next is 4, so 8 are coming and 5
    // are shown.
    const int coming = std::max(spawner->WaveCount() - next, 0), count = std::min(coming, _most);
    // Callers may set any number and leave the limits to this line. In the example above 0 to 3
    // can be skipped, and the later arrow goes away at 3.
    _skipped = std::clamp(_skipped, 0, coming - count);
    _earlier->GetObject().SetActive(_skipped > 0);
    _later->GetObject().SetActive(_skipped < coming - count);
    _bars->SetRowCount(count);
    // Five bars make 22 + 165 + 7 = 194 base pixels.
    _frame->SetSize({_frame->Size().X, Top + BarHeight * static_cast<float>(count) + Bottom});
    _frame->GetObject().SetActive(count > 0);
    _time->SetEnabled(count > 0);
    for (int i = 0; i < count; ++i)
    {
        auto& bar = _bars->Row<WaveBar>(i);
        bar.SetTooltip(*_tooltip);
        bar.Called.Set(this, [this](int wave) { Call(wave); });
        bar.Wheeled().Set(this, turn);
        const int index = next + _skipped + i;
        const auto& wave = spawner->Waves()[static_cast<std::size_t>(index)];
        // Show comes before the other two: blinking asks the wave for a boss, and the wrath delay
        // is counted from the index.
        bar.Show(wave, index, index + 1 + spawner->WaveOffset());
        // Only the very next wave blinks, so none does once it is scrolled out of sight. Before
        // the start it does so without being reported callable.
        bar.SetBlink(index == next && (_isCallable || !battle->IsStarted()));
        bar.SetWrathLevel(spawner->WrathLevel());
    }
}

// As far ahead as they are known.
void WaveColumn::Browse(int waves)
{
    // Fill limits the new value, so comparing afterwards tells whether anything moved; at either
    // end the column stays silent.
    const int before = std::exchange(_skipped, _skipped + waves);
    Fill();
    if (_skipped != before)
        Sound::Play("Dart_hit_1", 0.5f);
}

// Then what comes next is news again.
void WaveColumn::OnWaveStarted(int, bool)
{
    // The top bar is the starting wave only if nothing was skipped. It must shatter before Fill,
    // which gives this row to the wave after it.
    if (_bars->RowCount() > 0 && std::exchange(_skipped, 0) == 0)
        _bars->Row<WaveBar>(0).Shatter();
    Fill();
    // Two slides at once would both set the place of the bars.
    StopRoutine(_slide);
    _slide = StartRoutine(Coroutine_SlideUp());
}

Routine WaveColumn::Coroutine_SlideUp()
{
    constexpr float Duration = 0.3f;
    Transform& bars = _bars->GetTransform();
    const float x = bars.LocalPosition().X;
    for (Passage way(Time::Real, Duration); way.GoesOn(); co_await NextFrame())
    {
        // Goes from 1 to 0: the bars begin one bar height below their place and rise into it, so
        // that each wave seems to move up from where it was.
        const float left = 1 - EaseOut(way);
        bars.SetLocalPosition({x, -left * BarHeight / PixelsPerUnit});
    }
}

void WaveColumn::OnWaveCallable(bool isCallable)
{
    _isCallable = isCallable;
    // When scrolled, the top row holds a later wave and must not blink; Fill sets the blinking
    // again when the next one comes back.
    if (_bars->RowCount() > 0 && _skipped == 0)
        _bars->Row<WaveBar>(0).SetBlink(isCallable);
    ForEachBar([](WaveBar& bar) { bar.UpdateTooltip(); }); // which tells of calling
}

void WaveColumn::OnWrathChanged(int level)
{
    ForEachBar([level](WaveBar& bar) { bar.SetWrathLevel(level); });
}

void WaveColumn::OnPhaseChanged(BattleState state)
{
    GetObject().SetActive(state == BattleState::SetUp || state == BattleState::Playing);
}

// A click on a picture is often meant to read it.
void WaveColumn::Call(int wave)
{
    GameManager* battle = GameManager::Instance();
    if (!battle || battle->IsOver())
        return;
    // Looks again whether the battle is over, because the answer to a question may come much later
    // than the click.
    const auto call = [battle, wave] {
        if (!battle->IsOver() && battle->RushToWave(wave))
            Sound::Play("rune_putdown");
    };
    // How many waves would be called together: index 6 while 4 is present makes 2.
    const int count = wave - SpawnManager::Instance()->CurrentWave();
    // Before the start there is nothing to rush, so a yes presses the button that starts the
    // battle, whichever bar was clicked.
    if (!battle->IsStarted())
        Ask("@UI_StartQuestion", [] { GameUIManager::Panel<CallWaveButton>()->Press(); });
    else if (!_isCallable) // but the present one may count as called still
        call();
    else if (count > 1)
        Ask(TextManager::Format("@UI_CallWavesQuestion", count), call);
    else if (IsPlayerNew())
        Ask("@UI_CallNextWaveQuestion", call);
    else
        call();
}

void WaveColumn::Update() { ShowTime(); }

void WaveColumn::ShowTime()
{
    const SpawnManager* spawner = SpawnManager::Instance();
    const GameManager* battle = GameManager::Instance();
    if (!spawner || !battle)
        return;
    // Rounded up, so 12.5 seconds left show as 13 and 0:00 appears only when nothing is left.
    // Before the start it is -2, which differs from the initial -1, so the first call writes the
    // text.
    const int seconds =
        battle->IsStarted()
            ? static_cast<int>(std::ceil(spawner->RemainingShare() *
                                         spawner->WaveLength(spawner->CurrentWave())))
            : -2;
    if (seconds == std::exchange(_shownSeconds, seconds))
        return;
    // 75 seconds read 1:15.
    _time->SetText(seconds < 0 ? TextManager::GetLocalizedText("@UI_WavesToCome")
                               : Format("{0}:{1:00}", seconds / 60, seconds % 60));
}

bool WaveColumn::TakeTap(Vec2, TileBase* tile)
{
    // Other tiles give false, and neither ways nor highlights change.
    if (!tile ||
        !(tile->IsStartingPoint || tile->IsFinishPoint() || tile->GetType() == TileType::Portal))
        return false;
    GameManager::Instance()->ShowWays(*tile);
    const auto holds = [tile](const std::vector<IPathfindingTile*>& points) {
        return Contains(points, tile);
    };
    // Goes through all routes, as several can share the tile. Each matching one passes its ID on,
    // and only bars in the column at this moment can light up.
    for (const auto& [number, route] : Field::Instance()->GetRouteInfos())
        ForEachBar([&](WaveBar& bar) {
            if (holds(route->StartingPoints))
                bar.SetHighlightWithStartingPoint(route->StartPointID);
            if (holds(route->FinishPoints))
                bar.SetHighlightWithFinishPoint(route->FinishPointID);
        });
    return true;
}
