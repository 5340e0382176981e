/*
 * Lays out a stone for each rune, passes clicks, wheel and pointing on as events, and plays a
 * scene when a rune is new. It changes no levels itself: Refresh shows what a RuneChoice holds.
 * Open has to come first, as it finds the news on which Refresh and ShowNews depend. While the
 * scene runs, _isSeen is the player's sign to hurry, set by GoOn and read by the waiting routines.
 * At the end NewsShown is raised; on a board that was new, the lines between the stones appear
 * with the next Refresh.
 */
#include "meta/runes/RuneBoard.h"

#include "battle/effects/EffectManager.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/DifficultyData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPanel.h"
#include "meta/runes/RuneChoice.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/panels/news/UIImpact.h"
#include "ui/framework/widgets/UILinks.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/texts/StatTexts.h"

// Red while it is chosen.
class RuneStone : public UISlot
{
public:
    void Show(DifficultyType rune, const RuneChoice& choice)
    {
        const int level = choice.LevelOf(rune), highest = RuneChoice::HighestLevelOf(rune);
        const bool isKnown = RuneChoice::IsKnown(rune);
        SetFace(SerializedSprite(level > 0 ? "UI/round_red"
                                 : isKnown ? "UI/round_stone"
                                           : "UI/round_off"));
        SetLocked(!isKnown);
        SetDim(isKnown && !choice.MayChange(rune));
        SetCount(level > 0 && highest > 1 ? Format("{0}/{1}", level, highest) : std::string());
        _glow->SetActive(level > 0);
        _flag->SetActive(isKnown && choice.IsWanted(rune));
        // The old level is replaced and compared in one go, so a stone jumps when its level
        // changes, not at every Refresh. The size peaks halfway at 1 + 0.5 * 0.25 = 1.125 and ends
        // at 1.
        if (std::exchange(_level, level) != level)
            Animate(0.15f, true, [this](float share) { // a little jump
                GetTransform().SetLocalScale(1 + 0.5f * share * (1 - share));
            });
    }

    static void Describe(Fields& field);

private:
    Ref<Object> _glow, _flag; // a mission asks for it
    int _level = 0;
};

COMPONENT(RuneStone, UISlot, _glow, _flag);
COMPONENT(RuneBoard, Component, _frame, _links, _veil, _newRune, _newPicture, _newWords, _newName,
          _newText);

namespace
{
using enum DifficultyType;
using GameConstants::AllRunes, GameConstants::SmallBoxRunes;

// Base pixels
constexpr Vec2 SmallSize = {150, 150}, LargeSize = {296, 296};
constexpr float Step = 56; // from one rune to the next

// On the large board, in steps from its middle; in the order of the runes.
constexpr std::array<Vec2, AllRunes.size()> Places = {{{-2, 2},
                                                       {0, 2},
                                                       {-1, 1},
                                                       {0, 1},
                                                       {1, 1},
                                                       {-2, 0},
                                                       {-1, 0},
                                                       {0, 0},
                                                       {1, 0},
                                                       {2, 0},
                                                       {-1, -1},
                                                       {0, -1},
                                                       {1, -1},
                                                       {0, -2},
                                                       {2, -2}}};

constexpr std::pair<DifficultyType, DifficultyType> Lines[] = {
    {Fort, Blood},    {Fort, Veil},     {Fort, Swarm},   {Blood, Veil},  {Veil, Swarm},
    {Blood, Scythe},  {Blood, Chase},   {Veil, Enigma},  {Swarm, Helm},  {Swarm, Vine},
    {Scythe, Chase},  {Chase, Enigma},  {Enigma, Helm},  {Helm, Vine},   {Scythe, Nil},
    {Chase, Nil},     {Enigma, Temper}, {Helm, Anchor},  {Vine, Anchor}, {Nil, Temper},
    {Temper, Anchor}, {Nil, Shell},     {Temper, Shell}, {Anchor, Shell}};

bool IsSmall(DifficultyType rune) { return Contains(SmallBoxRunes, rune); }

Vec2 PlaceOf(DifficultyType rune, bool isLarge)
{
    // On the small board the runes 0 to 3 make a square: (-0.5, 0.5), (0.5, 0.5), (-0.5, -0.5) and
    // (0.5, -0.5) steps, so 28 base pixels from the middle each way. A rune that doesn't belong
    // there keeps the default place; LayOut hides its stone.
    Vec2 place;
    if (isLarge)
        place =
            Places[static_cast<std::size_t>(std::ranges::find(AllRunes, rune) - AllRunes.begin())];
    else if (const auto at = std::ranges::find(SmallBoxRunes, rune) - SmallBoxRunes.begin();
             IsSmall(rune))
        place = {static_cast<float>(at % 2) - 0.5f, 0.5f - static_cast<float>(at / 2)};
    return place * Step / PixelsPerUnit;
}

Vec2 Between(Vec2 from, Vec2 by, Vec2 to, float share)
{
    // A quadratic Bézier curve, which by only pulls towards itself. At share 0.5 the point is a
    // quarter from, half by and a quarter to.
    return Lerp(Lerp(from, by, share), Lerp(by, to, share), share);
}
} // namespace

