// Buttons, cards and runes: the height map gives them a relief, lit from above left.
#include "Sprite"
#include "Color"
#include "Dissolve"
#texture _HeightMap
#value _Brightness 1
#value _SpriteBrightness 1
#value _Saturation 1
#value _GlowIntensity 0
#value _OutlineThickness 0
#value _OutlineColor 1 1 1 1
#value _DissolveProgress -0.2
#value _TintColor 0 0 0 1
#rim 4
#idle _OutlineThickness

float Height(vec2 at) { return texture(_HeightMap, at).r; }

vec4 Paint()
{
    vec4 color = Sample(Uv) * Tint;
    vec2 step = 1.0 / vec2(textureSize(_HeightMap, 0));
    vec2 at = Local();
    vec2 slope = vec2(Height(at - vec2(step.x, 0)) - Height(at + vec2(step.x, 0)),
                      Height(at - vec2(0, step.y)) - Height(at + vec2(0, step.y)));
    float light = 1.0 + dot(slope, vec2(-0.7, 0.7)) * min(_Brightness.x, 3.0);

    vec3 rgb = mix(vec3(Luma(color.rgb)), color.rgb, _Saturation.x);
    rgb *= light * _Brightness.x * _SpriteBrightness.x;
    rgb += (color.rgb * color.rgb + 0.15 * color.a) * _GlowIntensity.x;
    color = vec4(rgb + _TintColor.rgb * color.a, color.a);
    color = Dissolve(color, _DissolveProgress.x, 0.1, vec3(1, 0.85, 0.5));
#ifndef IDLE
    float around = AlphaAround() * min(_OutlineThickness.x, 1.0) * _OutlineColor.a * Tint.a;
    color += vec4(_OutlineColor.rgb, 1) * (1.0 - color.a) * around;
#endif
    return color * _TintColor.a;
}
