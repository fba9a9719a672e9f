#pragma once

#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/projectiles/ProjectileLaunchContext.h"
#include "game/combat/shots/ProjectileFactory.h"

#include <functional>

namespace KV
{

/// What a vehicle wants to fire.
struct ShotOrder
{
    GameEntityScope& Owner;
    IProjectileInputController& ProjectileInput; // steers what flies
    std::vector<Ref<Transform>> FirePoints;      // each fires one projectile a volley
    ArmamentEntryPointer Weapon;
    BallisticTrajectory Trajectory; // as aimed; each projectile flies it from its own fire point
    WindShotSnapshot Wind;
    CombatActionContext ActionContext;
    std::function<void()> OnVolley;
};

/// Turns one pull of a trigger into all projectiles that leave the barrels, volley after volley. It keeps nothing
/// between shots.
class WeaponShotScheduler : public Living
{
public:
    WeaponShotScheduler(ProjectileFactory& projectiles, const BattleEffectsSystem& battleEffects)
        : projectiles(projectiles), battleEffects(battleEffects)
    {}

    /// The first volley leaves inside the call. Throws when there is nothing to fire, before the shooter has paid for
    /// it. The token ends the shot with all that it has brought forth.
    ShotOperation Shoot(ShotOrder order, Token token);

    /// Draws a direction that differs by no more than the angle in degrees, evenly spread over the disc that this
    /// gives.
    static Vec3 ApplySpread(Vec3 direction, Vec3 up, float angle);

private:
    ProjectileFactory& projectiles;
    const BattleEffectsSystem& battleEffects;
};

} // namespace KV
