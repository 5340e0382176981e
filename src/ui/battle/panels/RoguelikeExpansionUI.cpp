/*
 * Lets the player choose a doorway and then a room when the lair opens, and holds the battle until
 * that is done. OnLairOpened remembers the view, hides the other panels and shows the arrows; an
 * arrow leads to ChooseDirection, which lists the rooms and previews the first, and ChooseRoom
 * builds the one already previewed. Going back returns to the arrows. Close puts away its own
 * parts alone, so whoever calls it must see to the other panels: OnPhaseChanged at once,
 * ChooseRoom by way of Coroutine_ComeBack. _option is set just while rooms are offered, and the
 * methods that need it check it first.
 */
#include "battle/control/Battle.h"
#include "battle/expansion/LairGrowth.h"
#include "battle/grid/Field.h"
#include "battle/scenery/FieldScenery.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIPointer.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/GameUIManager.h"
#include "ui/framework/input/CameraManager.h"

#include <algorithm>

// Where and with which room the lair grows. Arrows stand at its doorways; behind each there are up
// to three rooms, shown on the field just as they would be built. One of them must be taken.
class RoguelikeExpansionUI : public BattlePanel
{
public:
    // The words are active from OnLairOpened until Close, through both steps, and so serve as the
    // state of the whole panel.
    bool IsOpen() const { return _words->IsSelfActive(); }
    bool ChoosesRooms() const override { return true; }
    bool HoldsBattle() const override { return IsOpen(); }
    void OnLairOpened() override;
    void OnPhaseChanged(BattleState state) override;

    // All that would build or call is his; the pause menu and the speed stay as they are.
    bool TryHandleBack() override;
    // While it is open, taps on the field are used up here, so they reach no tile.
    bool TakeTap(Vec2, TileBase*) override { return IsOpen(); }
    bool TakeCommand(const GameInputManager::Command& command) override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void LateUpdate() override;

private:
    void ShowArrows();
    void ChooseDirection(const RoguelikeExpansionOption& option);
    void Preview(std::size_t room);
    void ChooseRoom(std::size_t room);
    void Close();
    void ShowOthers(bool areShown) const; // panels that would cover the field
    void LookAt(const Rect& area, float toTop) const;
    Routine Coroutine_ComeBack(); // when one has seen the new room
    void HidePreview() const;

    Ref<Object> _words, _arrows, _panel;
    Ref<TextMesh> _task, _prospect;
    Ref<UILayoutGroup> _rooms;
    Ref<UIButton> _back, _plain, _golden;              // the last two only say how rooms look
    // Points into the options of LairGrowth and owns nothing; ShowArrows and Close clear it.
    const RoguelikeExpansionOption* _option = nullptr; // whose rooms are offered
    std::size_t _shown = 0;                            // of its rooms
    double _openedAt = 0;                              // they, in real time
    Vec2 _place;                                       // where the player looked before,
    float _zoom = 1;                                   // and from how far
};

COMPONENT(RoguelikeExpansionUI, BattlePanel, _words, _task, _arrows, _panel, _prospect, _rooms,
          _back, _plain, _golden);

namespace
{
Rect AreaOf(const RoguelikeRoomPlacement& room)
{
    return {FieldGrid::CornerOf(room.Origin), FieldGrid::CornerOf(room.End())};
}

// May be null where the field has no scenery; callers check. The field itself has to exist.
FieldScenery* Scenery() { return Field::Instance()->GetObject().GetComponent<FieldScenery>(); }
} // namespace

void RoguelikeExpansionUI::Start()
{
    // The children of _arrows must bear the names of the sides, as ShowArrows and LateUpdate find
    // them by these too. The option is looked up on each click, because the options change as the
    // lair grows.
    for (RoomSide side : {RoomSide::North, RoomSide::East, RoomSide::South, RoomSide::West})
        _arrows->FindChild(NameOf(side))->GetComponent<UIButton>()->Clicked.Add(this, [this, side] {
            for (const RoguelikeExpansionOption& option : LairGrowth::Instance()->Options())
                if (option.Side == side)
                    return ChooseDirection(option);
        });
    _back->Clicked.Add(this, [this] { ShowArrows(); });
}

