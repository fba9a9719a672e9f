#pragma once

#include "engine/render/shader/ShaderValues.h"

#include <cstdint>
#include <memory>
#include <variant>
#include <vector>

namespace Engine
{

/// The values that all shaders share. One for the application; set through Shader::SetGlobal.
class ShaderGlobals
{
public:
    using Value = std::variant<std::monostate, Vec4, Matrix4, std::weak_ptr<Texture>>;

    static ShaderGlobals& Current();

    void Set(ShaderId id, Vec4 value);
    void Set(ShaderId id, const Matrix4& value);
    void Set(ShaderId id, const std::shared_ptr<Texture>& value);

    const Value& Get(ShaderId id) const;

    /// Changes whenever a number does.
    std::uint64_t Version() const { return version; }

private:
    Value& Place(ShaderId id);

    std::vector<Value> values; // by the number of the name
    std::uint64_t version = 1;
};

} // namespace Engine
