/*
 * Reads creatures from JSON, each laid over the common one or over the one it is like, and draws
 * them in a pose as nested SVG groups. The constructor reads the rig and completes its poses
 * before it loads the creatures, since these begin with the rig's common creature and look up its
 * poses. To show a frame, FindClip gives the clip, PoseAt blends its two nearest keys, and Draw
 * hangs the parts on the joints. The parts and the palette are held by reference and must outlive
 * the figures.
 */
#include "pictures/recipes/Figures.h"

#include "pictures/Files.h"
#include "pictures/drawing/Svg.h"

#include <fmt/format.h>

namespace fs = std::filesystem;

void Read(const Json& json, PartNames& value, Reading& reading)
{
    if (!json.Is(Json::Type::Text))
        return Read(json, value.All, reading);
    value.All = {std::string(json.Text())};
}
void Write(const PartNames& value, JsonWriter& json) { Write(value.All, json); }

void Read(const Json& json, Bend& value, Reading& reading)
{
    std::vector<float> numbers;
    Read(json, numbers, reading);
    if (numbers.size() != 2 && numbers.size() != 3 && numbers.size() != 5)
        reading.Fail("must be [x, y], [x, y, degrees] or [x, y, degrees, width, height]");
    if (numbers.size() < 3)
        numbers.resize(3);
    // [3, 4] has become 3, 4, 0 above and gets 1, 1 here, so a stretch that is left out changes
    // nothing. There are five numbers after this whatever was read, which keeps the indexes below
    // in range.
    numbers.resize(5, 1);
    value = {{numbers[0], numbers[1]}, numbers[2], {numbers[3], numbers[4]}};
}
void Write(const Bend&, JsonWriter& json) { json.Null(); }

// Names other than the three known ones are taken as joints, so a misspelt "mood" becomes a joint.
// "air" is the part in the air only if it is text; with a list it is a joint too.
void Read(const Json& json, Pose& value, Reading& reading)
{
    if (!reading.Expect(json, Json::Type::Map))
        return;
    for (const Json& member : json)
    {
        Reading::Step step(reading, member.Name());
        if (member.Name() == "from")
            Read(member, value.From, reading);
        else if (member.Name() == "mood")
            Read(member, value.Mood, reading);
        else if (member.Name() == "air" && member.Is(Json::Type::Text))
            Read(member, value.Air, reading);
        else
            Read(member, value.Joints[member.Name()], reading);
    }
}
void Write(const Pose&, JsonWriter& json) { json.Null(); }

void FigureClip::Describe(Fields& field)
{
    ClipTiming::Describe(field);
    field("keys", &FigureClip::Keys);
}

void Read(const Json& json, ChosenClip& value, Reading& reading)
{
    // Cleared first, because a variant reads onto a copy. An Own left from the creature it is like
    // would win over the new name in FindClip.
    value = {};
    if (json.Is(Json::Type::Text))
        Read(json, value.Name, reading);
    else
        Read(json, value.Own.emplace(), reading);
}
void Write(const ChosenClip& value, JsonWriter& json) { Write(value.Name, json); }

void Creature::Describe(Fields& field)
{
    field("like", &Creature::Like);
    field("wears", &Creature::Wears);
    field("joints", &Creature::Joints);
    field("holds", &Creature::Holds);
    field("poses", &Creature::Poses);
    field("clips", &Creature::Clips);
    field("when", &Creature::When);
    field("looks", &Creature::Looks);
    field("colours", &Creature::Colours);
    field("scale", &Creature::Scale);
}

void Figures::Rig::Describe(Fields& field)
{
    field("collection", &Rig::Collection);
    field("middle", &Rig::Middle);
    field("joints", &Rig::Joints);
    field("poses", &Rig::Poses);
    field("clips", &Rig::Clips);
    field("common", &Rig::Common);
}

// With all it has from the pose it begins with.
template <class F> static Pose WholePose(const Pose& pose, F&& find)
{
    if (pose.From.empty())
        return pose;
    // The copy also brings the From of the pose it begins with, which is empty once that one is
    // whole. So a pose that is completed stays as it is when Finish runs again for a variant or a
    // look.
    Pose whole = find(pose.From);
    // A joint is replaced as a whole, not added to: a base with [0, 2, 10] and a pose with [1, 0]
    // give [1, 0] without a turn.
    for (const auto& [joint, bend] : pose.Joints)
        whole.Joints[joint] = bend;
    whole.Mood = pose.Mood.empty() ? whole.Mood : pose.Mood;
    // Unlike the mood, the part in the air is not inherited.
    whole.Air = pose.Air;
    return whole;
}

