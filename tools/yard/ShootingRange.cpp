/*
 * Carries out the steps of a yard script on the voxel objects that the constructor gathers from
 * the yard. Do turns the verb of a step into one call, and hit, shoot, pierce and volley all end
 * in Hit, which starts the damage and returns without waiting for it. The report arrives later in
 * the coroutine Print, which also counts it in a number shared with PrintTimes, so that the
 * profile is printed only after answers have come. Settings such as debris and falls stay in force
 * for the steps that follow, so the order of steps matters.
 */
#include "tools/yard/ShootingRange.h"

#include "engine/async/Combine.h"
#include "engine/core/Clock.h"
#include "engine/core/Errors.h"
#include "engine/core/ProfileScope.h"
#include "engine/core/Random.h"
#include "engine/data/Assets.h"
#include "engine/physics/Physics.h"
#include "engine/render/Graphics.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/attachments/VoxelsAttachment.h"
#include "voxels/grid/Voxel.h"

#include <algorithm>
#include <cstdio>

using namespace Cindrel;
using namespace Engine;

namespace
{

/// Of the game's first shell.
constexpr float Strength = 20;

} // namespace

ShootingRange::ShootingRange(Yard& yard, std::filesystem::path pictures) : yard(yard), pictures(std::move(pictures))
{
    // A component that is already there keeps its other settings, but its effect for hanging parts
    // is replaced here, so each object begins with Pieces.
    for (const Ref<VoxelsContainer>& voxels : yard.Objects())
    {
        auto& object = voxels->Object().GetOrAdd<DestructibleVoxels>();
        object.HangingPartsEffect = pieces;
        objects.emplace_back(object);
    }
}

DestructibleVoxels& ShootingRange::Find(const std::string& name) const
{
    // The first match in the order of the yard wins. The name of a structure fits any of its
    // parts, so "recover Farmhouse" reaches the whole through whichever part comes first, while a
    // hit by that name lands on this one part.
    const auto found = std::ranges::find_if(objects, [&](const auto& object) {
        const auto& structure = object->AttachmentGraph();
        return object->Name() == name ||
               (structure && (structure->Name() == name || structure->Name() + "/" + object->Name() == name));
    });
    if (found == objects.end()) throw KeyNotFoundError("There is no voxel object \"" + name + "\" in the yard.");
    return **found;
}

// At most one condition holds for a verb, and an unknown verb does nothing here. A step that names
// an object throws through Find if the yard has none of that name.
void ShootingRange::Do(const Step& step)
{
    if (step.Verb == "picture") SavePicture(step.Name);
    if (step.Verb == "look") yard.Eye().SetPose(step.From, LookRotation(step.To - step.From));
    if (step.Verb == "hit") Hit(Find(step.Name), {step.To, {}, {}, Strength}, step.Shot);
    if (step.Verb == "shoot") Shoot(step.From, step.To - step.From, step.Shot);
    if (step.Verb == "pierce") Pierce(step.From, step.To - step.From, step.Shot);
    if (step.Verb == "volley") Volley(Find(step.Name), static_cast<int>(step.Value), step.Shot);
    // Value is the speed, whatever the distance between the two points: from 3,3,-2 to 3,3,9 with
    // 8 gives the velocity 0,0,8. Two equal points give a ball without a push.
    if (step.Verb == "roll") yard.ThrowBall(step.From, NormalizeOrZero(step.To - step.From) * step.Value);
    if (step.Verb == "recover") Recover(Find(step.Name));
    if (step.Verb == "collapse") Find(step.Name).CollapseHangingParts = step.Value > 0;
    if (step.Verb == "protect") ProtectSupport(Find(step.Name), step.Value > 0);
    if (step.Verb == "debris") ChooseDebris(step.Name);
    if (step.Verb == "falls") ChooseFalls(step.Name);
    if (step.Verb == "strip") AddToStrip(step.Name);
    if (step.Verb == "threshold") Find(step.Name).SetRemainingVoxelsCollapseThresholdPercent(step.Value);
}

