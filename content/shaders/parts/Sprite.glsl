// The sprite's own picture, which lies among others in its texture.

vec2 Local() { return (Uv - Frame.xy) / (Frame.zw - Frame.xy); } // 0 ... 1 over the sprite

vec4 Sample(vec2 at) // nothing lies around the sprite's own picture
{
    vec2 inside = step(Frame.xy, at) * step(at, Frame.zw);
    return texture(Picture, at) * inside.x * inside.y;
}

// The strongest alpha within three texels, which are one pixel of the sprite. Painted shadows have
// little of it and get no outline.
float AlphaAround()
{
    vec2 texel = 3.0 / vec2(textureSize(Picture, 0));
    vec2 slant = texel * 0.7;
    float straight = max(max(Sample(Uv + vec2(texel.x, 0)).a, Sample(Uv - vec2(texel.x, 0)).a),
                         max(Sample(Uv + vec2(0, texel.y)).a, Sample(Uv - vec2(0, texel.y)).a));
    float slanted = max(max(Sample(Uv + slant).a, Sample(Uv - slant).a),
                        max(Sample(Uv + vec2(slant.x, -slant.y)).a,
                            Sample(Uv + vec2(-slant.x, slant.y)).a));
    return smoothstep(0.4, 0.8, max(straight, slanted));
}
