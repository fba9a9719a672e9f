/*
 * Carries a tank through its end and back: the place of death is stored, the fire starts, the
 * explosion throws the turret off as a body of its own, and a recovery undoes all this. The
 * turret's old parent, local pose and collider materials are stored when it comes off, because
 * putting it back relies on them. The reference to the flying body tells whether there is anything
 * to undo.
 */
#include "game/battle/destruction/TankDestructionSystem.h"

#include "engine/physics/Collider.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/drive/TankEffects.h"
#include "game/battle/water/WaterBody.h"

namespace KV
{

void TankDestructionSystem::Construct(EntityHealth& health, EntityDamageSystem& damage,
                                      CombatVoxelDamageExecutor& voxelDamage, RigidBody& body, WaterBody& water,
                                      TankController& controller, TankEffects& effects)
{
    EntityDestructionSystem::Construct(health, damage, voxelDamage);
    vehicleBody = &body;
    vehicleWater = &water;
    tankController = &controller;
    tankEffects = &effects;
}

void TankDestructionSystem::OnDestructionStarted()
{
    // The wreck may be pushed about afterwards; a recovery brings the tank back to this pose.
    deathPosition = vehicleBody->Position();
    deathRotation = vehicleBody->Rotation();
    tankEffects->StartBurning();
}

CombatActionContext TankDestructionSystem::CreateDestructionContext(const CombatActionContext& lethal) const
{
    return lethal.DeriveVehicleDestruction(Object().InstanceId());
}

Vec3 TankDestructionSystem::GetExplosionNormal() const
{
    return vehicleBody->GetTransform().Up();
}

void TankDestructionSystem::PlayExplosion(Vec3 point)
{
    tankEffects->PlayExplosion();
    DetachTurret(point);
}

/// The hull keeps its centre of mass: what is left of it must not tip over.
void TankDestructionSystem::DetachTurret(Vec3 point)
{
    // A second explosion would store the place of a turret that has no parent any more, and the
    // way home would be lost.
    if (flyingTurret) return;
    // This has to come before the parent is taken away, as the local values refer to it.
    turretPlace = {turretRoot->Parent(), turretRoot->LocalPosition(), turretRoot->LocalRotation(),
                   turretRoot->LocalScale()};
    vehicleBody->SetCenterOfMass(vehicleBody->CenterOfMass());
    turretRoot->SetParent(nullptr, Keeping::World);
    std::vector<Collider*> colliders;
    turretRoot->Object().GetAllInChildren<Collider>(colliders, Inactive::Include);
    for (Collider* collider : colliders)
        if (!collider->IsTrigger())
        {
            turretMaterials.emplace_back(*collider, collider->Material());
            collider->SetMaterial(nullptr); // it lies where it falls
        }

    RigidBody& turret = turretRoot->Object().Add<RigidBody>();
    flyingTurret = turret;
    turret.SetSettings(vehicleBody->Settings());
    turret.SetLinearDamping(vehicleWater->DefaultLinearDamping());
    turret.SetAngularDamping(vehicleWater->DefaultAngularDamping());
    turret.SetMass(turretMass);
    // The turret starts with the speed the hull has at that point, so from a moving tank it flies
    // on with it.
    turret.SetVelocity(vehicleBody->VelocityAt(turretRoot->ToWorldPoint(turret.CenterOfMass())));
    turret.SetAngularVelocity(vehicleBody->AngularVelocity());
    // As a change of velocity the blast doesn't depend on the turret's mass.
    turret.AddExplosion(point, turretExplosionForce, turretExplosionRadius, turretExplosionUpwardModifier,
                        ForceMode::VelocityChange);
    // The authored torque is in the turret's own axes and is turned into the world's here.
    turret.AddTorque(turretRoot->Rotation() * turretRelativeTorque, ForceMode::VelocityChange);
}

void TankDestructionSystem::OnRecoveryStarted()
{
    tankController->SetPositionAndRotation(deathPosition, deathRotation);
    vehicleBody->SetVelocity({});
    vehicleBody->SetAngularVelocity({});
    RecoverTurret();
}

/// It may still fly, or lie in water.
void TankDestructionSystem::RecoverTurret()
{
    // A reference that was set but whose body has since gone isn't empty: materials and place are
    // still restored then.
    if (flyingTurret.IsEmpty()) return;
    if (flyingTurret)
    {
        if (auto* water = flyingTurret->Get<WaterBody>())
        {
            // The water has to let go while the turret's body still exists.
            water->ExitWater();
            Destroy(*water);
        }
        flyingTurret->SetEnabled(false);
        Destroy(*flyingTurret);
    }
    flyingTurret = {};
    // The exchange leaves the list empty for the next explosion.
    for (const auto& [collider, material] : std::exchange(turretMaterials, {}))
        if (collider) collider->SetMaterial(material);
    if (!turretRoot) return;
    turretRoot->SetParent(turretPlace.Parent.Get(), Keeping::Local);
    turretRoot->SetLocalPosition(turretPlace.Position);
    turretRoot->SetLocalRotation(turretPlace.Rotation);
    turretRoot->SetLocalScale(turretPlace.Scale);
}

void TankDestructionSystem::OnRecoveryCompleted()
{
    tankEffects->Recover();
}

void TankDestructionSystem::OnDisposed()
{
    // Without a parent the turret wouldn't go along with the tank, so its whole object is
    // destroyed here.
    if (flyingTurret) Destroy(flyingTurret->Object());
}

} // namespace KV
