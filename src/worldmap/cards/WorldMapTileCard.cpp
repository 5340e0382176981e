/*
 * Draws one card of the map and moves it. Init takes the item, ShowFace turns it into pictures and
 * texts, and ApplyLook shows or hides parts and lays them out for the current look. Whoever holds
 * the card calls BelongTo with a home for the pointer's area and a slot to be seen in; LateUpdate
 * then draws the body there, by a flight if FlyFrom has begun one, else by springs. DiveTo takes
 * the card out of all this and ends with its destruction.
 */
#include "worldmap/cards/WorldMapTileCard.h"

#include "battle/effects/EffectManager.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/world/WorldMapTileData.h"
#include "engine/core/Missing.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/math/Noise.h"
#include "engine/render/SortingGroup.h"
#include "engine/render/TextureRenderer.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIPointer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/widgets/LongNames.h"
#include "ui/tooltips/StageBriefing.h"
#include "ui/tooltips/TrapPortrait.h"

COMPONENT(WorldMapTileCard, UIItem, _body, _brief, _words, _face, _area, _group, _frame, _picture,
          _plan, _sign, _ground, _outline, _stack, _expiry, _title, _board, _does, _text, _kind,
          _facts, _price, _count, _daysLeft);

void WorldMapTileCard::Init(const WorldMapCard& card)
{
    _item = card;
    // Which of several pictures it has is chosen once, and goes with it.
    const auto* land = DataManager::GetWorldMapTileData(card->TileType);
    // An index below 0 means that none is chosen yet. It is written into the item behind the
    // handle, so another Init with the same item keeps it.
    if (land && card->CardArtIndex < 0 && !land->CardArt.empty())
        card->CardArtIndex = Looks::Random().Next(int(land->CardArt.size()));
    // Ends in ApplyLook, so the card is laid out even if its look is Brief already and SetLook
    // below has nothing to do.
    ShowFace();
    SetLook(Look::Brief);
    SetCount(1);
    SetOutlined(false);
}

// Login days are counted from 1 to 28, and then anew; a card may last beyond that.
static int DaysLeft(int expiry)
{
    constexpr int Round = 28, LastDaysOfGifts = 26;
    const int day = UserProfile::Instance()->Game.DailyBonusCurrentDay;
    // An expiry above 28 lies in the next round. On day 27, 30 means 30 - 27 = 3 days; on day 1
    // the count has begun anew, so 30 becomes 2 and 1 day is left. It never tells less than 1.
    return std::max(1, (expiry > Round && day < LastDaysOfGifts ? expiry - Round : expiry) - day);
}

// Long texts are set smaller, until all of it stands on the paper. False: it doesn't.
bool WorldMapTileCard::Write(const std::string& text, float room)
{
    // The sizes tried are about 6.7, 6.23, 5.79 and 5.39; the next would be below the least, 5.36.
    // If none fits, the text stays at the last one.
    constexpr float Size = 6.7f, Least = 0.8f * Size, Line = 1.22f; // base pixels; of the size
    _text->SetText(text);
    for (float size = Size; size >= Least; size *= 0.93f)
    {
        _text->ChangeStyle().Size = size;
        _text->ChangeStyle().Line = size * Line;
        // The text runs downward from its origin, so its lower edge, negated, is the height it
        // takes.
        if (-_text->LocalBounds().Min.Y <= room)
            return true;
    }
    return false;
}

void WorldMapTileCard::ShowFace()
{
    // Kept, since each change of look has to fit the words anew.
    _tells = CardFace::Of(*_item);
    const CardFace& face = _tells;
    _picture->SetSprite(face.Picture);
    if (face.Machine != TrapType::Count)
        _picture->GetObject().GetComponent<TrapPortrait>()->Show(face.Machine);
    _sign->SetSprite(face.Sign);
    _does->SetText(face.Does);
    // Has to come before ApplyLook, which asks the title for its number of lines.
    WriteTitle(face.Title);
    _kind->SetText(face.Kind);
    _ground->SetSprite(face.Ground);
    _price->SetText(face.Price);
    // 0 stands for a card that doesn't expire.
    const int expiry = _item->ExpiresOnLoginDay;
    _expiry->SetActive(expiry > 0);
    if (expiry > 0)
        _daysLeft->SetText(TextManager::Count("@DailyBonus_ExpiryDays", DaysLeft(expiry)));
    ApplyLook(); // there may be a sign now
}

