#include "engine/render/Material.h"

#include "engine/render/Shader.h"

namespace Engine
{

Material::Material(std::string name, std::shared_ptr<Engine::Shader> shader)
    : Asset(std::move(name)), Shader(std::move(shader))
{}

std::shared_ptr<Material> Material::Copy(std::string name) const
{
    auto copy = std::make_shared<Material>(std::move(name), Shader);
    copy->Values = Values;
    return copy;
}

} // namespace Engine
