// Floors, walls and all that lies on them. They are painted brighter than they are, so that
// light has room to brighten them.
#include "Light"
#value _Darkness 1

vec4 Paint()
{
    vec4 color = texture(Picture, Uv) * Tint;
    if (IsLit())
    {
        color.rgb = min(color.rgb * 1.36, color.a) * LightAt(Place);
        float peak = max(color.r, max(color.g, color.b));
        color.rgb *= min(1.0, 0.88 * color.a / max(peak, 0.001)); // snow keeps the torch's colour
    }
    return color;
}
