// Lines and beams by degrees; sprites by turns, then saturation, value and alpha in
// addition.
#include "Color"
#value _HueShift 0
#value _HSVAAdjust 0

vec4 Paint()
{
    vec4 color = texture(Picture, Uv) * Tint;
    color.rgb = ShiftHue(color.rgb, _HueShift.x / 360.0 + _HSVAAdjust.x);
    color.rgb = max(mix(vec3(Luma(color.rgb)), color.rgb, 1.0 + _HSVAAdjust.y), 0.0);
    return color * vec4(vec3(1.0 + _HSVAAdjust.z), 1) * (1.0 + _HSVAAdjust.w);
}
