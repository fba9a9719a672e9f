/*
 * Plays an entity's death and can undo it. When IsAlive turns false, StartDestruction launches one
 * task that waits, tears out voxels, shows the explosion and lingers; WaitForCompletionAsync and
 * RebuildAsync both wait for that task. Construct has to come before Initialize, which also notes
 * the state that a recovery brings back. isDestroyed keeps it to one death per life, and the
 * lifetime token ties the work to Dispose.
 */
#include "game/combat/entities/EntityDestructionSystem.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/hazards/ExplosiveObject.h"
#include "game/combat/impacts/CombatVoxelDamageExecutor.h"
#include "game/common/pooling/PoolingSystem.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

using Cindrel::DestructibleVoxels;
using Cindrel::VoxelsAttachment;

void EntityDestructionSystem::Construct(EntityHealth& entityHealth, EntityDamageSystem& entityDamage,
                                        CombatVoxelDamageExecutor& voxelDamageExecutor)
{
    health = &entityHealth;
    damage = &entityDamage;
    voxelDamage = &voxelDamageExecutor;
}

void EntityDestructionSystem::Initialize()
{
    // Kept as Refs, which later code tests before use, because a part may be gone by then.
    const auto collect = [this]<class T>(std::vector<Ref<T>>& list) {
        std::vector<T*> found;
        Object().GetAllInChildren<T>(found, Inactive::Include);
        list.assign(found.begin(), found.end());
    };
    collect(ownVoxels);
    collect(zones);
    std::vector<Ref<VoxelsAttachment>> parts;
    collect(parts);
    // Whether a part was switched on has to be noted now, before a blast can change it;
    // RebuildAsync puts it back.
    for (const Ref<VoxelsAttachment>& part : parts)
        attachments.push_back({part, part->Object().IsSwitchedOn()});

    life = health->IsAlive().Subscribe([this](bool isAlive) {
        if (!isAlive) StartDestruction();
    });
    // Covers an entity that is dead already, for which no change may ever come. If the
    // subscription has started the death too, isDestroyed makes this call do nothing.
    if (!health->IsAlive().Value()) StartDestruction();
}

void EntityDestructionSystem::Dispose()
{
    // The cancelled token doubles as the mark that Dispose has run, so OnDisposed is called once.
    if (lifetime.IsCancelled()) return;
    life.Reset();
    lifetime.Cancel();
    OnDisposed();
}

void EntityDestructionSystem::StartDestruction()
{
    if (lifetime.IsCancelled() || std::exchange(isDestroyed, true)) return;
    OnDestructionStarted();
    // LastDeathContext already holds the fatal blow, as EntityDamageSystem stores it before the
    // health falls. For an entity that was dead from the start it is still the default one.
    death = PlayDeathAsync(CreateDestructionContext(damage->LastDeathContext().CombatContext), lifetime.GetToken());
}

/// Whoever waits for the end goes on, even if the blast has failed.
Task<> EntityDestructionSystem::PlayDeathAsync(CombatActionContext action, Token token)
{
    // Settle gives a failure back as a value, so it is logged and the death still completes.
    // Cancellation is thrown on afterwards, so that a disposed entity's death doesn't pass for a
    // finished one.
    const Outcome<> blast = co_await Settle(ExplodeAsync(std::move(action), token));
    if (blast.IsFailed()) Log::Exception(blast.Failure(), this);
    token.ThrowIfCancelled();
}

Task<> EntityDestructionSystem::ExplodeAsync(CombatActionContext action, Token token)
{
    co_await Delay(explosionDelay, token);
    // Read after the delay, so the blast goes off where the entity is by then.
    const Vec3 point = explosionPoint->Position(), normal = GetExplosionNormal();
    std::vector<Task<>> ends;
    for (const Ref<DestructibleVoxels>& target : FindTargets(point))
    {
        const Cindrel::VoxelDamageRequest request = CreateRequest(target->GetTransform().Position(), point, normal);
        // Collected rather than awaited one by one, so the explosion shows without waiting for the
        // voxels.
        ends.emplace_back(voxelDamage->DamageAsync(target, request, action, token));
    }
    PlayExplosion(point);
    // Sets the shortest time the death goes on after the blast: with the defaults 3 seconds, or
    // longer if the voxel damage takes longer.
    ends.push_back(Delay(postExplosionPresentationDuration, token, Time::Unscaled));
    co_await WhenAll(std::move(ends));
}