// A name of two lines stands on a higher board.
void WorldMapTileCard::WriteTitle(const std::string& title)
{
    // The name comes back unchanged if it fits, so any difference means two lines.
    const std::string parted = PartLongName(*_title, title);
    _title->SetText(parted);
    _board->SetActive(parted != title);
}

void WorldMapTileCard::SetLook(Look look)
{
    // The same look again costs nothing; otherwise all texts would be measured anew.
    if (std::exchange(_look, look) != look)
        ApplyLook();
}

void WorldMapTileCard::ApplyLook()
{
    const Look look = _look;
    // A card without a sign would be blank in brief, so it shows its text instead.
    const bool isBrief = look == Look::Brief && _sign->GetSprite().IsNonEmpty();
    _face->SetActive(look != Look::Covered);
    _brief->SetActive(isBrief);
    _text->GetObject().SetActive(!isBrief);
    _words->SetActive(look == Look::Told);
    ShowPlan(look == Look::Told);
    MakeRoomForWords(look == Look::Told);
}

// What is told needs most of the paper. The picture gets what remains.
void WorldMapTileCard::MakeRoomForWords(bool isTold)
{
    constexpr float Raised = 0.15f, Words = 0.26f; // units; above the paper's rule
    constexpr float Size = 0.9f, Room = 0.23f;     // of a picture; units
    constexpr float OfMachine = 0.72f;             // which moves, and is now larger, now smaller
    constexpr float Higher = 0.06f;                // is the board of a long name
    // For words that are told, the contents move up by 0.15, which gives the text 0.26 + 0.15 =
    // 0.41 units.
    const float raised = isTold ? Raised : 0, height = _picture->LocalBounds().Size().Y;
    const float taken = _title->Layout().LineCount() > 1 ? Higher : 0;
    // The higher board takes 0.06 of the 0.23 units for the picture, so about 0.74 of them are
    // left.
    const float left = (Room - taken) / Room;
    // The flavor is the first to go: it is tried together with the text, and if both don't fit,
    // the text is written again alone.
    const bool tellsAll = !_tells.Flavor.empty() &&
                          Write(_tells.Text + "\n^C7A6245FF" + _tells.Flavor, Words + raised);
    // Asks for isTold last, because Write has to set the text in every look, while lack of room is
    // noted just for the told one.
    if (!tellsAll && !Write(_tells.Text, Words + raised) && isTold)
        Missing::Note("room for", _tells.Text);
    _frame->SetSprite((isTold ? "UI/card-told_" : "UI/card_") + std::string(_tells.Rarity));
    _title->GetTransform().SetLocalPosition({0, -0.04f + raised + taken / 2});
    _text->GetTransform().SetLocalPosition({0, -0.125f + raised});
    _picture->GetTransform().SetLocalPosition({0, 0.21f + (raised + taken) / 2});
    _plan->GetTransform().SetLocalPosition({0, 0.29f + taken / 2});
    _plan->GetTransform().SetLocalScale(left);
    _facts->GetTransform().SetLocalPosition({0, taken});
    _expiry->GetTransform().SetLocalPosition({0, 0.08f + raised + taken});
    // Without a height there is nothing to divide by, so the plain size is used. A told picture
    // 0.5 units high under a short name gets 0.23 / 0.5 = 0.46.
    _picture->GetTransform().SetLocalScale(!isTold || height <= 0 ? Size
                                           : _tells.Machine != TrapType::Count
                                               ? OfMachine * left
                                               : std::min(Size, Room * left / height));
}