void RoguelikeExpansionUI::OnLairOpened()
{
    if (GameUIManager* hub = GameUIManager::Instance())
        hub->CloseTools();
    // The view has to be noted before ShowArrows, which moves the camera.
    if (const auto* view = GetObject().GetInParents<CameraManager>())
    {
        _place = view->RealPosition();
        _zoom = view->CurrentScale();
    }
    _words->SetActive(true);
    ShowOthers(false);
    ShowArrows();
}

void RoguelikeExpansionUI::OnPhaseChanged(BattleState state)
{
    // A battle that ends during the choice closes it with nothing built. The panels return at once
    // and the camera stays where it is.
    if (!IsOpen() || (state != BattleState::Won && state != BattleState::Lost))
        return;
    Close();
    ShowOthers(true);
}

void RoguelikeExpansionUI::ShowOthers(bool areShown) const
{
    constexpr std::string_view Covering[] = {
        "TrapSlotPanel", "CallWaveButton",   "RestoreButton",  "SacrificeButton", "TopPanel",
        "Panels/Waves",  "Panels/Objective", "Panels/Hero",    "Panels/Streak",   "Panels/Lesson",
        "Panels/Speech", "Panels/Enemies",   "TerrainCommands"};
    // The paths start at this panel's parent; one that isn't found is passed over.
    for (std::string_view path : Covering)
        if (Object* panel = GetObject().Parent()->FindChild(path))
            panel->SetActive(areShown);
}

// -------------------------------------------------------------------------------------- directions

void RoguelikeExpansionUI::ShowArrows()
{
    HidePreview();
    _option = nullptr;
    _task->SetText("@UI_Roguelike_ExpansionMessage");
    _panel->SetActive(false);
    _arrows->SetActive(true);
    const auto& options = LairGrowth::Instance()->Options();
    for (std::size_t i = 0; i < _arrows->ChildCount(); ++i)
    {
        Object& arrow = _arrows->Child(i);
        // An arrow shows if some option lies on its side, so sides without a doorway stay empty.
        arrow.SetActive(std::ranges::any_of(
            options, [&](const auto& option) { return NameOf(option.Side) == arrow.Name(); }));
    }
    // All of them, or that at the newest room if they lie too far apart.
    constexpr float Around = 3 * GameConstants::TileSize;
    Rect all;
    for (const RoguelikeExpansionOption& option : options)
    {
        const Vec2 place = PathfindingLibrary::CentreOf(option.Doorway);
        // The first doorway starts the area as a single point, so that the empty rectangle doesn't
        // take part in it.
        all = &option == &options[0] ? Rect{place, place} : all.Joined({place, place});
    }
    constexpr Vec2 MostSeen = {7.2f, 3.4f}; // units
    // Doorways 8 units apart, for example, exceed 7.2, and the view then settles on the first
    // option alone. The size is measured before the margin of three tiles is added.
    if (all.Size().X > MostSeen.X || all.Size().Y > MostSeen.Y)
        all = Rect::Around(PathfindingLibrary::CentreOf(options[0].Doorway), {});
    LookAt(all.Grown(Around), -0.05f);
}

void RoguelikeExpansionUI::LateUpdate()
{
    const auto* view = GetObject().GetInParents<CameraManager>();
    if (!view || !_arrows->IsSelfActive() || !LairGrowth::Instance())
        return;
    // One whose doorway is out of sight stands at the edge and shows the way, beside others.
    constexpr Vec2 Size = {0.4f, 0.4f}; // units, of an arrow
    constexpr float Step = 0.05f;
    const float middle = view->FieldToInterface(view->RealPosition()).X;
    std::vector<Rect> taken;
    for (const RoguelikeExpansionOption& option : LairGrowth::Instance()->Options())
    {
        // The arrow belongs one cell beyond the doorway, where the room would begin. It is worked
        // out each frame, since the arrows are part of the interface and the field moves beneath
        // them.
        Rect arrow = Rect::Around(view->FieldToInterface(PathfindingLibrary::CentreOf(
                                      option.Doorway + StepOf(option.Side))),
                                  Size);
        arrow = arrow.Moved(view->WayIntoView(arrow));
        // The direction is fixed before the loop, so an arrow keeps moving one way until it is
        // past those in its path. Two on the same spot end up about eight steps of 0.05 apart, the
        // width of an arrow.
        const Vec2 inwards = {arrow.Centre().X < middle ? Step : -Step, 0};
        while (std::ranges::any_of(taken, [&](const Rect& one) { return one.Meets(arrow); }))
            arrow = arrow.Moved(inwards);
        // Earlier options keep their place and later ones make way for them.
        taken.push_back(arrow);
        _arrows->FindChild(NameOf(option.Side))->GetTransform().SetPosition(arrow.Centre());
    }
}

