/*
 * Turns one shader text into GPU programs on demand and tells how its surfaces or passes are
 * drawn. The constructor only parses the text and fetches its light code; the first request for a
 * kind of vertices or a pass builds the program and keeps it in a map. If the text can't be built,
 * the fault is logged and a magenta program takes that place.
 */
#include "engine/render/shader/Shader.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/render/shader/ShaderGlobals.h"
#include "engine/render/shader/ShaderProgram.h"

#include <algorithm>
#include <fmt/format.h>
#include <map>

namespace Engine
{

namespace
{

// Magenta and black alternate every 0.25 in the sum of the world coordinates: a sum of 0.1 gives
// fract 0.4, magenta, and 0.2 gives 0.8, black.
constexpr std::string_view Loud = R"(
vec4 Surface(Fragment f)
{
    vec3 stripe = fract((f.World.x + f.World.y + f.World.z) * 4.0) < 0.5 ? vec3(1.0, 0.0, 1.0) : vec3(0.0);
    return vec4(stripe, 1.0);
}
)";

constexpr std::string_view LoudPass = R"(
#pragma pass 0
vec4 Pixel(vec2 coordinates) { return vec4(1.0, 0.0, 1.0, 1.0); }
)";

} // namespace

/// Made at first use, and again for each display.
class ShaderPrograms
{
public:
    ShaderPrograms(const Shader& shader, const ShaderText& text) : shader(shader), text(text) {}

    ShaderProgram& ForSurface(VertexKind kind)
    {
        static const ShaderText loud = ShaderText::Parse(Loud);
        return Find(static_cast<int>(kind), loud, [kind](const ShaderText& from) { return SurfaceGlsl(from, kind); });
    }

    ShaderProgram& ForPass(int number)
    {
        static const ShaderText loud = ShaderText::Parse(LoudPass);
        return Find(number, loud, [number](const ShaderText& from) {
            const ShaderText::Pass* const pass = from.FindPass(number);
            // Thrown inside the try block of Find, so a request for a missing pass also ends in
            // the error program.
            if (from.IsSurface || !pass) throw InvalidDataError(fmt::format("There is no pass {}.", number));
            return PassGlsl(from, *pass);
        });
    }

private:
    template <class Write>
    ShaderProgram& Find(int number, const ShaderText& loud, Write write)
    {
        std::unique_ptr<ShaderProgram>& place = programs[number];
        if (place && *place) return *place;
        try
        {
            place = std::make_unique<ShaderProgram>(write(text), text);
        }
        catch (const InvalidDataError& error)
        {
            Log::Error(fmt::format("The shader {} doesn't work: {}", shader.Name(), error.Sentence()), &shader);
            // Stored like a working program, so later calls don't build and log again while it
            // tests true. A pass takes the first loud pass directly, because write would look for
            // its own number, say 2, and throw again.
            place = std::make_unique<ShaderProgram>(loud.IsSurface ? write(loud) : PassGlsl(loud, loud.Passes.front()),
                                                    loud);
        }
        return *place;
    }

    const Shader& shader;
    const ShaderText& text;
    std::map<int, std::unique_ptr<ShaderProgram>> programs; // by kind of vertices, or by pass
};

// The programs refer to the text behind its pointer, so the member text must be declared, and
// thereby made, before them.
Shader::Shader(std::string name, std::string_view source, const FindLight& findLight)
    : Asset(std::move(name)), text(std::make_unique<ShaderText>(ShaderText::Parse(source))),
      programs(std::make_unique<ShaderPrograms>(*this, *text))
{
    // The programs read the text only when one is first asked for, so the light code may still be
    // added here.
    if (!text->LightFile.empty() && findLight) text->LightCode = findLight(text->LightFile);
}

Shader::~Shader() = default;

bool Shader::IsTransparent() const
{
    return text->Passes.front().State.Blend != DrawState::Blending::None;
}

ShaderProgram& Shader::ProgramFor(VertexKind kind)
{
    return programs->ForSurface(kind);
}

ShaderProgram& Shader::ProgramForPass(int number)
{
    return programs->ForPass(number);
}

const DrawState& Shader::StateOf(int pass) const
{
    const ShaderText::Pass* const found = text->FindPass(pass);
    // An unknown number falls back to the first pass, so the text must have at least one.
    return (found ? *found : text->Passes.front()).State;
}

DrawState Shader::StateFor(VertexKind kind) const
{
    DrawState state = StateOf();
    if (kind != VertexKind::Mesh && kind != VertexKind::Voxels) state.Cull = DrawState::Culling::None;
    return state;
}

void Shader::SetGlobal(ShaderId id, Vec4 value)
{
    ShaderGlobals::Current().Set(id, value);
}

void Shader::SetGlobal(ShaderId id, const std::shared_ptr<Texture>& value)
{
    ShaderGlobals::Current().Set(id, value);
}

} // namespace Engine
