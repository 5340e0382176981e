/*
 * Keeps the grid of colliders up to date, answers queries from it and makes the contacts of each
 * step. Moves are collected as handles and settled before anything is read from the grid. A step
 * moves the flying bodies, which note what stops them, then lets the listening colliders seek
 * along the ways of both sides, and at last tells all touches in order of time. Comparing the
 * sorted pairs of this step with those of the step before tells a contact that begins from one
 * that lasts.
 */
#include "engine/physics/Physics.h"

#include "engine/core/Log.h"
#include "engine/physics/Body.h"
#include "engine/scene/World.h"

#include <bit>
#include <tuple>

namespace
{
constexpr float Gap = 5e-4f; // units kept from a wall, so that nothing gets caught on its seams
constexpr float Nearness = 2e-3f; // units between two that count as touching

bool IsAmong(const std::vector<std::uint64_t>& list, std::uint64_t value)
{
    return std::binary_search(list.begin(), list.end(), value);
}

// Keeps the list sorted and free of duplicates, as the binary search in IsAmong needs. False means
// that the value was there already.
bool InsertInOrder(std::vector<std::uint64_t>& list, std::uint64_t value)
{
    const auto place = std::lower_bound(list.begin(), list.end(), value);
    if (place != list.end() && *place == value)
        return false;
    list.insert(place, value);
    return true;
}
} // namespace

Physics& Physics::Of(World& world)
{
    // The last physics used is kept at hand and serves as long as it belongs to the same world.
    // Otherwise it is sought among the lasting objects, and made only if there is none.
    Physics* physics = _current.Get();
    if (!physics || &physics->GetObject().GetWorld() != &world)
        physics = world.Lasting().GetInChildren<Physics>();
    if (!physics)
        physics = &world.Lasting().AddChild("Physics").Add<Physics>();
    _current = physics;
    return *physics;
}

void Physics::Awake()
{
    GetObject().GetWorld().BodiesMoving.Add(this, [this] { Step(Time::Game.Delta); });
}

// ----------------------------------------------------------------------------------- colliders

void Physics::Add(Collider& collider)
{
    // A number is given once and survives detaching, so ignored pairs still hold when the collider
    // comes back.
    if (collider._number == 0)
        collider._number = ++_lastNumber;
    const Object& object = collider.GetObject();
    // Sorts by object first, then by collider: object 2 with collider 5 gives 2 * 16777216 + 5 =
    // 33554437.
    const auto order = static_cast<std::uint64_t>(object.Number()) << 24 |
                       (collider._number & 0xFFFFFF); // the number tells those of one object apart
    collider._physics = this;
    collider._handle = _grid.Add(collider.Room(), object.Layer(), order);
    _colliders.resize(std::max<std::size_t>(_colliders.size(), collider._handle + 1));
    _colliders[collider._handle] = {&collider, {}, 0};
    _withNewFamily.push_back(collider._handle);
}

void Physics::Remove(Collider& collider)
{
    _grid.Remove(collider._handle);
    // The slot stays, but empty: the handle may still wait in the lists of moved or new colliders,
    // which skip slots without a collider.
    _colliders[collider._handle].Who = nullptr;
    if (std::exchange(collider._listener, nullptr))
        std::erase(_listening, &collider);
    collider._physics = nullptr;
    collider._isMoved = false;
}

void Physics::Note(Collider& collider)
{
    // The flag keeps a collider from being listed again, however often it is moved before the next
    // settling.
    if (!std::exchange(collider._isMoved, true))
        _moved.push_back(collider._handle);
}

void Physics::Settle()
{
    for (const ShapeGrid::Handle handle : _moved)
        if (Collider* collider = _colliders[handle].Who)
            Settle(*collider, Moved::ByCode);
    _moved.clear();
}

