/*
 * Puts together complete vertex and fragment shaders from fixed pieces of GLSL and a shader's own
 * code. SurfaceGlsl serves things in the scene: the vertex kind picks the main function of the
 * vertex stage, which ends in Finish, and SurfaceMain calls the shader's Surface. PassGlsl serves
 * passes over a picture, with Vertex and Pixel in the same roles. The pieces are joined as plain
 * text, so their order matters: GLSL wants a name declared before it is used, and outputs of one
 * stage must match the inputs of the next.
 */
#include "engine/render/shader/EngineGlsl.h"

#include <fmt/format.h>

namespace Engine
{

namespace
{

// Comes first in both stages, and #version has to be the very first line, so nothing may stand
// before it, not even a line break. Both colour curves map 0 to 0 and 1 to 1. The lower bound in
// NormalizeOrZero keeps a zero vector zero instead of dividing by zero.
constexpr const char* Begin = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler3D;
precision highp sampler2DShadow;

uniform vec4 _Time; // seconds, its half, its double, and the length of the frame
uniform vec4 _ScreenParams;
uniform vec4 _ScaledScreenParams;
uniform vec4 _ScreenSize;

vec3 ToLinear(vec3 c)
{
    return c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878);
}

// Shapes may lack normals.
vec3 NormalizeOrZero(vec3 v)
{
    return v * inversesqrt(max(dot(v, v), 1e-12));
}

// Within a quarter of a step of 8-bit colours, and several times as fast as powers.
vec3 FromLinear(vec3 c)
{
    c = max(c, vec3(0.0));
    vec3 a = sqrt(c), b = sqrt(a);
    return mix(c * 12.92, 0.662002687 * a + 0.68412206 * b - 0.323583601 * sqrt(b) - 0.022541147 * c,
               step(vec3(0.0031308), c));
}
)";

// One matrix for each colour channel. The 1 in the fourth place of `n` adds linear and constant
// terms to the quadratic ones: a matrix with nothing but k in its last corner gives k in every
// direction. Sums below zero are cut off.
constexpr const char* SkyLight = R"(
uniform mat4 _AmbientRed;
uniform mat4 _AmbientGreen;
uniform mat4 _AmbientBlue;

vec3 AmbientLight(vec3 normal)
{
    vec4 n = vec4(normal, 1.0);
    return max(vec3(dot(n, _AmbientRed * n), dot(n, _AmbientGreen * n), dot(n, _AmbientBlue * n)), vec3(0.0));
}
)";

// Finish writes all the outputs that the kinds of vertices share, so each main ends with it.
// Colours become linear before they are blended across the triangle; opacity stays as it is. The
// place in the shadow maps is moved along the normal first, and isn't divided by w, so
// _ShadowMatrix must not be a perspective one.
constexpr const char* SurfaceVertex = R"(
uniform mat4 _ViewProjection;
uniform vec4 _Viewer;   // its place and 1, or for parallel views the direction to it and 0
uniform vec4 _ViewRight;
uniform vec4 _ViewUp;
uniform mat4 _Model;
uniform mat3 _ModelNormal;

out vec3 vWorld;
out vec3 vNormal;
out vec4 vColor;
out vec2 vCoordinates;
#ifdef LIT
uniform mat4 _ShadowMatrix; // from the world to the shadow maps
uniform vec4 _ShadowParams;
out vec3 vShadow;
out vec3 vAmbient;
#endif

void Finish(vec3 world, vec3 normal, vec4 color, vec2 coordinates)
{
#ifdef LIT
    vec3 direction = NormalizeOrZero(normal);
    vShadow = (_ShadowMatrix * vec4(world + direction * _ShadowParams.y, 1.0)).xyz;
    vAmbient = AmbientLight(direction);
#endif
    vWorld = world;
    vNormal = normal;
    vColor = vec4(ToLinear(color.rgb), color.a);
    vCoordinates = coordinates;
    gl_Position = _ViewProjection * vec4(world, 1.0);
}
)";

