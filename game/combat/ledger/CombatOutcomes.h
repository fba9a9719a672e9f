#pragma once

#include "engine/core/Event.h"
#include "engine/core/Vector.h"
#include "game/combat/ledger/CombatActionContext.h"
#include "game/combat/ledger/EntityHit.h"

#include <optional>

namespace KV
{

/// Tells combat news. An error of a listener is logged, and the others hear it all the same.
template <class T>
class CombatEvent : public Event<T>
{
public:
    void Publish(const T& news) noexcept { this->RaiseEach("A listener of combat failed: {0}", news); }
};

// What combat has done, each under the action that did it. OccurredAt is the unscaled time in seconds.

/// An impact or a burning area reached an entity, perhaps without taking health.
struct EntityDamageOutcome
{
    CombatActionContext Context;
    CombatActor Target;
    EntityDamageResult Damage;
    Vec3 AppliedImpulse;
    bool IsDirectHit = false; // otherwise it was caught by the blast
    std::optional<EntityDamageZoneInfo> ZoneInfo;
    std::optional<KV::VehiclePartHitInfo> VehiclePartHitInfo;
    float OccurredAt = 0;
};

struct EntityDamageZoneDestroyedOutcome
{
    CombatActionContext Context;
    CombatActor Target;
    int ZoneInstanceId = 0; // of the zone's scene object
    EntityDamageZoneInfo ZoneInfo;
    float OccurredAt = 0;
};

struct InteractiveObjectHitOutcome
{
    CombatActionContext Context;
    int TargetInstanceId = 0;
    float OccurredAt = 0;
};

enum class CombatVoxelTargetType : std::uint8_t
{
    Environment,
    Entity,
    Explosive
};

/// One damage request removed voxels from one object.
struct VoxelDamageOutcome
{
    CombatActionContext Context;
    int TargetInstanceId = 0; // of the voxel component
    CombatVoxelTargetType TargetType = CombatVoxelTargetType::Environment;
    std::int64_t RequestId = 0, BatchId = 0;
    int DirectRemovedVoxels = 0;
    int CollapsedVoxels = 0; // counted once for each batch and target
    float VoxelVolume = 0;   // of one voxel, in the world
    float OccurredAt = 0;
};

enum class CombatDetonationTriggerType : std::uint8_t
{
    Unknown,
    VoxelDamage,
    VehicleEntry,
    Collision,
    Scripted,
    Fire
};

/// An explosive of the level went off. The context's cause tells its place in a chain.
struct ExplosiveDetonationOutcome
{
    CombatActionContext Context;
    int ExplosiveInstanceId = 0;
    ExplosiveObjectType ExplosiveType = ExplosiveObjectType::Barrel;
    CombatDetonationTriggerType TriggerType = CombatDetonationTriggerType::Unknown;
    CombatActor TriggerActor; // who is credited with the trigger
    float TriggerOccurredAt = 0;
    float TriggerAttributionOccurredAt = 0; // when that credit was recorded, such as the push of a vehicle
    float OccurredAt = 0;
};

} // namespace KV
