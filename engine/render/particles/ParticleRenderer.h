#pragma once

#include "engine/core/Ref.h"
#include "engine/render/Renderer.h"
#include "engine/render/gl/GlGeometry.h"
#include "engine/render/particles/ParticleSystem.h"

#include <vector>

namespace Engine
{

enum class ParticleLook
{
    Billboards, // pictures that face the viewer
    Stretched,  // the same, long in the direction of flight: sparks, wind
    Cubes       // voxels, lit like meshes of the same material
};
BOOST_DESCRIBE_ENUM(ParticleLook, Billboards, Stretched, Cubes)

/// Draws the particles of the object's ParticleSystem, all with the first material. They cast no shadows unless told
/// to.
class ParticleRenderer : public Renderer
{
public:
    ParticleRenderer() { Settings.CastsShadows = false; }

    ParticleLook Look = ParticleLook::Billboards;

    /// How much longer stretched ones are for each unit of their speed.
    float LengthPerSpeed = 0.05f;

    /// The system that it draws, or null.
    ParticleSystem* System() const;

    Box WorldBounds() const override;
    bool HasContent() const override;

protected:
    BuiltInShader DefaultShader() const override;
    void AddTo(DrawList& list) override;
    std::uint64_t ShapeVersion() const override;

private:
    void UpdateShapes() const;

    mutable Ref<ParticleSystem> system;
    mutable std::vector<ParticleVertex> shapes; // in the world
    mutable Box bounds;
    mutable std::uint64_t shapesVersion = 0;
    ShaderValues values;
    GlGeometry geometry;
    std::uint64_t drawnVersion = 0;

    BOOST_DESCRIBE_CLASS(ParticleRenderer, (Renderer), (Look, LengthPerSpeed), (), ())
};

} // namespace Engine
