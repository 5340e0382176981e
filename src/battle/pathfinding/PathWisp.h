// A small light that flies the way the enemies will take, and shows it to the player.
#pragma once

#include "battle/grid/VisualObject.h"

#include <deque>

class FlowField;
class Line;

class PathWisp : public VisualObject
{
public:
    // Each kind has a template of its own: "Object_PathWisp", "Object_PathWisp_Highlight" ...
    MEMBER_ENUM(Type, Normal, Highlight, Flying, FlyingHighlight);

    static void Describe(Fields& field);

    // From this cell along the route, or, where that is blocked, to the barricades in the way.
    // Without any way it ends at once.
    void Init(Cell start, int routeIndex, bool isFlying);

    static PathWisp* Spawn(Type type, Object& parent, Cell start, int routeIndex);

    const std::vector<Vec2>& Path() const { return _path; } // its corners

protected:
    void Update() override;

private:
    struct Trace
    {
        double Time;
        Vec2 Place;
    };
    std::vector<Vec2> FindPath(const FlowField& ways, Cell start, bool isFlying,
                               bool isBlocked) const;
    void BeginSegment();
    void ShowTrail();
    Vec2 PlaceAt(double time) const; // where it was

    Vec2 _speed = {1.8f, 2.2f};    // units a second, between the two
    Vec2 _tension = {0.5f, 0.5f};  // of the curve through the corners; 0 is the roundest
    float _trailScale = 1;         // how long the trail lasts
    float _shakeMagnitude = 0.08f; // units
    float _shakeSpeed = 3;
    Ref<Line> _trail;

    std::vector<Vec2> _path;
    std::size_t _segment = 0;
    float _segmentTime = 0, _segmentTimer = 0; // seconds
    float _chosenSpeed = 2, _chosenTension = 0.5f;
    Vec2 _noiseSeed;
    double _time = 0; // since it was sent
    double _arrivedAt = -1;
    std::deque<Trace> _traces;
};
