#pragma once

#include "engine/data/Asset.h"
#include "engine/render/shader/ShaderValues.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Engine
{

struct DrawState;
struct ShaderText;
class ShaderProgram;
class ShaderPrograms;
enum class VertexKind;

/// How surfaces look, or what a full-screen pass does: one text in the GLSL of OpenGL ES 3.0, with lines that tell the
/// engine about it. The engine adds the vertex side, so every surface shader draws meshes, voxel cubes, particles and
/// lines alike:
///
///     #pragma color _BaseColor #ffffff
///     #pragma texture _BaseMap white
///     #pragma number _Smoothness 0.5
///     #pragma lit
///
///     vec4 Surface(Fragment f)
///     {
///         return Lit(f, _BaseColor * f.Color * texture(_BaseMap, f.Coordinates), 0.0, _Smoothness);
///     }
///
/// - `color`, `number`, `vector`, `texture`, `volume` NAME DEFAULT: a value of the material. Textures are white, black,
///   gray or clear unless the material has one.
/// - `blend` none, alpha, add or premultiplied: how it meets the picture; all but none are drawn as transparent.
/// - `cull` back, front or none: sides that aren't drawn. `depth` read, write or none.
/// - `lit`: light is at hand as Lit(fragment, color, metallic, smoothness).
/// - `light` Lighting/Voxels: the same, with the light of a .glsl file that has the functions
///   `vec3 IndirectLight(vec3 world, vec3 normal)`, `float Openness(vec3 world, vec3 normal)`, and
///   `float SunShare(float openness)`, which is how much of the sun counts where no shadow falls.
/// - `pass` 0: begins a numbered full-screen pass, `vec4 Pixel(vec2 coordinates)`, that reads `_Source`.
///   With `vertices` it also has `void Vertex(int index, out vec4 position, out vec2 coordinates)`. Both functions are
///   compiled for both sides; VERTEX is defined on the one.
///
/// `ThroughAir(color, world)` lets a colour fade into the sky, the farther away its place is. A uniform that isn't a
/// value of the material takes the global one of its name.
class Shader final : public Asset
{
public:
    /// Gives the content of the file that a text names in its line `light`, and throws an Error when there is none.
    using FindLight = std::function<std::string(const std::string& path)>;

    /// Throws InvalidDataError, with the line, when it doesn't understand the text. Faults in the GLSL itself show at
    /// the first draw: they are logged, and the loud error shader stands in.
    Shader(std::string name, std::string_view text, const FindLight& findLight = {});
    ~Shader() override;

    /// Draws in place of this one while it is set: all that names this shader, and for `Shaders/Lit` also all that has
    /// no material. Values keep their names.
    std::shared_ptr<Shader> StandIn;

    /// Drawn after everything solid, from back to front.
    bool IsTransparent() const;

    /// Values for all shaders, under the names that no material sets. They don't keep a texture alive.
    static void SetGlobal(ShaderId id, Vec4 value);
    static void SetGlobal(ShaderId id, const std::shared_ptr<Texture>& value);

    /// What its text says, taken apart.
    const ShaderText& Text() const { return *text; }

    /// For drawing: the program for one kind of vertices, or for a numbered full-screen pass.
    ShaderProgram& ProgramFor(VertexKind kind);
    ShaderProgram& ProgramForPass(int number);
    const DrawState& StateOf(int pass = 0) const;

    /// Particles, lines and controls turn towards the viewer by themselves: none of their sides is left out.
    DrawState StateFor(VertexKind kind) const;

private:
    std::unique_ptr<ShaderText> text;
    std::unique_ptr<ShaderPrograms> programs;

    BOOST_DESCRIBE_CLASS(Shader, (Asset), (), (), ())
};

} // namespace Engine
