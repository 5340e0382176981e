// Units, traps and all else that stands on the battlefield. Each is lit as a whole by the
// light at its foot, and takes half of the dark only, to stay readable.
#include "Light"
#include "Sprite"
#include "Color"
#include "Dissolve"
#value _Darkness 0.5
#value _TintColor 0 0 0 1
#value _BuffColor 1 1 1 1
#value _DissolveProgress -0.2
#value _DissolveBorderWidth 0.2
#value _DissolveBorderColor 1 0.6 0.2 1
#value _OutlineThickness 0
#value _HueShiftAmount 0
#value _Color 1 1 1 1
#rim 4
#idle _OutlineThickness

vec2 Foot()
{
    vec2 at = Local();
    mat2 shareByPixel = mat2(dFdx(at), dFdy(at)), placeByPixel = mat2(dFdx(Place), dFdy(Place));
    return Place + placeByPixel * (inverse(shareByPixel) * (vec2(0.5, 0.25) - at));
}

vec4 Paint()
{
    vec4 color = Sample(Uv);
    if (_HueShiftAmount.x != 0.0) // faces, steel and bone stay themselves
    {
        float most = max(color.r, max(color.g, color.b));
        float least = min(color.r, min(color.g, color.b));
        float saturation = most > 0.0 ? 1.0 - least / most : 0.0;
        color.rgb = mix(color.rgb, ShiftHue(color.rgb, _HueShiftAmount.x),
                        smoothstep(0.42, 0.54, saturation));
    }
    color = color * Tint * vec4(_Color.rgb * _Color.a, _Color.a);
    color.rgb *= LightAt(Foot());
    if (_BuffColor.rgb != vec3(1)) // as if through coloured glass, but for the face
    {
        float most = max(color.r, max(color.g, color.b));
        float greyness = min(color.r, min(color.g, color.b)) / max(most, 0.01);
        float pale = smoothstep(0.46, 0.58, greyness);
        float skin = pale * smoothstep(0.02, 0.1, color.r - color.b);
        float cold = clamp(2.5 * (_BuffColor.b - _BuffColor.r), 0.0, 1.0); // yellow would be green
        float own = max(skin, 0.5 * pale * (1.0 - cold)); // a helmet is half a face
        vec3 through = mix(color.rgb, vec3(most), cold) * _BuffColor.rgb;
        color.rgb = mix(through, color.rgb, own);
    }
    color.rgb += _TintColor.rgb * color.a;
    color = Dissolve(color, _DissolveProgress.x, _DissolveBorderWidth.x, _DissolveBorderColor.rgb);
#ifndef IDLE
    color += vec4(1) * (1.0 - color.a) * AlphaAround() * min(_OutlineThickness.x, 1.0) * Tint.a;
#endif
    return color * _TintColor.a;
}
