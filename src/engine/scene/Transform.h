// Where an object is, how it is turned and how large: relative to its parent, and in the world.
#pragma once

#include "engine/math/Affine.h"

#include <vector>

class Object;

class Transform
{
public:
    static constexpr float DepthOfHeight = 0.01f; // for each unit

    // Relative to the parent. Angles are degrees, counter-clockwise.
    Vec2 LocalPosition() const { return _position; }
    float LocalDepth() const { return _depth; } // smaller is nearer to the eye
    float LocalRotation() const { return _rotation; }
    Vec2 LocalScale() const { return _scale; }
    void SetLocalPosition(Vec2 position);
    void SetLocalDepth(float depth);
    void SetLocalRotation(float degrees);
    void SetLocalScale(Vec2 scale);
    void SetLocalScale(float scale) { SetLocalScale({scale, scale}); }
    void PlaceLike(const Transform& other); // each seen from its own parent

    // In the world.
    Vec2 Position() const { return Matrix().Origin; }
    float Depth() const;
    float Rotation() const { return Matrix().Rotation(); }
    Vec2 Right() const { return Matrix().X.Normalized(); }
    Vec2 Up() const { return Matrix().Y.Normalized(); }
    void SetPosition(Vec2 position);
    void SetDepth(float depth);
    // From now on its depth follows from its height, wherever it is moved or thrown: who stands
    // lower is nearer. Any depth that is written ends that.
    void SetDepthByHeight(float offset);
    void SetRotation(float degrees);
    void Move(Vec2 way) { SetPosition(Position() + way); }

    const Affine& Matrix() const; // from here to the world
    Vec2 ToWorld(Vec2 point) const { return Matrix().Apply(point); }
    Vec2 ToLocal(Vec2 point) const { return Matrix().Inverse().Apply(point); }

    // Hears when the object, or a parent, was moved or changed its layer. It is told once and then
    // no more until somebody has asked where the object is.
    class Listener
    {
    public:
        virtual void OnMoved() = 0;

    protected:
        ~Listener() = default;
    };
    void Add(Listener& listener);
    void Remove(Listener& listener);

private:
    friend class Object;
    explicit Transform(Object& object) : _object(object) {}
    const Transform* Parent() const;
    void Touch(); // what is known of the world place of this and all below no longer holds

    Object& _object;
    Vec2 _position;
    float _depth = 0, _rotation = 0;
    Vec2 _scale{1, 1};

    bool _isDepthByHeight = false; // then _depth comes on top of that

    mutable Affine _matrix;
    mutable float _worldDepth = 0;
    mutable bool _isStale = true; // then all below is stale as well
    std::vector<Listener*> _listeners;
};
