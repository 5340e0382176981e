// What each shader does with a sprite's pixels.
//
// Paint() answers a colour that carries its alpha already; alpha 0 adds light. It knows:
//     Place      in the world, in units
//     Uv, Frame  in the texture: of this pixel; of the sprite's picture (left, bottom, right, top)
//     Tint       the sprite's colour, carrying its alpha
//     Picture    the texture; Background: what was drawn before, if the shader asks for it
//     Seconds    of game time, to begin anew after an hour
//     and its own inputs, each a vec4, by their names
#include "engine/render/Shader.h"

const std::string_view ShaderFunctions = R"(
// The light of a battlefield, for shaders with the texture _LightMap. It lies over the area that
// begins at _LightArea.xy and is 1 / _LightArea.zw large; without one, all is bright. _Darkness is
// the share of the dark that a thing takes.
#define IsLit (_LightArea.z > 0.0)
#define MapAt(place) texture(_LightMap, ((place) - _LightArea.xy) * _LightArea.zw).rgb
#define LightAt(place) (IsLit ? mix(vec3(1), MapAt(place), _Darkness.x) : vec3(1))

vec2 Local() { return (Uv - Frame.xy) / (Frame.zw - Frame.xy); } // 0 ... 1 over the sprite

vec4 Sample(vec2 at) // nothing lies around the sprite's own picture
{
    vec2 inside = step(Frame.xy, at) * step(at, Frame.zw);
    return texture(Picture, at) * inside.x * inside.y;
}

vec3 ShiftHue(vec3 color, float turns) // about the grey axis, so that brightness stays
{
    float c = cos(turns * 6.2831853), s = sin(turns * 6.2831853);
    vec3 axis = vec3(0.57735027);
    return max(color * c + cross(axis, color) * s + axis * dot(axis, color) * (1.0 - c), 0.0);
}

float Luma(vec3 color) { return dot(color, vec3(0.299, 0.587, 0.114)); }

float Hash(vec2 cell) { return fract(sin(dot(cell, vec2(127.1, 311.7))) * 43758.5453); }

float Noise(vec2 at) // smooth, 0 ... 1
{
    vec2 cell = floor(at), share = smoothstep(0.0, 1.0, fract(at));
    return mix(mix(Hash(cell), Hash(cell + vec2(1, 0)), share.x),
               mix(Hash(cell + vec2(0, 1)), Hash(cell + vec2(1, 1)), share.x), share.y);
}

float Clouds(vec2 at) { return Noise(at) * 0.65 + Noise(at * 2.3 + 17.0) * 0.35; }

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

// A sprite vanishes where its progress has passed the noise; at -0.2 it is whole, at 1.2 gone.
vec4 Dissolve(vec4 color, float progress, float width, vec3 border)
{
    if (progress <= -0.2)
        return color;
    vec2 texel = (Uv - Frame.xy) * vec2(textureSize(Picture, 0));
    float left = Clouds(texel / 9.0) - progress;
    if (left < 0.0)
        return vec4(0);
    float edge = 1.0 - smoothstep(0.0, max(width, 1e-4), left);
    return vec4(mix(color.rgb, border * color.a, edge * step(0.0, progress + width)), color.a);
}
)";

namespace
{
constexpr Color Number(float value) { return {value, 0, 0, 0}; }
constexpr Color White{}, Black{0, 0, 0, 1}, Nothing{0, 0, 0, 0};
} // namespace

