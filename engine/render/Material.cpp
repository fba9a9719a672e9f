/*
 * Reads a material from JSON, guided by its shader, whose properties say which members are allowed
 * and how each is read. The shader therefore comes first, wherever it stands in the object. Each
 * member is tried on its own, so that one mistake doesn't hide the next.
 */
#include "engine/render/Material.h"

#include "engine/data/AssetReader.h"
#include "engine/data/Suggest.h"
#include "engine/render/Graphics.h"
#include "engine/render/Texture.h"
#include "engine/render/shader/ShaderText.h"

#include <boost/json/object.hpp>
#include <boost/json/value.hpp>
#include <fmt/format.h>

namespace Engine
{

namespace
{

template <class T>
T ReadAs(AssetReader& reader, const JsonValue& from)
{
    T value{};
    reader.JsonReader::Read(from, TypeOf<T>(), &value);
    return value;
}

void ReadValue(AssetReader& reader, const JsonValue& from, const ShaderText::Property& property, ShaderValues& to)
{
    using Kind = ShaderText::Property::Kind;
    switch (property.What)
    {
    case Kind::Color:
        return to.Set(property.Id, ReadAs<Color>(reader, from));
    case Kind::Number:
        return to.Set(property.Id, ReadAs<float>(reader, from));
    case Kind::Vector:
        return to.Set(property.Id, ReadAs<Vec4>(reader, from));
    case Kind::Texture:
    case Kind::Volume:
        return to.Set(property.Id, ReadAs<std::shared_ptr<Texture>>(reader, from));
    }
}

[[noreturn]] void FailUnknown(AssetReader& reader, std::string_view name, const Shader& shader)
{
    // "Shader" is no property but a valid member, so a misspelt one can be suggested as well.
    std::vector<std::string_view> names{"Shader"};
    for (const ShaderText::Property& property : shader.Text().Properties)
        names.push_back(property.Id.Name());
    reader.Fail(fmt::format("The shader {} has no value \"{}\"", shader.Name(), name), Suggest(name, names));
}

} // namespace

Material::Material(std::string name, std::shared_ptr<Engine::Shader> shader)
    : Asset(std::move(name)), Shader(std::move(shader))
{}

std::shared_ptr<Material> Material::Copy(std::string name) const
{
    auto copy = std::make_shared<Material>(std::move(name), Shader);
    // The shader is shared, but the values are the copy's own: setting one there leaves this
    // material as it is.
    copy->Values = Values;
    return copy;
}

void Material::Read(AssetReader& reader, const JsonValue& from)
{
    const auto* members = from.if_object();
    if (!members) reader.Fail("Expected an object");
    if (const JsonValue* shader = members->if_contains("Shader"))
        reader.Enter("Shader",
                     [&] { reader.Try([&] { Shader = ReadAs<std::shared_ptr<Engine::Shader>>(reader, *shader); }); });
    // Also steps in when the shader named could not be read and none was set before, so the other
    // members still have properties to be checked against.
    if (!Shader) Shader = Graphics::Current().Shader(BuiltInShader::Lit);
    for (const auto& [key, value] : *members)
    {
        // The shader has been read above, and names with a dollar sign, such as "$type", are no
        // shader values.
        if (key == "Shader" || key.starts_with('$')) continue;
        const ShaderText::Property* property = Shader->Text().Find(ShaderId(key));
        reader.Enter(key, [&] {
            reader.Try([&] {
                if (!property) FailUnknown(reader, key, *Shader);
                ReadValue(reader, value, *property, Values);
            });
        });
    }
}

} // namespace Engine
