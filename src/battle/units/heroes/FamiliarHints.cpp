// How the familiar leads the player to what a hint is about.
#include "battle/control/Battle.h"
#include "battle/decorations/Decoration.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/heroes/Familiar.h"
#include "battle/units/heroes/Remarks.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

bool Familiar::HasReservedTutorial() const
{
    return _hint != StandaloneTutorialType::Count || ReservedTutorialType != TutorialType::Count;
}

void Familiar::CheckStandAloneTutorial()
{
    // One hint at a time: the next is taken only when DoTutorial has cleared _hint. While it waits
    // somewhere the line stands still, so that a hint can't call it away.
    if (_hint != StandaloneTutorialType::Count || _hints.empty() || _state == State::Waiting)
        return;
    _hint = _hints.front();
    _hints.pop_front();
    // With a tile, the emote appears only on arrival, when HandleFocusing runs the deed.
    if (TileBase* tile = TileOfHint(_hint))
        FocusOnTile(tile, [this] { ShowEmote("Familiar_Exclamation"); });
    else
        ShowEmote("Familiar_Exclamation"); // it can be asked wherever it flies
}

static bool IsAbout(StandaloneTutorialType hint, const Tile& tile)
{
    constexpr std::array Things = {"Orb", "Spawner", "Totem", "Treasure", "Vault"};
    // Null for an empty tile as well as for an installed thing of another class; both then fit no
    // hint about decorations.
    const auto* decoration = dynamic_cast<const Decoration*>(tile.InstalledDecoration());
    switch (hint)
    {
    case StandaloneTutorialType::DestroyableWall:
        return tile.IsDestroyableWall();
    case StandaloneTutorialType::Boulder:
        return decoration && decoration->Data().Type == "Boulder";
    case StandaloneTutorialType::Decoration:
        return decoration && Contains(Things, decoration->Data().Type);
    default:
        return false;
    }
}

// The one nearest to the middle of the field; none: it is about nothing that stands there.
TileBase* Familiar::TileOfHint(StandaloneTutorialType hint)
{
    // Distances are measured in cells, not in units. Of two tiles equally far from the middle, the
    // first one in the field's order stays.
    const Field& field = *Field::Instance();
    const Vec2 middle =
        Vec2{static_cast<float>(field.Width()), static_cast<float>(field.Height())} / 2;
    Tile* nearest = nullptr;
    float least = 0;
    // What a fake wall still covers is passed over, or the familiar would lead the player to
    // something hidden.
    for (Tile* tile : field.Tiles())
        if (IsAbout(hint, *tile) && !field.IsCoveredWithFakeWall(tile->GetCell()))
        {
            const Vec2 cell = {static_cast<float>(tile->Col()), static_cast<float>(tile->Row())};
            if (const float distance = Distance(cell, middle); !nearest || distance < least)
            {
                nearest = tile;
                least = distance;
            }
        }
    return nearest;
}

void Familiar::QueueHints()
{
    const UserGameProfile* game = UserProfile::GameProfile();
    using enum StandaloneTutorialType;
    // The order here is the order in which they are offered. Without a game profile nothing is
    // queued.
    for (const auto hint : {DestroyableWall, Boulder, StandaloneTutorialType::Decoration})
        if (game && game->IsStandaloneTutorialAvailable(hint) && TileOfHint(hint))
            QueueHint(hint);
}

static bool HoldsSomething(const TileBase& tile)
{
    // A trap is asked of any tile, a decoration only of a Tile.
    const auto* ground = dynamic_cast<const Tile*>(&tile);
    return tile.InstalledTrap() || (ground && ground->InstalledDecoration());
}

// Where it only passes, whatever stands there is meant.
bool Familiar::IsClicked(const TileBase* tile) const
{
    if (!tile)
        return false;
    // The tile it circles comes before the test for what stands there, since a hint is often about
    // just that thing.
    if (tile == _focusingTile.Get())
        return true;
    // While it waits in one place this is skipped, and a tap on that tile means the familiar even
    // if a trap stands there.
    if (_state != State::Waiting && HoldsSomething(*tile))
        return false;
    // The emote is drawn one tile higher.
    const Vec2 place = _state == State::Waiting ? *_moveTarget : Position();
    const TileBase* own = Field::Instance()->GetTile(place);
    return own && (tile == own || (IsEmoteVisible() && tile == own->ConnectedTile(Neighbour::Up)));
}

void Familiar::DoTutorial()
{
    if (_hint != StandaloneTutorialType::Count)
    {
        // Cleared before the next check, which does nothing as long as a hint is on offer. If no
        // other follows, Clear sets it free. From Waiting the check takes none either, so Clear
        // ends the waiting and the next Update takes up the line. A reserved step is likewise
        // cleared before StepTapped is raised, or a step that a listener reserves anew would be
        // lost.
        const StandaloneTutorialType told = std::exchange(_hint, StandaloneTutorialType::Count);
        ShowEmote({});
        Battle::Tell(&BattleScreen::ShowHint, std::string(NameOf(told)));
        CheckStandAloneTutorial();
        if (_hint == StandaloneTutorialType::Count)
            Clear();
    }
    else if (ReservedTutorialType != TutorialType::Count)
        StepTapped.Raise(std::exchange(ReservedTutorialType, TutorialType::Count));
}

// Whoever begins without having asked about barricades gets one built.
void Familiar::OnPhaseChanged(BattleState state)
{
    if (state != BattleState::Playing || ReservedTutorialType != TutorialType::RouteExplain)
        return;
    // Given up first, so that a later tap doesn't raise the skipped step as well.
    ReservedTutorialType = TutorialType::Count;
    ShowEmote({});
    StartRoutine(Coroutine_Barricade());
}

Routine Familiar::Coroutine_Barricade()
{
    constexpr Cell Place = {8, 8}; // in the lesson's level
    constexpr float Reading = 3;   // seconds
    constexpr double Pause = 0.5;
    // Without that tile it ends before anything is said or built.
    const Ref<Tile> target = Field::Instance()->GetTile(Place);
    if (!target)
        co_return;
    _remarks->SayLine(
        "^CFFEB04FF" + TextManager::GetLocalizedText("@Familiar_Dialogue_SkippedBarricadeTutorial"),
        Reading);
    // On arrival it stops circling and waits over the tile while the barricade is built.
    FocusOnTile(target.Get(), [this, place = target->Position()] { MoveAndWait(place); });
    // Landing still counts as Moving, so this goes on once it has arrived, or once another order
    // has ended the flight.
    co_await Until([this] { return _state != State::Moving; });
    co_await GameSeconds(Pause);
    // A trap already there has to make room before the barricade is installed.
    if (target->InstalledTrap())
        Traps::Sell(*target, true);
    Traps::Install(*target, TrapType::Barricade, Facing::Down, {.IsPrebuilt = true});
    Sound::Play("barricade", target->Position());
    co_await GameSeconds(Pause);
    // Ends the waiting; without it, it would stay over the tile.
    Clear();
}
