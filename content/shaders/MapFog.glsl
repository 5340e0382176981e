// Lies over the map except where the mask was stamped. The clouds stick to the board.
#include "Color"
#include "Noise"
#texture _MaskTex
#value _HueShift 0
#value _BoardOffset 0
#value _BoardZoomInv 1
#value _WorldUnitsToUV 0.09765625

vec4 Paint()
{
    vec2 onBoard = (Place - _BoardOffset.xy) * _BoardZoomInv.x;
    float open = texture(_MaskTex, onBoard * _WorldUnitsToUV.x + 0.5).a;
    float clouds = Clouds(onBoard * 2.5);
    vec4 fog = texture(Picture, Uv) * Tint;
    fog.rgb = ShiftHue(fog.rgb, _HueShift.x / 360.0) * (0.8 + 0.4 * clouds);
    return fog * (1.0 - smoothstep(0.15, 0.85, open + (clouds - 0.5) * 0.3 * step(0.01, open)));
}
