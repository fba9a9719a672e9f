/*
 * Applies one blast of limited depth to several voxel objects as if they were a single grid. The
 * constructor measures the blast and sorts the members that are ready into sheets, one for each
 * lattice, without changing a cell. Execute then cuts the affected region out of each sheet, links
 * different sheets where their members touch, runs SurfaceDepthDamage over all of them and reports
 * which members changed. `sheets` and `drawn` run in parallel, and `places` leads from a member to
 * its entry in both, so they must grow together.
 */
#include "voxels/attachments/SeamDamage.h"

#include "engine/core/ProfileScope.h"
#include "engine/host/Application.h"
#include "engine/scene/Transform.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/damage/LocalDamage.h"

#include <algorithm>
#include <cmath>

namespace Cindrel
{

using namespace Engine;

namespace
{

constexpr float Tolerance = 0.001f; // in cells

bool IsNear(Vec3 a, Vec3 b)
{
    const Vec3 away = Abs(a - b);
    return away.x <= Tolerance && away.y <= Tolerance && away.z <= Tolerance;
}

Vec3 MiddleOf(IVec3 cell)
{
    return Vec3(cell) + Vec3(0.5f);
}

// Halves go to the even neighbour: 2.5 becomes 2, and 3.5 becomes 4.
IVec3 Nearest(Vec3 place)
{
    return {ToInt32(RoundHalfEven(place.x)), ToInt32(RoundHalfEven(place.y)), ToInt32(RoundHalfEven(place.z))};
}

/// How the cells of a grid lie among those of another one, if they do so exactly. What counts is the part around the
/// blast: far away a small turn becomes large.
std::optional<LatticeMap> FindPlace(const Matrix4& gridToOther, const LocalDamage::Region& part)
{
    LatticeMap place;
    IVec3 used(0);
    for (int axis = 0; axis < 3; axis++)
    {
        // Where one step along this axis leads in the other grid. It has to be whole: a step of
        // (0.5, 0, 0) is too far from any rounded one and is refused.
        const Vec3 column = gridToOther[axis].XYZ();
        place.Steps[axis] = Nearest(column);
        if (!IsNear(column, Vec3(place.Steps[axis]))) return {};
        used += Abs(place.Steps[axis]);
    }
    // Each axis of the other grid must be used exactly once. Quarter turns and mirror images pass,
    // whereas a grid with cells twice as large sums to (2, 2, 2).
    if (used != IVec3(1)) return {};
    const auto middleOf = [&](IVec3 cell) { return TransformPoint(gridToOther, MiddleOf(cell)); };
    // Middles are compared because a turn can swap a cell's corners. If cell 10 has its middle at
    // 13.5, it is cell 13 there, and the offset is 3. A cell 0 that is mirrored to a middle of
    // -0.5 becomes cell -1.
    place.Offset = Nearest(middleOf(part.Min) - Vec3(0.5f)) - place.FromGrid(part.Min);
    for (int corner = 0; corner < 8; corner++)
    {
        // The bits of `corner` choose the near or far end on each axis: 5 is far in x and z, near
        // in y. The deviation grows linearly, so it is largest at a corner and these eight cells
        // speak for the whole part.
        const IVec3 cell = part.Min + IVec3(corner & 1, corner >> 1 & 1, corner >> 2) * (part.Size - IVec3(1));
        if (!IsNear(middleOf(cell), MiddleOf(place.FromGrid(cell)))) return {};
    }
    return place;
}

/// The face of a cell that points most clearly that way, or -1.
int FaceTowards(Vec3 direction)
{
    constexpr float ambiguity = 0.01f;
    const Vec3 size = Abs(direction);
    // On a tie x goes before y, and y before z.
    const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    const float second = std::max(size[(axis + 1) % 3], size[(axis + 2) % 3]);
    // The longest component must lead by more than a hundredth of itself: (1, 0.98, 0) has a face,
    // (1, 0.995, 0) has none. Written as a negation, it also refuses a zero direction and NaN.
    if (!(size[axis] - second > ambiguity * size[axis])) return -1;
    // Faces are numbered in pairs, negative side first: -y is 2, and +z is 5.
    return 2 * axis + (direction[axis] > 0);
}

} // namespace

// Leaves `places` at -1 for members that aren't ready, lie too far away or face a blast without
// effect; FindReached and Execute then pass over them.
SeamDamage::SeamDamage(const Structure& structure, const VoxelDamageRequest& request)
    : structure(structure), request(request), places(structure.Members.size(), {-1, -1})
{
    const ProfileScope scope("Cindrel.Destruction.GraphMappingRaster");
    std::vector<int> ready;
    for (int i = 0; i < static_cast<int>(structure.Members.size()); i++)
        if (structure.Members[i].Stands && structure.Members[i].Object->IsReadyForDamageMutation()) ready.push_back(i);
    if (ready.empty()) return;
    // The first member that is ready sets the unit for radius, reach and depth.
    cellSize = LocalDamage::CellSize(ContainerOf(ready.front()));
    radius = std::ceil(LocalDamage::InCells(request.Shape.Radius, cellSize));
    const float rings = std::ceil(LocalDamage::InCells(request.ColorFill.Distance, cellSize));
    // A radius of 3.2 cells counts as 4, and a colour distance of 1.5 as 2 rings. With depth the
    // reach is 6; without it one ring fewer is added, which gives 5, but never less than the
    // radius.
    reach = radius + (request.Shape.PenetrationDepth > 0 ? rings : std::max(0.f, rings - 1));
    if (!HasEffect()) return;
    for (const int member : ready)
        AddToSheet(member);
}

bool SeamDamage::HasEffect() const
{
    const float depth = request.Shape.PenetrationDepth;
    // The negated comparison also refuses a cell size that is NaN.
    if (!IsFinite(request.Shape.WorldCenter) || !std::isfinite(reach) || !(cellSize > 0)) return false;
    // A depth of zero can still recolour; a negative one or NaN does nothing.
    return depth > 0 || (depth == 0 && HasFill(request.ColorFill.Color, request.ColorFill.Distance));
}

VoxelsContainer& SeamDamage::ContainerOf(int member) const
{
    return *structure.Members[member].Object->VoxelsContainer();
}

// ---- Sheets

void SeamDamage::AddToSheet(int member)
{
    VoxelsContainer& container = ContainerOf(member);
    const float size = LocalDamage::CellSize(container), border = 1;
    const Vec3 center = LocalDamage::InCells(request.Shape.WorldCenter, container);
    // The reach is converted to this member's own cells: 6 and a border of 1 become 14 where its
    // cells are half as large.
    const auto part =
        LocalDamage::RegionAround(center, (reach + border) * cellSize / size, IVec3(0), container.Data.Size());
    if (part.CellCount() == 0) return;

    const Matrix4& cellsToWorld = container.GetTransform().LocalToWorld();
    std::optional<LatticeMap> place;
    std::size_t at = 0;
    // `at` is raised once more before the loop sees that a place was found, hence the step back
    // below. Without a match it equals the old number of sheets, which is the index of the new
    // one.
    for (; at < sheets.size() && !place; at++)
        place = FindPlace(sheets[at].WorldToCells * cellsToWorld, part);
    if (place)
        at--;
    else
    {
        // The first member's own cells become the sheet's coordinates, so its map is the default
        // one.
        sheets.push_back({.WorldToCells = container.GetTransform().WorldToLocal(), .Min = IVec3(0), .End = IVec3(0)});
        const float relative = size / cellSize;
        // Sizes that differ by no more than the tolerance count as equal, so that rounding in the
        // transforms doesn't scale the blast.
        drawn.push_back({.CellSize = std::abs(relative - 1) <= Tolerance ? 1 : relative, .LocalCenter = center});
        place.emplace();
    }
    Sheet& sheet = sheets[at];
    // A turned or mirrored member can have its corners swapped, so both are sorted. Mirrored in x,
    // cells 0 to 3 may land on 0 to -3, which gives Min -3 and End 1, as End lies one past the
    // last cell.
    const IVec3 corner = place->FromGrid(IVec3(0)), opposite = place->FromGrid(container.Data.Size() - IVec3(1));
    sheet.Min = Min(sheet.Min, Min(corner, opposite));
    sheet.End = Max(sheet.End, Max(corner, opposite) + IVec3(1));
    places[member] = {static_cast<int>(at), static_cast<int>(sheet.Members.size())};
    sheet.Members.push_back(member);
    drawn[at].Members.push_back({.Place = *place});
}

std::vector<int> SeamDamage::FindReached() const
{
    std::vector<int> reached;
    for (int i = 0; i < static_cast<int>(places.size()); i++)
        if (places[i].first >= 0) reached.push_back(i);
    return reached;
}

/// The part of a sheet where something can change.
void SeamDamage::CutOut(DamageSheet& result, const Sheet& sheet) const
{
    // Extents are in cells of the first ready member, and are divided by the relative cell size to
    // fit this sheet. The result is clipped to the box of its members.
    const auto around = [&](float extent) {
        return LocalDamage::RegionAround(result.LocalCenter, extent / result.CellSize, sheet.Min,
                                         sheet.End - sheet.Min);
    };
    const auto damaged = around(radius), painted = around(reach);
    result.DamageRoiMin = damaged.Min;
    result.DamageRoiSize = damaged.Size;
    result.RoiMin = painted.Min;
    result.RoiSize = painted.Size;
    for (std::size_t i = 0; i < sheet.Members.size(); i++)
    {
        const DestructibleVoxels& object = *structure.Members[sheet.Members[i]].Object;
        VoxelsContainer& container = *object.VoxelsContainer();
        // Must come before the grid is copied: it may give the container another grid, and it
        // waits for jobs that still read.
        container.CompleteVoxelDataReadDependencies();
        result.Members[i].Voxels = container.Data;
        result.Members[i].Result = object.RemovedVoxels();
        result.Members[i].SupportMask = object.DamageSupportMask();
    }
}

// ---- Between sheets

void SeamDamage::FindContacts()
{
    if (sheets.empty()) return;
    // Within one sheet touching cells are neighbours already. Two members without a sheet both
    // have -1 and are skipped as well.
    for (const Structure::Link& link : structure.Links)
        if (link.AliveCount > 0 && places[link.A].first != places[link.B].first) FindContactsOf(link);
}

void SeamDamage::FindContactsOf(const Structure::Link& link)
{
    const auto toSheet = [&](int member, IVec3 cell) {
        const auto [sheet, place] = places[member];
        return sheet < 0 ? cell : drawn[sheet].Members[place].Place.FromGrid(cell);
    };
    const auto isInReach = [&](int member, IVec3 cell) {
        if (places[member].first < 0) return false;
        const DamageSheet& sheet = drawn[places[member].first];
        const IVec3 at = cell - sheet.RoiMin;
        // Inside means that neither difference is negative on any axis. With a start of 2 and a
        // size of 3, cell 4 leaves 0 and passes, while cell 5 leaves -1.
        return Min(at, IVec3(0)) == IVec3(0) && Min(sheet.RoiSize - IVec3(1) - at, IVec3(0)) == IVec3(0);
    };
    const auto cellOf = [&](int member, int contactCell) {
        const int index = structure.Members[member].ContactCells[contactCell];
        const VoxelGrid& grid = ContainerOf(member).Data;
        // x runs fastest, then y. In a grid of 4 by 3 cells per layer, index 17 is x 1, y 1, z 1.
        return IVec3(index % grid.SizeX, index / grid.SizeX % grid.SizeY, index / grid.SizeX / grid.SizeY);
    };
    const Matrix4 &aToWorld = ContainerOf(link.A).GetTransform().LocalToWorld(),
                  &bToWorld = ContainerOf(link.B).GetTransform().LocalToWorld();
    // An end out of reach stays empty. Otherwise its face is expressed in the axes of its own
    // sheet, which may be turned against the other one.
    const auto endOf = [&](int member, IVec3 cell, Vec3 direction) -> DamageSheetContact::End {
        if (!isInReach(member, cell)) return {};
        const int sheet = places[member].first;
        return {sheet, cell, FaceTowards(TransformDirection(sheets[sheet].WorldToCells, direction))};
    };
    for (int i = link.FirstContact; i < link.FirstContact + link.ContactCount; i++)
    {
        const Structure::Contact& contact = structure.Contacts[i];
        if (!contact.IsAlive) continue;
        const IVec3 a = cellOf(link.A, contact.CellA), b = cellOf(link.B, contact.CellB);
        const IVec3 aInSheet = toSheet(link.A, a), bInSheet = toSheet(link.B, b);
        // One end in reach is enough for the contact to be kept.
        if (!isInReach(link.A, aInSheet) && !isInReach(link.B, bInSheet)) continue;
        const Vec3 direction = TransformPoint(bToWorld, MiddleOf(b)) - TransformPoint(aToWorld, MiddleOf(a));
        contacts.push_back({endOf(link.A, aInSheet, direction), endOf(link.B, bInSheet, -direction)});
    }
}

// ---- The damage

std::vector<SeamDamage::Change> SeamDamage::Execute()
{
    // Comes before FindContacts, which tests cells against the regions set here.
    for (std::size_t i = 0; i < sheets.size(); i++)
        CutOut(drawn[i], sheets[i]);
    FindContacts();
    std::vector<Change> changes;
    // The lengths are noted before the damage, since removed cells are appended to the same lists.
    for (const int member : FindReached())
        changes.push_back({member, structure.Members[member].Object->RemovedVoxels().Length(), {}});
    {
        const ProfileScope scope("Cindrel.Destruction.GraphBfsSelect");
        SurfaceDepthDamage{.Radius = ToInt32(radius),
                           .PenetrationDepth = LocalDamage::InCells(request.Shape.PenetrationDepth, cellSize),
                           .FillDistance = LocalDamage::InCells(request.ColorFill.Distance, cellSize),
                           .FillColor = request.ColorFill.Color,
                           .ApplyColorFill = HasFill(request.ColorFill.Color, request.ColorFill.Distance),
                           .Sheets = drawn,
                           .Contacts = contacts}
            .Execute(Application::Current().Shared<SurfaceDepthDamage::Scratch>()); // one runs at a time
    }
    for (Change& change : changes)
        change.Recolored = drawn[places[change.Member].first].Members[places[change.Member].second].Recolored;
    // Members in reach whose cells were neither removed nor recoloured are left out.
    std::erase_if(changes, [&](const Change& change) {
        return structure.Members[change.Member].Object->RemovedVoxels().Length() == change.Start &&
               !change.Recolored.IsValid();
    });
    return changes;
}

} // namespace Cindrel
