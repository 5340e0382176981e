// A round of light, in the shadows that the light atlas holds for it: _Light is the centre
// of the shadows, in the world and in the atlas. _Adds 1 adds the light to what is there.
#include "Sprite"
#texture _Shadows
#value _Light 0
#value _Adds 0

vec4 Paint()
{
    float far = min(length(Local() * 2.0 - 1.0), 1.0);
    float light = (1.0 - far * far) * (1.0 - far * far);

    // Shadows are softer the farther they fall: two rings of four looks at the atlas.
    vec2 texel = 1.0 / vec2(textureSize(_Shadows, 0)), way = Place - _Light.xy;
    vec2 at = _Light.zw + way * 100.0 * texel;
    float seen = 0.0;
    for (int i = 0; i < 4; ++i)
    {
        float turn = float(i) * 1.5708 + 0.4, soft = 1.5 + 1.5 * min(length(way), 1.0);
        seen += texture(_Shadows, at + texel * soft * vec2(cos(turn), sin(turn))).r;
        seen += texture(_Shadows, at + texel * soft * 0.5 * vec2(sin(turn), cos(turn))).r;
    }
    vec2 toRim = 1.28 - abs(way); // of the shadows' square
    seen *= clamp(min(toRim.x, toRim.y) * 20.0 - 0.5, 0.0, 1.0) / 8.0;

    vec4 color = texture(Picture, Uv) * Tint * (light * seen);
    return vec4(color.rgb, color.a * (1.0 - _Adds.x));
}
