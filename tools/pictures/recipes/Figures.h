// Creatures: one rig, many clothes. A creature is a recipe, its clips are poses that flow into each
// other.
#pragma once

#include "pictures/recipes/Parts.h"
#include "pictures/recipes/Recipe.h"

// One part or several, from back to front.
struct PartNames
{
    std::vector<std::string> All;
};
void Read(const Json& json, PartNames& value, Reading& reading);
void Write(const PartNames& value, JsonWriter& json);

// Where a joint is, or what a pose does to it: [x, y, degrees, width, height], whose end may be
// left out.
struct Bend
{
    Vec2 Way;
    float Turn = 0;
    Vec2 Stretch{1, 1};
};
void Read(const Json& json, Bend& value, Reading& reading);
void Write(const Bend& value, JsonWriter& json);

struct Pose
{
    std::string From; // the pose it begins with
    std::string Mood; // "eyes.attack" takes the place of "eyes" in the mood "attack"
    std::string Air;  // a part that hangs in the air
    OrderedMap<std::string, Bend> Joints;
};
void Read(const Json& json, Pose& value, Reading& reading);
void Write(const Pose& value, JsonWriter& json);

struct FigureClip : ClipTiming
{
    OrderedMap<int, std::string> Keys; // poses by frame; between them the figure moves

    static void Describe(Fields& field);
};

// One of the clips that all creatures share, by name, or one of its own.
struct ChosenClip
{
    std::string Name; // none: it goes without
    std::optional<FigureClip> Own;
};
void Read(const Json& json, ChosenClip& value, Reading& reading);
void Write(const ChosenClip& value, JsonWriter& json);

struct Creature
{
    std::string Like;                          // the creature it is a variant of
    OrderedMap<std::string, PartNames> Wears;  // by slot
    OrderedMap<std::string, Bend> Joints;      // where they differ from the rig's
    OrderedMap<std::string, Bend> Holds;       // joints that stay so in all poses until it falls
    OrderedMap<std::string, Pose> Poses;       // which nobody else takes
    OrderedMap<std::string, ChosenClip> Clips; // by the names the game uses
    OrderedMap<std::string, Change> When;      // what differs in a mood
    OrderedMap<int, Change> Looks;             // what differs in further looks
    ColourNames Colours;
    float Scale = 1;

    static void Describe(Fields& field);
};

class Figures
{
public:
    static constexpr const char* Slots[] = {"foot",  "footL", "footR", "mount", "back",
                                            "torso", "armL",  "armR",  "front", "offhand",
                                            "crown", "head",  "weapon"};

    // The rig with all that creatures share, and the folder with a file for each of them.
    Figures(const std::filesystem::path& rig, const std::filesystem::path& folder,
            const Parts& parts, const Palette& palette);

    // Its feet at the origin, looking right.
    std::string Draw(const Creature& creature, const Pose& pose) const;

    // These throw if there is none. A further look is called "Unit_Warrior 1".
    const Creature& Find(std::string_view name) const;
    const Pose& FindPose(const Creature& creature, std::string_view name) const;
    const FigureClip& FindClip(const ChosenClip& clip) const;
    Pose PoseAt(const Creature& creature, const FigureClip& clip, int frame) const;

    const OrderedMap<std::string, Creature>& All() const { return _all; }
    const std::string& Collection() const { return _rig.Collection; }
    float Middle() const { return _rig.Middle; } // how high the anchor is above the feet

private:
    struct Rig
    {
        std::string Collection;
        float Middle = 0;
        OrderedMap<std::string, Bend> Joints;
        OrderedMap<std::string, Pose> Poses;
        OrderedMap<std::string, FigureClip> Clips;
        Creature Common; // with what each creature begins
        static void Describe(Fields& field);
    };

    void Load(const std::filesystem::path& folder, const std::string& name, int steps = 0);
    void Finish(Creature& creature) const;

    const Parts& _parts;
    const Palette& _palette;
    Rig _rig;
    OrderedMap<std::string, Creature> _all;
};
