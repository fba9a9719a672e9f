/*
 * Hands out the ids of nodes and links, and binds the members to one Structure and one DamageQueue
 * while the component is enabled. OnEnabled builds both and starts TakeMembersIn, which joins the
 * members once they are at rest. OnDisabled takes both away and starts LetMembersGo, which
 * releases them once the shared queue rests. The two tasks can overlap when the component is
 * switched quickly, so each works on the structure and queue it was given and compares queues to
 * see what still belongs to it.
 */
#include "voxels/attachments/VoxelAttachmentGraph.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/attachments/StructureDamage.h"
#include "voxels/damage/DamageQueue.h"
#include "voxels/grid/JobLatency.h"

#include <algorithm>
#include <limits>

namespace Cindrel
{

using namespace Engine;

namespace
{

// Ids of zero or less find nothing, not even an entry that was made by default and has id 0.
template <class Entry>
const Entry* Find(const std::vector<Entry>& entries, int id)
{
    const auto found = std::ranges::find(entries, id, &Entry::Id);
    return id > 0 && found != entries.end() ? &*found : nullptr;
}

// Goes up from the counter past ids that are taken: with nextId 3 and both 3 and 4 in use it
// returns 5 and leaves 6. After the largest int the counter starts again at 1 instead of
// overflowing.
template <class Entry>
int AllocateId(const std::vector<Entry>& entries, int& nextId, const char* kind)
{
    constexpr int most = std::numeric_limits<int>::max();
    int id = std::max(nextId, 1);
    while (Find(entries, id))
    {
        if (id == most) throw InvalidOperationError(std::string("No positive ") + kind + " IDs remain.");
        id++;
    }
    nextId = id == most ? 1 : id + 1;
    return id;
}

} // namespace

void VoxelAttachmentGraph::Mark(Marks<VoxelAttachmentGraph>& marks)
{
    marks.OnlyOne();
}

const VoxelAttachmentNode* VoxelAttachmentGraph::TryGetNode(int nodeId) const
{
    return Find(nodes, nodeId);
}

const VoxelAttachmentLink* VoxelAttachmentGraph::TryGetLink(int linkId) const
{
    return Find(links, linkId);
}

VoxelAttachmentNode& VoxelAttachmentGraph::AddNode(DestructibleVoxels& destructible)
{
    return nodes.emplace_back(AllocateId(nodes, nextNodeId, "VoxelAttachmentNode"), destructible);
}

VoxelAttachmentLink& VoxelAttachmentGraph::AddLink(int nodeAId, int nodeBId)
{
    return links.emplace_back(AllocateId(links, nextLinkId, "VoxelAttachmentLink"), nodeAId, nodeBId);
}

// ---- The structure

void VoxelAttachmentGraph::OnEnabled()
{
    // If building it throws, the pointer stays null, no queue is made, and the members keep their
    // own.
    LogErrors([this] { structure = std::make_shared<Structure>(*this); }, this);
    if (!structure) return;
    // The callback shares ownership of the structure, so damage still under way after OnDisabled
    // keeps its tables. The graph may be gone by then, hence the test.
    queue = std::make_shared<DamageQueue>([structure = structure, graph = Ref(*this)](DamageQueue& own) {
        return std::make_shared<StructureDamage>(structure, own.ObserverCallbacks(),
                                                 graph ? graph->WholeContainerCollapseEffectOverride : nullptr);
    });
    Forget(TakeMembersIn(structure, queue), this);
}

/// Waits until nobody is at work on a member, and until those that are on their way out of here have left.
Task<> VoxelAttachmentGraph::TakeMembersIn(std::shared_ptr<Structure> taken, std::shared_ptr<DamageQueue> queueOfAll)
{
    // Members of another graph aren't waited for, as they are turned away below. One that still
    // has this graph is being released after an earlier switch-off.
    const auto isBusy = [this](const Structure::Member& member) {
        if (!member.Object || member.Object->IsGone()) return false;
        const bool isStranger = member.Object->AttachmentGraph() && member.Object->AttachmentGraph().Get() != this;
        return !isStranger && (member.Object->AttachmentGraph() || !member.Object->Queue().IsResting());
    };
    // A switch-off clears the queue and a new switch-on makes another, so either one ends this
    // wait.
    co_await JobLatency::WaitWhileAsync(
        [&] { return queue == queueOfAll && std::ranges::any_of(taken->Members, isBusy); });
    if (queue != queueOfAll) co_return; // switched off meanwhile
    for (Structure::Member& member : taken->Members)
    {
        if (!member.Object || member.Object->IsGone()) continue;
        if (member.Object->AttachmentGraph())
        {
            Log::Error(member.Object->Name() + " is already bound to another VoxelAttachmentGraph.",
                       member.Object.Get());
            // Takes the object out of the shared tables, so later passes over the members skip it.
            member.Object = {};
            continue;
        }
        member.Object->JoinStructure(*this, queueOfAll);
        member.Object->CollapseRuntime().SetContactVoxels(member.ContactCells);
    }
}

void VoxelAttachmentGraph::OnDisabled()
{
    // The fields are null at once, which stops a waiting TakeMembersIn, while the task keeps both
    // objects alive.
    if (queue) Forget(LetMembersGo(std::exchange(structure, nullptr), std::exchange(queue, nullptr)));
}

Task<> VoxelAttachmentGraph::LetMembersGo(std::shared_ptr<Structure> left, std::shared_ptr<DamageQueue> queueOfAll)
{
    queueOfAll->Close();
    co_await JobLatency::WaitWhileAsync([&] { return !queueOfAll->IsResting(); });
    for (const Structure::Member& member : left->Members)
    {
        // Passes over members that never joined, because the switch-off came first, or that use
        // another queue by now.
        if (!member.Object || &member.Object->Queue() != queueOfAll.get()) continue;
        member.Object->LeaveStructure();
        member.Object->CollapseRuntime().SetContactVoxels({});
    }
}

} // namespace Cindrel
