/*
 * Carries one batch of damage through a structure: it digs holes, finds what has lost its support
 * and lets that fall as pieces or as whole members. MakeWritable comes before the digging, because
 * it gives the members their own cells and notes how many contacts each link had. Damage then
 * kills contacts and marks islands stale, and Collapse labels those again, solves support for all
 * members together and commits the result. Whole members are merely prepared there; ValidateDetach
 * and CommitDetach finish them. Observers and awaited work can change members, hence the repeated
 * Refresh and checks of Stands.
 */
#include "voxels/attachments/StructureDamage.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/ProfileScope.h"
#include "engine/scene/Transform.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/attachments/SeamDamage.h"
#include "voxels/attachments/StructureSupport.h"
#include "voxels/damage/LocalDamage.h"
#include "voxels/support/WholeDetach.h"

#include <algorithm>

namespace Cindrel
{

using namespace Engine;

StructureDamage::StructureDamage(std::shared_ptr<Structure> structure,
                                 std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks,
                                 std::shared_ptr<VoxelDestructionEffectDefinition> wholeEffect)
    : structure(std::move(structure)), observerCallbacks(std::move(observerCallbacks)),
      wholeEffect(std::move(wholeEffect))
{
    // Members start out as not standing, so without this look the two questions below would be
    // answered with no for a new structure.
    this->structure->Refresh();
}

bool StructureDamage::CollapsesHangingParts() const
{
    return std::ranges::any_of(
        structure->Members, [](const Member& member) { return member.Stands && member.Object->CollapseHangingParts; });
}

bool StructureDamage::HasSupportDestructionRestrictions() const
{
    return std::ranges::any_of(structure->Members, [](const Member& member) {
        return member.Stands && member.Object->HasSupportDestructionRestrictions();
    });
}

// ---- Before

void StructureDamage::MakeWritable()
{
    structure->MakeWritable();
    // FindPivot compares against this to tell links broken by the batch from those that were
    // already dead.
    for (Structure::Link& link : structure->Links)
        link.AliveAtStart = link.AliveCount;
}

/// Of all members together: their islands hold each other.
Task<> StructureDamage::CaptureSupport()
{
    const bool collapses = CollapsesHangingParts();
    std::vector<Task<>> captures;
    for (int i = 0; i < static_cast<int>(structure->Members.size()); i++)
    {
        Member& member = structure->Members[i];
        // One collapsing member is enough to capture all that stand, even those that don't
        // collapse themselves, because they may hold it or hang from it.
        if (!member.Stands || !(collapses || member.Object->HasSupportDestructionRestrictions())) continue;
        VoxelCollapseRuntime& runtime = member.Object->CollapseRuntime();
        if (runtime.IsSnapshotValid()) continue;
        member.IslandsAreStale = true;
        // Remembered so that ForgetCapture drops just the snapshots made here, not those that were
        // valid before.
        captured.push_back(i);
        const VoxelSupport support{member.Object->SupportFaces(), member.Object->SupportBoxes(), {}};
        captures.push_back(Settle(runtime.CaptureIfNeeded(support, Lifetime())));
    }
    co_await WhenAll(std::move(captures));
    // Grids may have been replaced during the wait.
    structure->Refresh();
}

void StructureDamage::ForgetCapture()
{
    for (const int i : captured)
    {
        Member& member = structure->Members[i];
        // Members with restrictions keep their snapshot. For the others the labels go with it, so
        // LabelIslands captures them again before it labels.
        if (!member.Stands || member.Object->HasSupportDestructionRestrictions()) continue;
        member.Object->CollapseRuntime().Invalidate();
        member.IslandsAreStale = true;
    }
}

// ---- Holes

DestructibleVoxels* StructureDamage::FindOtherTarget(const VoxelDamageRequest& request)
{
    // Limited penetration is worked out over the whole structure, so another ready member can
    // stand in for the target. Other damage concerns the target alone.
    if (!request.Shape.HasLimitedPenetration) return nullptr;
    structure->Refresh();
    const auto isReady = [](const Member& member) {
        return member.Stands && member.Object->IsReadyForDamageMutation();
    };
    const auto found = std::ranges::find_if(structure->Members, isReady);
    return found == structure->Members.end() ? nullptr : found->Object.Get();
}

std::vector<VoxelsContainer*> StructureDamage::FindReached(DestructibleVoxels& target,
                                                           const VoxelDamageRequest& request)
{
    if (!request.Shape.HasLimitedPenetration) return {target.VoxelsContainer()};
    std::vector<VoxelsContainer*> reached;
    for (const int member : SeamDamage(*structure, request).FindReached())
        reached.push_back(structure->Members[member].Object->VoxelsContainer());
    return reached;
}

std::vector<StructureDamage::Removal> StructureDamage::Dig(DestructibleVoxels& target,
                                                           const VoxelDamageRequest& request) const
{
    std::vector<Removal> removals;
    const int own = structure->Find(&target);
    // Without limited penetration, or when the target no longer stands, the damage stays within
    // the target and doesn't cross seams.
    if (!request.Shape.HasLimitedPenetration || !structure->Members.at(own).Stands)
    {
        removals.push_back(DigBall(own, request));
        return removals;
    }
    SeamDamage damage(*structure, request);
    // Surface damage is carried out by SeamDamage across the members as one. Otherwise it just
    // names the members reached, and each is dug separately.
    if (LocalDamage::TakesSurface(request.Shape))
        for (const auto& [member, start, recolored] : damage.Execute())
            removals.push_back({member, start, recolored});
    else
        for (const int member : damage.FindReached())
            removals.push_back(DigBall(member, request));
    return removals;
}

StructureDamage::Removal StructureDamage::DigBall(int member, const VoxelDamageRequest& request) const
{
    const DestructibleVoxels& object = *structure->Members[member].Object;
    // The list grows over the batch, so this hole is its tail: with 40 entries before and 55
    // after, it starts at 40 and has 15 cells.
    const int start = object.RemovedVoxels().Length();
    const DamageMutationBounds recolored =
        LocalDamage(*object.VoxelsContainer(), request).Execute(object.RemovedVoxels(), object.DamageSupportMask());
    return {member, start, recolored};
}

std::span<const OwnerMutation> StructureDamage::Damage(DestructibleVoxels& target, const VoxelDamageRequest& request)
{
    structure->Refresh();
    mutations.clear();
    std::vector<DamageMutationBounds> recolorings;
    for (const auto& [index, start, recolored] : Dig(target, request))
    {
        Member& member = structure->Members[index];
        const NativeList<RemovedVoxel>& removed = member.Object->RemovedVoxels();
        const OwnerMutation mutation{member.Object, {removed, start, removed.Length() - start}};
        // Recoloring alone still counts as a change, but it empties no cell and so leaves the
        // islands valid.
        if (mutation.Removed.Count == 0 && !recolored.IsValid()) continue;
        if (mutation.Removed.Count > 0) member.IslandsAreStale = true;
        structure->KillContacts(index, mutation.Removed.Cells());
        NoteChange(index);
        mutations.push_back(mutation);
        recolorings.push_back(recolored);
    }
    // Reports wait until the contacts of all members are settled, so observers see a consistent
    // structure. Since an observer may destroy a later owner, each is checked just before its
    // turn. Erasing comes last, as the two lists are matched by index until then.
    for (std::size_t i = 0; i < mutations.size(); i++)
        if (const DestructibleVoxels* owner = mutations[i].Owner.Get(); owner && !owner->IsGone())
            ReportRemovedVoxels(*owner->VoxelsContainer(), mutations[i].Removed.Cells(), *observerCallbacks,
                                recolorings[i]);
    std::erase_if(mutations, [](const OwnerMutation& mutation) { return !mutation.Owner || mutation.Owner->IsGone(); });
    return mutations;
}

// Keeps one entry per member in both lists, at the same place and in ascending order: 3 goes
// between 1 and 4 at place 1. The place is a number because inserting invalidates the iterator.
// The returned reference lasts until the next insertion.
ChangedObject& StructureDamage::NoteChange(int member)
{
    const auto at = std::ranges::lower_bound(changedMembers, member);
    const auto place = at - changedMembers.begin();
    if (at == changedMembers.end() || *at != member)
    {
        changedMembers.insert(at, member);
        changed.insert(changed.begin() + place, {structure->Members[member].Object, nullptr});
    }
    return changed[place];
}

std::span<const ChangedObject> StructureDamage::Changed() const
{
    return changed;
}

// ---- What falls

/// Of all members where they aren't known any more. Others may give a member another grid meanwhile.
Task<> StructureDamage::LabelIslands()
{
    constexpr int attempts = 3;
    const auto isStale = [](const Member& member) { return member.Stands && member.IslandsAreStale; };
    // Each round ends with a look for members changed during the waits, which are labelled again.
    // If any is still stale after three rounds, it gives up with an exception rather than solve
    // support on outdated islands.
    for (int attempt = 0; std::ranges::any_of(structure->Members, isStale); attempt++)
    {
        if (attempt == attempts)
            throw InvalidOperationError("An attachment graph member changed while its islands were being labeled.");
        co_await CaptureSupport();
        std::vector<Task<>> labellings;
        std::vector<int> labelled;
        for (int i = 0; i < static_cast<int>(structure->Members.size()); i++)
        {
            Member& member = structure->Members[i];
            if (!isStale(member)) continue;
            labellings.push_back(member.Object->CollapseRuntime().LabelIslands(Lifetime()));
            labelled.push_back(i);
        }
        for (const Task<>& labelling : labellings)
            co_await Settle(labelling);
        // Must come before Refresh, which marks members with a new grid as stale; the other way
        // round that mark would be lost. A labelling without a result leaves its member stale for
        // the next round.
        for (std::size_t i = 0; i < labelled.size(); i++)
            structure->Members[labelled[i]].IslandsAreStale = !Outcome(labellings[i]).HasValue();
        structure->Refresh();
    }
}

Task<std::span<const FallenPiece>> StructureDamage::Collapse()
{
    co_await LabelIslands();
    std::vector<MemberIslands> islands;
    for (const Member& member : structure->Members)
    {
        if (!member.Stands)
        {
            // An empty entry keeps the islands at the same index as their member.
            islands.emplace_back();
            continue;
        }
        const VoxelCollapseRuntime& runtime = member.Object->CollapseRuntime();
        const float percent =
            member.Object->CollapseHangingParts ? member.Object->RemainingVoxelsCollapseThresholdPercent() : 0;
        islands.push_back(
            {runtime.Islands(), runtime.ContactComponents(), runtime.CalculateRemainingVoxelThreshold(percent)});
    }
    const StructureSupport support(*structure, std::move(islands));
    const ProfileScope scope("Cindrel.Attachments.CommitCollapse");
    for (int i = 0; i < static_cast<int>(structure->Members.size()); i++)
        LetFall(i, support);
    co_return pieces;
}

void StructureDamage::LetFall(int index, const StructureSupport& support)
{
    const Member& member = structure->Members[index];
    // The verdict was reached before the first member fell. An observer may since have removed
    // this one or given it another grid, whose islands the verdict's numbers wouldn't fit.
    if (!member.Stands || member.IslandsAreStale || !member.Object->CollapseHangingParts) return;
    if (!member.Object->IsReadyForDamageMutation()) return;
    const NativeList<VoxelIslandMetadata>& islands = member.Object->CollapseRuntime().Islands();
    const NativeArray<std::uint8_t> kept(islands.Length());
    bool losesAny = false, keepsAny = false;
    for (int island = 0; island < islands.Length(); island++)
    {
        kept[island] = support.IsHeld(member, island);
        losesAny |= !kept[island];
        // A protected island with authored support stays although nothing holds it, so the member
        // can't fall whole. With islands {held, loose} pieces fall; with {loose, loose} and no
        // protection the whole member does.
        keepsAny |=
            kept[island] || (islands[island].HasAuthoredSupport() && member.Object->ProtectSupportFromCollapse());
    }
    if (!losesAny) return;
    if (keepsAny)
        LetPiecesFall(index, kept);
    else
        LetFallWhole(index, kept);
}

void StructureDamage::LetPiecesFall(int index, NativeArray<std::uint8_t> kept)
{
    Member& member = structure->Members[index];
    DestructibleVoxels& object = *member.Object;
    VoxelCollapseRuntime& runtime = object.CollapseRuntime();
    VoxelsContainer& container = *object.VoxelsContainer();
    // Jobs may still be reading the cells that are about to be emptied.
    container.CompleteVoxelDataReadDependencies();
    if (runtime.CommitSupportedComponents(std::move(kept), true, object.ProtectSupportFromCollapse()) == 0) return;
    member.IslandsAreStale = true;
    NoteChange(index);
    // The removed cells lie island after island: lengths 5 and 3 give the ranges 0 to 4 and 5 to
    // 7.
    int start = 0;
    for (const int length : runtime.IslandLengths())
    {
        pieces.push_back({object, {runtime.RemovedVoxels(), start, length}, object.HangingPartsEffect, {}, nullptr});
        start += length;
    }
    // Before the report, so that no observer finds a contact alive on an emptied cell.
    structure->KillContacts(index, runtime.RemovedVoxels());
    ReportRemovedVoxels(container, runtime.RemovedVoxels(), *observerCallbacks);
    structure->Refresh(); // somebody may have reacted
}

/// Its cells, mesh and colliders stay until all is shown.
void StructureDamage::LetFallWhole(int index, NativeArray<std::uint8_t> kept)
{
    Member& member = structure->Members[index];
    DestructibleVoxels& object = *member.Object;
    const auto effect = wholeEffect ? wholeEffect : object.HangingPartsEffect;
    const auto whole = std::make_shared<WholeDetach>(object);
    FallenPiece piece{object, {}, effect, FindPivot(index), whole};
    // Only an effect that can't take over the container as a whole gets a list of cells; otherwise
    // the piece has none.
    if (effect && !effect->SupportsWholeContainerStateTransfer())
    {
        VoxelCollapseRuntime& runtime = object.CollapseRuntime();
        const int count = runtime.CommitSupportedComponents(std::move(kept), false, false);
        piece.Cells = {runtime.RemovedVoxels(), 0, count};
    }
    member.IslandsAreStale = true; // should it stay after all
    // The contacts are left alone here and die in CommitDetach.
    NoteChange(index).Whole = whole;
    pieces.push_back(std::move(piece));
}

/// It tips over where it has lost its hold: the middle of the link that failed it, or else of one that broke.
std::optional<Vec3> StructureDamage::FindPivot(int index) const
{
    // The link that failed the member comes first. A member brought down by its threshold or by
    // lack of any anchor has none, so a link broken in this batch is tried, then any link of the
    // member. Once one is found, the remaining searches end at once.
    int found = structure->Members[index].FailedLink;
    const auto consider = [&](auto suits) {
        for (int i = 0; found < 0 && i < static_cast<int>(structure->Links.size()); i++)
            if (const Structure::Link& link = structure->Links[i]; (link.A == index || link.B == index) && suits(link))
                found = i;
    };
    consider([](const Structure::Link& link) { return link.AliveAtStart > 0 && link.AliveCount == 0; });
    consider([](const Structure::Link&) { return true; });
    if (found < 0) return {};

    const Structure::Link& link = structure->Links[found];
    // Averages the cell centres of one end, dead contacts included, since they still mark the
    // place. It undoes the numbering of AddLinks: 21 in a grid of 4 x 3 x 2 is cell (1, 2, 1) with
    // its centre at (1.5, 2.5, 1.5). AddLinks refuses links without contacts, so the count isn't
    // zero.
    const auto addUp = [&](int end, int Structure::Contact::* cell) {
        const Member& member = structure->Members[end];
        const IVec3 size = member.Node.BakedSignature().Dimensions();
        Vec3 sum(0);
        for (int i = link.FirstContact; i < link.FirstContact + link.ContactCount; i++)
        {
            const int flat = member.ContactCells[structure->Contacts[i].*cell];
            sum += Vec3(IVec3(flat % size.x, flat / size.x % size.y, flat / size.x / size.y)) + Vec3(0.5f);
        }
        const Vec3 middle = sum / static_cast<float>(link.ContactCount);
        return member.Object && !member.Object->IsGone()
                   ? std::optional(member.Object->VoxelsContainer()->GetTransform().ToWorldPoint(middle))
                   : std::nullopt;
    };
    const auto a = addUp(link.A, &Structure::Contact::CellA), b = addUp(link.B, &Structure::Contact::CellB);
    // If one end is gone, the other alone gives the point.
    return a && b ? std::optional((*a + *b) / 2) : a ? a : b;
}

// ---- After

void StructureDamage::ValidateDetach(const ChangedObject& object)
{
    // Whole is set by LetFallWhole and null for objects that lost just pieces or colour, so those
    // mustn't be passed here or to CommitDetach.
    object.Whole->Validate();
}

void StructureDamage::CommitDetach(const ChangedObject& object)
{
    // Its contacts die first, so nothing that Commit sets off can still find it holding others.
    structure->TakeAway(structure->Find(object.Owner.Get()));
    object.Whole->Commit();
}

void StructureDamage::ForgetRemovedVoxels()
{
    // An owner may have been destroyed since it was noted.
    for (const ChangedObject& object : changed)
        if (object.Owner) object.Owner->ForgetRemovedVoxels();
}

} // namespace Cindrel
