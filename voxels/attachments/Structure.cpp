/*
 * Builds the contact graph between the members of a structure and keeps it in step with their
 * voxel grids. Construction has a fixed order: members are sorted by node id, links then name them
 * by place, and last the contacts are turned from grid cells into places in the members' lists of
 * contact cells. After that the three lists must keep their order, since they point at one another
 * by index. Refresh notices a replaced grid by its version and buffer id, while cells emptied in
 * place are reported through KillContacts. Either way SetAlive keeps the link's count.
 */
#include "voxels/attachments/Structure.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/ProfileScope.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/attachments/VoxelAttachmentGraph.h"

#include <algorithm>
#include <fmt/format.h>

namespace Cindrel
{

using namespace Engine;

namespace
{

[[noreturn]] void ThrowBadNode()
{
    throw InvalidOperationError(
        "Every attachment node requires a positive stable ID and a DestructibleVoxels reference.");
}

} // namespace

// ---- From authored data

Structure::Structure(const VoxelAttachmentGraph& graph) : Structure(graph.Nodes(), graph.Links(), graph.Name())
{
    // The other constructor lets nodes without an object pass, as tools have none. An authored
    // graph must name one for each node.
    const auto isEmpty = [](const Member& member) { return member.Object.IsEmpty(); };
    if (std::ranges::any_of(Members, isEmpty)) ThrowBadNode();
}

Structure::Structure(std::span<const VoxelAttachmentNode> nodes, std::span<const VoxelAttachmentLink> links,
                     const std::string& name)
{
    const ProfileScope scope("Cindrel.Attachments.InitializeRuntime");
    AddMembers(nodes, name);
    AddLinks(links);
    MapContacts();
}

void Structure::AddMembers(std::span<const VoxelAttachmentNode> nodes, const std::string& name)
{
    for (const VoxelAttachmentNode& node : nodes)
    {
        if (node.Id() < 1) ThrowBadNode();
        Members.push_back({.Node = node, .Object = node.Destructible()});
    }
    if (Members.empty()) throw InvalidOperationError(name + " does not contain attachment nodes.");
    // Puts duplicate ids side by side for the check below and lets PlaceOf use a binary search.
    std::ranges::stable_sort(Members, {}, [](const Member& member) { return member.Node.Id(); });
    for (std::size_t i = 0; i < Members.size(); i++)
    {
        if (i > 0 && Members[i].Node.Id() == Members[i - 1].Node.Id())
            throw InvalidOperationError(fmt::format("Duplicate attachment node ID {0}.", Members[i].Node.Id()));
        // Empty references don't count as the same object, or a tool could link no more than one
        // node.
        const auto isSame = [&](const Member& other) { return other.Object && other.Object == Members[i].Object; };
        if (std::any_of(Members.begin(), Members.begin() + static_cast<std::ptrdiff_t>(i), isSame))
            throw InvalidOperationError(Members[i].Object->Name() + " occurs more than once in " + name + ".");
    }
}

// Needs the order AddMembers leaves. With ids 2, 5 and 9, a search for 6 lands on 9, which
// differs, so the result is -1.
int Structure::PlaceOf(int nodeId) const
{
    const auto id = [](const Member& member) { return member.Node.Id(); };
    const auto found = std::ranges::lower_bound(Members, nodeId, {}, id);
    return found != Members.end() && id(*found) == nodeId ? static_cast<int>(found - Members.begin()) : -1;
}

void Structure::AddLinks(std::span<const VoxelAttachmentLink> links)
{
    std::vector<const VoxelAttachmentLink*> sorted;
    for (const VoxelAttachmentLink& link : links)
        sorted.push_back(&link);
    std::ranges::stable_sort(sorted, {}, &VoxelAttachmentLink::Id);
    // Starting from 0, one comparison catches ids below 1 as well as duplicates, which are
    // neighbours after the sort.
    for (int previousId = 0; const VoxelAttachmentLink* link : sorted)
    {
        const auto fail = [&](const char* sentence) {
            throw InvalidOperationError(fmt::format(fmt::runtime(sentence), link->Id()));
        };
        if (link->Id() <= previousId)
            throw InvalidOperationError("Every attachment link requires a unique positive stable ID.");
        previousId = link->Id();
        if (link->NodeAId() == link->NodeBId()) fail("Attachment link {0} cannot connect a node to itself.");
        const int a = PlaceOf(link->NodeAId()), b = PlaceOf(link->NodeBId());
        if (a < 0 || b < 0) fail("Attachment link {0} references a missing node.");
        if (!link->HasBakeData() || link->ContactCount() == 0) fail("Attachment link {0} has no baked contact patch.");
        if (link->BakedNodeA() != Members[a].Node.BakedSignature() ||
            link->BakedNodeB() != Members[b].Node.BakedSignature())
            fail("Attachment link {0} endpoint topology changed. Re-bake the graph.");
        if (static_cast<int>(link->Requirements()) > 3) fail("Attachment link {0} contains unknown requirements.");

        // Numbers cells along x, then y, then z: in a grid of 4 x 3 x 2, cell (1, 2, 1) becomes 1
        // + 4 * (2 + 3 * 1) = 21. Without the range check, a cell outside could take the number of
        // another one.
        const auto flatten = [&](IVec3 cell, const Member& member) {
            const IVec3 size = member.Node.BakedSignature().Dimensions();
            if (Min(cell, IVec3(0)) != IVec3(0) || Max(cell, size - IVec3(1)) != size - IVec3(1))
                throw InvalidOperationError(fmt::format("Attachment link {0} contains an out-of-range contact for {1}.",
                                                        link->Id(),
                                                        member.Object ? member.Object->Name() : "a member"));
            return cell.x + size.x * (cell.y + size.y * cell.z);
        };
        // Taken before the contacts are added: those of a link lie in one run from `first` on, and
        // later walks over a link rely on that.
        const int index = static_cast<int>(Links.size()), first = static_cast<int>(Contacts.size());
        Links.push_back({a, b, first, link->ContactCount(), link->Requirements()});
        for (const auto& [cellA, cellB] : link->Contacts())
            Contacts.push_back({index, flatten(cellA, Members[a]), flatten(cellB, Members[b])});
    }
}

/// From cells to the contacts that use them. So far the contacts name cells by their places in the grids.
void Structure::MapContacts()
{
    struct Use
    {
        int Cell, Contact;
        bool IsA;
    };

    // Say contacts 0, 1 and 2 use cells 7, 3 and 7 of a member. Sorted by cell, its ContactCells
    // become {3, 7}, its Contacts {1, 0, 2} and its First {0, 1, 3}. Contacts 0 and 2 then name
    // their cell as place 1 instead of 7. The last entry of First closes the range of the last
    // cell.
    std::vector<std::vector<Use>> uses(Members.size());
    for (int i = 0; i < static_cast<int>(Contacts.size()); i++)
    {
        const Link& link = Links[Contacts[i].Link];
        uses[link.A].push_back({Contacts[i].CellA, i, true});
        uses[link.B].push_back({Contacts[i].CellB, i, false});
    }
    for (std::size_t i = 0; i < Members.size(); i++)
    {
        std::ranges::stable_sort(uses[i], {}, &Use::Cell);
        std::vector<int> cells;
        for (const auto& [cell, contact, isA] : uses[i])
        {
            if (cells.empty() || cells.back() != cell)
            {
                cells.push_back(cell);
                Members[i].First.push_back(static_cast<int>(Members[i].Contacts.size()));
            }
            Members[i].Contacts.push_back(contact);
            (isA ? Contacts[contact].CellA : Contacts[contact].CellB) = static_cast<int>(cells.size()) - 1;
        }
        Members[i].First.push_back(static_cast<int>(Members[i].Contacts.size()));
        // Starts as not solid, so no contact lives before Refresh or AssumeWhole has run.
        Members[i].IsSolid.resize(cells.size());
        Members[i].ContactCells = NativeArray<int>(std::span<const int>(cells));
    }
}

// ---- In step with the grids

int Structure::Find(const DestructibleVoxels* object) const
{
    // Members without an object hold null too, so a null argument has to be turned away
    // separately.
    const auto found = std::ranges::find(Members, object, [](const Member& member) { return member.Object.Get(); });
    return object && found != Members.end() ? static_cast<int>(found - Members.begin()) : -1;
}

void Structure::Refresh()
{
    std::vector<int> changed;
    for (int i = 0; i < static_cast<int>(Members.size()); i++)
    {
        Member& member = Members[i];
        const DestructibleVoxels* const object = member.Object.Get();
        const bool isThere = object && !object->IsGone() && !object->IsWholeContainerDetached();
        const VoxelsContainer* const container = isThere ? object->VoxelsContainer() : nullptr;
        const bool hasCells = container && container->Data.IsCreated();
        // Zero stands for "no grid" and is also what a new member has seen. One that was never
        // there therefore counts as unchanged and stays down, while one that loses its grid is
        // noticed once.
        const std::uint64_t version = hasCells ? container->DataReplacementVersion() : 0;
        const std::uint64_t buffer = hasCells ? container->Data.NativeArray.BufferId() : 0;
        if (version == member.SeenVersion && buffer == member.SeenBuffer) continue;
        member.SeenVersion = version;
        member.SeenBuffer = buffer;
        member.Stands = hasCells && FitsItsSignature(member);
        // Island labels belong to the cells they were made from, so a new grid outdates them even
        // if its contact cells look the same.
        member.IslandsAreStale = true;
        for (int k = 0; k < member.ContactCells.Length(); k++)
            member.IsSolid[k] = member.Stands && container->Data.NativeArray[member.ContactCells[k]] != 0;
        changed.push_back(i);
    }
    // A contact depends on both ends, so this waits until the solid flags of all changed members
    // are up to date.
    for (const int member : changed)
        UpdateContacts(member);
}

bool Structure::FitsItsSignature(Member& member)
{
    const VoxelsContainer& container = *member.Object->VoxelsContainer();
    const VoxelAttachmentNodeSignature& signature = member.Node.BakedSignature();
    const char* misfit = nullptr;
    if (!signature.Matches(container.Asset()))
        misfit = " no longer matches its baked attachment-node signature. Re-bake the graph.";
    else if (container.Data.Size() != signature.Dimensions())
        misfit = " voxel dimensions no longer match its baked attachment data.";
    // The flag is raised with the first misfit and not lowered here, so a member is reported once
    // however often its grid changes.
    if (misfit && !std::exchange(member.IsMisfitReported, true))
        Log::Error(member.Object->Name() + misfit, member.Object.Get());
    return !misfit;
}

void Structure::UpdateContacts(int member)
{
    for (const int index : Members[member].Contacts)
    {
        Contact& contact = Contacts[index];
        const Link& link = Links[contact.Link];
        // Stands needn't be asked: Refresh and TakeAway clear IsSolid for a member that doesn't
        // stand.
        SetAlive(contact, Members[link.A].IsSolid[contact.CellA] && Members[link.B].IsSolid[contact.CellB]);
    }
}

void Structure::SetAlive(Contact& contact, bool isAlive)
{
    // The difference is 1, 0 or -1, so setting the same state twice is harmless. A contact that
    // loses both its cells is subtracted once.
    Links[contact.Link].AliveCount += isAlive - contact.IsAlive;
    contact.IsAlive = isAlive;
}

void Structure::AssumeWhole()
{
    // The seen numbers stay at zero, so a later Refresh finds nothing new in members without an
    // object and leaves them standing.
    for (Member& member : Members)
    {
        member.Stands = true;
        std::ranges::fill(member.IsSolid, true);
    }
    for (int i = 0; i < static_cast<int>(Members.size()); i++)
        UpdateContacts(i);
}

void Structure::MakeWritable()
{
    Refresh();
    for (Member& member : Members)
    {
        if (!member.Stands) continue;
        VoxelsContainer& container = *member.Object->VoxelsContainer();
        container.EnsureExclusiveData();
        // A private copy may come with another buffer id. Noting it here keeps the next Refresh
        // from taking it for a foreign change and marking the islands stale.
        member.SeenBuffer = container.Data.NativeArray.BufferId(); // the same cells
    }
}

void Structure::KillContacts(int member, RemovedVoxelBuffer removed)
{
    Member& owner = Members[member];
    const std::span<const int> cells = owner.ContactCells;
    if (cells.empty()) return;
    const IVec3 size = owner.Node.BakedSignature().Dimensions();
    for (const RemovedVoxel& voxel : removed)
    {
        const int cell = voxel.X + size.x * (voxel.Y + size.y * voxel.Z);
        // Most of a hole has no contacts, so cells missing from the ascending list are skipped.
        // The flag is cleared along with the contacts, or a later UpdateContacts from the other
        // end would revive them.
        const auto found = std::ranges::lower_bound(cells, cell);
        if (found == cells.end() || *found != cell) continue;
        const auto place = found - cells.begin();
        owner.IsSolid[place] = false;
        for (int i = owner.First[place]; i < owner.First[place + 1]; i++)
            SetAlive(Contacts[owner.Contacts[i]], false);
    }
}

void Structure::TakeAway(int member)
{
    Member& fallen = Members[member];
    fallen.Stands = false;
    // Back to "no grid": while the member is gone Refresh sees no change, and a grid that returns
    // is read afresh.
    fallen.SeenVersion = fallen.SeenBuffer = 0;
    std::ranges::fill(fallen.IsSolid, false);
    UpdateContacts(member);
}

} // namespace Cindrel