template <class T>
static const T& FindIn(const OrderedMap<std::string, T>& all, const char* kind,
                       std::string_view name)
{
    const T* found = all.Find(name);
    if (!found)
        throw std::runtime_error(fmt::format("no {} is called '{}'", kind, name));
    return *found;
}

Figures::Figures(const fs::path& rig, const fs::path& folder, const Parts& parts,
                 const Palette& palette)
    : _parts(parts), _palette(palette), _rig(ReadRecord<Rig>(rig))
{
    WithFile(rig, [&] {
        for (auto& [name, pose] : _rig.Poses)
            pose = WholePose(pose, [&](auto&& from) { return FindPose({}, from); });
    });
    for (const fs::path& file : FilesIn(folder, ".json"))
        Load(folder, file.stem().string());
}

// Loads the creature it is like first, by calling itself, so the order of the files does not
// matter. What is in _all already is skipped, since an earlier variant may have asked for it.
void Figures::Load(const fs::path& folder, const std::string& name, int steps)
{
    if (_all.Contains(name))
        return;
    const fs::path file = folder / (name + ".json");
    // The changes in When and Looks point into this text, and Draw reads those of When much later,
    // so the text must live as long as the figures.
    const Json& text = ReadJson(file);
    Creature creature = _rig.Common;
    if (const Json* like = text.Find("like"))
    {
        // A creature enters _all only after the one it is like, so a circle would never end by
        // itself. The limit also holds for honest chains: ten links pass, an eleventh throws.
        if (steps > 9)
            throw std::runtime_error(file.string() + ": it is like itself in the end");
        Load(folder, std::string(like->Text()), steps + 1);
        creature = Find(like->Text());
    }
    Reading reading(file.string());
    // Read onto the copy, so what the file leaves out stays as inherited, looks included.
    Read(text, creature, reading);
    reading.ThrowErrors();
    WithFile(file, [&] { Finish(creature); });
    _all[name] = creature;

    for (const auto& [number, change] : creature.Looks)
    {
        Creature look = creature;
        // A look keeps only the clips that end in _0, under its own number: for look 2, Idle_0
        // becomes Idle_2. Clips named in the change itself are read after this and are added.
        look.Clips.Clear();
        for (const auto& [called, clip] : creature.Clips)
            if (called.ends_with("_0"))
                look.Clips[called.substr(0, called.size() - 1) + std::to_string(number)] = clip;
        Reading::Step step(reading, "look " + std::to_string(number));
        Read(*change.Text, look, reading);
        reading.ThrowErrors();
        WithFile(file, [&] { Finish(look); });
        _all[name + " " + std::to_string(number)] = look;
    }
}

void Figures::Finish(Creature& creature) const
{
    // A pose of its own may take the place of a common one, and begin with it.
    for (auto& [name, pose] : creature.Poses)
        pose = WholePose(pose, [&](const std::string& from) {
            // For a pose that begins with its own name, the empty creature sends the search on to
            // the rig instead of finding the pose itself. The lambda returns a copy, and must,
            // since the creature searched here is a temporary.
            return FindPose(from == name ? Creature{} : creature, from);
        });
}

const Creature& Figures::Find(std::string_view name) const { return FindIn(_all, "figure", name); }
const Pose& Figures::FindPose(const Creature& creature, std::string_view name) const
{
    const Pose* own = creature.Poses.Find(name);
    return own ? *own : FindIn(_rig.Poses, "pose", name);
}
const FigureClip& Figures::FindClip(const ChosenClip& clip) const
{
    return clip.Own ? *clip.Own : FindIn(_rig.Clips, "clip of figures", clip.Name);
}