ShootingRange::Effect ShootingRange::FindEffect(const std::string& name) const
{
    // Null stands for no effect at all, which differs from Pieces, the one instance that all
    // objects share.
    if (name == "None") return nullptr;
    if (name == "Pieces") return pieces;
    return Assets::Current().Load<VoxelDestructionEffectDefinition>("Debris/" + name);
}

void ShootingRange::ChooseFalls(const std::string& name)
{
    // Written into the objects at once, unlike debris, which Hit reads anew for each request.
    for (const Ref<DestructibleVoxels>& object : objects)
        object->HangingPartsEffect = FindEffect(name);
}

// ---- Hits

DestructibleVoxels* ShootingRange::Find(Vec3 from, Vec3 direction)
{
    const auto hit = Physics::Current().RayCast(from, direction);
    return hit ? hit->Collider->Get<DestructibleVoxels>() : nullptr;
}

void ShootingRange::Shoot(Vec3 from, Vec3 direction, const Shot& shot)
{
    // The first collider decides. If it has no DestructibleVoxels, the shot is lost, even when a
    // voxel object stands behind it.
    const auto hit = Physics::Current().RayCast(from, direction);
    DestructibleVoxels* const object = hit ? hit->Collider->Get<DestructibleVoxels>() : nullptr;
    if (object)
        Hit(*object, {hit->Point, hit->Normal, direction, Strength}, shot);
    else
        std::printf("A shot goes astray.\n");
}

void ShootingRange::Pierce(Vec3 from, Vec3 direction, const Shot& shot)
{
    std::vector<Engine::Hit> hits;
    // The length ends the line at the second point of the script, so what stands beyond it is
    // spared. From 8,6,10 to 8,6,30 it reaches 20.
    Physics::Current().RayCastAll(from, direction, Length(direction), {}, hits);
    // The type needs its namespace here, as the method Hit hides it within the class.
    for (const Engine::Hit& hit : hits)
        if (auto* const object = hit.Collider->Get<DestructibleVoxels>())
            Hit(*object, {hit.Point, hit.Normal, NormalizeOrZero(direction), Strength}, shot);
}

void ShootingRange::Hit(DestructibleVoxels& object, const DamageImpact& impact, const Shot& shot)
{
    // The shape is centred on the point of impact. The effect is the debris chosen at this moment,
    // so a later debris step leaves this hit as it was.
    const VoxelDamageRequest request{
        .Shape = shot.ShapeAt(impact.WorldPoint), .Impact = impact, .ColorFill = shot.Paint, .Effect = debris};
    // Print is static and gets the name and the counter by value, so a late answer doesn't need
    // this ShootingRange any more.
    Forget(Print(object.Name(), object.DamageAsync(request), answers), &object);
}

/// Evenly over the object's solid cells.
void ShootingRange::Volley(DestructibleVoxels& object, int count, const Shot& shot)
{
    const VoxelGrid grid = object.VoxelsContainer()->Data;
    Random& random = Random::Current();
    // Draws from the whole box and throws empty cells away without counting them, which gives each
    // solid cell the same chance. The loop ends only when as many solid cells as asked for were
    // drawn; one cell may come up twice.
    while (count > 0)
    {
        const IVec3 cell(random.Range(0, grid.SizeX), random.Range(0, grid.SizeY), random.Range(0, grid.SizeZ));
        if (IsEmpty(grid(cell.x, cell.y, cell.z))) continue;
        // The half leads from the corner of the cell to its middle: cell 3,0,7 becomes the local
        // point 3.5,0.5,7.5.
        const Vec3 place = object.VoxelsContainer()->GetTransform().ToWorldPoint(Vec3(cell) + Vec3(0.5f));
        Hit(object, {place, {}, {}, Strength}, shot);
        count--;
    }
}

