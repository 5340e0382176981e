/*
 * Links the settings of a particle system to their names in files. The Describe methods pair each
 * name with a member, and Read and Write give Spread its two forms: a single number, or a list of
 * two.
 */
#include "engine/sprites/particles/Emitter.h"

void Read(const Json& json, Spread& spread, Reading& reading)
{
    if (json.Is(Json::Type::Real))
    {
        // One number sets both ends, so there is nothing left to chance.
        spread = static_cast<float>(json.Real());
        return;
    }
    Vec2 both;
    Read(json, both, reading);
    spread = {both.X, both.Y};
}

void Write(const Spread& spread, JsonWriter& json)
{
    // Equal ends are written as one number, others as a list: 3 and 3 give 3, while 2 and 5 give
    // [2, 5]. Read takes both back.
    spread.Least == spread.Most ? Write(spread.Least, json)
                                : Write(Vec2{spread.Least, spread.Most}, json);
}

void Emitter::Burst::Describe(Fields& field)
{
    field("time", &Burst::Time);
    field("count", &Burst::Count);
}

// The quoted names are what files contain and may differ from the member, as "inRealTime" does;
// changing one stops older files from matching. Shape size, speed and gravity are measured in
// units and go through Length.
void Emitter::Describe(Fields& field)
{
    field("duration", &Emitter::Duration);
    field("loops", &Emitter::Loops);
    field("rate", &Emitter::Rate);
    field("bursts", &Emitter::Bursts);
    field("most", &Emitter::Most);
    field("shape", &Emitter::Shape);
    field.Length("shapeSize", &Emitter::ShapeSize);
    field("direction", &Emitter::Direction);
    field("spreadAngle", &Emitter::SpreadAngle);
    field("movesWithObject", &Emitter::MovesWithObject);
    field("inRealTime", &Emitter::IsInRealTime);
    field("lifetime", &Emitter::Lifetime);
    field.Length("speed", &Emitter::Speed);
    field("size", &Emitter::Size);
    field("rotation", &Emitter::Rotation);
    field("spin", &Emitter::Spin);
    field("colors", &Emitter::Colors);
    field("sprites", &Emitter::Sprites);
    field.Length("gravity", &Emitter::Gravity);
    field("drag", &Emitter::Drag);
    field("sizeOverLife", &Emitter::SizeOverLife);
    field("colorOverLife", &Emitter::ColorOverLife);
    field("pointsAhead", &Emitter::PointsAhead);
    field("stretch", &Emitter::Stretch);
}
