float Hash(vec2 cell) { return fract(sin(dot(cell, vec2(127.1, 311.7))) * 43758.5453); }

float Noise(vec2 at) // smooth, 0 ... 1
{
    vec2 cell = floor(at), share = smoothstep(0.0, 1.0, fract(at));
    return mix(mix(Hash(cell), Hash(cell + vec2(1, 0)), share.x),
               mix(Hash(cell + vec2(0, 1)), Hash(cell + vec2(1, 1)), share.x), share.y);
}

float Clouds(vec2 at) { return Noise(at) * 0.65 + Noise(at * 2.3 + 17.0) * 0.35; }
