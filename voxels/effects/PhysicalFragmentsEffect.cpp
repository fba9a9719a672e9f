/*
 * Throws off removed cells as fragments from a pool, either one for each lump that the clustering
 * finds or one for all cells together. Both processors fill a new batch by way of Throw and pass
 * it to FragmentBatch::Begin. Throw rents a fragment, builds its cells, resolves the launch, sets
 * the lifetime and starts the spawn, and it reports a failure to the batch so that other lumps can
 * still go ahead.
 */
#include "voxels/effects/PhysicalFragmentsEffect.h"

#include "engine/core/Errors.h"
#include "engine/core/ProfileScope.h"
#include "engine/core/Random.h"
#include "voxels/effects/FragmentBatch.h"
#include "voxels/effects/FragmentClustering.h"

#include <limits>

namespace Cindrel
{

using namespace Engine;

namespace
{

using Operation = VoxelDestructionEffectOperation;

/// Adds a piece to the batch, if the pool has one left. Only then its cells are cut out.
template <class... Cells>
void Throw(FragmentBatch& batch, const PhysicalFragmentsEffectDefinitionBase& effect,
           const VoxelDestructionEffectContext& context, const Cells&... from)
{
    // Declared outside the try block so that the handler can tell whether there is something to
    // give back.
    PooledVoxelFragment* fragment = nullptr;
    try
    {
        fragment = SharedPools::Current().Get(*effect.Prefab).TryRent<PooledVoxelFragment>();
        // Finding no fragment to rent is no error, so the batch gets a drop without an exception.
        if (!fragment) return batch.Drop();
        FragmentCells cells(from...);
        // Needs the summary, so it has to come before the cells are moved away below.
        const FragmentLaunchData launch =
            PhysicalFragmentMotionResolver::Resolve(*effect.MotionProfile, context, cells.Summary);
        // Must be set before the piece is published, because PublishPreparedSpawn turns the
        // lifetime into the time of return.
        fragment->SetLifetime(PhysicalFragmentMotionResolver::ResolveRange(effect.LifetimeRange));
        batch.Add(*fragment, launch, fragment->PrepareSpawnAsync(context, std::move(cells)));
    }
    catch (...)
    {
        // The pointer is still null if renting itself failed. Otherwise GiveUp has to end the
        // lease, or the fragment would go on counting as active in its pool.
        batch.Drop(std::current_exception(), fragment);
        if (fragment) fragment->GiveUp();
    }
}

class RandomConnectedProcessor : public IVoxelDestructionEffectProcessor
{
public:
    explicit RandomConnectedProcessor(RandomConnectedPhysicalFragmentsEffectDefinition& effect) : effect(Keep(effect))
    {}

    Operation Prepare(const VoxelDestructionEffectContext& context, RemovedVoxelBuffer removedVoxels) override
    {
        const ProfileScope scope("Cindrel.Effects.PrepareFragments");
        const int least = effect->MinTargetVoxelsPerFragment;
        // A maximum below the minimum is raised to it: 5 and 3 ask for lumps of 5 to 5 cells.
        const int most = std::max(effect->MaxTargetVoxelsPerFragment, least);
        // A single draw seeds the whole split, however many lumps come out of it.
        const int seed = Random::Current().Range(1, std::numeric_limits<int>::max());
        const auto batch = std::make_shared<FragmentBatch>();
        // Each lump rents for itself, so one that finds no fragment is dropped without ending the
        // loop.
        for (const RemovedVoxelBuffer lump :
             FragmentClustering::Current().Split(removedVoxels, least, most, static_cast<std::uint32_t>(seed)))
            Throw(*batch, *effect, context, lump);
        return FragmentBatch::Begin(batch);
    }

private:
    const std::shared_ptr<RandomConnectedPhysicalFragmentsEffectDefinition> effect;
};

class WholeBatchProcessor : public IVoxelDestructionEffectProcessor, public IWholeContainerStateTransferEffectProcessor
{
public:
    explicit WholeBatchProcessor(WholeBatchPhysicalFragmentsEffectDefinition& effect) : effect(Keep(effect)) {}

    Operation Prepare(const VoxelDestructionEffectContext& context, RemovedVoxelBuffer removedVoxels) override
    {
        // An empty removal must not reach Throw, where it would use up a fragment and the centroid
        // would be divided by a count of 0.
        return removedVoxels.empty() ? Operation::Completed({}) : ThrowOne(context, removedVoxels);
    }

    Operation PrepareTransferred(const VoxelDestructionEffectContext& context, const RemovedVoxelSummary& summary,
                                 std::shared_ptr<VoxelRuntimeStateTransfer> runtimeStateTransfer) override
    {
        // The transfer goes down by const reference and enters a FragmentCells only once a
        // fragment has been rented.
        return summary.Count == 0 ? Operation::Completed({}) : ThrowOne(context, summary, runtimeStateTransfer);
    }

private:
    template <class... Cells>
    Operation ThrowOne(const VoxelDestructionEffectContext& context, const Cells&... from) const
    {
        const auto batch = std::make_shared<FragmentBatch>();
        Throw(*batch, *effect, context, from...);
        return FragmentBatch::Begin(batch);
    }

    const std::shared_ptr<WholeBatchPhysicalFragmentsEffectDefinition> effect;
};

template <class Processor, class Definition>
std::unique_ptr<IVoxelDestructionEffectProcessor> Create(Definition& effect)
{
    // The processors dereference Prefab and MotionProfile without a check and rely on this one.
    if (const std::string fault = effect.FindFault(); !fault.empty()) throw InvalidOperationError(fault);
    return std::make_unique<Processor>(effect);
}

} // namespace

void RandomConnectedPhysicalFragmentsEffectDefinition::Mark(
    Marks<RandomConnectedPhysicalFragmentsEffectDefinition>& marks)
{
    using Definition = RandomConnectedPhysicalFragmentsEffectDefinition;
    // Each limit stands alone here. That the two are in order is seen to in
    // RandomConnectedProcessor::Prepare.
    marks[&Definition::MinTargetVoxelsPerFragment].Formerly("minVoxelCount").AtLeast(1);
    marks[&Definition::MaxTargetVoxelsPerFragment].Formerly("maxVoxelCount").AtLeast(1);
}

std::string PhysicalFragmentsEffectDefinitionBase::FindFault() const
{
    if (!Prefab) return Name() + " requires a PooledVoxelFragment prefab.";
    return PhysicalFragmentMotionProfileDefinition::FindFault(*this, MotionProfile.get());
}

std::unique_ptr<IVoxelDestructionEffectProcessor> RandomConnectedPhysicalFragmentsEffectDefinition::CreateProcessor()
{
    return Create<RandomConnectedProcessor>(*this);
}

std::unique_ptr<IVoxelDestructionEffectProcessor> WholeBatchPhysicalFragmentsEffectDefinition::CreateProcessor()
{
    return Create<WholeBatchProcessor>(*this);
}

} // namespace Cindrel
