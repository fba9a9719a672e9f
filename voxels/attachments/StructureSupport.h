#pragma once

#include "voxels/attachments/Structure.h"
#include "voxels/support/VoxelIslands.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Cindrel
{

/// What hangs together in one member; empty when it doesn't stand.
struct MemberIslands
{
    std::span<const VoxelIslandMetadata> Islands;
    std::span<const int> OfContacts; // the island of each of the member's ContactCells
    int LeastVoxelCount = 0;         // with no more that are held it falls
};

/// Which islands of a structure still hang on something that stands by itself. Support spreads from island to island
/// over the contacts, in the directions that the links allow; members that lose what they need, or have shrunk too
/// much, fail whole, and hold nobody any more.
class StructureSupport
{
public:
    /// Finds it out at once. Members say afterwards whether they have failed, and by which link.
    StructureSupport(Structure& structure, std::vector<MemberIslands> islands);

    bool IsHeld(const Structure::Member& member, int island) const
    {
        return !member.HasFailed && isHeld[member.FirstIsland + island];
    }

private:
    struct Edge
    {
        int From, To;
        auto operator<=>(const Edge&) const = default;
    };

    void NumberIslands();
    void FindEdges();
    void Spread();
    bool FailByLinks();
    bool FailByThresholds();
    bool Holds(const Structure::Link& link, bool isA) const;
    int IslandOf(int member, int contactCell) const;

    Structure& structure;
    std::vector<MemberIslands> islands; // of each member
    std::vector<int> owners;            // the member of each island
    std::vector<int> seeds;             // islands that stand by themselves
    std::vector<Edge> edges;
    std::vector<int> firstEdge; // of each island
    std::vector<std::uint8_t> isHeld;
};

} // namespace Cindrel
