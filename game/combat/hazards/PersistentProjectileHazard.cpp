/*
 * Runs one charge from its placing to its blast. Initialize gives it its load, and StickTo may
 * then fasten it to a collider. Each Tick follows the support, counts down the arming time, looks
 * for a trigger and burns the fuse; a shot, flames, the host's death or a lost cell can cut this
 * short. All these ways end in the system's Detonate, which calls Resolve here, and from then on
 * Tick does nothing.
 */
#include "game/combat/hazards/PersistentProjectileHazard.h"

#include "engine/core/Clock.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Transform.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/hazards/ProjectileHazardSystem.h"
#include "game/combat/hazards/ProjectileMineDeployment.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/attachments/VoxelsAttachment.h"

#include <cmath>

namespace KV
{

namespace
{

/// Where a collider really is. Transforms show a pose between two steps.
Pose PoseOf(const Collider& collider)
{
    const Transform& shown = collider.GetTransform();
    const Ref<RigidBody> body = collider.Body();
    if (!body) return {shown.Position(), shown.Rotation()};
    const Transform& shownBody = body->GetTransform();
    // This turn leads from the shown pose of the body to its simulated one, and the collider's
    // offset is carried over with it. With no turn, a body shown at x = 4 but simulated at 5 puts
    // a collider shown at 6 really at 7.
    const Quaternion turn = body->Rotation() * Inverse(shownBody.Rotation());
    return {body->Position() + turn * (shown.Position() - shownBody.Position()), turn * shown.Rotation()};
}

} // namespace

void PersistentProjectileHazard::Initialize(ProjectileHazardSystem& owner, Charge load)
{
    system = owner;
    charge = std::move(load);
    armingTime = charge.Settings.ArmingDelay;
    // Lets ReceiveProjectileImpact recognise the shot that has just placed this charge.
    placementFrame = Clock::Current().Frame();
    start = Position();
}

Vec3 PersistentProjectileHazard::Position() const
{
    return Get<RigidBody>()->Position();
}

ProjectileMineDeployment* PersistentProjectileHazard::Deployment() const
{
    return Get<ProjectileMineDeployment>();
}

bool PersistentProjectileHazard::IsSettled() const
{
    const ProjectileMineDeployment* deployment = Deployment();
    // What has no deployment counts as settled from the start.
    return !deployment || deployment->IsDeployed();
}

// ---- What it sticks to

void PersistentProjectileHazard::StickTo(Collider& collider, Vec3 normal, float threshold)
{
    isSticky = true;
    support = collider;
    movementThreshold = threshold;
    const Pose there = PoseOf(collider);
    const Quaternion turn = Inverse(there.Rotation);
    // The pose as seen from the support, which FollowSupport turns back into a world pose in each
    // step.
    place = {turn * (Position() - there.Position), turn * Get<RigidBody>()->Rotation()};
    Get<RigidBody>()->SetKinematic(true);

    host = collider.Object().GetInParents<GameEntityScope>();
    // On another charge, it takes over that one's host, so a whole stack goes off when the entity
    // below dies.
    if (const auto* other = collider.Object().GetInParents<PersistentProjectileHazard>()) host = other->host;
    if (auto* health = TryResolve<EntityHealth>(host))
        hostLife = health->IsAlive().Subscribe([this](bool isAlive) {
            if (!isAlive) Detonate();
        });
    FastenToCell(collider, normal);
}

/// The wall's collider remains when the cells behind the charge are shot away. Nothing is fastened where no cell is
/// near, as on the boxes around a tank.
void PersistentProjectileHazard::FastenToCell(Collider& collider, Vec3 normal)
{
    auto* container = collider.Object().GetInParents<Cindrel::VoxelsContainer>();
    if (!container) return;
    const float cellSize = std::abs(container->GetTransform().LossyScale().x);
    // Half a cell below the surface lies the middle of the outermost cell: with cells of 0.2, the
    // search starts 0.1 deep.
    const Vec3 below = Position() - normal * (cellSize / 2);
    const std::optional<Vec3> nearest = container->TryGetClosestVoxelPoint(below, cellSize);
    if (!nearest) return;
    const Vec3 further = NormalizeOrZero(*nearest - below) * (cellSize / 100); // off the cell's edge
    const Vec3 inside = container->GetTransform().ToLocalPoint(*nearest + further);
    // Rounds down, also below zero: -0.3 lies in cell -1, where a plain cast would give 0.
    const auto cell = [](float value) { return static_cast<int>(std::floor(value)); };
    auto& attachment = Object().GetOrAdd<Cindrel::VoxelsAttachment>();
    attachment.Bindings = {{.Container = *container, .Voxels = {{cell(inside.x), cell(inside.y), cell(inside.z)}}}};
    if (attachment.TryRecover()) fastening = attachment.OnDetach.Subscribe([this] { Detonate(); });
}

bool PersistentProjectileHazard::HoldsOn() const
{
    return support && support->IsActive() && (host.IsEmpty() || IsAlive(host));
}

void PersistentProjectileHazard::FollowSupport()
{
    const Pose there = PoseOf(*support);
    Get<RigidBody>()->MoveTo(there.Position + there.Rotation * place.Position,
                             Normalize(there.Rotation * place.Rotation)); // one may ride on many others
}

// ---- Its life

void PersistentProjectileHazard::Tick(float deltaTime, bool isCombatActive)
{
    if (isResolved) return;
    // Out of combat a lost support sets nothing off; this is asked again once combat is on.
    if (isSticky && isCombatActive && !HoldsOn()) return Detonate();
    if (isSticky && support && support->IsActive()) FollowSupport();
    if (ProjectileMineDeployment* deployment = Deployment()) deployment->Tick(deltaTime);
    if (!isCombatActive || isResolved) return;

    armingTime = std::max(0.f, armingTime - deltaTime);
    if (!isTriggered && IsArmed())
    {
        // Measured straight from the start, so swaying to and fro doesn't add up. With a threshold
        // of 0.25, being 0.2 away is too little and 0.3 is enough.
        const bool wasCarried = isSticky && Distance(Position(), start) >= movementThreshold;
        if (wasCarried || system->HasNearbyVehicle(*this))
        {
            isTriggered = true;
            fuseTime = charge.Settings.FuseDelay;
            onTriggered.Raise();
            // The fuse starts to burn with the next step. Without a delay, the charge goes off
            // below in this same step.
            if (fuseTime > 0) return;
        }
    }
    if (isTriggered && (fuseTime -= deltaTime) <= 0) Detonate();
}

void PersistentProjectileHazard::ReceiveProjectileImpact(const ProjectileImpactContext& impact)
{
    // The placing shot may touch its own charge in that frame. In a later frame, even the same
    // action sets it off.
    const bool isItsOwnShot =
        impact.ActionContext.ActionId() == charge.ActionId && Clock::Current().Frame() == placementFrame;
    if (!isItsOwnShot && IsArmed()) Detonate();
}

// Flames need a settled charge but, unlike a shot, not an armed one.
void PersistentProjectileHazard::OnFireExposure(const CombatActionContext&)
{
    if (ReactsToFire()) Detonate();
}

void PersistentProjectileHazard::Detonate()
{
    if (system) system->Detonate(*this);
}

void PersistentProjectileHazard::Resolve()
{
    // May be called twice, first by the system's Detonate and then by its Remove. Dropping the
    // subscriptions keeps the host's death from calling back, and completing the wait releases
    // whoever waits for the mine to stand.
    isResolved = true;
    hostLife.Reset();
    fastening.Reset();
    host = {};
    support = {};
    if (ProjectileMineDeployment* deployment = Deployment()) deployment->CompleteWait();
}

} // namespace KV