void Physics::Settle(Collider& collider, Moved how)
{
    if (!std::exchange(collider._isMoved, false))
        return;
    const Shape room = collider.Room();
    const int layer = collider.GetObject().Layer();
    // The grid still holds the old place here, so the way must be taken before the grid is
    // changed.
    const Vec2 moved = room.Centre - _grid.ShapeOf(collider._handle).Centre;
    _grid.Change(collider._handle, room, layer);

    Placed& placed = _colliders[collider._handle];
    // A long move by code is a jump and leaves no way behind, so that nothing between the two
    // places counts as touched. Flight is exempt, however far it goes.
    const bool hasJumped =
        how == Moved::ByCode && moved.SquaredLength() > Body::LongestWalk * Body::LongestWalk;
    // Several moves within one step add up: 1 and then 2 to the right make a way of 3. A way from
    // an earlier step reads as zero and so starts anew.
    placed.Way = hasJumped ? Vec2{} : WayOf(collider._handle) + moved;
    placed.Step = _step;
    float& longest = _longestWays[layer];
    longest = std::max({longest, std::abs(placed.Way.X), std::abs(placed.Way.Y)});
}

void Physics::ForgetWays(const Body& body)
{
    for (Collider* collider : body._colliders)
    {
        // A move still waiting must be settled first, or it would be added as a way after this.
        Settle(*collider, Moved::ByCode);
        _colliders[collider->_handle].Way = {};
    }
}

// Not before the next step, since listeners may be added after their colliders.
void Physics::SeekListeners()
{
    for (const ShapeGrid::Handle handle : _withNewFamily)
        if (Collider* collider = _colliders[handle].Who)
        {
            // The old listener must be read before seeking replaces it. Only a change between
            // having one and having none touches the list, so no collider stands in it twice.
            const bool wasListening = collider->_listener, isListening = collider->SeekListener();
            if (isListening && !wasListening)
                _listening.push_back(collider);
            else if (wasListening && !isListening)
                std::erase(_listening, collider);
        }
    _withNewFamily.clear();
}

// ------------------------------------------------------------------------------------- queries

Contact Physics::ToContact(const ShapeGrid::Found& found) const
{
    return {_colliders[found.Which].Who, found.Distance, found.Point, found.Normal};
}

template <class Query> Contacts Physics::Ask(Query query)
{
    Contacts contacts;
    if (Physics* physics = _current.Get())
    {
        // Without this, the query would still see the places from before the latest moves.
        physics->Settle();
        query(physics->_grid, physics->_found);
        for (const ShapeGrid::Found& found : physics->_found)
            contacts._all.push_back(physics->ToContact(found));
    }
    return contacts;
}

Contacts Physics::InCircle(Vec2 centre, float radius, LayerMask layers)
{
    return Ask([&](const ShapeGrid& grid, auto& found) {
        grid.FindIn(Shape::Circle(centre, radius), layers, found);
    });
}

Contacts Physics::InBox(Vec2 corner, Vec2 opposite, LayerMask layers)
{
    const Rect rect{{std::min(corner.X, opposite.X), std::min(corner.Y, opposite.Y)},
                    {std::max(corner.X, opposite.X), std::max(corner.Y, opposite.Y)}};
    return Ask(
        [&](const ShapeGrid& grid, auto& found) { grid.FindIn(Shape::Box(rect), layers, found); });
}

Contacts Physics::At(Vec2 point, LayerMask layers) { return InCircle(point, 0, layers); }

Contacts Physics::Along(Vec2 from, Vec2 way, LayerMask layers, float radius)
{
    return Ask([&](const ShapeGrid& grid, auto& found) {
        grid.FindAlong(Shape::Circle(from, radius), way, layers, found);
    });
}

Contact Physics::FirstAlong(Vec2 from, Vec2 way, LayerMask layers, float radius)
{
    Physics* physics = _current.Get();
    if (!physics)
        return {};
    physics->Settle();
    const auto found = physics->_grid.FindFirstAlong(Shape::Circle(from, radius), way, layers);
    return found ? physics->ToContact(*found) : Contact{};
}

// --------------------------------------------------------------------------------------- pairs

Physics::Pair Physics::PairOf(const Collider& one, const Collider& other)
{
    // The same pair comes out whichever is named first: 7 and 3 give 3 in the upper half and 7 in
    // the lower.
    const auto [low, high] = std::minmax(one._number, other._number);
    return static_cast<Pair>(low) << 32 | high;
}

void Physics::Ignore(Collider& one, Collider& other)
{
    for (Collider* collider : {&one, &other})
    {
        // The mark spares colliders that were never ignored the search in the list. A collider not
        // yet in the grid gets its number here, since the pair is made of numbers.
        collider->_isIgnoring = true;
        if (collider->_number == 0)
            collider->_number = ++Of(collider->GetObject().GetWorld())._lastNumber;
    }
    InsertInOrder(Of(one.GetObject().GetWorld())._ignored, PairOf(one, other));
}

