// Shapes that nobody draws by hand, since no two of them are alike. The same seed gives the same.
#pragma once

#include "pictures/drawing/Palette.h"
#include "pictures/drawing/Svg.h"

// A splinter with a lit edge.
std::string DrawShard(const Paint& paint, const std::string& colour, Vec2 size, int seed,
                      float outline);
// A puff or a puddle, lit from above left.
std::string DrawBlob(const Paint& paint, const std::string& colour, Vec2 size, int seed,
                     float outline);
// A jagged flash from left to right.
std::string DrawBolt(const Paint& paint, const std::string& colour, Vec2 size, int seed,
                     float outline);

// What bursts: a cloud of round lobes or a splat of spikes. From its middle it tears into crescents
// and streaks, which end one after the other: 0 is whole, 1 is gone.
enum class BurstRim { Round, Spiky };
std::string DrawBurst(const Paint& paint, const std::string& colour, Vec2 size, int seed,
                      float outline, BurstRim rim, float torn);

// A silhouette with the house's dark outline and light from above, its middle at the origin.
// Colours are "#rrggbb".
std::string DrawIcon(Drawing& drawing, const std::string& body, float size,
                     const std::string& colour, const std::string& ink);