// Its level is read once, when somebody wants to know.
void WorldMapTileCard::ShowPlan(bool isShown)
{
    constexpr Vec2 Room = {0.54f, 0.22f}; // units
    const StageData* stage = DataManager::GetStageData(_item->StageUniqueID);
    // The plan is made when first told and then kept as the texture, so showing it again reads
    // nothing.
    if (isShown && stage && !_plan->GetTexture())
    {
        const auto plan = StageBriefing(*stage).Picture();
        const Vec2 size = plan->Size();
        _plan->SetTexture(plan);
        // The tighter side decides, so the proportions stay: 108 by 88 becomes 0.27 by 0.22.
        _plan->SetSize(size * std::min(Room.X / size.X, Room.Y / size.Y));
    }
    // Plan and picture share one place, so just one of them is active.
    _plan->GetObject().SetActive(isShown && stage);
    _picture->GetObject().SetActive(!isShown || !stage);
}

void WorldMapTileCard::SetOrder(int order)
{
    if (_group->Order() != order)
        _group->SetOrder(order);
}

void WorldMapTileCard::SetCount(int count)
{
    // Set to the new count even when returning, which changes nothing as both are equal.
    if (std::exchange(_shownCount, count) == count)
        return;
    _stack->SetActive(count > 1);
    if (count > 1)
        _count->SetText("×" + std::to_string(count));
}

void WorldMapTileCard::SetOutlined(bool isOutlined, std::string_view by)
{
    // Remembered apart from the focus, so this outline comes back when the focus has moved on.
    _outlinedBy = isOutlined ? by : "";
    ShowOutline();
}

// Where the keys are is always seen.
void WorldMapTileCard::ShowOutline()
{
    const std::string_view by = IsOver() && UIPointer::IsResting() ? "UI/focus" : _outlinedBy;
    _outline->GetObject().SetActive(!by.empty());
    if (!by.empty())
        _outline->SetSprite(by);
}

// Seconds, which LateUpdate counts down. As the width goes by their square, it starts at 0.3 ×
// 0.49, about 0.15 units, and dies away softly.
void WorldMapTileCard::Shake() { _shaking = 0.7f; }

// -------------------------------------------------------------------------------------- its ways

// The area of a lifted card reaches up to its upper edge, where no other card lies. One that is
// held leaves the map free.
void WorldMapTileCard::BelongTo(const Slot& home, const Slot& seen, bool isHeld)
{
    if (_home != home || _wanted != seen)
    {
        // How much higher the upper edge is seen than at home, from moving up and from growing
        // about the middle.
        const float raised = seen.Place.Y - home.Place.Y + Size.Y / 2 * (seen.Size - home.Size);
        Rect area = Rect::Around({}, Size * home.Size);
        if (!isHeld)
            area.Max.Y += std::max(raised, 0.f);
        _area->SetArea(area);
        // The area stays at home, whatever the body does; if it went along, a card that rises
        // could slip from under the pointer and fall back again.
        _area->GetTransform().SetLocalPosition(home.Place);
        _area->GetTransform().SetLocalRotation(home.Angle);
    }
    _home = home;
    _wanted = seen;
    // Checked at every call, not just when the slots change, so the area returns after a flight
    // has ended.
    _area->GetObject().SetActive(_look != Look::Covered && !_flight && !_isGoing);
}

void WorldMapTileCard::FlyFrom(const Slot& slot, float seconds, float height)
{
    // The target isn't stored: LateUpdate reads _wanted in each frame, so a place that moves
    // meanwhile is still met.
    _flight = {slot, seconds, height};
    _area->GetObject().SetActive(false); // it flies above windows, which are meant by a press
    Place(slot);
}

Running WorldMapTileCard::DiveTo(Vec2 place, float seconds, float size)
{
    // Keeps LateUpdate away from the body, which the routine moves from now on, and BelongTo from
    // switching the area on again.
    _isGoing = true;
    SetCount(1);
    _area->GetObject().SetActive(false);
    return StartRoutine(Coroutine_Dive(place, seconds, size));
}

// Its way ends with the hand, and so does a card that was leaving it.
void WorldMapTileCard::OnDisable()
{
    UIItem::OnDisable();
    if (_isGoing)
        GetObject().Destroy();
}

