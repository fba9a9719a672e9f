/*
 * Sets up worlds in which several breakable parts form one structure. MakeGraph comes first, then
 * AddPart for each part, then Link, which looks for contacts between the parts where they stand
 * and wakes the graph. Parts moved or added after Link have no matching contacts.
 */
#pragma once

#include "engine/scene/Transform.h"
#include "tests/voxels/DamageWorld.h"
#include "voxels/attachments/VoxelAttachmentGraph.h"
#include "voxels/recipes/PartContacts.h"

/// Structures of breakable objects. A cell is a world unit unless a part is scaled.
struct StructureWorld : DamageWorld
{
    using Requirements = Cindrel::VoxelAttachmentRequirements;

    /// Asleep: it is linked first.
    Cindrel::VoxelAttachmentGraph& MakeGraph()
    {
        Engine::SceneObject& object = scene.Create("Structure");
        object.SetActive(false);
        return object.Add<Cindrel::VoxelAttachmentGraph>();
    }

    /// Stands on nothing by itself.
    Cindrel::DestructibleVoxels& AddPart(Cindrel::VoxelAttachmentGraph& graph, const Cindrel::VoxelGrid& grid,
                                         Engine::Vec3 position, const char* name = "Part")
    {
        Cindrel::VoxelsContainer& container = Make(MakeModel(grid));
        container.Object().SetName(name);
        container.GetTransform().SetPosition(position);
        auto& part = container.Object().Add<Cindrel::DestructibleVoxels>();
        part.CollapseHangingParts = true;
        // So it falls unless a link or a later call gives it support.
        part.SetSupportConfiguration(Cindrel::VoxelSupportFaces::None, {});
        graph.AddNode(part).SetBakedSignature(Cindrel::VoxelAttachmentNodeSignature::Capture(container.Asset()));
        return part;
    }

    /// Links all parts that touch, as they stand now, and lets the structure wake.
    void Link(
        Cindrel::VoxelAttachmentGraph& graph,
        const std::function<Requirements(int a, int b)>& require = [](int, int) { return Requirements::None; })
    {
        // A copy, so adding links can't disturb the loops.
        const std::vector<Cindrel::VoxelAttachmentNode> nodes = graph.Nodes();
        // Takes the cells from the model, not from the container, so damage done before linking
        // isn't seen.
        const auto placed = [&](std::size_t node) {
            return Cindrel::PlacedGrid{nodes[node].BakedSignature().Asset()->CreateData(),
                                       nodes[node].Destructible()->GetTransform().LocalToWorld()};
        };
        // Each pair is looked at once with a below b; four parts make six pairs. The order decides
        // which part is A and which is B in the requirements.
        for (std::size_t a = 0; a < nodes.size(); a++)
            for (std::size_t b = a + 1; b < nodes.size(); b++)
            {
                auto contacts = FindPartContacts(placed(a), placed(b)).Touching;
                if (contacts.empty()) continue;
                Cindrel::VoxelAttachmentLink& link = graph.AddLink(nodes[a].Id(), nodes[b].Id());
                // Gets places in the node list, not node ids.
                link.SetRequirements(require(static_cast<int>(a), static_cast<int>(b)));
                link.SetBakedData(nodes[a].BakedSignature(), nodes[b].BakedSignature(), std::move(contacts));
            }
        graph.Object().SetActive(true);
    }

    static Cindrel::VoxelGrid Block(int x, int y, int z, int tone = 0)
    {
        Cindrel::VoxelGrid grid(x, y, z);
        std::ranges::fill(grid.NativeArray.Span(), TestGrids::Tone(tone));
        return grid;
    }
};
