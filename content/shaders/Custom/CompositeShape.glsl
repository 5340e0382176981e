// Adds a shape to a mask; place and scale are shares of the mask.
#include "Sprite"
#texture _MainTex
#texture _ShapeTex
#value _Position 0.5 0.5
#value _Scale 1
#blend Replace

vec4 Paint()
{
    vec2 at = Local();
    vec2 onShape = (at - _Position.xy) / max(_Scale.x, 1e-5) + 0.5;
    vec2 inside = step(vec2(0), onShape) * step(onShape, vec2(1));
    return max(texture(_MainTex, at), texture(_ShapeTex, onShape) * inside.x * inside.y);
}