// Grow relies on four vertices in a row for each face, beginning at a multiple of four. For a face
// towards +x, corners 0 to 3 move by (-,-), (+,-), (+,+) and (-,+) in y and z; for one towards -x,
// corners 1 and 3 swap. The hair is in units of the model: 0.002 at scale 1, but 0.0004 at scale
// 10, which is 0.004 in the world.
constexpr const char* MeshVertex = R"(
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec4 aNormal;
layout(location = 2) in vec4 aColor;
layout(location = 3) in vec2 aCoordinates;

#ifdef VOXELS
// Merged faces meet in T-junctions, where rounding would let the sky through. Each face grows by a hair; its corner
// follows from the vertex number and the direction it looks to. It also comes out by a hair, or the edges of faces that go
// on inside of a solid would show as lines on its surface. That of stretched cells is no thicker than four millimetres, or
// they would reach into their neighbours.
vec3 Grow()
{
    vec3 size = vec3(dot(_Model[0], _Model[0]), dot(_Model[1], _Model[1]), dot(_Model[2], _Model[2]));
    vec3 hair = min(vec3(0.002), 0.004 * inversesqrt(size));
    int corner = gl_VertexID & 3;
    vec3 side = abs(aNormal.xyz);
    bool isWidthFirst = dot(aNormal.xyz, vec3(1.0, -1.0, 1.0)) > 0.0;
    float across = corner == 2 || corner == (isWidthFirst ? 1 : 3) ? 1.0 : -1.0;
    float along = corner == 2 || corner == (isWidthFirst ? 3 : 1) ? 1.0 : -1.0;
    vec3 wider =
        side.x > 0.5 ? vec3(0.0, across, along) : side.y > 0.5 ? vec3(across, 0.0, along) : vec3(across, along, 0.0);
    return hair * (wider + aNormal.xyz);
}
#endif

void main()
{
    vec3 position = aPosition;
#ifdef VOXELS
    position += Grow();
#endif
    Finish((_Model * vec4(position, 1.0)).xyz, _ModelNormal * aNormal.xyz, aColor, aCoordinates);
}
)";

// Cubes read aRotation as a quaternion; billboards read an angle in radians from its x, or a
// direction from its xyz.
constexpr const char* ParticleInput = R"(
layout(location = 0) in vec3 aPosition; // of the particle's middle; one set for each particle
layout(location = 2) in vec4 aColor;
layout(location = 4) in vec3 aSize;
layout(location = 5) in vec4 aRotation;
)";

// The viewer is turned into the cube's own axes by the inverse rotation, which the conjugate gives
// for a quaternion of length 1. Vertex 5 is corner 1 of face 1, at (-0.5, 0.5, 0.5); with the
// viewer below, its y becomes -0.5. _Model moves the centre alone, so size and rotation must
// already be those in the world.
constexpr const char* CubeVertex = R"(
vec3 Rotate(vec4 rotation, vec3 v)
{
    vec3 turned = cross(rotation.xyz, v);
    return v + 2.0 * (turned * rotation.w + cross(rotation.xyz, turned));
}

// Only the three faces around the corner that is nearest to the viewer: twelve vertices, mirrored towards it.
void main()
{
    vec3 center = (_Model * vec4(aPosition, 1.0)).xyz;
    vec3 toViewer = Rotate(vec4(-aRotation.xyz, aRotation.w), _Viewer.xyz - center * _Viewer.w);
    vec3 side = vec3(toViewer.x < 0.0 ? -1.0 : 1.0, toViewer.y < 0.0 ? -1.0 : 1.0, toViewer.z < 0.0 ? -1.0 : 1.0);
    int face = gl_VertexID >> 2;
    int corner = gl_VertexID & 3;
    vec2 edge = vec2(corner == 1 || corner == 2 ? 0.5 : -0.5, corner >= 2 ? 0.5 : -0.5);
    vec3 place = face == 0 ? vec3(0.5, edge) : face == 1 ? vec3(edge.y, 0.5, edge.x) : vec3(edge, 0.5);
    vec3 normal = face == 0 ? vec3(side.x, 0.0, 0.0) : face == 1 ? vec3(0.0, side.y, 0.0) : vec3(0.0, 0.0, side.z);
    Finish(center + Rotate(aRotation, place * side * aSize), Rotate(aRotation, normal), aColor, edge + 0.5);
}
)";

