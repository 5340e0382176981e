// What touches what: queries at any time, and contacts in every step of the battle.
#pragma once

#include "engine/physics/Contacts.h"

#include <array>

class Body;

// Comes into being with the first collider or body of a world. The queries ask the world that
// lives; without one, there is nothing to be hit. They see all places as they are written at that
// moment, and find triggers too.
class Physics : public Component
{
public:
    // In the order in which the objects were made.
    static Contacts InCircle(Vec2 centre, float radius, LayerMask layers);
    static Contacts InBox(Vec2 corner, Vec2 opposite, LayerMask layers); // any two
    static Contacts At(Vec2 point, LayerMask layers);

    // By distance. With a radius, a circle goes the way, else a point. What it starts in is hit at
    // once.
    static Contacts Along(Vec2 from, Vec2 way, LayerMask layers, float radius = 0);
    static Contact FirstAlong(Vec2 from, Vec2 way, LayerMask layers, float radius = 0);

    // From now on, the two neither touch nor stop each other.
    static void Ignore(Collider& one, Collider& other);
    static void StopIgnoring(Collider& one, Collider& other);

    // Moves the bodies, then tells of contacts in the order in which they came about. The world's
    // steps call it; a step of no length does nothing.
    void Step(float seconds);

protected:
    void Awake() override;

private:
    friend class Body;
    friend class Collider;

    using Pair = std::uint64_t; // the numbers of two colliders, the lower one first

    enum class Moved { ByCode, ByFlying };
    struct Placed
    {
        Collider* Who = nullptr;
        Vec2 Way;               // that it came
        std::uint32_t Step = 0; // in this one
    };
    struct Obstacle
    {
        float Share; // of the way, up to it
        float Gap;   // to be kept
        float Bounce;
        Vec2 Normal;
    };
    struct Touch
    {
        float Time; // share of the step
        Pair Who;
        Collider *One, *Other;
        Vec2 Point, Normal;  // on the other one
        float Distance;      // that they came
        bool IsOver = false; // at the end of the step
        bool IsNew = false;
    };

    static Physics& Of(World& world);

    // Colliders come and go, and note when they were moved. They are put in their new places when
    // somebody asks.
    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Note(Collider& collider);
    void Settle();
    void Settle(Collider& collider, Moved how);
    void SeekListeners();                      // of those that are new
    Vec2 WayOf(ShapeGrid::Handle handle) const // in this step
    {
        return _colliders[handle].Step == _step ? _colliders[handle].Way : Vec2{};
    }
    void ForgetWays(const Body& body);

    template <class Query> static Contacts Ask(Query query);
    Contact ToContact(const ShapeGrid::Found& found) const;

    static Pair PairOf(const Collider& one, const Collider& other);
    static void ForgetIgnored(const Collider& collider);
    bool CanMeet(const Collider& one, const Collider& other) const;

    std::optional<Obstacle> FindObstacle(const Body& body, Vec2 gone, Vec2 way);
    void FindContacts(Collider& own);
    void TellContacts();
    static bool ComeTo(const Touch& touch);
    void Tell(const Touch& touch);

    ShapeGrid _grid;
    std::vector<Placed> _colliders; // by handle
    std::vector<ShapeGrid::Handle> _moved, _withNewFamily;
    std::vector<Body*> _flying;
    std::vector<Collider*> _listening;                     // those with a listener
    std::array<float, Layer::Count> _longestWays = {};     // in this step, on each layer
    std::vector<Pair> _ignored, _touching, _touchedBefore; // in order
    std::vector<Touch> _touches;                           // in this step
    std::vector<ShapeGrid::Found> _found;
    std::uint32_t _lastNumber = 0; // of a collider
    std::uint32_t _step = 1;

    static inline Ref<Physics> _current;
};
