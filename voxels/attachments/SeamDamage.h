#pragma once

#include "engine/core/Math.h"
#include "voxels/attachments/Structure.h"
#include "voxels/damage/DamageKernels.h"

#include <optional>
#include <vector>

namespace Cindrel
{

struct VoxelDamageRequest;
class VoxelsContainer;

/// Damage of limited depth to all members of a structure in reach, as if they were one object. Those whose cells lie in
/// one lattice are drawn into one sheet; others hang together where they touch. Depth counts in cells of the
/// structure's first member.
class SeamDamage
{
public:
    SeamDamage(const Structure& structure, const VoxelDamageRequest& request);

    struct Change
    {
        int Member;
        int Start; // of what was added to its list of removed cells
        DamageMutationBounds Recolored;
    };

    /// Changes the cells at once, and tells nobody.
    std::vector<Change> Execute();

    /// The members that damage can reach, in their order.
    std::vector<int> FindReached() const;

private:
    struct Sheet
    {
        Engine::Matrix4 WorldToCells;
        std::vector<int> Members;
        Engine::IVec3 Min, End; // of all members
    };

    bool HasEffect() const;
    void AddToSheet(int member);
    void CutOut(DamageSheet& drawn, const Sheet& sheet) const;
    void FindContacts();
    void FindContactsOf(const Structure::Link& link);
    VoxelsContainer& ContainerOf(int member) const;

    const Structure& structure;
    const VoxelDamageRequest& request;
    float cellSize = 0;          // of the first member, in world units
    float radius = 0, reach = 0; // in its cells; with the colour around
    std::vector<Sheet> sheets;
    std::vector<DamageSheet> drawn;          // the same
    std::vector<std::pair<int, int>> places; // of each member: its sheet, and the place there; -1 without
    std::vector<DamageSheetContact> contacts;
};

} // namespace Cindrel
