/*
 * Keeps a list of values, searched from the front, with a version that tells readers whether
 * anything changed. The Set overloads end in Change, and both it and Clear take a new version only
 * when the list really differs afterwards. The functions at the end convert single channels and
 * whole colours by the sRGB curve, leaving alpha alone.
 */
#include "engine/render/shader/ShaderValues.h"

#include <algorithm>
#include <cmath>

namespace Engine
{

namespace
{

// One counter serves all lists. It starts at 1, so 0 is left for a list that never changed.
std::uint64_t NextVersion()
{
    static std::uint64_t last = 0;
    return ++last;
}

} // namespace

void ShaderValues::Set(ShaderId id, Color value)
{
    const Color light = ToLinear(value);
    Set(id, Vec4(light.r, light.g, light.b, light.a));
}

void ShaderValues::Set(ShaderId id, std::shared_ptr<Texture> value)
{
    // An empty value makes Change erase the entry.
    Change(id, value ? ShaderValue(std::move(value)) : ShaderValue());
}

const ShaderValue* ShaderValues::Find(ShaderId id) const
{
    const auto found = std::ranges::find(entries, id, &Entry::Id);
    return found == entries.end() ? nullptr : &found->Value;
}

std::shared_ptr<Texture> ShaderValues::GetTexture(ShaderId id) const
{
    const ShaderValue* value = Find(id);
    const auto* texture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
    return texture ? *texture : nullptr;
}

void ShaderValues::Clear()
{
    if (entries.empty()) return;
    entries.clear();
    version = NextVersion();
}

void ShaderValues::Change(ShaderId id, ShaderValue value)
{
    const auto found = std::ranges::find(entries, id, &Entry::Id);
    if (std::holds_alternative<std::monostate>(value))
    {
        if (found == entries.end()) return;
        entries.erase(found);
    }
    else if (found == entries.end())
        entries.push_back({id, std::move(value)});
    else if (found->Value == value)
        return;
    else
        found->Value = std::move(value);
    version = NextVersion();
}

float ToLinear(float channel)
{
    // Small and negative channels take the straight part, so pow never gets a negative base; 0.5
    // becomes about 0.214.
    return channel <= 0.04045f ? channel / 12.92f : std::pow((channel + 0.055f) / 1.055f, 2.4f);
}

float FromLinear(float channel)
{
    return channel <= 0.0031308f ? channel * 12.92f : 1.055f * std::pow(channel, 1 / 2.4f) - 0.055f;
}

Color ToLinear(Color color)
{
    return {ToLinear(color.r), ToLinear(color.g), ToLinear(color.b), color.a};
}

Color FromLinear(Color color)
{
    return {FromLinear(color.r), FromLinear(color.g), FromLinear(color.b), color.a};
}

} // namespace Engine
