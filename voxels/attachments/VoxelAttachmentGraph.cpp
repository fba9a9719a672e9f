#include "voxels/attachments/VoxelAttachmentGraph.h"

#include "engine/core/Errors.h"
#include "voxels/DestructibleVoxels.h"

#include <algorithm>
#include <limits>

namespace Cindrel
{

using namespace Engine;

namespace
{

template <class Entry>
const Entry* Find(const std::vector<Entry>& entries, int id)
{
    const auto found = std::ranges::find(entries, id, &Entry::Id);
    return id > 0 && found != entries.end() ? &*found : nullptr;
}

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

} // namespace Cindrel