// A positive angle turns the top towards the right. When stretched, the direction must have length
// 1, or it changes the height too; seen end-on, `across` is close to zero and the lower bound lets
// the particle shrink to a line instead of dividing by zero.
constexpr const char* BillboardVertex = R"(
uniform float _Stretch; // 1: along the rotation's direction, 0: turned by its angle

void main()
{
    vec3 center = (_Model * vec4(aPosition, 1.0)).xyz;
    vec2 corner = vec2((gl_VertexID & 1) == 0 ? -0.5 : 0.5, gl_VertexID >= 2 ? 0.5 : -0.5);
    vec3 toViewer = normalize(_Viewer.xyz - center * _Viewer.w);
    vec3 right = _ViewRight.xyz;
    vec3 up = _ViewUp.xyz;
    if (_Stretch > 0.5)
    {
        up = aRotation.xyz;
        vec3 across = cross(up, toViewer);
        right = across / max(length(across), 1e-5);
    }
    else
    {
        float c = cos(aRotation.x), s = sin(aRotation.x);
        vec3 turned = right * c - up * s;
        up = up * c + right * s;
        right = turned;
    }
    Finish(center + right * (corner.x * aSize.x) + up * (corner.y * aSize.y), toViewer, aColor, corner + 0.5);
}
)";

// Dividing by the length of `across` makes aShape.w a distance in the world, whatever the model's
// scale: a band of width 0.1 has its edges at -0.05 and 0.05. Where the band points at the viewer
// or has no direction, both edges meet.
constexpr const char* RibbonVertex = R"(
layout(location = 0) in vec3 aPosition; // in the middle of the band
layout(location = 2) in vec4 aColor;
layout(location = 3) in vec2 aCoordinates;
layout(location = 4) in vec4 aShape; // the band's direction, and how far this edge is from its middle

void main()
{
    vec3 world = (_Model * vec4(aPosition, 1.0)).xyz;
    vec3 toViewer = normalize(_Viewer.xyz - world * _Viewer.w);
    vec3 across = cross(mat3(_Model) * aShape.xyz, toViewer);
    Finish(world + across * (aShape.w / max(length(across), 1e-5)), toViewer, aColor, aCoordinates);
}
)";

// Shape and style go through unchanged. Their outputs pair with inputs that the fragment stage
// declares under CANVAS, so this vertex code needs that define.
constexpr const char* CanvasVertex = R"(
layout(location = 0) in vec3 aPosition;
layout(location = 2) in vec4 aColor;
layout(location = 3) in vec2 aCoordinates;
layout(location = 4) in vec4 aShape;
layout(location = 5) in vec4 aStyle;

out vec4 vShape;
out vec4 vStyle;

void main()
{
    vShape = aShape;
    vStyle = aStyle;
    Finish((_Model * vec4(aPosition, 1.0)).xyz, vec3(0.0, 0.0, -1.0), aColor, aCoordinates);
}
)";

// SurfaceMain doesn't apply ThroughAir; a Surface that wants air calls it. At height 0 the
// exponent doubles: 125 metres away, `away` is 0.5 and half of the colour is left. High up the
// same takes 190 metres.
constexpr const char* SurfaceFragment = R"(
struct Fragment
{
    vec3 World;       // its place
    vec3 Normal;      // of length 1
    vec4 Color;       // of the vertices, as light
    vec2 Coordinates; // in pictures
    vec4 Shape;       // what a canvas adds to its vertices
    vec4 Style;
};

uniform vec4 _Viewer;
uniform vec4 _AirColor;

in vec3 vWorld;
in vec3 vNormal;
in vec4 vColor;
in vec2 vCoordinates;
#ifdef CANVAS
in vec4 vShape;
in vec4 vStyle;
uniform float _EncodesColor; // the picture takes colours, not light
#endif

layout(location = 0) out vec4 oColor;

// The more air lies before a thing, the more it takes on the colour of the sky. Air counts from 60 metres on, 130 metres of
// it leave half of a colour, and mist lies low.
vec3 ThroughAir(vec3 color, vec3 world)
{
    float away = max(distance(world, _Viewer.xyz) - 60.0, 0.0) / 130.0;
    return mix(_AirColor.rgb, color, exp2(-away * (1.0 + exp2(-max(world.y, 0.0) / 4.0))));
}
)";

