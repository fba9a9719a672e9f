/*
 * Builds the context of a projectile's end, working out the entity hit from the collider touched.
 */
#include "game/combat/projectiles/endings/ProjectileTerminalContext.h"

#include "engine/physics/Collider.h"
#include "engine/scene/Transform.h"
#include "game/combat/entities/GameEntityScope.h"

namespace KV
{

ProjectileTerminalContext::ProjectileTerminalContext(ProjectileActivationContext activation,
                                                     const ProjectileContact& contact,
                                                     const ProjectileRuntimeSnapshot& flight)
    : Activation(std::move(activation)), Contact(contact), Flight(flight)
{
    // The collider may sit on a child of the entity, and inactive entities are found too.
    if (contact.OtherCollider)
        DirectHitEntity = contact.OtherCollider->Object().GetInParents<GameEntityScope>(Inactive::Include);
    if (DirectHitEntity) EntityLocalPoint = DirectHitEntity->GetTransform().ToLocalPoint(contact.Point);
}

} // namespace KV
