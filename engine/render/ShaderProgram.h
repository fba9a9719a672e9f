#pragma once

#include "engine/render/EngineGlsl.h"

#include <array>
#include <cstdint>
#include <vector>

namespace Engine
{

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

    void ListUniforms(const ShaderText& text);
    void SetNumbers(const ShaderValues* own, const ShaderValues* material) const;
    void SetTextures(const ShaderValues* own, const ShaderValues* material) const;

    GlObject program;
    std::vector<Uniform> uniforms;
    std::vector<Sampler> samplers;
    int model = -1, modelNormal = -1, receivesShadows = -1; // places of uniforms
    std::array<std::uint64_t, 3> versions{};                // of the values that it has
};

} // namespace Engine
