#include "Noise"

// A sprite vanishes where its progress has passed the noise; at -0.2 it is whole, at 1.2 gone.
vec4 Dissolve(vec4 color, float progress, float width, vec3 border)
{
    if (progress <= -0.2)
        return color;
    vec2 texel = (Uv - Frame.xy) * vec2(textureSize(Picture, 0));
    float left = Clouds(texel / 9.0) - progress;
    if (left < 0.0)
        return vec4(0);
    float edge = 1.0 - smoothstep(0.0, max(width, 1e-4), left);
    return vec4(mix(color.rgb, border * color.a, edge * step(0.0, progress + width)), color.a);
}
