#pragma once

#include "engine/core/Math.h"
#include "engine/render/shader/ShaderId.h"

#include <cstdint>
#include <memory>
#include <variant>
#include <vector>

namespace Engine
{

class Texture;

/// What a shader reads under one name: up to four numbers, a matrix, or a texture.
using ShaderValue = std::variant<std::monostate, Vec4, Matrix4, std::shared_ptr<Texture>>;

/// Values by name, for a material or for a single draw.
class ShaderValues
{
public:
    void Set(ShaderId id, float value) { Set(id, Vec4(value, 0, 0, 0)); }

    void Set(ShaderId id, Vec4 value) { Change(id, value); }

    /// A colour as people choose it; the shader sees its light.
    void Set(ShaderId id, Color value);

    /// None takes the name away.
    void Set(ShaderId id, std::shared_ptr<Texture> value);

    /// Null when the name isn't set here.
    const ShaderValue* Find(ShaderId id) const;

    std::shared_ptr<Texture> GetTexture(ShaderId id) const;

    void Clear();

    /// Differs after each change, also from that of any other ShaderValues.
    std::uint64_t Version() const { return version; }

private:
    struct Entry
    {
        ShaderId Id;
        ShaderValue Value;
    };

    void Change(ShaderId id, ShaderValue value);

    std::vector<Entry> entries;
    std::uint64_t version = 0;
};

/// From the colours that people choose, and that pictures hold, to amounts of light, and back.
float ToLinear(float channel);
float FromLinear(float channel);
Color ToLinear(Color color);
Color FromLinear(Color color);

} // namespace Engine
