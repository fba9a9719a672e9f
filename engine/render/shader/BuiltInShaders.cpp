#include "engine/render/shader/BuiltInShaders.h"

#include "engine/render/shader/Shader.h"

namespace Engine
{

namespace
{

// Surface calls the function Lit, which SurfaceGlsl adds for lit shaders alone.
constexpr std::string_view Lit = R"(
#pragma color _BaseColor #ffffff
#pragma texture _BaseMap white
#pragma number _Metallic 0
#pragma number _Smoothness 0
#pragma lit

vec4 Surface(Fragment f)
{
    return Lit(f, _BaseColor * f.Color * texture(_BaseMap, f.Coordinates), _Metallic, _Smoothness);
}
)";

constexpr std::string_view Unlit = R"(
#pragma color _BaseColor #ffffff
#pragma texture _BaseMap white

vec4 Surface(Fragment f)
{
    return _BaseColor * f.Color * texture(_BaseMap, f.Coordinates);
}
)";

// `edge` is 1 in the middle and 0 at half the width, so opacity is full up to 0.4 of the radius
// and gone at the rim and in the corners. A _Softness of 0 leaves the base map's own shape.
constexpr std::string_view Particle = R"(
#pragma color _BaseColor #ffffff
#pragma texture _BaseMap white
#pragma number _Softness 1
#pragma blend alpha

vec4 Surface(Fragment f)
{
    vec4 color = _BaseColor * f.Color * texture(_BaseMap, f.Coordinates);
    float edge = 1.0 - length(f.Coordinates * 2.0 - 1.0);
    color.a *= mix(1.0, smoothstep(0.0, 0.6, edge), _Softness);
    return color;
}
)";

constexpr std::string_view Line = R"(
#pragma color _BaseColor #ffffff
#pragma blend alpha
#pragma cull none

vec4 Surface(Fragment f)
{
    return _BaseColor * f.Color;
}
)";

constexpr std::string_view Canvas = R"(
#pragma texture _BaseMap white
#pragma blend alpha

vec4 Surface(Fragment f)
{
    return f.Color * texture(_BaseMap, f.Coordinates);
}
)";

// The height of the view changes slowly: it is computed at the corners of a grid, and blended between them.
constexpr std::string_view Background = R"(
#pragma texture _BackgroundColors black
uniform vec4 _ViewRight;
uniform vec4 _ViewUp;
uniform vec4 _ViewForward;

#pragma pass 0
#pragma depth read
#pragma vertices
void Vertex(int index, out vec4 position, out vec2 coordinates)
{
    const ivec2 cells = ivec2(12, 16);
    int cell = index / 6, corner = index - cell * 6;
    ivec2 edge = ivec2(corner == 1 || corner == 2 || corner == 4 ? 1 : 0, corner == 2 || corner > 3 ? 1 : 0);
    vec2 place = vec2(ivec2(cell % cells.x, cell / cells.x) + edge) / vec2(cells) * 2.0 - 1.0;
    vec3 direction = _ViewForward.xyz + _ViewRight.xyz * (place.x * _ViewRight.w) + _ViewUp.xyz * (place.y * _ViewUp.w);
    position = vec4(place, 1.0, 1.0);
    coordinates = vec2(asin(clamp(normalize(direction).y, -1.0, 1.0)) / 3.14159265 + 0.5, 0.5);
}

vec4 Pixel(vec2 coordinates)
{
    return vec4(texture(_BackgroundColors, coordinates).rgb, 1.0);
}
)";

// The colour doesn't matter, but SurfaceMain calls Surface, so it has to exist.
constexpr std::string_view Shadow = "vec4 Surface(Fragment f) { return vec4(1.0); }";

// Pass 0 brings light to the window as colours, pass 1 to a texture that keeps its opacity.
constexpr std::string_view Final = R"(
#pragma pass 0
vec4 Pixel(vec2 coordinates)
{
    return vec4(FromLinear(texture(_Source, coordinates).rgb), 1.0);
}

#pragma pass 1
vec4 Pixel(vec2 coordinates)
{
    vec4 light = texture(_Source, coordinates);
    return vec4(light.rgb / max(light.a, 1e-4), light.a);
}
)";

struct Text
{
    const char* Name;
    std::string_view Source;
};

// In the order of BuiltInShader, whose value is the index. LastForFiles repeats the value of Line
// and has no entry here, so Canvas is 4.
constexpr Text texts[] = {{"Lit", Lit},       {"Unlit", Unlit},           {"Particle", Particle}, {"Line", Line},
                          {"Canvas", Canvas}, {"Background", Background}, {"Shadow", Shadow},     {"Final", Final}};

} // namespace

// `which` must be one of the real shaders: Count would be index 8, one past the end. Each call
// makes a new Shader; none is kept here.
std::shared_ptr<Shader> MakeBuiltIn(BuiltInShader which)
{
    const Text& text = texts[static_cast<int>(which)];
    return std::make_shared<Shader>(text.Name, text.Source);
}

} // namespace Engine
