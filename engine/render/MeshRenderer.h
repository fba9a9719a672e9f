#pragma once

#include "engine/core/Ref.h"
#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"

namespace Engine
{

/// Names the mesh that the object shows.
class MeshFilter : public Component
{
public:
    std::shared_ptr<Engine::Mesh> Mesh;

private:
    BOOST_DESCRIBE_CLASS(MeshFilter, (Component), (Mesh), (), ())
};

/// Draws the mesh of the object's MeshFilter.
class MeshRenderer : public Renderer
{
public:
    Box WorldBounds() const override;
    bool HasContent() const override;

protected:
    void AddTo(DrawList& list) override;
    std::uint64_t ShapeVersion() const override;

private:
    Mesh* FindMesh() const;

    mutable Ref<MeshFilter> filter;
    mutable Box bounds;
    mutable std::uint64_t boundsVersion = 0; // of mesh and place

    BOOST_DESCRIBE_CLASS(MeshRenderer, (Renderer), (), (), ())
};

} // namespace Engine
