/*
 * Stores the values shared by all shaders in a vector indexed by the number of the name, and
 * raises a version by which programs tell when to send them again.
 */
#include "engine/render/shader/ShaderGlobals.h"

#include "engine/host/Application.h"

namespace Engine
{

ShaderGlobals& ShaderGlobals::Current()
{
    return Application::Current().Shared<ShaderGlobals>();
}

void ShaderGlobals::Set(ShaderId id, Vec4 value)
{
    Value& place = Place(id);
    if (const Vec4* present = std::get_if<Vec4>(&place); present && *present == value) return;
    place = value;
    version++;
}

void ShaderGlobals::Set(ShaderId id, const Matrix4& value)
{
    Value& place = Place(id);
    if (const Matrix4* present = std::get_if<Matrix4>(&place); present && *present == value) return;
    place = value;
    version++;
}

void ShaderGlobals::Set(ShaderId id, const std::shared_ptr<Texture>& value)
{
    // Held weakly, so somebody else must own the texture. Unlike a number, the same texture set
    // again still raises the version.
    Place(id) = std::weak_ptr(value);
    version++;
}

const ShaderGlobals::Value& ShaderGlobals::Get(ShaderId id) const
{
    static const Value none;
    const auto number = static_cast<std::size_t>(id.Number());
    return number < values.size() ? values[number] : none;
}

ShaderGlobals::Value& ShaderGlobals::Place(ShaderId id)
{
    const auto number = static_cast<std::size_t>(id.Number());
    // Growing can move the values, so a reference from Place holds only until the next call.
    if (number >= values.size()) values.resize(number + 1);
    return values[number];
}

} // namespace Engine
