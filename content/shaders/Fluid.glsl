// Lava, water, slime: bright lines that wander over a plain colour, in one piece however
// many sprites show it. Crusts float on it in plates, and foam rises and falls along its shore:
// whoever gives _ShoreColor gives cells, with Uv from 0 to 1 and in Frame the sides that are ground.
#include "Light"
#include "Noise"
#value _Color 0.16 0.42 0.62 1
#value _HighlightColor 0.5 0.85 0.95 1
#value _Flow 0.05 0.03
#value _Darkness 1
#value _CrustColor 0 0 0 0
#value _SeamColor 1 0.83 0.36 1
#value _ShoreColor 0 0 0 0

const float Texels = 300.0; // per unit

float Rounded(float one, float other) // the nearer one, with a bow between them
{
    const float Bow = 22.0;
    return Bow - length(max(Bow - vec2(one, other), 0.0));
}

// From what one sees of the ground, in texels. Bits go round from the right, as neighbours do. The
// far bank shows its face, the others little more than their outline.
float ToShore(vec2 at, int ground)
{
    const float Left = 7.0, Right = 8.0, Below = 4.0, Above = 48.0, Far = 96.0;
    at *= 96.0;
    float right = 96.0 - Right - at.x, up = 96.0 - Above - at.y, left = at.x - Left,
          down = at.y - Below;
    vec4 corners = mix(vec4(Far),
                       vec4(length(max(vec2(right, up), 0.0)), length(max(vec2(left, up), 0.0)),
                            length(max(vec2(left, down), 0.0)), length(max(vec2(right, down), 0.0))),
                       vec4(ground >> 1 & 1, ground >> 3 & 1, ground >> 5 & 1, ground >> 7 & 1));
    vec4 sides = mix(vec4(Far), vec4(right, up, left, down),
                     vec4(ground & 1, ground >> 2 & 1, ground >> 4 & 1, ground >> 6 & 1));
    return min(Rounded(min(sides.x, sides.z), min(sides.y, sides.w)),
               min(min(corners.x, corners.y), min(corners.z, corners.w)));
}

vec4 Paint()
{
    vec2 at = (Place - _Flow.xy * Seconds) * 5.0;
    vec2 bend = vec2(Noise(at * 0.7 + Seconds * 0.25), Noise(at * 0.7 + 9.0 - Seconds * 0.2));
    vec2 wave = at + bend * 1.5;
    float height = 0.5 + 0.13 * (sin(dot(wave, vec2(1.9, 0.6))) + sin(dot(wave, vec2(-0.9, 2.3))) +
                                 sin(dot(wave, vec2(1.4, -1.7)) + Seconds * 0.4));
    float texelsPerPixel = Texels / PixelsPerUnit;
    float slope = max(length(vec2(dFdx(height), dFdy(height))), 0.0001);
    float aside = abs(height - 0.56) / slope * texelsPerPixel;
    float thick = 3.4 * smoothstep(0.38, 0.62, Noise(at * 0.9 + 31.0)); // it ends here and there
    float line = 1.0 - smoothstep(thick - texelsPerPixel * 0.7, thick + texelsPerPixel * 0.3, aside);
    float depth = smoothstep(0.2, 0.8, height) * 0.25 + 0.85;
    vec4 surface = vec4(mix(_Color.rgb * depth, _HighlightColor.rgb, line * _HighlightColor.a), 1);
    if (_CrustColor.a > 0.0)
    {
        vec2 there = at * 0.8 + bend * 0.6 + 57.0;
        const float Step = 0.02;
        float plates = Noise(there);
        vec2 rise = vec2(Noise(there + vec2(Step, 0)), Noise(there + vec2(0, Step))) - plates;
        float inside = (plates - 0.54) / max(length(rise), 0.0008) * (Step / 4.0 * Texels); // texels
        float soft = max(texelsPerPixel * 0.7, 0.7);
        surface.rgb = mix(surface.rgb, _SeamColor.rgb, smoothstep(-3.0 - soft, -3.0 + soft, inside));
        float cracks = abs(Noise(there * 2.3 + 11.0) - 0.5);
        vec3 crust = mix(_CrustColor.rgb * 1.35, _CrustColor.rgb, smoothstep(0.012, 0.03, cracks));
        surface.rgb =
            mix(surface.rgb, crust, smoothstep(-soft, soft, inside) * _CrustColor.a);
    }
    if (_ShoreColor.a > 0.0 && Frame.x > 0.0)
    {
        float swell = Noise(Place * 7.0); // where it comes nearer and lies thicker
        float rest = 12.0 + sin(Seconds * 2.618 + Place.x * 3.0) + 10.0 * (swell - 0.5);
        float wide = 1.2 + 1.6 * smoothstep(0.3, 0.7, swell);
        float foam = 1.0 - smoothstep(wide - texelsPerPixel * 0.5, wide + texelsPerPixel * 0.5,
                                      abs(ToShore(Uv, int(Frame.x)) - rest));
        foam *= smoothstep(0.38, 0.42, Noise(Place * 9.0 + 5.0));
        surface.rgb = mix(surface.rgb, _ShoreColor.rgb, foam * _ShoreColor.a);
    }
    surface.rgb *= LightAt(Place);
    return surface * _Color.a * texture(Picture, Uv).a * Tint;
}
