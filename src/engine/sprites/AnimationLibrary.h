// The clips of one kind of thing: each unit and each trap has a library of its own.
#pragma once

#include "engine/sprites/Collection.h"

struct AnimationClip
{
    struct Frame
    {
        int SpriteId;
        std::string Event; // both empty: it tells nothing
        int EventNumber;
        bool HasEvent() const { return !Event.empty() || EventNumber != 0; }
    };

    std::string Name;
    float Rate; // frames a second
    ClipData::Repeat Repeats;
    int LoopStart;
    std::vector<Frame> Frames; // at least one

    float Duration() const { return static_cast<float>(Frames.size()) / Rate; }
    int FrameAfter(int steps) const; // which frame shows so many frames after the start
};

class AnimationLibrary
{
public:
    // "InGame/Warrior". None, which is noted, if there is no such library.
    static const AnimationLibrary* Find(std::string_view path);

    const std::string& Path() const { return _path; }
    Collection& GetCollection() const { return _collection; }
    const AnimationClip* First() const { return _clips.empty() ? nullptr : &_clips.front(); }
    const AnimationClip* Get(std::string_view name) const; // exactly this one, or none

    // The clip, or what it is a variant of: "Attack_2_Triple" is answered by "Attack_Triple",
    // "Attack_0_Triple", "Attack_2", "Attack", "Attack_0", whichever comes first.
    const AnimationClip* Closest(std::string_view name) const;

    void Expect() const; // its pictures will be drawn soon

private:
    AnimationLibrary(std::string path, Collection& collection, const CollectionData::Library& data);

    std::string _path;
    Collection& _collection;
    std::vector<AnimationClip> _clips;
    mutable OrderedMap<std::string, int> _closest; // as asked for; -1: none
};
