#pragma once

#include "engine/physics/RigidBody.h"
#include "voxels/damage/VoxelDestructionEffect.h"
#include "voxels/effects/PhysicalFragmentMotion.h"
#include "voxels/grid/NativeArray3d.h"

namespace Cindrel
{

class VoxelsContainer;

/// What a piece is made of: cells cut out of an object, or all that it had, handed over as they are.
struct FragmentCells
{
    explicit FragmentCells(RemovedVoxelBuffer cells);

    FragmentCells(const RemovedVoxelSummary& summary, std::shared_ptr<VoxelRuntimeStateTransfer> transfer)
        : Summary(summary), Transfer(std::move(transfer))
    {}

    RemovedVoxelSummary Summary; // in the object that they come from
    VoxelGrid Grid;              // begins at the summary's lowest corner
    std::shared_ptr<VoxelRuntimeStateTransfer> Transfer;

    /// Where the piece's own cells begin in that object.
    Engine::IVec3 Origin() const { return Transfer ? Engine::IVec3(0) : Summary.BoundsMin; }
};

/// A voxel object that was part of another one, with a body of its own. It gets its cells while it sleeps, exactly
/// where they were, and wakes in the moment in which the other one loses them.
class VoxelFragment : public Engine::Component
{
public:
    Cindrel::VoxelsContainer& VoxelsContainer() const;
    Engine::RigidBody& Body() const;

    /// Ends once it could be published. Cancelled when it has been given up meanwhile.
    Engine::Task<> PrepareSpawnAsync(const VoxelDestructionEffectContext& context, FragmentCells cells);

    /// Throws when it isn't prepared, or has lost the cells that were to be handed over.
    void ValidatePreparedSpawn() const;

    /// Takes over what another object gives up. Nothing to do for cells of its own.
    void CommitPreparedState();

    virtual void PublishPreparedSpawn(const FragmentLaunchData& launch);

    /// Nobody will publish it.
    virtual void GiveUp() = 0;

    void OnDestroyed() override { DropPreparedState(); }

    static void Mark(Engine::Marks<VoxelFragment>& marks);

protected:
    /// Cancels when whoever prepares it has lost it.
    virtual Engine::Token UseToken() = 0;

    /// It stands in its place, still without cells.
    virtual void OnPlaced(const VoxelDestructionEffectContext&, const FragmentCells&) {}

    /// It has its cells and shows them.
    virtual void OnFilled() {}

    void DropPreparedState();

private:
    Engine::Task<> Fill(VoxelGrid grid, Engine::Token use);

    mutable Engine::Ref<Cindrel::VoxelsContainer> voxelsContainer;
    mutable Engine::Ref<Engine::RigidBody> body;
    std::shared_ptr<VoxelRuntimeStateTransfer> transfer; // until it is committed
    bool isPrepared = false;

    BOOST_DESCRIBE_CLASS(VoxelFragment, (Component), (), (), ())
};

} // namespace Cindrel
