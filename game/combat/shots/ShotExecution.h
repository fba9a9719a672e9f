#pragma once

#include "engine/async/CompletionSource.h"
#include "game/combat/shots/ShotOperation.h"

namespace KV
{

/// The tree of all that a shot brings forth: what left the barrels, and what came of that. Each node is announced
/// before it exists, and ends in two ways, for the battle and for the camera. The shot has ended when all of its nodes
/// have, and no more can leave the barrels:
///
///     const ShotNodeId shell = shot.RegisterRoot();
///     shot.Launch(shell, [&] { return factory.Create(…); });
///     shot.SealRoots();
class ShotExecution : public Living
{
public:
    /// All nodes have ended. Cancelled or failed as soon as one of them is.
    Task<ShotResult> Completion() const { return completion.GetTask(); }

    /// There is nothing more to look at.
    Task<> TrackingEnded() const { return trackingEnded.GetTask(); }

    ShotNodeId RegisterRoot();

    /// Not for a parent that has ended.
    ShotNodeId RegisterChild(ShotNodeId parent);

    /// Calls `launch`, and follows the flight that it returns. When it throws, the node has failed.
    template <class Launcher>
    auto Launch(ShotNodeId node, Launcher launch)
    {
        try
        {
            auto flight = launch();
            Observe(node, flight->Completion(), flight->TrackingEnded());
            return flight;
        }
        catch (...)
        {
            Fail(node, std::current_exception());
            throw;
        }
    }

    /// The same for what is on its way already. Once for each node.
    void Observe(ShotNodeId node, Task<ProjectileResolution> resolution, Task<> tracking);

    /// The node never came to be.
    void Fail(ShotNodeId node, const std::exception_ptr& error);

    /// The shot as a whole went wrong.
    void ReportError(const std::exception_ptr& error);

    /// Nothing more leaves the barrels. What waits for the end may be resumed inside the call.
    void SealRoots();

private:
    struct Node
    {
        std::optional<ShotNodeId> Parent;
        std::optional<ProjectileResolution> Resolution;
        bool IsWatched = false, HasEnded = false;
    };

    ShotNodeId Register(std::optional<ShotNodeId> parent);
    Node& Find(ShotNodeId id);
    Node& BeginToWatch(ShotNodeId id);
    Task<> FollowAsync(ShotNodeId id, Task<ProjectileResolution> resolution);
    Task<> FollowTrackingAsync(Task<> tracking);
    void PublishEnds();
    ShotResult CollectResult() const;

    std::vector<Node> nodes; // in the order of their numbers
    int openNodes = 0, openTrackings = 0;
    bool areRootsSealed = false;
    std::exception_ptr error, trackingError; // the first of each
    CompletionSource<ShotResult> completion;
    CompletionSource<> trackingEnded;
};

} // namespace KV
