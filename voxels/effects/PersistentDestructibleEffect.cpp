/*
 * Turns everything that one removal takes away into a single lasting fragment, or hands it to a
 * second effect when it has too few cells. CreateProcessor checks the settings and builds a
 * processor. Its two entry points differ in whether the cells come as a buffer or as a summary
 * with the runtime state of a whole object, and both end in BreakOff. There the launch is worked
 * out first, then an inactive copy of the prefab is made and its spawn goes into a batch of one.
 */
#include "voxels/effects/PersistentDestructibleEffect.h"

#include "engine/core/Errors.h"
#include "engine/scene/SceneObject.h"
#include "voxels/effects/FragmentBatch.h"

namespace Cindrel
{

using namespace Engine;

namespace
{

using Definition = PersistentDestructibleWholeBatchEffectDefinition;
using Operation = VoxelDestructionEffectOperation;

class Processor : public IVoxelDestructionEffectProcessor, public IWholeContainerStateTransferEffectProcessor
{
public:
    explicit Processor(Definition& effect)
        : effect(Keep(effect)), smallPieces(effect.SmallPieces ? effect.SmallPieces->CreateProcessor() : nullptr)
    {}

    Operation Prepare(const VoxelDestructionEffectContext& context, RemovedVoxelBuffer removedVoxels) override
    {
        // Must come before IsSmall, which would take a count of 0 for small and pass an empty
        // removal on.
        if (removedVoxels.empty()) return Operation::Completed({});
        if (IsSmall(static_cast<int>(removedVoxels.size()))) return smallPieces->Prepare(context, removedVoxels);
        return BreakOff(context, FragmentCells(removedVoxels));
    }

    Operation PrepareTransferred(const VoxelDestructionEffectContext& context, const RemovedVoxelSummary& summary,
                                 std::shared_ptr<VoxelRuntimeStateTransfer> runtimeStateTransfer) override
    {
        if (summary.Count == 0) return Operation::Completed({});
        // The cast to a reference throws if the other processor lacks the interface. FindFault
        // refuses SmallPieces that don't report support for it, so that report and the interface
        // have to agree.
        if (IsSmall(summary.Count))
            return dynamic_cast<IWholeContainerStateTransferEffectProcessor&>(*smallPieces)
                .PrepareTransferred(context, summary, std::move(runtimeStateTransfer));
        return BreakOff(context, FragmentCells(summary, std::move(runtimeStateTransfer)));
    }

private:
    // With MinimumVoxels at 20, 19 cells go to the other effect and 20 stay here. Without
    // SmallPieces nothing counts as small.
    bool IsSmall(int cells) const { return smallPieces && cells < effect->MinimumVoxels; }

    Operation BreakOff(const VoxelDestructionEffectContext& context, FragmentCells cells) const
    {
        // Reads the summary, so it has to run before the cells are moved into PrepareSpawnAsync.
        const FragmentLaunchData launch =
            PhysicalFragmentMotionResolver::Resolve(*effect->MotionProfile, context, cells.Summary);
        const Ref<PersistentVoxelFragment> fragment =
            Instantiate(effect->Prefab, {.Active = false, .In = context.SourceScene});
        return PrepareNew(fragment->Object(), [&] {
            const auto batch = std::make_shared<FragmentBatch>();
            batch->Add(*fragment, launch, fragment->PrepareSpawnAsync(context, std::move(cells)));
            return FragmentBatch::Begin(batch);
        });
    }

    const std::shared_ptr<Definition> effect;
    const std::unique_ptr<IVoxelDestructionEffectProcessor> smallPieces;
};

} // namespace

std::string PersistentDestructibleWholeBatchEffectDefinition::FindFault() const
{
    if (!Prefab) return Name() + " requires a PersistentVoxelFragment prefab.";
    if (std::string fault = Prefab->FindFault(); !fault.empty()) return fault;
    if (std::string fault = PhysicalFragmentMotionProfileDefinition::FindFault(*this, MotionProfile.get());
        !fault.empty())
        return fault;
    if (!SmallPieces) return {};
    // Another effect of this kind may follow only if it has no SmallPieces itself. That also rules
    // out an effect that names itself, for which creating processors would never end.
    const auto* const further = dynamic_cast<const Definition*>(SmallPieces.get());
    if (!SmallPieces->SupportsWholeContainerStateTransfer() || (further && further->SmallPieces))
        return Name() + " requires SmallPieces that can take over whole objects and pass nothing on.";
    return {};
}

std::unique_ptr<IVoxelDestructionEffectProcessor> PersistentDestructibleWholeBatchEffectDefinition::CreateProcessor()
{
    if (const std::string fault = FindFault(); !fault.empty()) throw InvalidOperationError(fault);
    return std::make_unique<Processor>(*this);
}

} // namespace Cindrel
