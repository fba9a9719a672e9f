#pragma once

#include <memory>

namespace Engine
{

class Shader;

/// Shaders that come with the engine. Files find the first ones as Shaders/Lit and so on.
enum class BuiltInShader
{
    Lit,      // vertex colour, base map, metallic, smoothness, in the sun's light and shadow
    Unlit,    // base map and colour as they are
    Particle, // soft round dots, or a base map
    Line,     // plain vertex colour with opacity
    LastForFiles = Line,
    Canvas, // the picture of a control in the colours of its vertices
    Background,
    Shadow, // depth alone
    Final,  // brings a picture of light to where it is looked at
    Count
};

std::shared_ptr<Shader> MakeBuiltIn(BuiltInShader which);

} // namespace Engine
