// The light of a battlefield. The map lies over the area that begins at _LightArea.xy and is
// 1 / _LightArea.zw large; without one, all is bright. _Darkness is the share of the dark that a
// thing takes, and each shader says how much that is.
#texture _LightMap
#value _LightArea 0

bool IsLit() { return _LightArea.z > 0.0; }

vec3 LightAt(vec2 place)
{
    if (!IsLit())
        return vec3(1);
    vec3 light = texture(_LightMap, (place - _LightArea.xy) * _LightArea.zw).rgb;
    return mix(vec3(1), light, _Darkness.x);
}
