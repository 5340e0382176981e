// Takes the place of light that was drawn before: shadows in the light atlas.
#blend Multiply

vec4 Paint()
{
    vec4 color = texture(Picture, Uv) * Tint;
    return vec4(color.rgb + 1.0 - color.a, 1);
}