void RuneBoard::Awake()
{
    // Noted before anything shakes the window; Open returns to it.
    _rest = GetObject().Parent()->GetTransform().LocalPosition();
    for (const DifficultyType rune : AllRunes)
    {
        auto* stone = Spawn<RuneStone>("RuneStone", GetObject());
        stone->GetObject().SetName(std::string(NameOf(rune)));
        stone->SetIcon(SerializedSprite("UI/" + DataManager::GetDifficultyData(rune)->Sigil));
        stone->Clicked.Add(this, [this, rune] { Raised.Raise(rune); });
        stone->SecondClicked.Add(this, [this, rune] { Lowered.Raise(rune); });
        stone->HoverBegan.Add(this, [this, rune] { PointedAt.Raise(rune); });
        stone->Wheeled.Add(this, [this, rune](float notches) {
            notches > 0 ? Raised.Raise(rune) : Lowered.Raise(rune);
        });
        _stones.push_back(stone);
    }
    _veil->GetInChildren<UIItem>(Object::Whose::All)->Clicked.Add(this, [this] { GoOn(); });
}

RuneStone& RuneBoard::StoneOf(DifficultyType rune) const
{
    // Only for runes in AllRunes, and after Awake has filled _stones in that order. Count would
    // reach beyond the end, so _unlocked must be checked before it is passed in.
    return *_stones[static_cast<std::size_t>(std::ranges::find(AllRunes, rune) - AllRunes.begin())];
}

// ------------------------------------------------------------------------------------ how it lies

void RuneBoard::Open()
{
    // What FindNews finds decides the layout. A large board that is still new is held back: the
    // small one lies there until ShowNews brings it. The new stone is hidden after LayOut, which
    // would switch it on again.
    FindNews();
    GetObject().Parent()->GetTransform().SetLocalPosition(_rest);
    _veil->SetActive(false);
    _newRune->SetActive(false);
    LayOut(_isLarge && !_isLargeNew);
    if (_unlocked != Count)
        StoneOf(_unlocked).GetObject().SetActive(false);
}

// The last one that was unlocked is shown alone; whatever else is new lies there.
void RuneBoard::FindNews()
{
    UserGameProfile& game = UserProfile::Instance()->Game;
    _isLarge = false;
    bool wasLarge = false;
    _unlocked = Count;
    for (const DifficultyType rune : AllRunes)
    {
        // Asked before the rune is marked below, or nothing would ever be new.
        const bool isOld = game.HasDifficultyRuneHistory(rune);
        if (!RuneChoice::IsKnown(rune))
            continue;
        _isLarge |= !IsSmall(rune);
        wasLarge |= !IsSmall(rune) && isOld;
        if (!isOld)
            _unlocked = rune;
        // Marked at once and not after the scene, so news that is cut off isn't told a second
        // time.
        game.SetDifficultyRuneHistory(rune);
    }
    // If the small runes are old and two large ones are new, _isLarge is true, wasLarge is false,
    // and _unlocked is the one that comes later in AllRunes. A new large board thus implies a rune
    // in _unlocked, on which Coroutine_BringLargeBoard relies.
    _isLargeNew = _isLarge && !wasLarge;
    if (_unlocked != Count)
        UserProfile::Instance()->Save();
}

void RuneBoard::LayOut(bool isLarge)
{
    _frame->SetSize(isLarge ? LargeSize : SmallSize);
    // Coroutine_BringLargeBoard changes the frame's alpha and scale and may be cut off in between,
    // so colour and scale are set anew.
    _frame->SetColor({});
    _frame->GetTransform().SetLocalScale(1);
    for (const DifficultyType rune : AllRunes)
    {
        Object& stone = StoneOf(rune).GetObject();
        stone.SetActive(isLarge || IsSmall(rune));
        stone.GetTransform().SetLocalPosition(PlaceOf(rune, isLarge));
        stone.GetTransform().SetLocalScale(1);
    }
}

