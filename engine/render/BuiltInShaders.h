#pragma once

#include <boost/describe/enum.hpp>
#include <memory>
#include <string_view>

namespace Engine
{

class Shader;

/// Shaders that come with the engine. Files call them by these names.
enum class BuiltInShader
{
    Lit,      // vertex colour, base map, metallic, smoothness, in the sun's light and shadow
    Unlit,    // base map and colour as they are
    Particle, // soft round dots, or a base map
    Line,     // plain vertex colour with opacity
    Canvas,   // the picture of a control in the colours of its vertices
    Background,
    Final, // brings a picture of light to where it is looked at
    Count
};
BOOST_DESCRIBE_ENUM(BuiltInShader, Lit, Unlit, Particle, Line, Canvas)

std::shared_ptr<Shader> MakeBuiltIn(BuiltInShader which);

} // namespace Engine
