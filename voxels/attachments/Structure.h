#pragma once

#include "engine/jobs/NativeArray.h"
#include "voxels/attachments/VoxelAttachmentTypes.h"
#include "voxels/grid/RemovedVoxel.h"

#include <span>
#include <string>
#include <vector>

namespace Cindrel
{

class VoxelAttachmentGraph;

/// Who holds whom in a structure, cell by cell. Everything rests on one rule: a contact is alive exactly when both its
/// cells are solid and both members stand. Refresh keeps it whatever others have done; whoever empties cells calls
/// KillContacts before anybody hears of it.
class Structure
{
public:
    struct Member // in the order of node ids
    {
        VoxelAttachmentNode Node;
        Engine::Ref<DestructibleVoxels> Object;
        std::uint64_t SeenVersion = 0, SeenBuffer = 0; // of its grid, at the last look
        bool Stands = false;                           // is there, has cells, fits its signature, hasn't fallen whole
        Engine::NativeArray<int> ContactCells;         // flat, ascending; VoxelCollapseRuntime notes the island of each
        std::vector<char> IsSolid;                     // those that are
        std::vector<int> First, Contacts; // those of ContactCells[k]: Contacts[First[k]] up to Contacts[First[k + 1]]
        bool IslandsAreStale = false, HasFailed = false;
        int FirstIsland = 0, FailedLink = -1; // of the present solve; -1 without such a link
        bool IsMisfitReported = false;
    };

    struct Contact
    {
        int Link, CellA, CellB; // the cells as places in the two lists of ContactCells
        bool IsAlive = false;
    };

    struct Link // in the order of their ids
    {
        int A, B, FirstContact, ContactCount;
        VoxelAttachmentRequirements Requirements;
        int AliveCount = 0, AliveAtStart = 0; // of the batch
    };

    /// Throws when the links can't be used.
    explicit Structure(const VoxelAttachmentGraph& graph);
    Structure(std::span<const VoxelAttachmentNode> nodes, std::span<const VoxelAttachmentLink> links,
              const std::string& name);

    /// Looks at every member. Cheap where nothing has changed.
    void Refresh();

    /// For tools, which have no objects: all members stand as they were linked.
    void AssumeWhole();

    /// Gives all members that stand cells of their own.
    void MakeWritable();

    /// These cells of a member are empty now.
    void KillContacts(int member, RemovedVoxelBuffer removed);

    /// It has fallen whole.
    void TakeAway(int member);

    /// -1 for a stranger.
    int Find(const DestructibleVoxels* object) const;

    std::vector<Member> Members;
    std::vector<Link> Links;
    std::vector<Contact> Contacts;

private:
    void AddMembers(std::span<const VoxelAttachmentNode> nodes, const std::string& name);
    void AddLinks(std::span<const VoxelAttachmentLink> links);
    void MapContacts();
    int PlaceOf(int nodeId) const;

    static bool FitsItsSignature(Member& member);
    void UpdateContacts(int member);
    void SetAlive(Contact& contact, bool isAlive);
};

} // namespace Cindrel
