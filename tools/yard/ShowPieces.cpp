#include "tools/yard/ShowPieces.h"

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/core/ProfileScope.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/Voxel.h"
#include "voxels/VoxelsContainer.h"

#include <cmath>

using namespace Cindrel;
using namespace Engine;

namespace
{

/// The more pieces, the more their colours differ from all others.
Color32 TintOf(int piece)
{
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
    RemovedVoxelReductions::FillFragmentData(removed, summary.BoundsMin, grid);
    const auto mix = [](unsigned a, unsigned b) { return static_cast<std::uint8_t>((a + b) / 2); };
    for (std::uint32_t& voxel : grid.NativeArray)
        if (voxel)
            voxel =
                MakeVoxel({mix(voxel >> 24, tint.r), mix(voxel >> 16 & 255, tint.g), mix(voxel >> 8 & 255, tint.b)});
    return grid;
}

/// In cells of the object: to the side on which it is thinner, towards the viewer.
Vec3 WayAside(const VoxelGrid& object)
{
    constexpr int gap = 4;
    return object.SizeX < object.SizeZ ? Vec3(-object.SizeX - gap, 0, 0) : Vec3(0, 0, -object.SizeZ - gap);
}

/// One piece, asleep until it is published.
class Piece : public VoxelDestructionEffectPublication
{
public:
    explicit Piece(VoxelsContainer& voxels) : voxels(voxels) {}

    Task<VoxelDestructionEffectResult> Shown() const { return shown.GetTask(); }

    bool ValidateCanPublish() override { return static_cast<bool>(voxels); }

    void Publish() override
    {
        voxels->Object().SetActive(true);
        shown.TrySetResult(VoxelDestructionEffectResult{.SpawnedObjects = 1});
    }

    void Cancel() override
    {
        if (voxels) Destroy(voxels->Object());
        shown.TrySetResult(VoxelDestructionEffectResult{.DroppedElements = 1});
    }

private:
    Ref<VoxelsContainer> voxels;
    CompletionSource<VoxelDestructionEffectResult> shown;
};

class Processor : public IVoxelDestructionEffectProcessor
{
public:
    VoxelDestructionEffectOperation Prepare(const VoxelDestructionEffectContext& context,
                                            RemovedVoxelBuffer removed) override
    {
        if (removed.empty()) return VoxelDestructionEffectOperation::Completed({});
        const RemovedVoxelSummary summary = RemovedVoxelReductions::Summarize(removed);
        SceneObject& object = context.SourceScene.Create("Piece");
        object.SetActive(false);
        const Vec3 corner = Vec3(summary.BoundsMin) + WayAside(context.Source->VoxelsContainer()->Data);
        object.GetTransform().SetPose(TransformPoint(context.LocalToWorldMatrix, corner), context.WorldRotation);
        object.GetTransform().SetLocalScale(context.WorldScale);

        auto& voxels = object.Add<VoxelsContainer>();
        const auto piece = std::make_shared<Piece>(voxels);
        const Task<> filled = voxels.InitializeRuntimeDataAsync(CopyTinted(removed, summary, TintOf(made++)));
        return {IsFilled(filled), piece->Shown(), piece, VoxelDestructionEffectRequirements::None};
    }

private:
    static Task<bool> IsFilled(Task<> filled)
    {
        co_await std::move(filled);
        co_return true;
    }

    int made = 0;
};

} // namespace

std::unique_ptr<IVoxelDestructionEffectProcessor> ShowPieces::CreateProcessor()
{
    return std::make_unique<Processor>();
}
