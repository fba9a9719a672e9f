/*
 * Decides which islands of a structure are held, by treating the islands of all members as one
 * graph. Support starts at islands with a local anchor and spreads along living contacts. Members
 * whose required links don't hold, or that keep too few voxels, then fail as a whole, and support
 * is spread again without them. The failures are written into the structure's members, where
 * FindPivot later reads the failed link.
 */
#include "voxels/attachments/StructureSupport.h"

#include "engine/core/ProfileScope.h"

#include <algorithm>

namespace Cindrel
{

using namespace Engine;

StructureSupport::StructureSupport(Structure& structure, std::vector<MemberIslands> islands)
    : structure(structure), islands(std::move(islands))
{
    {
        const ProfileScope scope("Cindrel.Attachments.BuildIslandGraph");
        NumberIslands();
        FindEdges();
    }
    const ProfileScope scope("Cindrel.Attachments.SolveSupport");
    bool hasChanged = true;
    // A failure can take the hold from members further on, so this repeats until a round brings
    // none. It ends because each further round needs a newly failed member, and none recovers
    // within a solve.
    while (hasChanged)
    {
        Spread();
        hasChanged = FailByLinks();
        hasChanged |= FailByThresholds();
    }
}

void StructureSupport::NumberIslands()
{
    for (int i = 0; i < static_cast<int>(structure.Members.size()); i++)
    {
        Structure::Member& member = structure.Members[i];
        // Islands are numbered through all members: with 3, 0 and 2 islands they start at 0, 3 and
        // 3, and the last island of the third is number 4.
        member.FirstIsland = static_cast<int>(owners.size());
        member.HasFailed = false;
        member.FailedLink = -1;
        for (const VoxelIslandMetadata& island : islands[i].Islands)
        {
            if (island.HasLocalAnchor()) seeds.push_back(static_cast<int>(owners.size()));
            owners.push_back(i);
        }
    }
}

int StructureSupport::IslandOf(int member, int contactCell) const
{
    return structure.Members[member].FirstIsland + islands[member].OfContacts[contactCell];
}

/// Neighbouring contacts mostly join the same two islands.
void StructureSupport::FindEdges()
{
    using enum VoxelAttachmentRequirements;
    for (const Structure::Link& link : structure.Links)
    {
        // An edge runs from the holder to the held. If just A requires the link, B can hold A but
        // not the reverse; with both or neither requiring it, support runs both ways.
        const bool toA = link.Requirements != RequiredForB, toB = link.Requirements != RequiredForA;
        int previousA = -1, previousB = -1;
        for (int i = link.FirstContact; link.AliveCount > 0 && i < link.FirstContact + link.ContactCount; i++)
        {
            const Structure::Contact& contact = structure.Contacts[i];
            if (!contact.IsAlive) continue;
            const int a = IslandOf(link.A, contact.CellA), b = IslandOf(link.B, contact.CellB);
            if (a == previousA && b == previousB) continue;
            previousA = a;
            previousB = b;
            if (toB) edges.push_back({a, b});
            if (toA) edges.push_back({b, a});
        }
    }
    std::ranges::sort(edges);
    edges.erase(std::ranges::unique(edges).begin(), edges.end());
    // Edges of island i run from firstEdge[i] up to firstEdge[i + 1]. With three islands and edges
    // from 0, 0 and 2 this gives {0, 2, 2, 3}.
    firstEdge.resize(owners.size() + 1);
    for (std::size_t island = 0, edge = 0; island < firstEdge.size(); island++)
    {
        while (edge < edges.size() && edges[edge].From < static_cast<int>(island))
            edge++;
        firstEdge[island] = static_cast<int>(edge);
    }
}

void StructureSupport::Spread()
{
    std::vector<int> reached;
    isHeld.assign(owners.size(), false);
    const auto reach = [&](int island) {
        // Islands of a failed member are neither held nor pass support on, even if they are
        // anchored.
        if (isHeld[island] || structure.Members[owners[island]].HasFailed) return;
        isHeld[island] = true;
        reached.push_back(island);
    };
    std::ranges::for_each(seeds, reach);
    // The list is also the queue and grows during the loop, hence the index.
    for (std::size_t next = 0; next < reached.size(); next++)
        for (int edge = firstEdge[reached[next]], end = firstEdge[reached[next] + 1]; edge < end; edge++)
            reach(edges[edge].To);
}

/// Whether one end of a link holds the other: with an island that is held itself.
bool StructureSupport::Holds(const Structure::Link& link, bool isA) const
{
    if (link.AliveCount == 0) return false;
    const auto begin = structure.Contacts.begin() + link.FirstContact;
    return std::any_of(begin, begin + link.ContactCount, [&](const Structure::Contact& contact) {
        return contact.IsAlive && isHeld[IslandOf(isA ? link.A : link.B, isA ? contact.CellA : contact.CellB)];
    });
}

bool StructureSupport::FailByLinks()
{
    bool hasFailed = false;
    const auto fail = [&](int index, int link) {
        Structure::Member& member = structure.Members[index];
        // The first link to fail a member stays noted, which is the one with the lowest id.
        if (!member.Stands || member.HasFailed) return;
        member.HasFailed = hasFailed = true;
        member.FailedLink = link;
    };
    for (int i = 0; i < static_cast<int>(structure.Links.size()); i++)
    {
        const Structure::Link& link = structure.Links[i];
        // What A requires must come from B's end, and the other way round.
        if (Has(link.Requirements, VoxelAttachmentRequirements::RequiredForA) && !Holds(link, false)) fail(link.A, i);
        if (Has(link.Requirements, VoxelAttachmentRequirements::RequiredForB) && !Holds(link, true)) fail(link.B, i);
    }
    return hasFailed;
}

bool StructureSupport::FailByThresholds()
{
    bool hasFailed = false;
    for (std::size_t i = 0; i < islands.size(); i++)
    {
        Structure::Member& member = structure.Members[i];
        if (member.HasFailed || islands[i].LeastVoxelCount == 0) continue;
        int held = 0;
        for (int island = 0; island < static_cast<int>(islands[i].Islands.size()); island++)
            if (IsHeld(member, island)) held += islands[i].Islands[island].VoxelCount;
        // A limit of 10 fails a member with 10 held voxels but not with 11. With none held there
        // is nothing left to bring down.
        if (held > 0 && held <= islands[i].LeastVoxelCount) member.HasFailed = hasFailed = true;
    }
    return hasFailed;
}

} // namespace Cindrel
