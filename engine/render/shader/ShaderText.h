#pragma once

#include "engine/render/gl/GlDevice.h"
#include "engine/render/shader/ShaderValues.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

/// A plain picture that stands in for a texture which nobody set.
enum class NeutralTexture
{
    White,
    Black,
    Gray,
    Clear
};

/// What a shader's text says, taken apart.
struct ShaderText
{
    struct Property
    {
        enum class Kind
        {
            Color,
            Number,
            Vector,
            Texture,
            Volume
        };

        ShaderId Id;
        Kind What;
        Vec4 Default;
        NeutralTexture Neutral = NeutralTexture::White;
    };

    struct Pass
    {
        int Number = 0;
        DrawState State;
        std::string Code; // with the text before the first pass
        bool HasVertices = false;
    };

    /// Throws InvalidDataError with the line.
    static ShaderText Parse(std::string_view text);

    const Property* Find(ShaderId id) const;

    /// Null when there is none of that number.
    const Pass* FindPass(int number) const;

    std::vector<Property> Properties;
    std::vector<Pass> Passes; // a surface has exactly one
    std::string LightFile;    // as the text names it
    std::string LightCode;
    bool IsSurface = true;
    bool IsLit = false;
};

} // namespace Engine
