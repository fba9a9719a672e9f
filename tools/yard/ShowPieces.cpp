/*
 * Makes visible what damage takes away, by setting it beside its source as a new scene object. The
 * processor creates that object inactive, starts to fill it with tinted copies of the removed
 * cells or with the transferred state of a whole object, and returns an operation made of the
 * filling, the final result and a Piece. Publish on the Piece shows the object, Cancel destroys
 * it, and either one completes the result that Shown promises.
 */
#include "tools/yard/ShowPieces.h"

#include "engine/async/CompletionSource.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelRuntimeStateTransfer.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/attachments/VoxelAttachmentGraph.h"
#include "voxels/grid/Voxel.h"

#include <cmath>

using namespace Cindrel;
using namespace Engine;

namespace
{

/// The more pieces, the more their colours differ from all others.
Color32 TintOf(int piece)
{
    // Each piece goes 0.618 of a turn further round the colour circle, so neighbours in number lie
    // far apart. The three channels are a third of a turn from each other and stay between 45 and
    // 255; piece 0 gets 255, 99, 99.
    const auto wave = [piece](float shift) {
        const float turn = static_cast<float>(piece) * 0.618f + shift;
        return static_cast<std::uint8_t>(150 + 105 * std::cos(turn * 6.2832f));
    };
    return {wave(0), wave(0.33f), wave(0.67f)};
}

VoxelGrid CopyTinted(RemovedVoxelBuffer removed, const RemovedVoxelSummary& summary, Color32 tint)
{
    const IVec3 size = summary.BoundsSize;
    VoxelGrid grid(size.x, size.y, size.z);
    // The new grid is as large as the bounds, so cells are placed relative to BoundsMin.
    RemovedVoxelReductions::FillFragmentData(removed, summary.BoundsMin, grid);
    const auto mix = [](unsigned a, unsigned b) { return static_cast<std::uint8_t>((a + b) / 2); };
    // Zero is an empty cell and must stay so, or the piece would become a full box. Solid cells
    // get the mean of their colour and the tint, 40 and 255 giving 147; their lowest byte isn't
    // passed on.
    for (std::uint32_t& voxel : grid.NativeArray)
        if (voxel)
            voxel =
                MakeVoxel({mix(voxel >> 24, tint.r), mix(voxel >> 16 & 255, tint.g), mix(voxel >> 8 & 255, tint.b)});
    return grid;
}

/// To the side on which the object is thinner, towards the viewer. What belongs to a structure goes to its right.
Vec3 WayAside(const DestructibleVoxels& object)
{
    // In local units of whatever is measured below, the structure or the single object.
    constexpr float gap = 4;
    if (const Ref<VoxelAttachmentGraph>& structure = object.AttachmentGraph())
    {
        const Transform& place = structure->GetTransform();
        // Grows to the farthest corner of the parts along the structure's own x axis. Parts that
        // lie wholly on the negative side don't change it.
        float width = 0;
        for (const VoxelAttachmentNode& part : structure->Nodes())
            if (part.Destructible())
                for (const Vec3 corner : {Vec3(0), Vec3(part.BakedSignature().Dimensions())})
                    width =
                        std::max(width, place.ToLocalPoint(part.Destructible()->GetTransform().ToWorldPoint(corner)).x);
        return place.ToWorldVector({width + gap, 0, 0});
    }
    const Vec3 size(object.VoxelsContainer()->Data.Size());
    // A grid of 10 by 8 by 30 cells moves 14 along negative x, one of 30 by 8 by 10 moves 14 along
    // negative z. Equal sides go along z.
    return object.VoxelsContainer()->GetTransform().ToWorldVector(size.x < size.z ? Vec3(-size.x - gap, 0, 0)
                                                                                  : Vec3(0, 0, -size.z - gap));
}

/// One piece, asleep until it is published.
class Piece : public VoxelDestructionEffectPublication
{
public:
    explicit Piece(VoxelsContainer& voxels, std::shared_ptr<VoxelRuntimeStateTransfer> transfer = {})
        : voxels(voxels), transfer(std::move(transfer))
    {}

