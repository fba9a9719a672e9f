#pragma once

#include "engine/render/gl/GlDevice.h"
#include "engine/render/shader/EngineGlsl.h"

#include <array>
#include <atomic>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Engine
{

class GraphicsContext;

/// Draws once with each shader, so that the driver compiles it and keeps the result.
struct GlWarmUp
{
    struct Draw
    {
        GlslPair Glsl;
        DrawState State;
        VertexKind Vertices{};
        TextureFormat Target{};
        bool HasDepth = true;
        std::map<std::string, unsigned> Textures; // OpenGL's numbers, by the shader's names
    };

    GraphicsContext* Context;
    std::vector<Draw> Draws;
    std::array<unsigned, 3> Neutral; // textures for all other names, by kind
    std::shared_ptr<std::atomic<int>> Done;

    void Execute() const;
};

} // namespace Engine