// ------------------------------------------------------------------------------------------- rooms

void RoguelikeExpansionUI::ChooseDirection(const RoguelikeExpansionOption& option)
{
    _option = &option;
    _task->SetText("@UI_Roguelike_ExpansionRoom");
    _arrows->SetActive(false);
    _panel->SetActive(true);
    // With a single direction there is nothing else to go back to.
    _back->GetObject().SetActive(LairGrowth::Instance()->Options().size() > 1);
    // The rows are filled from the plain indices 0, 1, 2, which the handlers keep; the player
    // reads them as 1, 2, 3.
    std::vector<std::size_t> numbers(option.Candidates.size());
    for (std::size_t i = 0; i < numbers.size(); ++i)
        numbers[i] = i;
    _rooms->Fill<UIButton>(numbers, [this](UIButton& button, std::size_t room) {
        button.SetText(std::to_string(room + 1));
        button.Clicked.Set(this, [this, room] { ChooseRoom(room); });
        button.HoverBegan.Set(this, [this, room] { Preview(room); });
    });
    // ChooseRoom measures its short wait from here, not from the latest preview.
    _openedAt = Time::Real.Now;
    Preview(0);
}

void RoguelikeExpansionUI::Preview(std::size_t number)
{
    static constexpr Color OfRoom = {0.66f, 0.8f, 1, 1}, OfEntrance = {1, 0.5f, 0.45f, 1};
    if (!_option)
        return;
    _shown = number;
    // Each row is set anew, so the one chosen before loses its golden look.
    for (std::size_t i = 0; i < _option->Candidates.size(); ++i)
        _rooms->Row<UIButton>(static_cast<int>(i)).LookLike(i == number ? *_golden : *_plain);
    const LairGrowth& lair = *LairGrowth::Instance();
    const LairGrowth::Candidate& room = _option->Candidates[number];
    if (FieldScenery* scenery = Scenery())
        scenery->ShowPlan(
            lair.Draw(room),
            [&room](Cell cell) {
                // The entrance is asked first, so a cell that lies in both gets the colour of the
                // entrance.
                return room.Entrance.Contains(cell) ? OfEntrance
                       : room.Room.Contains(cell)   ? OfRoom
                                                    : Color{};
            },
            [&room](Cell cell) { return room.Room.Contains(cell); });

    const auto [now, then, idle] = lair.Foresee(room);
    // None, one and several have texts of their own; with 3 idle traps the last is taken, and the
    // prefix below is that for any number but zero.
    const char* traps = idle == 0   ? "@UI_Roguelike_NoIdleTraps"
                        : idle == 1 ? "@UI_Roguelike_OneIdleTrap"
                                    : "@UI_Roguelike_IdleTraps";
    _prospect->SetText(TextManager::Format("@UI_Roguelike_Prospect", now, then) + "  " +
                       (idle == 0 ? "^C9FE56EFF" : "^CFF9384FF") +
                       TextManager::Format(traps, idle));
    LookAt(AreaOf(room.Room).Joined(AreaOf(room.Entrance)).Grown(GameConstants::TileSize), 0.35f);
}