void Physics::StopIgnoring(Collider& one, Collider& other)
{
    std::erase(Of(one.GetObject().GetWorld())._ignored, PairOf(one, other));
}

void Physics::ForgetIgnored(const Collider& collider)
{
    if (Physics* physics = _current.Get()) // may have ended before
        std::erase_if(physics->_ignored, [&](Pair pair) {
            return pair >> 32 == collider._number || (pair & 0xFFFFFFFF) == collider._number;
        });
}

bool Physics::CanMeet(const Collider& one, const Collider& other) const
{
    // Colliders of one body never meet, but two without any body pass this test. The layers are
    // read from the objects, so a change made by a listener counts at once.
    return one._physics && other._physics && (!one._body || one._body != other._body) &&
           MeetingLayers[one.GetObject().Layer()] & MaskOf(other.GetObject().Layer()) &&
           !(one._isIgnoring && other._isIgnoring && IsAmong(_ignored, PairOf(one, other)));
}

// ---------------------------------------------------------------------------------------- step

void Physics::Step(float seconds)
{
    if (seconds <= 0)
        return;
    _touches.clear();
    SeekListeners();
    Settle();
    for (Body* body : _flying)
    {
        // Each body is settled before the next one flies, so that the next finds it in its new
        // place.
        body->Fly(seconds);
        for (Collider* collider : body->_colliders)
            Settle(*collider, Moved::ByFlying);
    }
    std::erase_if(_flying, [](Body* body) { return !body->KeepsFlying(); });
    Settle();
    // This must come before the step is counted on, since the ways are only valid for the step in
    // which they were made.
    for (Collider* collider : _listening)
        FindContacts(*collider);

    // Whatever moves from now on does so in the next step.
    ++_step;
    _longestWays = {};
    TellContacts();
}

// The first thing that stops the body, which has come so far and wants to go on that way.
std::optional<Physics::Obstacle> Physics::FindObstacle(const Body& body, Vec2 gone, Vec2 way)
{
    std::optional<Obstacle> first;
    Touch touch{};
    for (Collider* own : body._colliders)
    {
        if (own->_isTrigger)
            continue;
        // The grid knows the place before this flight, so the part already flown is added.
        const Shape room = _grid.ShapeOf(own->_handle).Moved(gone);
        const LayerMask layers = MeetingLayers[_grid.LayerOf(own->_handle)];
        _grid.Visit(room.Bounds(), way, layers, [&](ShapeGrid::Handle handle) {
            Collider& other = *_colliders[handle].Who;
            if (other._isTrigger || !CanMeet(*own, other))
                return;
            const Shape& wall = _grid.ShapeOf(handle);
            // With the wall grown by the moving shape, its centre alone needs to be followed. A
            // wall with a half size of 1 stops a circle of radius 0.5 when the centre is 1.5 from
            // the wall's middle.
            const auto entry = wall.GrownBy(room).FirstTouch(room.Centre, way);
            if (!entry || Dot(entry->Normal, way) >= 0) // it may always get out
                return;
            // At equal shares the lower number wins, so the result doesn't hang on the order in
            // which the grid is visited.
            if (first && std::pair(first->Share, touch.Other->_number) <
                             std::pair(entry->Share, other._number))
                return;
            first = {entry->Share, entry->Share > 0 ? Gap : 0,
                     std::max(own->_bounce, other._bounce), entry->Normal};
            touch = {entry->Share,
                     PairOf(*own, other),
                     own,
                     &other,
                     wall.ClosestPoint(room.Centre + way * entry->Share),
                     entry->Normal,
                     way.Length() * entry->Share};
        });
    }
    // Only the nearest obstacle becomes a touch; those behind it were not reached on this way.
    if (first)
        _touches.push_back(touch);
    return first;
}