const std::vector<Shader::Definition>& AllShaders()
{
    static const std::vector<Shader::Definition> all{
        {"Plain", {}, {}, "vec4 Paint() { return texture(Picture, Uv) * Tint; }"},

        {"Copy",
         {},
         {},
         "vec4 Paint() { return texture(Picture, Uv) * Tint; }",
         Shader::Blend::Replace},

        // Floors, walls and all that lies on them. They are painted brighter than they are, so that
        // light has room to brighten them.
        {"Ground", {{"_LightArea", Nothing}, {"_Darkness", Number(1)}}, {"_LightMap"}, R"(
vec4 Paint()
{
    vec4 color = texture(Picture, Uv) * Tint;
    if (IsLit)
        color.rgb = min(color.rgb * 1.36, color.a) * LightAt(Place);
    return color;
}
)"},

        // Units, traps and all else that stands on the battlefield. Each is lit as a whole by the
        // light at its foot, and takes half of the dark only, to stay readable.
        {"Battlefield",
         {{"_LightArea", Nothing},
          {"_Darkness", Number(0.5f)},
          {"_TintColor", Black},
          {"_DissolveProgress", Number(-0.2f)},
          {"_DissolveBorderWidth", Number(0.2f)},
          {"_DissolveBorderColor", {1, 0.6f, 0.2f, 1}},
          {"_OutlineThickness", Number(0)},
          {"_HueShiftAmount", Number(0)},
          {"_Color", White}},
         {"_LightMap"},
         R"(
vec2 Foot()
{
    vec2 at = Local();
    mat2 shareByPixel = mat2(dFdx(at), dFdy(at)), placeByPixel = mat2(dFdx(Place), dFdy(Place));
    return Place + placeByPixel * (inverse(shareByPixel) * (vec2(0.5, 0.25) - at));
}

vec4 Paint()
{
    vec4 color = Sample(Uv);
    if (_HueShiftAmount.x != 0.0) // faces, steel and bone stay themselves
    {
        float most = max(color.r, max(color.g, color.b));
        float least = min(color.r, min(color.g, color.b));
        float saturation = most > 0.0 ? 1.0 - least / most : 0.0;
        color.rgb = mix(color.rgb, ShiftHue(color.rgb, _HueShiftAmount.x),
                        smoothstep(0.42, 0.54, saturation));
    }
    color = color * Tint * vec4(_Color.rgb * _Color.a, _Color.a);
    color.rgb *= LightAt(Foot());
    color.rgb += _TintColor.rgb * color.a;
    color = Dissolve(color, _DissolveProgress.x, _DissolveBorderWidth.x, _DissolveBorderColor.rgb);
    if (_OutlineThickness.x > 0.0)
        color += vec4(1) * (1.0 - color.a) * AlphaAround() * min(_OutlineThickness.x, 1.0) * Tint.a;
    return color * _TintColor.a;
}
)",
         Shader::Blend::Over,
         4},

        // A round of light, in the shadows that the light atlas holds for it: _Light is the centre
        // of the shadows, in the world and in the atlas. _Adds 1 adds the light to what is there.
        {"FieldLight", {{"_Light", Nothing}, {"_Adds", Number(0)}}, {"_Shadows"}, R"(
vec4 Paint()
{
    float far = min(length(Local() * 2.0 - 1.0), 1.0);
    float light = (1.0 - far * far) * (1.0 - far * far);

    // Shadows are softer the farther they fall: two rings of four looks at the atlas.
    vec2 texel = 1.0 / vec2(textureSize(_Shadows, 0)), way = Place - _Light.xy;
    vec2 at = _Light.zw + way * 100.0 * texel;
    float seen = 0.0;
    for (int i = 0; i < 4; ++i)
    {
        float turn = float(i) * 1.5708 + 0.4, soft = 1.5 + 1.5 * min(length(way), 1.0);
        seen += texture(_Shadows, at + texel * soft * vec2(cos(turn), sin(turn))).r;
        seen += texture(_Shadows, at + texel * soft * 0.5 * vec2(sin(turn), cos(turn))).r;
    }
    vec2 toRim = 1.28 - abs(way); // of the shadows' square
    seen *= clamp(min(toRim.x, toRim.y) * 20.0 - 0.5, 0.0, 1.0) / 8.0;

    vec4 color = texture(Picture, Uv) * Tint * (light * seen);
    return vec4(color.rgb, color.a * (1.0 - _Adds.x));
}
)"},

        {"AdditiveLight", {{"_Color", White}}, {}, R"(
vec4 Paint()
{
    vec4 light = texture(Picture, Uv) * Tint;
    return vec4(light.rgb * _Color.rgb * _Color.a, 0);
}
)"},

        // Takes the place of light that was drawn before: shadows in the light atlas.
        {"Multiply",
         {},
         {},
         R"(
vec4 Paint()
{
    vec4 color = texture(Picture, Uv) * Tint;
    return vec4(color.rgb + 1.0 - color.a, 1);
}
)",
         Shader::Blend::Multiply},
        {"Erase",
         {},
         {},
         "vec4 Paint() { return texture(Picture, Uv) * Tint; }",
         Shader::Blend::Erase},

        // Lava, water, slime: bright lines that wander over a plain colour, in one piece however
        // many sprites show it.
        {"Fluid",
         {{"_Color", {0.16f, 0.42f, 0.62f, 1}},
          {"_HighlightColor", {0.5f, 0.85f, 0.95f, 1}},
          {"_Flow", {0.05f, 0.03f, 0, 0}}, // units a second
          {"_LightArea", Nothing},
          {"_Darkness", Number(1)}}, // 0 for what glows
         {"_LightMap"},
         R"(
vec4 Paint()
{
    vec2 at = (Place - _Flow.xy * Seconds) * 5.0;
    vec2 bend = vec2(Noise(at * 0.7 + Seconds * 0.25), Noise(at * 0.7 + 9.0 - Seconds * 0.2));
    vec2 wave = at + bend * 1.5;
    float height = 0.5 + 0.13 * (sin(dot(wave, vec2(1.9, 0.6))) + sin(dot(wave, vec2(-0.9, 2.3))) +
                                 sin(dot(wave, vec2(1.4, -1.7)) + Seconds * 0.4));
    float line = 1.0 - smoothstep(0.012, 0.04, abs(height - 0.56));
    line *= smoothstep(0.35, 0.6, Noise(at * 0.9 + 31.0)); // broken here and there
    float depth = smoothstep(0.2, 0.8, height) * 0.25 + 0.85;
    vec4 surface = vec4(mix(_Color.rgb * depth, _HighlightColor.rgb, line * _HighlightColor.a), 1);
    surface.rgb *= LightAt(Place);
    return surface * _Color.a * texture(Picture, Uv).a * Tint;
}
)"},

        // Bends what lies behind like a wave whose height is the picture's alpha.
        {"Distortion",
         {{"_BumpAmt", Number(5)}},
         {},
         R"(
vec4 Paint()
{
    vec2 side = 1.5 / vec2(textureSize(Picture, 0)), up = vec2(0, side.y);
    side.y = 0.0;
    vec2 slope = vec2(texture(Picture, Uv + side).a - texture(Picture, Uv - side).a,
                      texture(Picture, Uv + up).a - texture(Picture, Uv - up).a);
    vec2 shift = slope * Tint.a * _BumpAmt.x * 0.015 * PixelsPerUnit;
    return texture(Background, (gl_FragCoord.xy - shift) / vec2(textureSize(Background, 0)));
}
)",
         Shader::Blend::Replace,
         0,
         true},

        // Buttons, cards and runes: the height map gives them a relief, lit from above left.
        {"Relief",
         {{"_Brightness", Number(1)},
          {"_SpriteBrightness", Number(1)},
          {"_Saturation", Number(1)},
          {"_GlowIntensity", Number(0)},
          {"_OutlineThickness", Number(0)},
          {"_OutlineColor", White},
          {"_DissolveProgress", Number(-0.2f)},
          {"_TintColor", Black}},
         {"_HeightMap"},
         R"(
float Height(vec2 at) { return texture(_HeightMap, at).r; }

vec4 Paint()
{
    vec4 color = Sample(Uv) * Tint;
    vec2 step = 1.0 / vec2(textureSize(_HeightMap, 0));
    vec2 at = Local();
    vec2 slope = vec2(Height(at - vec2(step.x, 0)) - Height(at + vec2(step.x, 0)),
                      Height(at - vec2(0, step.y)) - Height(at + vec2(0, step.y)));
    float light = 1.0 + dot(slope, vec2(-0.7, 0.7)) * min(_Brightness.x, 3.0);

    vec3 rgb = mix(vec3(Luma(color.rgb)), color.rgb, _Saturation.x);
    rgb *= light * _Brightness.x * _SpriteBrightness.x;
    rgb += (color.rgb * color.rgb + 0.15 * color.a) * _GlowIntensity.x;
    color = vec4(rgb + _TintColor.rgb * color.a, color.a);
    color = Dissolve(color, _DissolveProgress.x, 0.1, vec3(1, 0.85, 0.5));
    if (_OutlineThickness.x > 0.0)
    {
        float around = AlphaAround() * min(_OutlineThickness.x, 1.0) * _OutlineColor.a * Tint.a;
        color += vec4(_OutlineColor.rgb, 1) * (1.0 - color.a) * around;
    }
    return color * _TintColor.a;
}
)",
         Shader::Blend::Over,
         4},

        // Covers that leave something uncovered. Centre, radius and size are units of the world.
        {"RoundHole",
         {{"_CenterX", Number(0)}, {"_CenterY", Number(0)}, {"_Radius", Number(0.3f)}},
         {},
         R"(
vec4 Paint()
{
    float away = distance(Place, vec2(_CenterX.x, _CenterY.x)) - _Radius.x;
    return texture(Picture, Uv) * Tint * clamp(away * PixelsPerUnit + 0.5, 0.0, 1.0);
}
)"},
        {"WindowHole",
         {{"_CenterX", Number(0)},
          {"_CenterY", Number(0)},
          {"_Width", Number(1)},
          {"_Height", Number(1)}},
         {},
         R"(
vec4 Paint()
{
    vec2 away = abs(Place - vec2(_CenterX.x, _CenterY.x)) - vec2(_Width.x, _Height.x) * 0.5;
    float outside = max(away.x, away.y);
    return texture(Picture, Uv) * Tint * clamp(outside * PixelsPerUnit + 0.5, 0.0, 1.0);
}
)"},

        // Closes over the whole screen, from its rim inwards: 0 clear, 1.6 covered.
        {"ScreenDissolve", {{"_DissolveProgress", Number(0)}}, {}, R"(
vec4 Paint()
{
    float toRim = 1.0 - length((Local() - 0.5) * vec2(1.2, 1.0)) / 0.79;
    float reached = _DissolveProgress.x - toRim * 0.9 - Clouds(Place * 4.0) * 0.6;
    return texture(Picture, Uv) * Tint * smoothstep(0.0, 0.06, reached);
}
)"},

        // Lines and beams by degrees; sprites by turns, then saturation, value and alpha in
        // addition.
        {"Hue", {{"_HueShift", Number(0)}, {"_HSVAAdjust", Nothing}}, {}, R"(
vec4 Paint()
{
    vec4 color = texture(Picture, Uv) * Tint;
    color.rgb = ShiftHue(color.rgb, _HueShift.x / 360.0 + _HSVAAdjust.x);
    color.rgb = max(mix(vec3(Luma(color.rgb)), color.rgb, 1.0 + _HSVAAdjust.y), 0.0);
    return color * vec4(vec3(1.0 + _HSVAAdjust.z), 1) * (1.0 + _HSVAAdjust.w);
}
)"},

        // Lies over the map except where the mask was stamped. The clouds stick to the board.
        {"MapFog",
         {{"_HueShift", Number(0)},
          {"_BoardOffset", Nothing},
          {"_BoardZoomInv", Number(1)},
          {"_WorldUnitsToUV", Number(100 / 1024.f)}},
         {"_MaskTex"},
         R"(
vec4 Paint()
{
    vec2 onBoard = (Place - _BoardOffset.xy) * _BoardZoomInv.x;
    float open = texture(_MaskTex, onBoard * _WorldUnitsToUV.x + 0.5).a;
    float clouds = Clouds(onBoard * 2.5);
    vec4 fog = texture(Picture, Uv) * Tint;
    fog.rgb = ShiftHue(fog.rgb, _HueShift.x / 360.0) * (0.8 + 0.4 * clouds);
    return fog * (1.0 - smoothstep(0.15, 0.85, open + (clouds - 0.5) * 0.3 * step(0.01, open)));
}
)"},

        // Adds a shape to a mask; place and scale are shares of the mask.
        {"Custom/CompositeShape",
         {{"_Position", {0.5f, 0.5f, 0, 0}}, {"_Scale", Number(1)}},
         {"_MainTex", "_ShapeTex"},
         R"(
vec4 Paint()
{
    vec2 at = Local();
    vec2 onShape = (at - _Position.xy) / max(_Scale.x, 1e-5) + 0.5;
    vec2 inside = step(vec2(0), onShape) * step(onShape, vec2(1));
    return max(texture(_MainTex, at), texture(_ShapeTex, onShape) * inside.x * inside.y);
}
)",
         Shader::Blend::Replace},

        // The two steps of bloom: what is brighter than the threshold; a blur along one direction.
        {"BloomThreshold",
         {{"_Threshold", Number(0.6f)}},
         {},
         R"(
vec4 Paint()
{
    vec3 color = texture(Picture, Uv).rgb;
    float brightest = max(color.r, max(color.g, color.b));
    return vec4(color * max(brightest - _Threshold.x, 0.0) / max(brightest, 1e-4), 1);
}
)",
         Shader::Blend::Replace},
        {"BloomBlur",
         {{"_Step", Nothing}},
         {},
         R"(
vec4 Paint()
{
    vec2 near = _Step.xy * 1.3846, far = _Step.xy * 3.2308;
    return texture(Picture, Uv) * 0.2270 +
           (texture(Picture, Uv + near) + texture(Picture, Uv - near)) * 0.3162 +
           (texture(Picture, Uv + far) + texture(Picture, Uv - far)) * 0.0703;
}
)",
         Shader::Blend::Replace},
    };
    return all;
}