void RuneBoard::Refresh(const RuneChoice& choice)
{
    for (const DifficultyType rune : AllRunes)
        StoneOf(rune).Show(rune, choice);
    // The lines belong to the large board and wait until it has come; before that _links gets an
    // empty list. Each line is told whether both its runes are chosen.
    std::vector<UILinks::Link> links;
    for (const auto& [from, to] : Lines)
        if (_isLarge && !_isLargeNew)
            links.push_back({StoneOf(from).GetObject(), StoneOf(to).GetObject(),
                             choice.LevelOf(from) > 0 && choice.LevelOf(to) > 0});
    _links->Show(links);
}

// ------------------------------------------------------------------------------------ what is new

void RuneBoard::ShowNews()
{
    if (_unlocked != Count)
        _showing = StartRoutine(Coroutine_ShowNews());
}

// Should it end too early, because somebody has hidden the window, Open lays all out anew.
Routine RuneBoard::Coroutine_ShowNews()
{
    _veil->SetActive(true);
    _veil->GetComponent<UIPanel>()->Focus(_veil->GetInChildren<UIItem>());
    if (_isLargeNew)
        co_await Coroutine_BringLargeBoard();
    // The large board has to lie there first, because the new rune flies to its stone's place on
    // it.
    co_await Coroutine_ShowNewRune();
    _veil->SetActive(false);
    // Cleared before NewsShown, so that a Refresh in answer to it draws the lines.
    _isLargeNew = false;
    _unlocked = Count;
    LayOut(_isLarge);
    NewsShown.Raise();
}

Wait RuneBoard::Rest(double seconds) const // or until the player has seen enough
{
    // The end is reckoned once, when Rest is called. With _isSeen already set there is no wait, so
    // one click shortens the later rests as well.
    return Until(
        [this, end = Time::Real.Now + seconds] { return _isSeen || Time::Real.Now >= end; });
}

// The small one can't hold them all: its runes tremble, leap out and hover until the large one has
// come down.
Routine RuneBoard::Coroutine_BringLargeBoard()
{
    // These times must fit those in Coroutine_Move. With four flights the board starts to come
    // after about 4 * 0.3 + 2.7 = 3.9 seconds and is there at 4.3. The first rune begins to land
    // at 1 + 0.5 + 2.7 = 4.2 and touches down at 5.2, when the board already lies below it.
    constexpr double Apart = 0.3, Hovering = 2.7; // seconds
    constexpr float Coming = 0.4f, Far = 1.8f;
    _isSeen = false;
    Sound::Play("consumableunlock");
    std::vector<Running> flights;
    for (const DifficultyType rune : SmallBoxRunes)
        if (rune != _unlocked && RuneChoice::IsKnown(rune))
        {
            flights.push_back(StartRoutine(Coroutine_Move(&StoneOf(rune), PlaceOf(rune, true))));
            co_await Rest(Apart);
        }
        else
            StoneOf(rune).GetObject().SetActive(false);
    co_await Rest(Hovering);

    Sound::Play("swoosh", 1, 0.7f);
    _frame->SetSize(LargeSize);
    for (Passage way(Time::Real, Coming); way.GoesOn(); co_await NextFrame())
    {
        _frame->GetTransform().SetLocalScale(Lerp(Far, 1.f, way));
        _frame->SetAlpha(way);
    }
    Sound::Play("loadingdoorclash");
    // After the player's sign the remaining runes no longer fall one by one; LayOut below shows
    // them together.
    for (const DifficultyType rune : AllRunes)
        if (!_isSeen && rune != _unlocked && !IsSmall(rune) && RuneChoice::IsKnown(rune))
        {
            StoneOf(rune).GetTransform().SetLocalPosition(PlaceOf(rune, true));
            co_await UIImpact::Coroutine_Land(*this, &StoneOf(rune).GetObject(),
                                              GetObject().Parent(), _rest, {});
        }
    // The flights still move their stones, so LayOut has to wait for them, or they would carry the
    // stones off again. It also switches the new stone on, which is therefore hidden once more.
    for (const Running flight : flights)
        co_await Ended(flight);
    LayOut(true);
    StoneOf(_unlocked).GetObject().SetActive(false);
}

