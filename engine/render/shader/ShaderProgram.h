#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/render/shader/EngineGlsl.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Engine
{

struct SampledTexture;

/// Compiles and links in the present context, whichever that is. Throws InvalidDataError with the driver's words.
void LinkProgram(unsigned program, const GlslPair& glsl);

/// A value that a linked program reads, as OpenGL knows it.
struct GlUniform
{
    std::string Name;
    int Location;
    unsigned Type;
    std::optional<TextureKind> Texture = {};
};

std::vector<GlUniform> ListUniforms(unsigned program);

/// A compiled and linked pair of shaders, with the values that it reads.
class ShaderProgram
{
public:
    /// Throws InvalidDataError with the driver's words.
    ShaderProgram(const GlslPair& glsl, const ShaderText& text);

    /// It still exists in the present display.
    explicit operator bool() const { return static_cast<bool>(program); }

    /// Makes it the current one. Each uniform takes its value from the first that has one: this draw's own values, the
    /// material, the globals, the shader's default.
    void Use(const ShaderValues* own, const ShaderValues* material);

    /// Where the geometry of the next draws stands, and whether shadows fall on it.
    void SetModel(const Matrix4& model, bool receivesShadows = true);

    /// Those that the next draw would read, by their names.
    OrderedMap<std::string, SampledTexture> TexturesFrom(const ShaderValues* own, const ShaderValues* material) const;

private:
    struct Uniform
    {
        ShaderId Id;
        int Location = -1;
        unsigned Type = 0;
        Vec4 Default;
    };

    struct Sampler
    {
        ShaderId Id;
        int Unit = 0;
        TextureKind Kind{};
        NeutralTexture Neutral{};
    };

    void SortUniforms(const ShaderText& text);
    static std::shared_ptr<Texture> FindTexture(ShaderId id, const ShaderValues* own, const ShaderValues* material);
    void SetNumbers(const ShaderValues* own, const ShaderValues* material) const;
    void SetTextures(const ShaderValues* own, const ShaderValues* material) const;

    GlObject program;
    std::vector<Uniform> uniforms;
    std::vector<Sampler> samplers;
    int model = -1, modelNormal = -1, receivesShadows = -1; // places of uniforms
    std::array<std::uint64_t, 3> versions{};                // of the values that it has
};

} // namespace Engine
