#pragma once

#include "engine/async/Task.h"
#include "game/combat/ledger/CombatActionContext.h"
#include "game/combat/projectiles/ProjectileResolution.h"
#include "game/combat/shots/ArmamentEntry.h"
#include "game/combat/shots/BallisticTrajectory.h"
#include "game/combat/wind/WindShotSnapshot.h"

namespace Engine
{
class Transform;
}

namespace KV
{

/// A projectile or deployment among all that a shot has brought forth, numbered from 1 in the order in which they came.
struct ShotNodeId
{
    int Value = 0;

    std::string ToString() const { return std::to_string(Value); }

    bool operator==(const ShotNodeId&) const = default;
};

struct ShotProjectileResult
{
    ShotNodeId NodeId;
    std::optional<ShotNodeId> ParentId; // none: fired by the vehicle itself
    ProjectileResolution Resolution;
};

struct ShotResult
{
    std::vector<ShotProjectileResult> ProjectileResults;
    std::vector<Ref<GameEntityScope>> AffectedEntities; // each once
};

/// What the camera needs to follow a shot.
struct ShotTracking
{
    Ref<Transform> Target;
    Task<> Ended;
    Task<bool> AftermathStarted; // false: there is none to show
};

/// A shot in progress. Copies are the same shot.
struct ShotOperation
{
    ArmamentEntryPointer Weapon;
    BallisticTrajectory Trajectory;
    WindShotSnapshot Wind;
    CombatActionContext ActionContext;
    Task<> LaunchStarted;        // the first projectile is on its way
    Task<> LaunchCompleted;      // so is the last
    Task<ShotTracking> Tracking; // at the same time as LaunchCompleted
    Task<ShotResult> Completion; // everything that the shot brought forth has ended

    const std::shared_ptr<KV::ProjectileConfig>& ProjectileConfig() const { return Weapon->Config; }

    CombatActionId ActionId() const { return ActionContext.ActionId(); }
};

} // namespace KV
