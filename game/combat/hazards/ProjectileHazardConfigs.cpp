/*
 * Connects projectiles to the hazard system in two ways: a contact behaviour lays a mine, and a
 * terminal effect sticks a charge to what was hit. Both pass on their settings and leave placing
 * to the system. The mine's way also ends the projectile itself and has the shot wait for the
 * deployment. The checks and the preloading serve both kinds.
 */
#include "game/combat/hazards/ProjectileHazardConfigs.h"

#include "game/combat/hazards/ProjectileHazardSystem.h"
#include "game/combat/projectiles/ProjectileCheck.h"
#include "game/combat/shots/ProjectileDescendantSpawner.h"
#include "game/common/pooling/PoolingSystem.h"

namespace KV
{

namespace
{

// Lays one mine at the first contact, of whichever kind. It refers to the config without copying
// it, so the config has to outlive it.
class MineContact : public IProjectileContactBehavior
{
public:
    MineContact(const MineProjectileContactConfig& config, IProjectileRuntime& runtime, ProjectileHazardSystem& hazards)
        : config(config), runtime(runtime), hazards(hazards)
    {}

    void HandleAnalyticContact(const ProjectileContact& contact) override { Deploy(contact); }

    void HandlePhysicalContact(const ProjectileContact& contact) override { Deploy(contact); }

private:
    /// The shot lasts until the mine stands.
    void Deploy(const ProjectileContact& contact)
    {
        // The flag is set before anything is placed, so a further contact leaves no second mine.
        if (std::exchange(isDeployed, true)) return;
        const ProjectileActivationContext& activation = runtime.Activation();
        const Task<> standing = hazards.DeployMine(config.Settings, activation, contact);
        // Comes before the projectile finishes, so that the shot already knows what it still has
        // to wait for.
        activation.DescendantSpawner->ObserveDeployment(activation, standing);
        runtime.FinishWithoutTerminal();
    }

    const MineProjectileContactConfig& config;
    IProjectileRuntime& runtime;
    ProjectileHazardSystem& hazards;
    bool isDeployed = false;
};

} // namespace

void ProjectileHazardSettings::Check(ProjectileCheck& check) const
{
    // Zero is allowed in these three: armed without delay, no search for vehicles, and a blast in
    // the step of the trigger.
    check.AtLeast("ArmingDelay", ArmingDelay, 0);
    check.AtLeast("TriggerRadius", TriggerRadius, 0);
    check.AtLeast("FuseDelay", FuseDelay, 0);
    if (!Prefab.IsValid()) check.Fault("Prefab", "a deployed hazard prefab resource is required.");
    check.Damage("Damage", Damage);
}

void ProjectileHazardSettings::Preload() const
{
    Prefab.Load();
    PoolingSystem::Preload(ExplosionEffectResource.Load(), 1);
}

void MineProjectileContactConfig::Check(ProjectileCheck& check) const
{
    check.In("Settings", [&] { Settings.Check(check); });
}

void StickyProjectileTerminalEffectConfig::Check(ProjectileCheck& check) const
{
    // Zero would count a charge that hasn't moved as carried, since a distance of 0 reaches a
    // threshold of 0.
    check.AtLeast("MovementThreshold", MovementThreshold, 0.001f);
    check.In("Settings", [&] { Settings.Check(check); });
}

std::shared_ptr<IProjectileContactBehavior>
MineProjectileContactBehaviorFactory::Create(const BaseProjectileContactBehaviorConfig& config,
                                             const ProjectileBehaviorContext& context) const
{
    // The cast is unchecked and relies on the factory being chosen by its ConfigType.
    return std::make_shared<MineContact>(static_cast<const MineProjectileContactConfig&>(config), context.Runtime,
                                         hazards);
}

ProjectileTerminalResult
StickyProjectileTerminalEffectProcessor::ProcessTyped(const StickyProjectileTerminalEffectConfig& config,
                                                      const ProjectileTerminalContext& context)
{
    hazards.DeploySticky(config.Settings, config.MovementThreshold, context);
    return {};
}

} // namespace KV
