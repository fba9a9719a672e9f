#pragma once

#include "engine/async/CompletionSource.h"
#include "voxels/effects/VoxelFragment.h"

#include <vector>

namespace Cindrel
{

/// The pieces of one hole or of one fallen island, from their preparation to their flight. One that fails does no harm
/// to the others.
///
///     const auto batch = std::make_shared<FragmentBatch>();
///     batch->Add(fragment, launch, fragment.PrepareSpawnAsync(context, cells));
///     return FragmentBatch::Begin(batch);
class FragmentBatch : public VoxelDestructionEffectPublication
{
public:
    void Add(VoxelFragment& fragment, const FragmentLaunchData& launch, Engine::Task<> preparation)
    {
        pieces.push_back({fragment, launch, std::move(preparation)});
    }

    /// One more that won't be shown.
    void Drop() { result.DroppedElements++; }

    /// The same because of an error, which is logged.
    void Drop(const std::exception_ptr& error, const Engine::Living* context);

    /// No piece can be added any more.
    static VoxelDestructionEffectOperation Begin(std::shared_ptr<FragmentBatch> batch);

    bool ValidateCanPublish() override;
    void CommitPreparedState() override;
    void Publish() override;
    void Cancel() override;

private:
    struct Piece
    {
        Engine::Ref<VoxelFragment> Fragment;
        FragmentLaunchData Launch;
        Engine::Task<> Preparation;
        bool IsPrepared = false;
    };

    static Engine::Task<bool> WaitForPieces(std::shared_ptr<FragmentBatch> batch);

    /// Calls step(piece) for all that are prepared. Those that fail are given up.
    template <class Step>
    void Advance(Step step);

    std::vector<Piece> pieces;
    VoxelDestructionEffectResult result;
    bool isCancelled = false;
    Engine::CompletionSource<VoxelDestructionEffectResult> completion;
};

} // namespace Cindrel
