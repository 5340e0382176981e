#value _Step 0
#blend Replace

vec4 Paint()
{
    vec2 near = _Step.xy * 1.3846, far = _Step.xy * 3.2308;
    return texture(Picture, Uv) * 0.2270 +
           (texture(Picture, Uv + near) + texture(Picture, Uv - near)) * 0.3162 +
           (texture(Picture, Uv + far) + texture(Picture, Uv - far)) * 0.0703;
}
