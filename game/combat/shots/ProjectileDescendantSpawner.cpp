/*
 * Enters what a projectile brings forth as a child node in the shot's tree before it starts, so
 * that the shot stays open for it. Launched children are followed by their flight; a deployment
 * counts as an impact with an empty resolution once its task has ended.
 */
#include "game/combat/shots/ProjectileDescendantSpawner.h"

#include "game/combat/shots/ProjectileFactory.h"

namespace KV
{

namespace
{

Task<ProjectileResolution> ResolveAfterAsync(Task<> deployment)
{
    co_await deployment;
    co_return ProjectileResolution::Impacted({});
}

} // namespace

ProjectileDescendantSpawner::ProjectileDescendantSpawner(ProjectileFactory& factory,
                                                         std::shared_ptr<ShotExecution> shot, Token token)
    : factory(factory), shot(std::move(shot)), token(std::move(token))
{}

void ProjectileDescendantSpawner::LaunchPhysical(const ProjectileActivationContext& parent,
                                                 const std::shared_ptr<ProjectileConfig>& config,
                                                 const ProjectilePhysicalStart& start,
                                                 std::shared_ptr<ProjectileDamageAllocation> allocation, bool showsShot)
{
    // Comes first, since it throws when the parent has ended, before anything leaves a pool, and
    // since the child's action context is derived from the new number.
    const ShotNodeId node = shot->RegisterChild(parent.NodeId);
    ProjectileActivationContext child = parent;
    child.ProjectileConfig = config;
    child.NodeId = node;
    child.ActionContext = parent.ActionContext.DeriveProjectile(node.Value);
    child.DamageAllocation = std::move(allocation);
    shot->Launch(node, [&] { return factory.CreatePhysical(child, start, showsShot, token); });
}

void ProjectileDescendantSpawner::ObserveDeployment(const ProjectileActivationContext& parent, Task<> deployment)
{
    shot->Observe(shot->RegisterChild(parent.NodeId), ResolveAfterAsync(std::move(deployment)), {});
}

} // namespace KV
