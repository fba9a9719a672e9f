#pragma once

#include "engine/data/Asset.h"
#include "engine/jobs/MeshData.h"
#include "engine/render/gl/GlGeometry.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Engine
{

/// Triangles that renderers show and colliders are made from. Any number of both may share one.
class Mesh final : public Asset
{
public:
    explicit Mesh(std::string name = {}, std::shared_ptr<MeshData> data = {});

    /// Replaces everything, visible in this frame. The data is sealed and from then on never changes.
    void Apply(std::shared_ptr<MeshData> data);

    /// What was applied last; none before that, and once it was dropped.
    std::shared_ptr<const MeshData> Data() const { return isDropped ? nullptr : data; }

    /// Keeps only what the device needs for drawing.
    void DropData();

    const Box& Bounds() const { return bounds; }

    bool IsEmpty() const { return isEmpty; }

    /// Differs after each Apply, also from that of any other mesh.
    std::uint32_t Version() const { return version; }

    /// For drawing: the device's copy, made by now. Faces of voxels need a shader of their own.
    GlGeometry& Geometry();

    bool IsVoxels() const { return isVoxels; }

private:
    std::shared_ptr<const MeshData> data;
    GlGeometry geometry;
    Box bounds;
    std::uint32_t version = 0;
    bool isEmpty = true, isVoxels = false, isDropped = false;
    bool isStale = true; // the device has an older content, or none

    BOOST_DESCRIBE_CLASS(Mesh, (Asset), (), (), ())
};

} // namespace Engine
