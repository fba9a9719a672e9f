#pragma once

#include "voxels/damage/DamageBatch.h"

namespace Cindrel
{

/// The effects of one batch, one for each hole and each fallen piece, from their preparation to their results. What
/// goes wrong with one is logged, noted in the report of its request, and does no harm to the others.
class DestructionEffects : public Engine::Living
{
public:
    DestructionEffects(DamageQueue& queue, std::shared_ptr<PendingDamageRequests> requests);

    /// For cells that a request has removed.
    void QueueDirect(std::size_t request, const OwnerMutation& mutation);

    /// For a piece that has fallen after the requests, the given one last.
    void QueueFallen(std::size_t request, const FallenPiece& piece);

    /// Lets the processors make what hasn't been made yet.
    void Prepare();

    /// Something appears that touches the objects: what falls from one may have stood on another.
    bool RequireCurrentColliders() const;

    /// Until each has said whether it can be shown. Throws Cancelled with the token.
    Engine::Task<> WaitForReadiness(Engine::Token token);

    // The moments of the common publication:
    void Validate();
    void Commit();
    void Publish();

    /// Drops all that aren't published, or those of one object.
    void Cancel(bool marksFailed, const DestructibleVoxels* owner = nullptr);

    /// Adds up the results, as long as their objects can take them.
    Engine::Task<> Complete(Engine::Token token);

private:
    struct PendingEffect
    {
        std::size_t Request;
        Engine::Ref<DestructibleVoxels> Owner;
        RemovedVoxelSlice Cells;
        std::shared_ptr<WholeDetach> Whole;
        std::shared_ptr<VoxelDestructionEffectDefinition> Definition;
        VoxelDestructionEffectContext Context;
        VoxelDestructionEffectOperation Operation = {};
        bool HasOperation = false, IsSkipped = false;
    };

    VoxelDestructionEffectOperation PrepareOperation(const PendingEffect& effect) const;

    /// Calls step(operation) for all that are prepared; those for which it says false or throws are skipped.
    template <class Step>
    void Advance(Step step);

    void Skip(PendingEffect& effect, bool marksFailed);
    static bool IsWaitedFor(const PendingEffect& effect, const Engine::Token& token);

    VoxelDamageReport& ReportOf(const PendingEffect& effect) const { return (*requests)[effect.Request].Report; }

    DamageQueue& queue; // it waits for the batch
    std::shared_ptr<PendingDamageRequests> requests;
    std::vector<std::unique_ptr<PendingEffect>> pending; // nobody moves them while they are waited for
};

} // namespace Cindrel
