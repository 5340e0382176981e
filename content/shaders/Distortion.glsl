// Bends what lies behind like a wave whose height is the picture's alpha.
#value _BumpAmt 5
#blend Replace
#background

vec4 Paint()
{
    vec2 side = 1.5 / vec2(textureSize(Picture, 0)), up = vec2(0, side.y);
    side.y = 0.0;
    vec2 slope = vec2(texture(Picture, Uv + side).a - texture(Picture, Uv - side).a,
                      texture(Picture, Uv + up).a - texture(Picture, Uv - up).a);
    vec2 shift = slope * Tint.a * _BumpAmt.x * 0.015 * PixelsPerUnit;
    return texture(Background, (gl_FragCoord.xy - shift) / vec2(textureSize(Background, 0)));
}
