// Lava, water, slime: bright lines that wander over a plain colour, in one piece however
// many sprites show it.
#include "Light"
#include "Noise"
#value _Color 0.16 0.42 0.62 1
#value _HighlightColor 0.5 0.85 0.95 1
#value _Flow 0.05 0.03
#value _Darkness 1
#value _CrustColor 0 0 0 0

vec4 Paint()
{
    vec2 at = (Place - _Flow.xy * Seconds) * 5.0;
    vec2 bend = vec2(Noise(at * 0.7 + Seconds * 0.25), Noise(at * 0.7 + 9.0 - Seconds * 0.2));
    vec2 wave = at + bend * 1.5;
    float height = 0.5 + 0.13 * (sin(dot(wave, vec2(1.9, 0.6))) + sin(dot(wave, vec2(-0.9, 2.3))) +
                                 sin(dot(wave, vec2(1.4, -1.7)) + Seconds * 0.4));
    float line = 1.0 - smoothstep(0.012, 0.04, abs(height - 0.56));
    line *= smoothstep(0.35, 0.6, Noise(at * 0.9 + 31.0)); // broken here and there
    float depth = smoothstep(0.2, 0.8, height) * 0.25 + 0.85;
    vec4 surface = vec4(mix(_Color.rgb * depth, _HighlightColor.rgb, line * _HighlightColor.a), 1);
    float crust = smoothstep(0.5, 0.58, Noise(at * 0.45 + bend * 0.6 + 57.0));
    surface.rgb = mix(surface.rgb, _CrustColor.rgb, crust * _CrustColor.a);
    surface.rgb *= LightAt(Place);
    return surface * _Color.a * texture(Picture, Uv).a * Tint;
}
