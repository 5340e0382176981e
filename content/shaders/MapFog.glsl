// Lies over the world map except where the mask is open, and sticks to the board. Near land it is a
// lit veil, farther out it is thick, with drifting banks.
#include "Color"
#include "Noise"
#texture _MaskTex
#value _HueShift 0
#value _WorldUnitsToUV 0.03125

vec4 Paint()
{
    const vec3 Veil = vec3(0.35, 0.29, 0.53), Deep = vec3(0.155, 0.12, 0.255);
    const vec3 Bank = vec3(0.25, 0.2, 0.385);

    float open = texture(_MaskTex, Place * _WorldUnitsToUV.x + 0.5).a;
    // Banks lie flat. Noise is made of squares, so it is looked at askew, and bent by itself.
    const mat2 Askew = mat2(0.8, 0.6, -0.6, 0.8);
    vec2 at = Askew * (Place * vec2(0.8, 2.3) + vec2(Seconds * 0.04, 0));
    float banks = Clouds(at + 1.2 * vec2(Noise(at * 0.9 + 5.0), Noise(at * 0.9 + 31.0)));
    float wisps = Clouds(Place * vec2(2.2, 3.4) - vec2(Seconds * 0.06, 0));
    float seen = open + (wisps - 0.5) * 0.35 * smoothstep(0.0, 0.4, open) * (1.0 - open);

    float thick = 1.0 - smoothstep(0.0, 0.62, seen);
    vec3 far = mix(Deep, Bank, smoothstep(0.4, 0.85, banks));
    vec3 color = ShiftHue(mix(Veil, far, thick * thick), _HueShift.x / 360.0);
    return vec4(color, 1) * (1.0 - smoothstep(0.2, 1.0, seen)) * texture(Picture, Uv).a * Tint.a;
}
