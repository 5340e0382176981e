/*
 * Turns the clip data of a collection into clips whose frames hold picture ids, and finds them by
 * name. Find builds a library at the first successful request and keeps it, so pointers to it and
 * to its clips stay valid. Closest looks for the nearest variant and remembers its place in
 * _clips, which doesn't change after the constructor.
 */
#include "engine/sprites/AnimationLibrary.h"

#include "engine/core/Missing.h"

#include <algorithm>
#include <memory>

// Needs steps of 0 or more and at least one frame; the result is then a valid index into Frames.
int AnimationClip::FrameAfter(int steps) const
{
    const int count = static_cast<int>(Frames.size());
    if (steps < count)
        return steps;
    if (Repeats == ClipData::Repeat::Once)
        return count - 1;
    if (Repeats == ClipData::Repeat::Loop)
    {
        // With 5 frames and LoopStart 2, step 5 shows 2 + 3 % 3 = 2 and step 6 shows 3. The clamp
        // keeps count - start at 1 or more, so the remainder can be taken.
        const int start = std::clamp(LoopStart, 0, count - 1);
        return start + (steps - start) % (count - start);
    }
    // With 4 frames the period is 6: step 4 shows 6 - 4 = 2, step 5 shows 1, step 6 shows 0 again.
    // A single frame would give a period of 0, hence the 1.
    const int period = std::max(1, 2 * count - 2); // there and back, the ends once each
    const int place = steps % period;
    return place < count ? place : period - place;
}

AnimationLibrary::AnimationLibrary(std::string path, Collection& collection,
                                   const CollectionData::Library& data)
    : _path(std::move(path)), _collection(collection)
{
    for (const auto& [name, clip] : data)
    {
        // FrameAfter would answer -1 for an empty clip that plays once.
        if (clip.Frames.empty())
            continue;
        // The lower limit keeps Duration from dividing by zero.
        auto& made = _clips.emplace_back(
            AnimationClip{name, std::max(clip.Rate, 0.01f), clip.Repeats, clip.LoopStart, {}});
        for (const ClipFrameData& frame : clip.Frames)
            made.Frames.push_back({collection.Show(frame.Frame), frame.Event, frame.EventNumber});
    }
}

// The part before the first slash names the collection, the rest the library. A failure isn't
// kept, so the next call looks and notes again.
const AnimationLibrary* AnimationLibrary::Find(std::string_view path)
{
    static auto& known = *new OrderedMap<std::string, std::unique_ptr<const AnimationLibrary>>;
    if (const auto* found = known.Find(path))
        return found->get();
    const auto slash = path.find('/');
    Collection& collection = Collection::Get(path.substr(0, slash));
    const auto* data =
        slash == path.npos ? nullptr : collection.Data().Libraries.Find(path.substr(slash + 1));
    if (!data)
    {
        Missing::Note("animation library", path);
        return nullptr;
    }
    return (known[path] = std::unique_ptr<const AnimationLibrary>(
                new AnimationLibrary(std::string(path), collection, *data)))
        .get();
}

void AnimationLibrary::Expect() const
{
    for (const AnimationClip& clip : _clips)
        for (const AnimationClip::Frame& frame : clip.Frames)
            _collection.At(frame.SpriteId).Page->Expect();
}

const AnimationClip* AnimationLibrary::Get(std::string_view name) const
{
    for (const AnimationClip& clip : _clips)
        if (clip.Name == name)
            return &clip;
    return nullptr;
}

const AnimationClip* AnimationLibrary::Closest(std::string_view name) const
{
    const auto at = [this](int place) {
        return place < 0 ? nullptr : &_clips[static_cast<std::size_t>(place)];
    };
    if (const int* known = _closest.Find(name))
        return at(*known);

    // Where "_2" stands in "Cast0_2_Triple".
    const auto numberIn = [](std::string_view clip) {
        // Starts at 1, so that something is left in front of the number.
        for (std::size_t i = 1; i + 1 < clip.size(); ++i)
            if (clip[i] == '_' && clip[i + 1] >= '0' && clip[i + 1] <= '9')
                return i;
        return clip.npos;
    };
    const AnimationClip* found = nullptr;
    std::string shorter(name);
    // "Attack_2_Triple" has the head "Attack" and the tail "_Triple", which are tried together and
    // then with "_0" between them. If both fail, the last word goes and "Attack_2" is next. Each
    // round shortens the name, so the search ends.
    while (!(found = Get(shorter)))
    {
        // Leave out the number of the look, or take the first look in its place.
        if (const auto number = numberIn(shorter); number != shorter.npos)
        {
            const auto end = std::min(shorter.find('_', number + 1), shorter.size());
            const std::string head = shorter.substr(0, number), tail = shorter.substr(end);
            if ((found = Get(head + tail)) || (found = Get(head + "_0" + tail)))
                break;
        }
        const auto word = shorter.rfind('_');
        if (word == shorter.npos || word == 0)
            break;
        shorter.resize(word);
    }
    // Failures are remembered as well, under the name that was asked for.
    _closest[name] = found ? static_cast<int>(found - _clips.data()) : -1;
    return found;
}
