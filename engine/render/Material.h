#pragma once

#include "engine/data/Asset.h"
#include "engine/render/shader/Shader.h"

#include <memory>
#include <string>

namespace Engine
{

/// A shader with the values that make a surface of it. Shared: who changes it changes everything that is drawn with it.
/// In files the values stand under the names that the shader gives them; without a shader it is Lit:
///
///     { "$type": "Material", "Shader": "Shaders/Unlit", "_BaseColor": "#40a050", "_BaseMap": "Pictures/LoadScreen" }
class Material final : public Asset
{
public:
    explicit Material(std::string name = {}, std::shared_ptr<Engine::Shader> shader = {});

    /// None draws like the plain lit shader.
    std::shared_ptr<Engine::Shader> Shader;

    ShaderValues Values;

    /// A new material with the same shader and values.
    std::shared_ptr<Material> Copy(std::string name) const;

    void Read(AssetReader& reader, const JsonValue& from) override;

private:
    BOOST_DESCRIBE_CLASS(Material, (Asset), (Shader), (), ())
};

} // namespace Engine
