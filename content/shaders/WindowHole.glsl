#value _CenterX 0
#value _CenterY 0
#value _Width 1
#value _Height 1

vec4 Paint()
{
    vec2 away = abs(Place - vec2(_CenterX.x, _CenterY.x)) - vec2(_Width.x, _Height.x) * 0.5;
    float outside = max(away.x, away.y);
    return texture(Picture, Uv) * Tint * clamp(outside * PixelsPerUnit + 0.5, 0.0, 1.0);
}