void RoguelikeExpansionUI::ChooseRoom(std::size_t number)
{
    constexpr double UntilSeen = 0.4; // seconds
    if (!_option)
        return;
    // Keys need two presses: after opening, room 0 is shown, so the key for the second room
    // previews it and the same key again takes it. A mouse has previewed the room by hovering, so
    // one click will do.
    if (number != _shown) // a key can't point before it is pressed
        return Preview(number);
    if (Time::Real.Now - _openedAt < UntilSeen) // who pressed twice meant the arrow
        return;
    // The plan goes before the real room is built in its place.
    HidePreview();
    LairGrowth& lair = *LairGrowth::Instance();
    // If the room couldn't be built and the lair is still open, the same direction is offered
    // afresh, with the first room shown and the wait begun again. In the other cases the choice is
    // over.
    if (!lair.Choose(_option->Candidates[number]) && lair.IsOpen())
        return ChooseDirection(*_option);
    Close();
    StartRoutine(Coroutine_ComeBack());
}

void RoguelikeExpansionUI::Close()
{
    HidePreview();
    _option = nullptr;
    // The other panels stay hidden here, so the new room can be seen before they return.
    for (Object* part : {_words.Get(), _arrows.Get(), _panel.Get()})
        part->SetActive(false);
}

Routine RoguelikeExpansionUI::Coroutine_ComeBack()
{
    constexpr float ToSee = 1.2f, Duration = 0.5f; // seconds
    // The wait is in real time, so neither a pause nor the battle's speed changes it.
    co_await RealSeconds(ToSee);
    ShowOthers(true);
    UIPointer::Rest(); // nobody has pointed at the trap that comes up below
    auto* view = GetObject().GetInParents<CameraManager>();
    if (view && !Battle::Ask(&BattleScreen::IsPlayerBuilding)) // who builds there already stays
        view->FocusPointWithZoom(_place, _zoom, Duration);
}

void RoguelikeExpansionUI::HidePreview() const
{
    if (FieldScenery* scenery = Scenery())
        scenery->HidePlan();
}

// As near as it fits in between the words and the buttons.
void RoguelikeExpansionUI::LookAt(const Rect& area, float toTop) const
{
    constexpr Vec2 Free = {6.2f, 2.3f};                 // units of the screen
    constexpr float Farthest = 0.45f, Duration = 0.35f; // the latter in seconds
    auto* view = GetObject().GetInParents<CameraManager>();
    if (!view)
        return;
    // The room to come lies outside the lair as it is, so the camera's area has to be widened
    // before it is sent there.
    view->SetArea(LairGrowth::Instance()->Area().Joined(area)); // rock so far
    // The tighter direction decides: an area of 4 by 3 gives 1.55 and 0.77, so 0.77. One 20 wide
    // would give 0.31 and is held at 0.45, so its ends may be cut off; small ones are not enlarged
    // beyond 1.
    const float scale =
        std::clamp(std::min(Free.X / area.Size().X, Free.Y / area.Size().Y), Farthest, 1.0f);
    // toTop is in screen units, hence the division: 0.35 at scale 0.5 puts the camera 0.7 field
    // units lower, which moves the area up on the screen.
    view->FocusPointWithZoom(area.Centre() - Vec2{0, toTop / scale}, scale, Duration);
}

// ------------------------------------------------------------------------------------------- keys

bool RoguelikeExpansionUI::TryHandleBack()
{
    if (!IsOpen() || !_option)
        return false; // there is nothing to take back: the menu opens
    ShowArrows();
    return true;
}

bool RoguelikeExpansionUI::TakeCommand(const GameInputManager::Command& command)
{
    if (!IsOpen())
        return false;
    switch (command.What)
    {
    case BattleCommand::ExitGame:
    case BattleCommand::Menu:
    case BattleCommand::Pause:
    case BattleCommand::GameSpeed:
    case BattleCommand::ToggleZoom:
        // These pass through to whoever handles them otherwise, even during the choice.
        return false;
    case BattleCommand::Trap: // the same keys as for the belt
        // A negative index turns into a huge number and fails the comparison. The key is used up
        // even when there is no such room or the arrows are still showing.
        if (const auto room = static_cast<std::size_t>(command.Index);
            _option && room < _option->Candidates.size())
            ChooseRoom(room);
        return true;
    default:
        return true;
    }
}