// Stands in when a shader has no light code. Light code must define these same three functions,
// since Lit calls them.
constexpr const char* NoLightFile = R"(
vec3 IndirectLight(vec3 world, vec3 normal) { return vAmbient; }

float Openness(vec3 world, vec3 normal) { return 1.0; }

float SunShare(float openness) { return 1.0; }
)";

// Shadows fade out towards their greatest distance: with a distance of 100 and a fading part of
// 0.2 they are full up to 80, half at 90 and gone at 100. Places outside the maps count as sunlit.
// The smaller of both lookups counts, so a shadow in either map is enough.
constexpr const char* SunLight = R"(
uniform vec4 _SunDirection; // towards the sun
uniform vec4 _SunColor;
uniform vec4 _ShadowParams;      // strength, offset along the normal, fading part of the distance, distance
uniform float _ReceivesShadows;
uniform sampler2DShadow _StillShadows;
uniform sampler2DShadow _MovingShadows;
in vec3 vShadow;  // the place in both maps
in vec3 vAmbient; // what the sky gives to the surface: too much work for each pixel

// How much of the sun reaches this place, from 0 to 1.
float SunReach()
{
    float strength = _ReceivesShadows * _ShadowParams.x *
                     clamp((1.0 - distance(vWorld, _Viewer.xyz) / _ShadowParams.w) / _ShadowParams.z, 0.0, 1.0);
    if (strength <= 0.0) return 1.0;
    if (any(lessThan(vShadow, vec3(0.0))) || any(greaterThan(vShadow, vec3(1.0)))) return 1.0;
    float reach = min(texture(_StillShadows, vShadow), texture(_MovingShadows, vShadow));
    return mix(1.0, reach, strength);
}
)";

// Smoothness 0.5 gives a power of 30 and a factor of 4 before the highlight's falloff. The bound
// of 0.08 keeps the power finite for smooth surfaces. At smoothness 0 the power is 0; the added
// 0.001 avoids zero to the power of zero, and the step removes the shine altogether. Faces turned
// away from the sun keep the indirect light.
constexpr const char* Lighting = R"(
vec4 Lit(Fragment f, vec4 color, float metallic, float smoothness)
{
    vec3 toViewer = normalize(_Viewer.xyz - f.World * _Viewer.w);
    float open = Openness(f.World, f.Normal);
    vec3 light = IndirectLight(f.World, f.Normal) * open;
    float facing = dot(f.Normal, _SunDirection.xyz);
    vec3 shine = vec3(0.0);
    if (facing > 0.0)
    {
        vec3 sun = _SunColor.rgb * (SunReach() * SunShare(open));
        light += sun * facing;
        float rough = max(1.0 - smoothness, 0.08);
        float power = 2.0 / (rough * rough * rough * rough) - 2.0;
        float middle = max(dot(f.Normal, normalize(_SunDirection.xyz + toViewer)), 0.0);
        shine = sun * facing * (power + 2.0) * 0.125 * pow(middle, power + 0.001) * step(0.001, smoothness);
    }
    vec3 mirror = mix(vec3(0.04), color.rgb, metallic);
    return vec4(color.rgb * (1.0 - metallic * 0.7) * light + mirror * shine, color.a);
}
)";

// Blending between vertices shortens normals, so they are normalized again here. Encoding comes
// after Surface, which therefore works with light in both cases.
constexpr const char* SurfaceMain = R"(
void main()
{
    Fragment f;
    f.World = vWorld;
    f.Normal = NormalizeOrZero(vNormal);
    f.Color = vColor;
    f.Coordinates = vCoordinates;
#ifdef CANVAS
    f.Shape = vShape;
    f.Style = vStyle;
#else
    f.Shape = f.Style = vec4(0.0);
#endif
    oColor = Surface(f);
#ifdef CANVAS
    if (_EncodesColor > 0.5) oColor.rgb = FromLinear(oColor.rgb);
#endif
}
)";

// Expects a Vertex function before it, from the pass itself or from WholeScreen.
constexpr const char* PassVertex = R"(
out vec2 vCoordinates;

void main()
{
    vec4 position = vec4(0.0, 0.0, 0.0, 1.0);
    Vertex(gl_VertexID, position, vCoordinates);
    gl_Position = position;
}
)";