Routine RuneBoard::Coroutine_Move(Ref<RuneStone> stone, Vec2 home)
{
    constexpr float Trembling = 1, Leaping = 0.5f, Hovering = 2.7f, Landing = 1; // seconds
    constexpr float Far = 4, Large = 1.5f;
    Transform& place = stone->GetTransform();
    // The board's middle is the origin, so four times the place leads straight outwards: from
    // (-0.5, 0.5) steps to (-2, 2).
    const Vec2 start = place.LocalPosition(), away = start * Far;
    const auto sway = [](float size, float speed) {
        const auto at = static_cast<float>(Time::Real.Now) * speed;
        return Vec2{std::sin(at), std::cos(at * 1.3f)} * size;
    };
    for (Passage way(Time::Real, Trembling); !_isSeen && way.GoesOn(); co_await NextFrame())
        place.SetLocalPosition(start + sway(0.02f * way, 60));
    Sound::Play("rune_hover_in", 1, 0.8f);
    for (Passage way(Time::Real, Leaping); !_isSeen && way.GoesOn(); co_await NextFrame())
    {
        place.SetLocalPosition(Lerp(start, away, EaseOutTwice(way)));
        place.SetLocalScale(Lerp(1.f, Large, way));
    }
    // The swaying grows from zero and is full after half the time, so the stone doesn't jerk when
    // the leap ends.
    for (Passage way(Time::Real, Hovering); !_isSeen && way.GoesOn(); co_await NextFrame())
        place.SetLocalPosition(away + sway(0.05f * std::min(2 * way, 1.f), 2));
    const Vec2 from = place.LocalPosition(), by = from + Looks::Random().Direction() * 2;
    for (Passage way(Time::Real, Landing); !_isSeen && way.GoesOn(); co_await NextFrame())
    {
        // The cube makes it fall faster and faster: after half the time it has an eighth of the
        // curve behind it.
        place.SetLocalPosition(Between(from, by, home, way * way * way));
        place.SetLocalScale(Lerp(Large, 1.f, way));
    }
    // When _isSeen cuts the loops short, the stone settles wherever it is, in whatever size;
    // LayOut(true) then brings it home.
    Settle(place);
}

void RuneBoard::Settle(const Transform& place)
{
    EffectManager::SpawnUISmoke(place.Position(), {.Count = 11, .Speed = 0.7f, .Spread = 0.24f},
                                231, 0.6f);
    Sound::Play("boulder_smash", 0.5f, 1.2f);
    // Not awaited, so shakes may overlap when runes land soon after each other. Each is given
    // _rest and not the window's present place, from which it would drift.
    StartRoutine(UIImpact::Coroutine_Shake(*this, GetObject().Parent(), _rest, 0.02f));
}

// Large and by name, until the player has read it; then it flies to its place.
Routine RuneBoard::Coroutine_ShowNewRune()
{
    constexpr float Coming = 0.2f, Flying = 0.7f, Large = 2;
    const DifficultyData& rune = *DataManager::GetDifficultyData(_unlocked);
    _newPicture->SetSprite(SerializedSprite("UI/" + rune.Sigil));
    _newName->SetText(TextManager::GetText(rune.Name()));
    _newText->SetText(StatTexts::GetDifficultyRuneDesc(rune, 1));
    _newRune->SetActive(true);
    _newWords->SetActive(true);
    Transform& place = _newRune->GetTransform();
    place.SetPosition(_newWords->FindChild("Rays")->GetTransform().Position());
    Sound::Play("card_reward");
    for (Passage way(Time::Real, Coming); way.GoesOn(); co_await NextFrame())
        place.SetLocalScale(Large * EaseOut(way));
    // Set back only now: neither the click that hurried the large board nor one during the
    // appearance counts as having read. There is no time limit here.
    _isSeen = false;
    co_await Until([this] { return _isSeen; });

    Sound::Play("rune_select");
    _newWords->SetActive(false);
    // The stone is still hidden, but LayOut has already given it its place.
    const Vec2 from = place.Position(), to = StoneOf(_unlocked).GetTransform().Position();
    for (Passage way(Time::Real, Flying); way.GoesOn(); co_await NextFrame())
    {
        place.SetPosition(Between(from, from + Vec2{0, 1}, to, way * way));
        place.SetLocalScale(Lerp(Large, 1.f, way));
    }
    _newRune->SetActive(false);
    StoneOf(_unlocked).GetObject().SetActive(true);
    Sound::Play("UI_GemImpact");
    Sound::Play("UI_Achievement");
    Settle(StoneOf(_unlocked).GetTransform());
}