/// Its own, and what stands around. Other entities have been harmed by the shot already, and barrels don't go off by
/// it.
std::vector<Ref<DestructibleVoxels>> EntityDestructionSystem::FindTargets(Vec3 point) const
{
    std::vector<Ref<DestructibleVoxels>> targets;
    std::ranges::copy_if(ownVoxels, std::back_inserter(targets),
                         [](const auto& own) { return static_cast<bool>(own); });
    std::vector<Ref<Collider>> found;
    Physics::Current().OverlapSphere(point, voxelDamageRadius, {environmentOverlapMask, Triggers::Ignore}, found);
    for (const Ref<Collider>& collider : found)
    {
        const SceneObject& object = collider->Object();
        auto* voxels = object.GetInParents<DestructibleVoxels>();
        if (!voxels || object.GetInParents<GameEntityScope>() || object.GetInParents<ExplosiveObject>()) continue;
        // Several colliders can belong to the same voxels, which must be damaged only once.
        if (std::ranges::find(targets, Ref(*voxels)) == targets.end()) targets.emplace_back(*voxels);
    }
    return targets;
}

Cindrel::VoxelDamageRequest EntityDestructionSystem::CreateRequest(Vec3 target, Vec3 point, Vec3 normal) const
{
    // With the target exactly at the blast there is no direction between them, so the normal
    // stands in. Otherwise a target at (0, 0, 3) and a blast at (0, 0, 1) give (0, 0, 1).
    const Vec3 direction = target == point ? normal : NormalizeOrZero(target - point);
    return {.Shape = Cindrel::DamageShape::Sphere(point, voxelDamageRadius),
            .Impact = {point, normal, direction, voxelDestructionForce},
            .ColorFill = {ToColor32(voxelDamageColor), voxelDamageColorFillDistance},
            .Effect = voxelDestructionEffect,
            .ScatterProfileOverride = voxelScatterProfile};
}

void EntityDestructionSystem::PlayExplosion(Vec3 point)
{
    PoolingSystem::Pool(explosionParticles,
                        {.Position = point, .Rotation = explosionPoint->Rotation(), .In = GetScene()});
}

Task<> EntityDestructionSystem::WaitForCompletionAsync(Token token)
{
    // The token is the waiter's own and isn't passed to the death, which runs on the lifetime's.
    return Abandonable(death, std::move(token));
}

Task<> EntityDestructionSystem::RecoverAsync(Token token)
{
    if (lifetime.IsCancelled()) throw ObjectDisposedError("EntityDestructionSystem");
    if (isRecovering)
        throw InvalidOperationError(fmt::format("Destruction recovery is already running for entity '{}'.", Name()));
    if (!isDestroyed) throw InvalidOperationError(fmt::format("Destruction has not started for entity '{}'.", Name()));
    isRecovering = true;
    // The flag is cleared after a failure too, so recovery can be tried again; isDestroyed stays
    // set until a rebuild succeeds.
    co_await Finally(RebuildAsync(token), [this] { isRecovering = false; });
}

Task<> EntityDestructionSystem::RebuildAsync(Token token)
{
    const CancellationScope recovery({token, lifetime.GetToken()});
    // The death has to be over first, or its blast could tear cells out of voxels that were just
    // restored.
    co_await Abandonable(death, recovery.GetToken());
    OnRecoveryStarted();
    std::vector<Task<>> voxels;
    for (const Ref<DestructibleVoxels>& own : ownVoxels)
        if (own) voxels.push_back(own->RecoverAsync());
    co_await WhenAll(std::move(voxels));
    // The voxels' recovery takes no token, so cancellation is checked once they are done. From
    // here on nothing is awaited, and the remaining steps run in one go.
    recovery.GetToken().ThrowIfCancelled();

    for (const auto& [part, wasActive] : attachments)
        if (part && wasActive && !part->TryRecover())
            Log::Warning(fmt::format("Voxel attachment '{}' on entity '{}' has no recoverable anchors. Restoring its "
                                     "initial active state.",
                                     part->Name(), Name()),
                         part.Get());
    // Clears the detached mark, so that the zone can report its loss again in the next life.
    for (const Ref<EntityDamageZone>& zone : zones)
        if (zone) zone->Recover();
    for (const auto& [part, wasActive] : attachments)
        if (part) part->Object().SetActive(wasActive);
    OnRecoveryCompleted();
    death = {};
    // Until this is cleared, StartDestruction returns at once and no new death is played.
    isDestroyed = false;
}

} // namespace KV