// One triangle instead of two: its corners lie at (-1,-1), (3,-1) and (-1,3), so it covers the
// whole view, and the coordinates run from 0 to 1 within the visible part. Draw it with three
// vertices.
constexpr const char* WholeScreen = R"(
void Vertex(int index, out vec4 position, out vec2 coordinates)
{
    coordinates = vec2(index == 1 ? 2.0 : 0.0, index == 2 ? 2.0 : 0.0);
    position = vec4(coordinates * 2.0 - 1.0, 1.0, 1.0);
}
)";

// Writes the result of Pixel unchanged; a pass that needs colours instead of light converts them
// itself.
constexpr const char* PassFragment = R"(
in vec2 vCoordinates;
layout(location = 0) out vec4 oColor;

void main()
{
    oColor = Pixel(vCoordinates);
}
)";

// Kinds that aren't named here, such as colours, become vec4. The result has to stand before the
// shader's own code, which uses these names.
std::string Uniforms(const ShaderText& text)
{
    std::string result;
    for (const ShaderText::Property& property : text.Properties)
    {
        using Kind = ShaderText::Property::Kind;
        const char* type = property.What == Kind::Number    ? "float"
                           : property.What == Kind::Texture ? "sampler2D"
                           : property.What == Kind::Volume  ? "sampler3D"
                                                            : "vec4";
        result += fmt::format("uniform {} {};\n", type, property.Id.Name());
    }
    return result;
}

// Both stages get the define, ahead of the pieces that test it. The other kinds differ in their
// vertex code alone.
std::string Define(VertexKind kind)
{
    switch (kind)
    {
    case VertexKind::Voxels:
        return "#define VOXELS\n";
    case VertexKind::Canvas:
        return "#define CANVAS\n";
    default:
        return "";
    }
}

// Voxels share the mesh code, where their define switches Grow on.
std::string VertexOf(VertexKind kind)
{
    switch (kind)
    {
    case VertexKind::Cubes:
        return std::string(ParticleInput) + CubeVertex;
    case VertexKind::Billboards:
        return std::string(ParticleInput) + BillboardVertex;
    case VertexKind::Ribbons:
        return RibbonVertex;
    case VertexKind::Canvas:
        return CanvasVertex;
    default:
        return MeshVertex;
    }
}

// Makes the compiler count the lines of this code from 1 under its own string number: 1 for the
// shader, 2 for its light code, 0 for the engine's pieces. The line break after the code keeps the
// second #line on a line of its own.
std::string Own(const std::string& code, int string)
{
    return fmt::format("#line 1 {}\n{}\n#line 1 0\n", string, code);
}

} // namespace

GlslPair SurfaceGlsl(const ShaderText& text, VertexKind kind)
{
    GlslPair result;
    // The defines follow Begin, because #version must stay first.
    const std::string start = Begin + Define(kind) + (text.IsLit ? "#define LIT\n" : "");
    result.Vertex = start + (text.IsLit ? SkyLight : "") + SurfaceVertex + VertexOf(kind);
    result.Fragment = start + SurfaceFragment + Uniforms(text);
    // SunLight declares vAmbient, which the default light code reads, and the light code defines
    // what Lit calls, hence this order.
    if (text.IsLit)
        result.Fragment += std::string(SkyLight) + SunLight +
                           (text.LightCode.empty() ? NoLightFile : Own(text.LightCode, 2)) + Lighting;
    // Takes the first pass alone, so there must be at least one.
    result.Fragment += Own(text.Passes.front().Code, 1) + SurfaceMain;
    return result;
}

// The pass's code may go into both stages, so Pixel is then compiled in the vertex stage too;
// VERTEX lets the code tell them apart. _Source is declared for every pass, whether it reads it or
// not.
GlslPair PassGlsl(const ShaderText& text, const ShaderText::Pass& pass)
{
    const std::string shared = Begin + Uniforms(text) + "uniform sampler2D _Source;\n";
    GlslPair result;
    result.Vertex = shared + "#define VERTEX\n" + (pass.HasVertices ? Own(pass.Code, 1) : WholeScreen) + PassVertex;
    result.Fragment = shared + Own(pass.Code, 1) + PassFragment;
    return result;
}

} // namespace Engine
