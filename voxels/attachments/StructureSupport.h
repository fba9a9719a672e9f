#pragma once

#include "voxels/attachments/Structure.h"

#include <cstdint>
#include <vector>

namespace Cindrel
{

class VoxelCollapseRuntime;

/// Which islands of a structure still hang on something that stands by itself. The islands of all members must be
/// known. Support spreads from island to island over the contacts, in the directions that the links allow; members that
/// lose what they need, or have shrunk too much, fail whole, and hold nobody any more.
class StructureSupport
{
public:
    /// Finds it out at once. Members say afterwards whether they have failed, and by which link.
    explicit StructureSupport(Structure& structure);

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
    std::vector<VoxelCollapseRuntime*> runtimes; // null where nobody stands
    std::vector<int> owners;                     // the member of each island
    std::vector<int> seeds;                      // islands that stand by themselves
    std::vector<Edge> edges;
    std::vector<int> firstEdge; // of each island
    std::vector<std::uint8_t> isHeld;
};

} // namespace Cindrel
