#pragma once

#include "engine/render/Mesh.h"

#include <memory>

namespace Cindrel
{

/// The mesh that shows a grid, and the one to collide with, if there is one of its own.
struct GeneratedMeshes
{
    std::shared_ptr<Engine::Mesh> Render, Collider;

    const std::shared_ptr<Engine::Mesh>& Solid() const { return Collider ? Collider : Render; }
};

} // namespace Cindrel
