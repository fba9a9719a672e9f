#pragma once

#include "engine/inject/Scope.h"
#include "game/combat/hazards/BattleEffectTargetQuery.h"
#include "game/combat/hazards/ILastingEffects.h"
#include "game/combat/hazards/PersistentProjectileHazard.h"
#include "game/combat/projectiles/endings/ProjectileTerminalContext.h"

#include <deque>

namespace KV
{

class CombatActionTracker;
class CombatDamageBatch;

/// The mines and sticky charges of a level. One blast may set off the next: they go off one after the other, in the
/// order in which they were reached.
class ProjectileHazardSystem : public Living, public ILastingEffects
{
public:
    ProjectileHazardSystem(Scope& level, CombatActionTracker& actions, ImpactEffectExecutor& impacts,
                           const ShootingConfig& shooting, CombatDamageBatch& damageBatch);

    /// Puts a mine in the projectile's place, with its speed. Ends when the mine stands.
    Task<> DeployMine(const ProjectileHazardSettings& settings, const ProjectileActivationContext& activation,
                      const ProjectileContact& contact);

    /// Sticks a charge to what the projectile has hit.
    void DeploySticky(const ProjectileHazardSettings& settings, float movementThreshold,
                      const ProjectileTerminalContext& context);

    void Detonate(PersistentProjectileHazard& hazard);

    bool HasNearbyVehicle(const PersistentProjectileHazard& hazard);

    bool IsEmpty() const override { return hazards.empty(); }

    void SetCombatActive(bool value) override;
    void FixedTick(float deltaTime, int turnId) override;
    void Clear() override;

private:
    using Hazard = Ref<PersistentProjectileHazard>;

    PersistentProjectileHazard& Place(const ProjectileHazardSettings& settings,
                                      const ProjectileActivationContext& activation, const Pose& pose);
    void Explode(PersistentProjectileHazard& hazard);
    void Remove(const Hazard& hazard);

    Scope& level;
    CombatActionTracker& actions;
    ImpactEffectExecutor& impacts;
    const ShootingConfig& shooting;
    CombatDamageBatch& damageBatch;
    BattleEffectTargetQuery targets;
    std::vector<Hazard> hazards, ticking;
    std::deque<Hazard> detonations;
    bool isCombatActive = false, isExploding = false;
};

} // namespace KV
