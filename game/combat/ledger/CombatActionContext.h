#pragma once

#include "engine/core/Ref.h"
#include "game/common/UsingEngine.h"

#include <boost/describe/enum.hpp>
#include <cstdint>
#include <string>

namespace KV
{

class CombatActionLease;
class CombatActionTracker;
class GameEntityScope;
struct EntityDamageOutcome;
struct EntityDamageZoneDestroyedOutcome;
struct ExplosiveDetonationOutcome;
struct InteractiveObjectHitOutcome;
struct VoxelDamageOutcome;

enum class ExplosiveObjectType : std::uint8_t
{
    Barrel,
    Mine,
    Other
};
BOOST_DESCRIBE_ENUM(ExplosiveObjectType, Barrel, Mine, Other)

/// Numbers the shots and later harms of one level, from 1 on. 0 is none.
struct CombatActionId
{
    std::int64_t Value = 0;

    constexpr bool IsValid() const { return Value > 0; }

    std::string ToString() const { return std::to_string(Value); }

    bool operator==(const CombatActionId&) const = default;
};

/// Who takes part in combat. Stays valid as a record when the entity is gone.
struct CombatActor
{
    int InstanceId = 0; // of the entity's scene object
    bool IsPlayer = false;

    static CombatActor FromEntity(const Ref<GameEntityScope>& entity);

    constexpr bool IsValid() const { return InstanceId != 0; }

    bool operator==(const CombatActor&) const = default;
};

enum class CombatCauseType : std::uint8_t
{
    None,
    Projectile,
    ExplosiveObject,
    VehicleDestruction
};

/// What did the harm, within an action.
struct CombatCause
{
    CombatCauseType Type = CombatCauseType::None;
    int SourceInstanceId = 0;
    KV::ExplosiveObjectType ExplosiveObjectType = KV::ExplosiveObjectType::Barrel;
    int ParentExplosiveInstanceId = 0; // the explosive whose blast set this one off
    int ExplosionDepth = 0;            // 1 for the first explosive of a chain

    static CombatCause Projectile(int sourceInstanceId);
    static CombatCause VehicleDestruction(int sourceInstanceId);
    static CombatCause ExplosiveObject(int sourceInstanceId, KV::ExplosiveObjectType type, const CombatCause& parent);

    constexpr bool IsValid() const { return SourceInstanceId != 0; }

    constexpr bool IsExplosiveObject() const { return IsValid() && Type == CombatCauseType::ExplosiveObject; }

    bool operator==(const CombatCause&) const = default;
};

/// The ticket that all work of one combat action carries along, by value. A default one belongs to no action, and
/// everything asked of it does nothing. So does everything asked of one that has outlived its level.
///
///     CombatActionContext projectile = shot.ActionContext.DeriveProjectile(id);
///     CombatActionLease lease = projectile.AcquireLease();       // the answer still counts
///     projectile.TryRecord(EntityDamageOutcome{…});
class CombatActionContext
{
public:
    CombatActionContext() = default;
    CombatActionContext(Ref<CombatActionTracker> tracker, CombatActionId actionId, CombatActor rootActor,
                        CombatCause cause, bool isTracked, CombatActionId sourceActionId);

    CombatActionId ActionId() const { return actionId; }

    /// For the later harm of a lasting effect: the action that left it behind.
    CombatActionId SourceActionId() const { return sourceActionId; }

    /// Who is credited with the action.
    const CombatActor& RootActor() const { return rootActor; }

    const CombatCause& Cause() const { return cause; }

    bool IsPlayerAction() const { return rootActor.IsPlayer; }

    /// The ledger follows the action. Without that it only has a number.
    bool IsTracked() const { return isTracked; }

    bool IsValid() const { return !tracker.IsEmpty() && actionId.IsValid() && rootActor.IsValid(); }

    bool IsOwnedBy(const CombatActionTracker& owner) const;

    /// The same action with a nearer cause.
    CombatActionContext DeriveProjectile(int sourceInstanceId) const;
    CombatActionContext DeriveExplosive(ExplosiveObjectType type, int sourceInstanceId) const;
    CombatActionContext DeriveVehicleDestruction(int sourceInstanceId) const;

    /// Announces work whose result must still be counted.
    CombatActionLease AcquireLease() const;

    /// False when the action takes no more.
    bool TryRecord(const EntityDamageOutcome& outcome) const;
    bool TryRecord(const EntityDamageZoneDestroyedOutcome& outcome) const;
    bool TryRecord(const InteractiveObjectHitOutcome& outcome) const;
    bool TryRecord(const VoxelDamageOutcome& outcome) const;
    bool TryRecord(const ExplosiveDetonationOutcome& outcome) const;

private:
    CombatActionContext WithCause(const CombatCause& nearer) const;
    template <class Outcome>
    bool Record(const Outcome& outcome) const;

    Ref<CombatActionTracker> tracker;
    CombatActionId actionId, sourceActionId;
    CombatActor rootActor;
    CombatCause cause;
    bool isTracked = false;
};

} // namespace KV

template <>
struct std::hash<KV::CombatActionId>
{
    std::size_t operator()(KV::CombatActionId id) const noexcept { return std::hash<std::int64_t>()(id.Value); }
};
