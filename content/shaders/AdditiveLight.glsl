#value _Color 1 1 1 1

vec4 Paint()
{
    vec4 light = texture(Picture, Uv) * Tint;
    return vec4(light.rgb * _Color.rgb * _Color.a, 0);
}
