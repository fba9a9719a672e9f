/*
 * Fills an entity's container with its services and answers questions about entities that may be
 * gone. Services that depend on the object's make-up are added only when a matching component is
 * found, and a subclass adds its own last. The spawn request is read from the finished container,
 * so the pose is set after building.
 */
#include "game/combat/entities/GameEntityScope.h"

#include "engine/core/Errors.h"
#include "engine/scene/Transform.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "game/combat/entities/EntityDamageZoneTracker.h"
#include "game/combat/entities/EntityDestructionSystem.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/entities/EntityTarget.h"
#include "game/combat/entities/EntityViewModel.h"
#include "game/combat/impacts/EntityCombatAttribution.h"

#include <algorithm>

namespace KV
{

void GameEntityScope::Configure(Builder& builder)
{
    // True for subclasses only: they are registered under the base type as well.
    if (typeid(*this) != typeid(GameEntityScope)) builder.Use(std::ref<GameEntityScope>(*this));
    builder.OnBuilt([this](Scope& scope) {
        const EntitySpawnPose& pose = scope.Get<GameEntitySpawnRequest>().SpawnPose;
        GetTransform().SetPose(pose.Position, pose.Rotation);
    });
    builder.Add<EntityHealth>();
    builder.Add<EntityDamageSystem>();
    builder.Add<EntityCombatAttribution>();
    builder.Add<EntityDamageZoneTracker>();
    // Sleeping children count too, so an entity whose destruction parts start switched off still
    // gets these services.
    if (Object().GetInChildren<EntityDestructionSystem>(Inactive::Include))
        AddFound<EntityDestructionSystem>(builder, Object())
            .As<IEntityDestructionPresentation, IEntityDestructionRecovery>();
    if (Object().GetInChildren<EntityTarget>(Inactive::Include)) AddFound<EntityTarget>(builder, Object());
    if (Get<ViewModelComponent>()) builder.Add<EntityViewModel>();
    ConfigureEntity(builder);
}

bool Contains(const std::vector<Ref<GameEntityScope>>& entities, const Ref<GameEntityScope>& entity)
{
    return std::ranges::find(entities, entity) != entities.end();
}

bool IsAlive(const Ref<GameEntityScope>& entity)
{
    // Null when the entity is gone, unfinished or without health; each of these counts as dead.
    const auto* health = TryResolve<EntityHealth>(entity);
    return health && health->IsAlive().Value();
}

CombatActor CombatActor::FromEntity(const Ref<GameEntityScope>& entity)
{
    // Unlike IsAlive, this has no answer for a missing entity, so null is an error.
    if (!entity) throw ArgumentNullError("entity");
    return {entity->Object().InstanceId(), entity->Resolve<EntityIdentityData>().IsPlayer()};
}

} // namespace KV
