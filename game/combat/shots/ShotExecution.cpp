/*
 * Counts the open nodes and open trackings of a shot, and answers one task for each count once it
 * is 0 and the roots are sealed. Registering raises both counts; the end of a resolution or of a
 * tracking lowers its own, and a failed launch lowers both. After each such step `PublishEnds`
 * looks whether something has ended.
 */
#include "game/combat/shots/ShotExecution.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "game/combat/entities/GameEntityScope.h"

namespace KV
{

namespace
{

void NoteFirst(std::exception_ptr& noted, const std::exception_ptr& error)
{
    if (!noted) noted = error;
}

/// What the task threw; null after a value.
std::exception_ptr ErrorOf(const AnyTask& ended)
{
    // A cancellation becomes an exception here, so that it takes the same path as a failure.
    return ended.IsCancelled() ? std::make_exception_ptr(Cancelled()) : ended.Failure();
}

} // namespace

ShotNodeId ShotExecution::RegisterRoot()
{
    if (areRootsSealed) throw InvalidOperationError("Root projectile registration is already sealed.");
    return Register({});
}

ShotNodeId ShotExecution::RegisterChild(ShotNodeId parent)
{
    if (Find(parent).HasEnded)
        throw InvalidOperationError("A child projectile cannot be registered after its parent completed.");
    return Register(parent);
}

ShotNodeId ShotExecution::Register(std::optional<ShotNodeId> parent)
{
    // One answered task is enough to refuse, since a new node would raise both counts again.
    if (completion.IsAnswered() || trackingEnded.IsAnswered())
        throw InvalidOperationError("Projectile registration cannot continue after the shot drained.");
    nodes.push_back({.Parent = parent});
    openNodes++;
    openTrackings++;
    // The size after adding: the first node gets 1 and lies at index 0.
    return {static_cast<int>(nodes.size())};
}

ShotExecution::Node& ShotExecution::Find(ShotNodeId id)
{
    if (id.Value < 1 || id.Value > static_cast<int>(nodes.size()))
        throw ArgumentOutOfRangeError("nodeId", id.ToString());
    // Adding a node may move the others, so don't keep this reference across a registration or a
    // `co_await`.
    return nodes[static_cast<std::size_t>(id.Value - 1)];
}

ShotExecution::Node& ShotExecution::BeginToWatch(ShotNodeId id)
{
    Node& node = Find(id);
    // A second watch would lower the counts twice for one node.
    if (node.IsWatched) throw InvalidOperationError("Projectile node observation is already assigned.");
    node.IsWatched = true;
    return node;
}

void ShotExecution::Observe(ShotNodeId node, Task<ProjectileResolution> resolution, Task<> tracking)
{
    BeginToWatch(node);
    Forget(FollowAsync(node, std::move(resolution)), this);
    Forget(FollowTrackingAsync(std::move(tracking)), this);
}

Task<> ShotExecution::FollowAsync(ShotNodeId id, Task<ProjectileResolution> resolution)
{
    co_await TaskEnd(resolution);
    Node& node = Find(id);
    // This and the resolution are set before publishing, which may resume code that registers
    // children or reads the result.
    node.HasEnded = true;
    if (const std::exception_ptr thrown = ErrorOf(resolution))
        NoteFirst(error, thrown);
    else
        node.Resolution = resolution.Result();
    openNodes--;
    PublishEnds();
}

Task<> ShotExecution::FollowTrackingAsync(Task<> tracking)
{
    co_await TaskEnd(tracking);
    if (const std::exception_ptr thrown = ErrorOf(tracking)) NoteFirst(trackingError, thrown);
    openTrackings--;
    PublishEnds();
}

void ShotExecution::Fail(ShotNodeId id, const std::exception_ptr& thrown)
{
    BeginToWatch(id).HasEnded = true;
    ReportError(thrown);
    openNodes--;
    openTrackings--;
    PublishEnds();
}

void ShotExecution::ReportError(const std::exception_ptr& thrown)
{
    // Noted, not published: the tasks fail when their counts have reached 0, not at once.
    NoteFirst(error, thrown);
    NoteFirst(trackingError, thrown);
}

void ShotExecution::SealRoots()
{
    areRootsSealed = true;
    // The nodes may all have ended before the seal. Without any node the shot ends here, with an
    // empty result.
    PublishEnds();
}

void ShotExecution::PublishEnds()
{
    // Between two barrels the count may fall to 0 while more is to come. Once sealed, a shell with
    // one child stands at 2, then 1, and at 0 the shot ends.
    if (!areRootsSealed) return;
    const bool hasNothingToSee = openTrackings == 0; // as it is before anybody hears of the end
    if (openNodes == 0 && !completion.IsAnswered())
    {
        if (error)
            completion.TrySetFailed(error);
        else
            completion.TrySetResult(CollectResult());
    }
    if (!hasNothingToSee) return;
    if (trackingError)
        trackingEnded.TrySetFailed(trackingError);
    else
        trackingEnded.TrySetResult();
}

ShotResult ShotExecution::CollectResult() const
{
    ShotResult result;
    for (std::size_t i = 0; i < nodes.size(); i++)
    {
        const Node& node = nodes[i];
        if (!node.Resolution) continue;
        result.ProjectileResults.push_back({{static_cast<int>(i + 1)}, node.Parent, *node.Resolution});
        // Keeps the order of the first hits: entities 1, 2 and then 2, 3 give 1, 2, 3.
        for (const Ref<GameEntityScope>& entity : node.Resolution->AffectedEntities)
            if (!Contains(result.AffectedEntities, entity)) result.AffectedEntities.push_back(entity);
    }
    return result;
}

} // namespace KV
