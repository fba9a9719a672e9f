#pragma once

#include "engine/core/Math.h"
#include "game/combat/shots/ShotOperation.h"

#include <algorithm>

namespace KV
{

class IProjectileInputController;
class ProjectileDamageAllocation;
class ProjectileDescendantSpawner;
class ShotPresentation;

enum class ProjectileFlightState : std::uint8_t
{
    Inactive,
    AnalyticFlight,
    PhysicalFlight,
    TerminalResolving,
    Deactivated,
    Completed
};

/// Who launched a projectile, and on whose account it acts.
struct ProjectileActivationContext
{
    Ref<GameEntityScope> Owner; // never hit by it
    std::shared_ptr<KV::ProjectileConfig> ProjectileConfig;
    ShotNodeId NodeId;
    std::shared_ptr<ProjectileDescendantSpawner> DescendantSpawner;
    CombatActionContext ActionContext;
    std::shared_ptr<ProjectileDamageAllocation> DamageAllocation;     // its share of the shot's damage
    std::shared_ptr<const std::vector<Ref<GameEntityScope>>> Targets; // everybody in the battle; all share one list
    std::shared_ptr<ShotPresentation> Presentation;                   // may be absent

    ProjectileActivationContext WithDamageAllocation(std::shared_ptr<ProjectileDamageAllocation> allocation) const
    {
        ProjectileActivationContext copy = *this;
        copy.DamageAllocation = std::move(allocation);
        return copy;
    }
};

/// What a launch along an aimed arc needs.
struct ProjectileLaunchContext
{
    ProjectileActivationContext Activation;
    IProjectileInputController& ProjectileInputController; // of the shooter
    BallisticTrajectory Spine;                             // the aimed arc
    WindShotSnapshot Wind;

    const Ref<GameEntityScope>& Owner() const { return Activation.Owner; }

    const std::shared_ptr<KV::ProjectileConfig>& ProjectileConfig() const { return Activation.ProjectileConfig; }

    ShotNodeId NodeId() const { return Activation.NodeId; }

    const std::shared_ptr<ProjectileDescendantSpawner>& DescendantSpawner() const
    {
        return Activation.DescendantSpawner;
    }

    const CombatActionContext& ActionContext() const { return Activation.ActionContext; }
};

/// A flight in short, for what follows it.
struct ProjectileRuntimeSnapshot
{
    Vec3 Origin, Position, Velocity;
    Vec3 LaunchDirection; // zero for a launch without speed
    float PeakHeight = 0; // of the whole flight

    float DropHeight() const { return std::max(0.f, PeakHeight - Position.y); }
};

} // namespace KV
