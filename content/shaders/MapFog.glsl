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
    const vec3 Bank = vec3(0.27, 0.22, 0.41);

    float open = texture(_MaskTex, Place * _WorldUnitsToUV.x + 0.5).a;
    float banks = Clouds(Place * vec2(1.1, 3.6) + vec2(Seconds * 0.05, 0));
    float wisps = Clouds(Place * vec2(3.0, 5.0) - vec2(Seconds * 0.08, 0));
    float seen = open + (wisps - 0.5) * 0.3 * smoothstep(0.0, 0.3, open) * (1.0 - open);

    float thick = 1.0 - smoothstep(0.02, 0.5, seen);
    vec3 far = mix(Deep, Bank, smoothstep(0.45, 0.8, banks));
    vec3 color = ShiftHue(mix(Veil, far, thick), _HueShift.x / 360.0);
    return vec4(color, 1) * (1.0 - smoothstep(0.3, 0.95, seen)) * texture(Picture, Uv).a * Tint.a;
}
