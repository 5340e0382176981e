// Covers that leave something uncovered. Centre, radius and size are units of the world.
#value _CenterX 0
#value _CenterY 0
#value _Radius 0.3

vec4 Paint()
{
    float away = distance(Place, vec2(_CenterX.x, _CenterY.x)) - _Radius.x;
    return texture(Picture, Uv) * Tint * clamp(away * PixelsPerUnit + 0.5, 0.0, 1.0);
}