// Blends the keys around the frame. With keys at 0, 4 and 8 in a loop of 12 frames, frame 5 is a
// quarter of the way from 4 to 8, and frame 10 is halfway from 8 back to 0. Before the first key,
// both ends are that first key. Mood and air come from the earlier key alone and change at once.
Pose Figures::PoseAt(const Creature& creature, const FigureClip& clip, int frame) const
{
    if (clip.Keys.Size() == 0)
        throw std::runtime_error("a clip without keys");
    // The last key before the frame, and the next behind it: a loop goes on with its first.
    const auto* from = &*clip.Keys.begin();
    const auto* to = from;
    int end = clip.Repeats == ClipData::Repeat::Loop ? clip.Frames : from->Key;
    for (const auto& key : clip.Keys)
        if (key.Key <= frame)
            from = &key;
    // Takes the nearest key behind the frame. If there is none, the first key stays as the target
    // and end is where the loop closes.
    for (const auto& key : clip.Keys)
        if (key.Key > frame && (to->Key <= frame || key.Key < to->Key))
            to = &key, end = key.Key;
    if (end <= frame) // behind the last key of a clip that ends
        to = from, end = frame + 1;

    const Pose& before = FindPose(creature, from->Value);
    const Pose& after = FindPose(creature, to->Value);
    const float share =
        static_cast<float>(frame - from->Key) / static_cast<float>(std::max(1, end - from->Key));
    Pose pose = before;
    // Adds joints that only the later pose bends, at rest, so that they move in gradually. Those
    // it lacks move back to rest below.
    for (const auto& [joint, bend] : after.Joints)
        pose.Joints[joint];
    for (auto& [joint, bend] : pose.Joints)
    {
        const Bend* target = after.Joints.Find(joint);
        const Bend other = target ? *target : Bend{};
        bend = {Lerp(bend.Way, other.Way, share), Lerp(bend.Turn, other.Turn, share),
                Lerp(bend.Stretch, other.Stretch, share)};
    }
    return pose;
}

std::string Figures::Draw(const Creature& whole, const Pose& pose) const
{
    Creature creature = whole;
    if (const Change* change = whole.When.Find(pose.Mood))
    {
        // The change is laid on the copy before colours, scale and clothes are used, so a mood can
        // alter all of them.
        Reading reading("when " + pose.Mood);
        Read(*change->Text, creature, reading);
        reading.ThrowErrors();
    }
    const Paint paint = Paint(_palette).With(creature.Colours);
    // Divided because the whole figure is scaled at the end: an outline of 3 at scale 2 is drawn
    // as 1.5 and shows as 3.
    const float outline = _palette.Outline / creature.Scale; // alike on all

    // A held joint ignores the pose altogether, except in the mood "fallen".
    const auto bent = [&](std::string_view joint) {
        const Bend* held = pose.Mood == "fallen" ? nullptr : creature.Holds.Find(joint);
        const Bend* bend = held ? held : pose.Joints.Find(joint);
        return bend ? *bend : Bend{};
    };
    // The creature's own joint replaces the rig's. The pose then adds its way and turn to that
    // rest and multiplies the stretch.
    const auto at = [&](std::string_view joint, const std::string& inside) {
        const Bend* own = creature.Joints.Find(joint);
        const Bend* common = own ? own : _rig.Joints.Find(joint);
        const Bend rest = common ? *common : Bend{};
        const Bend bend = bent(joint);
        return Placed(inside, rest.Way + bend.Way, rest.Turn + bend.Turn,
                      rest.Stretch * bend.Stretch);
    };
    // The default part is drawn only if the slot is not in Wears at all; an empty list there
    // leaves the slot bare.
    const auto wear = [&](std::string_view slot, const char* otherwise = "") {
        std::string drawn;
        const PartNames* names = creature.Wears.Find(slot);
        for (const std::string& name :
             names ? names->All : std::vector<std::string>(*otherwise ? 1 : 0, otherwise))
        {
            const std::string moody = name + "." + pose.Mood;
            drawn += _parts.Draw(_parts.Contains(moody) ? moody : name, paint, outline);
        }
        return drawn;
    };
    // What is held bends by its slot's name first and is then set at the grip. The caller puts it
    // inside the arm's joint, so it swings along with the arm.
    const auto hold = [&](std::string_view slot) {
        const Bend bend = bent(slot);
        const std::string held = wear(slot);
        return held.empty() ? held : at("grip", Placed(held, bend.Way, bend.Turn, bend.Stretch));
    };

    // What comes later covers what came before: the offhand lies over its arm, the weapon under
    // the other one, and the crown behind the head.
    const std::string body =
        at("back", wear("back")) + wear("torso") + at("armL", wear("armL", "arm")) +
        at("armL", hold("offhand")) + at("crown", wear("crown")) + at("head", wear("head")) +
        at("front", wear("front")) + at("armR", hold("weapon") + wear("armR", "arm"));
    const auto foot = [&](const char* own) {
        return creature.Wears.Contains(own) ? wear(own) : wear("foot", "boot");
    };
    // Feet and mount stay outside the hips, so they stand still while the body sways. The root
    // moves all of these, but not the part in the air, which is added after it.
    std::string all = at("footL", foot("footL")) + at("footR", foot("footR")) +
                      at("mount", wear("mount")) + at("hips", body);
    all = at("root", all);
    if (!pose.Air.empty())
        all += at("airAt", _parts.Draw(pose.Air, paint, outline));
    return Placed(all, {}, 0, {creature.Scale, creature.Scale});
}