// Only who listens seeks. The other one may have moved as well: seen from there, this one came both
// ways at once, so nobody slips through between two steps.
void Physics::FindContacts(Collider& own)
{
    const Shape& place = _grid.ShapeOf(own._handle);
    const LayerMask layers = MeetingLayers[_grid.LayerOf(own._handle)];
    float reach = 0;
    // Each round takes the lowest layer and then clears its bit: a mask of binary 1010 gives
    // layers 1 and 3.
    for (LayerMask left = layers; left; left &= left - 1)
        reach = std::max(reach, _longestWays[std::countr_zero(left)]);
    const Vec2 way = WayOf(own._handle);
    // Covers the own way from start to end, widened by the farthest that anything on those layers
    // has come. A smaller area would miss what has crossed the way and gone on.
    const Rect area = place.Bounds().Joined(place.Moved(-way).Bounds()).Grown(reach + Nearness);
    const Vec2 middle = area.Centre(), half = area.Size() * 0.5f;

    _grid.Visit(area, {}, layers, [&](ShapeGrid::Handle handle) {
        const Shape& target = _grid.ShapeOf(handle);
        if (!target.IsNear(middle, half))
            return;
        const Vec2 otherWay = WayOf(handle);
        Shape sum = target.GrownBy(place);
        sum.Radius += Nearness;
        // Seen from the other one, both ways become one. If this one came 3 to the right and the
        // other 1 to the left, it starts 4 to the left of its end and goes 4 to the right.
        const auto entry = sum.FirstTouch(place.Centre - way + otherWay, way - otherWay);
        if (!entry)
            return;
        Collider& other = *_colliders[handle].Who;
        // Two colliders that both lack a body make no contact, even if one of them listens.
        if (!(own._body || other._body) || !CanMeet(own, other))
            return;
        const float left = 1 - entry->Share; // of the ways, after they touched
        // Both are set back to the moment of touch: at a share of 0.25, three quarters of each way
        // are taken off again.
        const Vec2 point = target.Moved(otherWay * -left).ClosestPoint(place.Centre - way * left);
        _touches.push_back({entry->Share, PairOf(own, other), &own, &other, point, entry->Normal,
                            (way - otherWay).Length() * entry->Share, !sum.Contains(place.Centre)});
    });
}

void Physics::TellContacts()
{
    // Pairs decide between touches at the same time, which keeps the order the same on every run
    // with the same numbers.
    std::sort(_touches.begin(), _touches.end(), [](const Touch& one, const Touch& other) {
        return std::tie(one.Time, one.Who) < std::tie(other.Time, other.Who);
    });

    std::swap(_touching, _touchedBefore);
    _touching.clear();
    for (Touch& touch : _touches)
    {
        touch.IsNew = !IsAmong(_touchedBefore, touch.Who);
        // A known pair that has parted by the end of the step is dropped and not remembered, so
        // its next touch begins anew. A new one is still told, though it was only brushed in
        // passing.
        if (touch.IsOver && !touch.IsNew)
            continue;
        // What one contact does may undo those that would come later.
        if (!CanMeet(*touch.One, *touch.Other) || !ComeTo(touch))
            continue;
        if (InsertInOrder(_touching, touch.Who)) // two that listen have both found it
            Tell(touch);
    }
    // Bodies go on only after everything is told. One with several touches is called for each of
    // them.
    for (const Touch& touch : _touches)
        for (const Collider* collider : {touch.One, touch.Other})
            if (collider->_body)
                collider->_body->FinishWay();
}

// A new contact finds both where they touched, unless one has left its way before.
bool Physics::ComeTo(const Touch& touch)
{
    for (const Collider* collider : {touch.One, touch.Other})
        if (touch.IsNew && collider->_body && !collider->_body->GoTo(touch.Time))
            return false;
    return true;
}

void Physics::Tell(const Touch& touch)
{
    const auto tell = [&](Collider& own, Collider& other, Vec2 normal) {
        ContactListener* listener = own.Listener();
        // Asked again for the second side, since the first listener may have taken either collider
        // out of the grid.
        if (!listener || !own._physics || !other._physics)
            return;
        const Contact contact{&other, touch.Distance, touch.Point, normal};
        try
        {
            // An error is caught for each call, so that the other side and all later touches are
            // still told.
            touch.IsNew ? listener->OnContactBegins(own, contact)
                        : listener->OnContactLasts(own, contact);
        }
        catch (const std::exception& error)
        {
            LogError("[{}] a contact ended by an error: {}", own._listeningPart->ClassName(),
                     error.what());
        }
    };
    tell(*touch.One, *touch.Other, touch.Normal);
    tell(*touch.Other, *touch.One, -touch.Normal);
}
