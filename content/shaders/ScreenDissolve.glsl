// Closes over the whole screen, from its rim inwards: 0 clear, 1.6 covered.
#include "Sprite"
#include "Noise"
#value _DissolveProgress 0

vec4 Paint()
{
    float toRim = 1.0 - length((Local() - 0.5) * vec2(1.2, 1.0)) / 0.79;
    float reached = _DissolveProgress.x - toRim * 0.9 - Clouds(Place * 4.0) * 0.6;
    return texture(Picture, Uv) * Tint * smoothstep(0.0, 0.06, reached);
}
