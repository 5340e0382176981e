// Floors, walls and all that lies on them. They are painted brighter than they are, so that
// light has room to brighten them.
#include "Light"
#value _Darkness 1

vec4 Paint()
{
    vec4 color = texture(Picture, Uv) * Tint;
    if (IsLit())
    {
        // What is bright by itself grows but little brighter: snow beside a torch stays snow.
        const float Calm = 0.7, Brightest = 0.95;
        color.rgb *= 1.36 * LightAt(Place);
        float peak = max(color.r, max(color.g, color.b)) / max(color.a, 0.001);
        float above = max(peak - Calm, 0.0) / (Brightest - Calm);
        color.rgb *= (min(peak, Calm) + (Brightest - Calm) * (1.0 - exp(-above))) / max(peak, 0.001);
    }
    return color;
}
