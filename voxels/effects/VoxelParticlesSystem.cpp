/*
 * Shows removed cells as particles of a pooled system that emits nothing by itself. The first
 * Append after a rent picks the material, wakes the object and starts it; later ones add to it
 * while the material is the same and there is room. Once all particles have died,
 * ShouldReturnToPool says so, and PutAway clears the state for the next rent.
 */
#include "voxels/effects/VoxelParticlesSystem.h"

#include "engine/core/Random.h"
#include "engine/data/Marks.h"
#include "engine/scene/SceneObject.h"

namespace Cindrel
{

using namespace Engine;

void VoxelParticlesSystem::Mark(Marks<VoxelParticlesSystem>& marks)
{
    marks.OnlyOne();
    marks.Needs<ParticleSystem>();
    marks.Needs<ParticleRenderer>();
}

ParticleSystem& VoxelParticlesSystem::Particles() const
{
    if (!particles) particles = Get<ParticleSystem>();
    return *particles;
}

void VoxelParticlesSystem::OnMade()
{
    ParticleSystem& system = Particles();
    system.PlayOnAwake = system.Loop = system.EmissionEnabled = false;
    // Append hands over world positions, so the particles must not be read relative to the object.
    system.Space = ParticleSpace::World;
    system.StopAction = ParticleStopAction::None;
    const auto& materials = Get<ParticleRenderer>()->Materials;
    // Remembered before the first Append replaces the renderer's list; it is what a null material
    // stands for.
    if (!materials.empty()) ownMaterial = materials.front();
}

int VoxelParticlesSystem::AvailableCapacity() const
{
    // Without a rent there is no room, so nothing can be added to an object on its way back.
    return IsLeased() ? std::max(0, Particles().MaxParticles - Particles().ParticleCount()) : 0;
}

bool VoxelParticlesSystem::CanAppend(const std::shared_ptr<Material>& material) const
{
    return isShowing && activeMaterial == (material ? material : ownMaterial) && AvailableCapacity() > 0;
}

int VoxelParticlesSystem::Append(const VoxelParticleCells& cells, int firstElementIndex,
                                 const std::shared_ptr<Material>& material,
                                 const VoxelParticleEmissionSettings& settings)
{
    // May be less than what is left: of 500 particles from 200 on, room for 250 takes 250, and the
    // caller goes on at 450 elsewhere. A start past the end gives 0.
    const int count = std::min(cells.Count() - firstElementIndex, AvailableCapacity());
    const std::shared_ptr<Material>& wanted = material ? material : ownMaterial;
    if (count <= 0 || (isShowing && activeMaterial != wanted)) return 0;
    // Set only while nothing is shown, since a change would also alter particles already in
    // flight.
    if (!isShowing) Get<ParticleRenderer>()->Materials = {wanted};
    activeMaterial = wanted;
    isShowing = true;
    Object().SetActive(true);
    Particles().Play();

    const Vec2 range = settings.MagnitudeMultiplierRange;
    ParticleEmission emission{.Size = cells.Size(), .Rotation = cells.Rotation()};
    for (int i = firstElementIndex; i < firstElementIndex + count; i++)
    {
        const auto [position, color] = cells[i];
        emission.Position = position;
        emission.Color = color;
        const float magnitude = range.x == range.y ? range.x : Random::Current().Range(range.x, range.y);
        if (const float speed = magnitude * settings.SpeedScale; speed > 0)
            emission.Velocity = settings.Scatter.DirectionAt(position) * speed;
        Particles().Emit(emission);
    }
    return count;
}

int VoxelParticlesSystem::Append(RemovedVoxelBuffer removedVoxels, int sourceIndex, int samplingStride,
                                 const Matrix4& localToWorldMatrix, const std::shared_ptr<Material>& material,
                                 const VoxelParticleEmissionSettings& settings)
{
    if (sourceIndex < 0 || sourceIndex >= static_cast<int>(removedVoxels.size())) return 0;
    // The stride counts from here: source index 10 and stride 4 take cells 10, 14 and 18. The
    // result counts particles, so the caller then goes on at 10 + 3 * 4 = 22.
    const RemovedVoxelBuffer rest = removedVoxels.subspan(static_cast<std::size_t>(sourceIndex));
    return Append(VoxelParticleCells(rest, localToWorldMatrix, samplingStride), 0, material, settings);
}

bool VoxelParticlesSystem::ShouldReturnToPool() const
{
    // A newly rented system has no living particles either; isShowing keeps it from going back
    // before its first Append.
    return isShowing && !Particles().IsAlive();
}

Task<> VoxelParticlesSystem::PutAway()
{
    Object().SetActive(false); // removes its particles, too
    isShowing = false;
    activeMaterial = nullptr;
    return {};
}

} // namespace Cindrel