Routine WorldMapTileCard::Coroutine_Dive(Vec2 place, float seconds, float size)
{
    // Starts from where the springs have it now, so a card can dive in the middle of a movement.
    const Slot from = Seen();
    for (Passage way(Time::Real, seconds); way.GoesOn(); co_await NextFrame())
    {
        // At half the time it has covered a quarter of the way.
        const float share = way * way; // faster and faster
        Place({Lerp(from.Place, place, share), Lerp(from.Angle, 0, share),
               Lerp(from.Size, size, share)});
    }
    if (size > 1) // its magic is spent
    {
        constexpr Color Gold = Color::FromBytes(0xFFE6A6FF);
        const Vec2 middle = _body->GetTransform().Position();
        EffectManager::SpawnUISmoke(middle, {.Count = 18, .Speed = 1.2f, .Spread = 0.45f}, 300,
                                    1.6f);
        EffectManager::SpawnUIStars(middle, {.Count = 36, .Speed = 2.4f, .Spread = 0.4f}, Gold);
    }
    GetObject().Destroy();
}

void WorldMapTileCard::Place(const Slot& slot)
{
    // The springs are set along with the body and lose their speed, so they take over later
    // without a jump.
    _place.Rest(slot.Place);
    _angle.Rest(slot.Angle);
    _size.Rest(slot.Size);
    _body->GetTransform().SetLocalPosition(slot.Place);
    _body->GetTransform().SetLocalRotation(slot.Angle);
    _body->GetTransform().SetLocalScale(slot.Size);
    _shown = slot;
}

void WorldMapTileCard::LateUpdate()
{
    constexpr float Rest = 0.0005f, Lean = 5; // units; degrees for each unit a second
    const float seconds = Time::Real.Delta;
    if (_isGoing)
        return;
    // Asked in each frame, since the focus can come and go without a call to SetOutlined.
    ShowOutline();
    if (_flight)
    {
        Flight& flight = *_flight;
        flight.Passed += seconds;
        const float share = std::min(flight.Passed / flight.Seconds, 1.f), way = EaseInOut(share);
        // Half a sine wave: nothing at both ends, the full height in the middle.
        const float above = flight.Height * std::sin(share * std::numbers::pi_v<float>);
        Place({Lerp(flight.From.Place, _wanted.Place, way) + Vec2{0, above},
               Lerp(flight.From.Angle, _wanted.Angle, way),
               Lerp(flight.From.Size, _wanted.Size, way)});
        // The card has just been placed exactly at _wanted, so the springs go on from rest.
        if (share >= 1)
            _flight.reset();
        return;
    }
    // Swings a second, then damping, which is below 1 so that each overshoots a little. The size
    // is quickest.
    _place.Follow(_wanted.Place, 3.6f, 0.72f, seconds);
    _size.Follow(_wanted.Size, 4.2f, 0.68f, seconds);
    _angle.Follow(_wanted.Angle, 3.6f, 0.8f, seconds);

    Slot slot = Seen();
    // Both near and slow: a card that merely passes its place at speed must not be stopped there.
    if (Distance(slot.Place, _wanted.Place) < Rest && _place.Speed.Length() < Rest)
        slot.Place = _wanted.Place;
    // Leans against its movement by 5 degrees for each unit a second, so 12 are reached at 2.4.
    // This goes into the slot alone; in the spring it would add up.
    slot.Angle -= std::clamp(_place.Speed.X * Lean, -12.f, 12.f);
    _shaking = std::max(_shaking - seconds, 0.f);
    if (const float width = _trembling + 0.3f * _shaking * _shaking; width > 0)
    {
        const float when = float(Time::Real.Now) * 15;
        slot.Place += Vec2{Noise({when, 0}) - 0.5f, Noise({when + 100, 0}) - 0.5f} * width;
    }
    // A card at rest leaves its transform untouched.
    if (slot == _shown)
        return;
    _shown = slot;
    _body->GetTransform().SetLocalPosition(slot.Place);
    _body->GetTransform().SetLocalRotation(slot.Angle);
    _body->GetTransform().SetLocalScale(slot.Size);
}
