// The two steps of bloom: what is brighter than the threshold; a blur along one direction.
#value _Threshold 0.6
#blend Replace

vec4 Paint()
{
    vec3 color = texture(Picture, Uv).rgb;
    float brightest = max(color.r, max(color.g, color.b));
    return vec4(color * max(brightest - _Threshold.x, 0.0) / max(brightest, 1e-4), 1);
}
