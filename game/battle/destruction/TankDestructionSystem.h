/*
 * Ties a tank's destruction and recovery to its body, drive, effects and turret. The overridden
 * steps are called by the base class; what they must remember between the explosion and the
 * recovery is kept here.
 */
#pragma once

#include "engine/physics/RigidBody.h"
#include "game/combat/entities/EntityDestructionSystem.h"

namespace KV
{

class TankController;
class TankEffects;
class WaterBody;

/// A tank burns, then its turret flies off and stays where it falls, until a recovery brings it home.
class TankDestructionSystem : public EntityDestructionSystem
{
public:
    // Has to run before the other steps, which use the four pointers without a check.
    void Construct(EntityHealth& health, EntityDamageSystem& damage, CombatVoxelDamageExecutor& voxelDamage,
                   RigidBody& body, WaterBody& water, TankController& controller, TankEffects& effects);

protected:
    void OnDestructionStarted() override;
    CombatActionContext CreateDestructionContext(const CombatActionContext& lethal) const override;
    Vec3 GetExplosionNormal() const override;
    void PlayExplosion(Vec3 point) override;
    void OnRecoveryStarted() override;
    void OnRecoveryCompleted() override;
    void OnDisposed() override;

private:
    // A pose relative to a parent, so that the turret fits the hull again wherever the hull then
    // stands.
    struct Place
    {
        Ref<Transform> Parent;
        Vec3 Position;
        Quaternion Rotation;
        Vec3 Scale;
    };

    void DetachTurret(Vec3 point);
    void RecoverTurret();

    Ref<Transform> turretRoot;
    float turretMass = 5;
    float turretExplosionForce = 10, turretExplosionRadius = 4, turretExplosionUpwardModifier = 1; // a change of speed
    // In the turret's own axes, also applied as a change of speed, whatever the mass.
    Vec3 turretRelativeTorque;

    RigidBody* vehicleBody = nullptr;
    WaterBody* vehicleWater = nullptr;
    TankController* tankController = nullptr;
    TankEffects* tankEffects = nullptr;

    // The hull's pose when the destruction began, not where the wreck ended.
    Vec3 deathPosition;
    Quaternion deathRotation;
    Place turretPlace;           // where it belongs
    Ref<RigidBody> flyingTurret; // while it is off
    // What each solid collider had before it came off; triggers aren't listed.
    std::vector<std::pair<Ref<Collider>, std::shared_ptr<PhysicsMaterial>>> turretMaterials;

    BOOST_DESCRIBE_CLASS(TankDestructionSystem, (EntityDestructionSystem), (), (),
                         (turretRoot, turretMass, turretExplosionForce, turretExplosionRadius,
                          turretExplosionUpwardModifier, turretRelativeTorque))
};

} // namespace KV