    Task<VoxelDestructionEffectResult> Shown() const { return shown.GetTask(); }

    // The object can be destroyed while it waits, and the reference then tests as false.
    bool ValidateCanPublish() override { return static_cast<bool>(voxels); }

    void Publish() override
    {
        // The state is taken over first, so that the object is complete when it becomes active.
        if (transfer) transfer->CommitTarget();
        voxels->Object().SetActive(true);
        shown.TrySetResult(VoxelDestructionEffectResult{.SpawnedObjects = 1});
    }

    void Cancel() override
    {
        // The transfer is given up before its target is destroyed. The result is set even if the
        // object is already gone, so whoever waits for Shown gets an answer.
        if (transfer) transfer->Dispose();
        if (voxels) Destroy(voxels->Object());
        shown.TrySetResult(VoxelDestructionEffectResult{.DroppedElements = 1});
    }

private:
    Ref<VoxelsContainer> voxels;
    std::shared_ptr<VoxelRuntimeStateTransfer> transfer; // of an object that has fallen whole
    CompletionSource<VoxelDestructionEffectResult> shown;
};

class Processor : public IVoxelDestructionEffectProcessor, public IWholeContainerStateTransferEffectProcessor
{
public:
    VoxelDestructionEffectOperation Prepare(const VoxelDestructionEffectContext& context,
                                            RemovedVoxelBuffer removed) override
    {
        // Leaves before an object is made and before a tint is used up.
        if (removed.empty()) return VoxelDestructionEffectOperation::Completed({});
        const RemovedVoxelSummary summary = RemovedVoxelReductions::Summarize(removed);
        VoxelsContainer& voxels = MakeAsleep(context, summary.BoundsMin);
        const auto piece = std::make_shared<Piece>(voxels);
        // Counted here only: a transferred object takes no number and gets no tint.
        const Task<> filled = voxels.InitializeRuntimeDataAsync(CopyTinted(removed, summary, TintOf(made++)));
        return {IsFilled(filled), piece->Shown(), piece, VoxelDestructionEffectRequirements::None};
    }

    VoxelDestructionEffectOperation PrepareTransferred(const VoxelDestructionEffectContext& context,
                                                       const RemovedVoxelSummary&,
                                                       std::shared_ptr<VoxelRuntimeStateTransfer> transfer) override
    {
        // The whole grid comes over, not a part cut to its bounds, so its corner is cell 0 of the
        // source and the summary isn't needed.
        VoxelsContainer& voxels = MakeAsleep(context, IVec3(0));
        const auto piece = std::make_shared<Piece>(voxels, transfer);
        return {IsFilled(voxels.InitializeRuntimeStateTransferAsync(transfer)), piece->Shown(), piece,
                VoxelDestructionEffectRequirements::None};
    }

private:
    static VoxelsContainer& MakeAsleep(const VoxelDestructionEffectContext& context, IVec3 firstCell)
    {
        SceneObject& object = context.SourceScene.Create("Piece");
        // Switched off before anything else is set, so that no unfilled piece shows up.
        object.SetActive(false);
        // If the bounds begin at 5,0,2, cell 0,0,0 of the piece lies where that cell was, moved
        // only by WayAside. Rotation and scale are those of the source, so the pieces of one
        // object keep their places to each other.
        const Vec3 corner = TransformPoint(context.LocalToWorldMatrix, Vec3(firstCell));
        object.GetTransform().SetPose(corner + WayAside(*context.Source), context.WorldRotation);
        object.GetTransform().SetLocalScale(context.WorldScale);
        return object.Add<VoxelsContainer>();
    }

    static Task<bool> IsFilled(Task<> filled)
    {
        // If the filling throws, true isn't returned.
        co_await std::move(filled);
        co_return true;
    }

    int made = 0;
};

} // namespace

std::unique_ptr<IVoxelDestructionEffectProcessor> ShowPieces::CreateProcessor()
{
    // The count of tints belongs to the processor, so each new one begins again at piece 0.
    return std::make_unique<Processor>();
}
