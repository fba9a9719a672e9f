/*
 * Converts the particles of the object's system into instance records in world space, measures
 * their bounds and hands them to the draw list. WorldBounds and AddTo share UpdateShapes, which
 * works again only when ShapeVersion has changed, and AddTo uploads only what the driver doesn't
 * have yet. As the records are already in the world, they are drawn with a default matrix.
 */
#include "engine/render/particles/ParticleRenderer.h"

#include "engine/render/DrawList.h"
#include "engine/render/shader/ShaderValues.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Engine
{

namespace
{

/// Cubes tumble about one of their diagonals.
Vec3 TumblingAxis(const Particle& particle)
{
    // Place picks one of eight corners for life, and the minimum catches a Place of exactly 1. For
    // 0.7 the corner is 5, bits 1 and 4, so x and z are positive and y is negative. Each part is
    // 1/√3, which gives length 1.
    const int corner = std::min(static_cast<int>(particle.Place * 8), 7);
    const auto side = [corner](int bit) { return corner & bit ? 0.57735027f : -0.57735027f; };
    return {side(1), side(2), side(4)};
}

/// Turns particles into what shaders take.
class ShapeMaker
{
public:
    ShapeMaker(const ParticleSystem& system, ParticleLook look, float lengthPerSpeed)
        : system(system), look(look), lengthPerSpeed(lengthPerSpeed)
    {
        // Particles of the world need no conversion, and `local` stays empty to say so.
        if (system.Space == ParticleSpace::World) return;
        const Transform& object = system.GetTransform();
        // The absolute scale keeps sizes positive under a mirrored object.
        local = Local{object.LocalToWorld(), object.Rotation(), Abs(object.LossyScale())};
    }

    ParticleVertex Make(const Particle& particle)
    {
        ParticleVertex shape{.Position = particle.Position,
                             .Size = particle.Size * system.SizeOf(particle),
                             .Rotation = {},
                             .Color = system.ColorOf(particle)};
        if (local)
        {
            shape.Position = TransformPoint(local->Matrix, shape.Position);
            shape.Size *= local->Scale;
        }
        // What Rotation holds depends on the look: a quaternion, an angle in x, or a direction.
        if (look == ParticleLook::Cubes)
            shape.Rotation = CubeRotation(particle);
        else if (look == ParticleLook::Billboards)
            shape.Rotation.x = ToRadians(particle.Rotation.z + particle.Turned);
        else
            Stretch(shape, local ? TransformDirection(local->Matrix, particle.Velocity) : particle.Velocity);
        return shape;
    }

private:
    struct Local
    {
        Matrix4 Matrix;
        Quaternion Rotation;
        Vec3 Scale;
    };

    Vec4 CubeRotation(const Particle& particle)
    {
        // Remembers the last conversion, so a run of particles with equal angles costs one
        // FromEuler.
        if (particle.Rotation != lastAngles) // debris of one wall shares them
        {
            lastAngles = particle.Rotation;
            lastRotation = FromEuler(lastAngles);
        }
        Quaternion turn = lastRotation;
        // The rightmost turn applies first: the particle's own angles, then its tumbling, then the
        // object's rotation.
        if (particle.Turned != 0) turn = AngleAxis(particle.Turned, TumblingAxis(particle)) * turn;
        if (local) turn = local->Rotation * turn;
        return {turn.x, turn.y, turn.z, turn.w};
    }

    void Stretch(ParticleVertex& shape, Vec3 velocity) const
    {
        const float speed = Length(velocity);
        // A particle at rest has no direction and points up, which also avoids dividing by zero.
        shape.Rotation = Vec4(speed > 0 ? velocity / speed : Axis::Up, 0);
        // At speed 10 and 0.05 per unit it grows by 0.5, on top of the scaled size.
        shape.Size.y += speed * lengthPerSpeed;
    }

    const ParticleSystem& system;
    const ParticleLook look;
    const float lengthPerSpeed;
    std::optional<Local> local;
    Vec3 lastAngles;
    Quaternion lastRotation;
};

} // namespace

ParticleSystem* ParticleRenderer::System() const
{
    // Looked up again while the reference tests false, so a system that is added later is still
    // found.
    if (!system) system = Get<ParticleSystem>();
    return system.Get();
}

bool ParticleRenderer::HasContent() const
{
    const ParticleSystem* found = System();
    return found && found->ParticleCount() > 0;
}

std::uint64_t ParticleRenderer::ShapeVersion() const
{
    const ParticleSystem* found = System();
    if (!found) return 0;
    // Only local particles move along with the object, so only then does its transform count. The
    // system's version sits in the upper 32 bits and the transform's in the lower: 3 and 7 give 3
    // · 2^32 + 7, and a step of either changes the result.
    const std::uint64_t place = found->Space == ParticleSpace::Local ? GetTransform().Version() : 0;
    return found->Version() << 32 ^ place;
}

BuiltInShader ParticleRenderer::DefaultShader() const
{
    return Look == ParticleLook::Cubes ? BuiltInShader::Lit : BuiltInShader::Particle;
}

// Needs a system, so callers must know that there is one.
void ParticleRenderer::UpdateShapes() const
{
    const std::uint64_t version = ShapeVersion();
    if (version == shapesVersion) return;
    shapesVersion = version;
    shapes.clear();
    bounds = Box::Nothing();
    ShapeMaker maker(*System(), Look, LengthPerSpeed);
    for (const Particle& particle : System()->Particles())
    {
        const ParticleVertex& shape = shapes.emplace_back(maker.Make(particle));
        // Half the diagonal covers the particle however it is turned: size (3, 4, 0) has length 5
        // and reaches 2.5 to each side.
        const Vec3 reach(Length(shape.Size) / 2);
        bounds.Encapsulate(Box{shape.Position - reach, shape.Position + reach});
    }
}

Box ParticleRenderer::WorldBounds() const
{
    if (!HasContent()) return {};
    UpdateShapes();
    return bounds;
}

void ParticleRenderer::AddTo(DrawList& list)
{
    static const ShaderId stretch("_Stretch");
    static const Matrix4 world;
    UpdateShapes();
    const bool areCubes = Look == ParticleLook::Cubes;
    // The geometry also tests false after its display has ended, and then the same shapes are
    // uploaded again.
    if (drawnVersion != shapesVersion || !geometry)
        areCubes ? geometry.SetCubes(shapes) : geometry.SetBillboards(shapes);
    drawnVersion = shapesVersion;
    // Stretched particles and plain billboards share a default shader; this value tells it how to
    // read Rotation.
    values.Set(stretch, Look == ParticleLook::Stretched ? 1.f : 0.f);
    list.Add(*this, areCubes ? VertexKind::Cubes : VertexKind::Billboards, geometry, world, &values);
}

} // namespace Engine
