#pragma once

#include "engine/async/Task.h"
#include "engine/scene/Component.h"
#include "voxels/attachments/VoxelAttachmentTypes.h"

#include <memory>
#include <vector>

namespace Cindrel
{

class DamageQueue;
class Structure;
class VoxelDestructionEffectDefinition;

/// Makes one structure of several breakable voxel objects, such as the walls, floors and roof of a house. They hold
/// each other: what no longer hangs on anything that stands falls, and a shell digs one hole through all that it
/// reaches. Tools write it, never people:
///
///     const int wall = graph.AddNode(southWall).Id(), floor = graph.AddNode(groundFloor).Id();
///     VoxelAttachmentLink& link = graph.AddLink(wall, floor);
///     link.SetRequirements(VoxelAttachmentRequirements::RequiredForA);       // the wall needs the floor
///     link.SetBakedData(signatureOfWall, signatureOfFloor, contacts);
///
/// What is added counts from the next time that the component is enabled. Links that can't be used are logged, and then
/// every member breaks by itself.
class VoxelAttachmentGraph : public Engine::Component
{
public:
    const std::vector<VoxelAttachmentNode>& Nodes() const { return nodes; }

    const std::vector<VoxelAttachmentLink>& Links() const { return links; }

    // Null when there is none with this id.
    const VoxelAttachmentNode* TryGetNode(int nodeId) const;
    const VoxelAttachmentLink* TryGetLink(int linkId) const;

    // They throw when all ids are taken. The next one may move what they return.
    VoxelAttachmentNode& AddNode(DestructibleVoxels& destructible);
    VoxelAttachmentLink& AddLink(int nodeAId, int nodeBId);

    /// Shows members that fall whole, in place of their own effect.
    std::shared_ptr<VoxelDestructionEffectDefinition> WholeContainerCollapseEffectOverride;

    /// Who holds whom; null while it is switched off, or when the links can't be used.
    const Structure* Tables() const { return structure.get(); }

    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Engine::Marks<VoxelAttachmentGraph>& marks);

private:
    Engine::Task<> TakeMembersIn(std::shared_ptr<Structure> taken, std::shared_ptr<DamageQueue> queueOfAll);
    static Engine::Task<> LetMembersGo(std::shared_ptr<Structure> left, std::shared_ptr<DamageQueue> queueOfAll);

    std::vector<VoxelAttachmentNode> nodes;
    std::vector<VoxelAttachmentLink> links;
    int nextNodeId = 1, nextLinkId = 1;

    std::shared_ptr<Structure> structure; // while it is enabled
    std::shared_ptr<DamageQueue> queue;

    BOOST_DESCRIBE_CLASS(VoxelAttachmentGraph, (Component), (WholeContainerCollapseEffectOverride), (),
                         (nodes, links, nextNodeId, nextLinkId))
};

} // namespace Cindrel