Task<> ShootingRange::Print(std::string name, Task<VoxelDamageReport> report, std::shared_ptr<int> answers)
{
    // Indexed by the number of the status, so the order must follow that enumeration, and a new
    // status needs its text at the same place.
    constexpr const char* statuses[] = {"completed", "no voxels removed", "cancelled", "queue full",
                                        "not ready", "destroyed",         "failed"};
    // Read before the wait: a request begun in frame 120 and answered in frame 123 is seen after 3
    // frames.
    const std::int64_t asked = Clock::Current().Frame();
    const VoxelDamageReport found = co_await std::move(report);
    std::printf("%-10s request %lld, batch %lld: %s, %d cells hit, %d fallen, %d pieces%s, seen after %lld frames\n",
                name.c_str(), static_cast<long long>(found.RequestId), static_cast<long long>(found.BatchId),
                statuses[static_cast<int>(found.Status)], found.DirectRemovedVoxels, found.BatchCollapsedVoxels,
                found.SpawnedEffectObjects, found.EffectFailed ? ", an effect failed" : "",
                static_cast<long long>(Clock::Current().Frame() - asked));
    ++*answers;
}

void ShootingRange::PrintTimes()
{
    // Reads the count and sets it back in one go. Without an answer the profile isn't cleared
    // either, so the next line printed covers the time since the last one.
    if (std::exchange(*answers, 0) == 0) return;
    std::printf("    main thread:");
    // Average times count is the total in seconds, shown in milliseconds: 4 runs of 0.0005 s make
    // 2.00. Of the name only what follows the last dot is printed.
    for (const ProfileTimes& times : ReadProfile())
        if (times.Name.starts_with("Cindrel.Destruction.") || times.Name.starts_with("Cindrel.Collapse.") ||
            times.Name.starts_with("Cindrel.Attachments."))
            std::printf(" %s %.2f", times.Name.substr(times.Name.rfind('.') + 1).c_str(),
                        1e3 * times.Average * static_cast<double>(times.Count));
    std::printf(" ms\n");
    ClearProfile();
}

// ---- Everything else

void ShootingRange::Recover(DestructibleVoxels& object)
{
    const Ref<VoxelAttachmentGraph> structure = object.AttachmentGraph();
    std::printf("%s recovers.\n", structure ? structure->Name().c_str() : object.Name().c_str());
    if (structure)
        Forget(RecoverStructure(structure), &object);
    else
        object.Recover();
}

Task<> ShootingRange::RecoverStructure(Ref<VoxelAttachmentGraph> structure)
{
    std::vector<Task<>> recoveries;
    for (const VoxelAttachmentNode& part : structure->Nodes())
        if (part.Destructible()) recoveries.push_back(part.Destructible()->RecoverAsync());
    // The attachments below are asked only after the parts have recovered.
    co_await WhenAll(std::move(recoveries));
    std::vector<VoxelsAttachment*> things;
    // The structure may have gone during the wait, so it is tested again. Inactive things must be
    // found too, since the loop below is what switches them on again.
    if (structure) structure->Object().GetAllInChildren<VoxelsAttachment>(things, Inactive::Include);
    for (VoxelsAttachment* thing : things)
        thing->Object().SetActive(thing->TryRecover());
}

void ShootingRange::ProtectSupport(DestructibleVoxels& object, bool value)
{
    // The lambda takes itself by value, because the coroutine goes on after the temporary lambda
    // has ended.
    Forget(
        [](this auto, DestructibleVoxels& object, bool value) -> Task<> {
            co_await object.RecoverAsync();
            // The flags say what may be destroyed, so switching the protection on means None.
            object.SetDestroySupportVoxels(value ? VoxelSupportDestructionFlags::None
                                                 : VoxelSupportDestructionFlags::All);
        }(object, value),
        &object);
}

void ShootingRange::SavePicture(const std::string& name) const
{
    CaptureFrame().Save(pictures / name);
    std::printf("Picture %s\n", (pictures / name).c_str());
}

/// The moments go from left to right, the first three above the others.
void ShootingRange::AddToStrip(const std::string& name)
{
    // Five calls only collect; the sixth writes the file, under the name that it was given.
    strip.push_back(CaptureFrame());
    if (strip.size() < 6) return;
    // 0 1 2 3 4 5 becomes 3 4 5 0 1 2, so the early moments form the second row handed to Arrange.
    std::ranges::rotate(strip, strip.begin() + 3);
    Arrange(strip, 3).Save(pictures / name);
    std::printf("Strip %s\n", (pictures / name).c_str());
    strip.clear();
}
