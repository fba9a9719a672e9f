/*
 * Enters the shared components and assets into the registry that the caller hands over, grouped
 * into general, pooling and physics types. It keeps no state of its own.
 */
#include "game/common/CommonTypes.h"

#include "engine/data/TypeRegistry.h"
#include "game/common/AdaptiveCanvasScaler.h"
#include "game/common/HostkitEventTrigger.h"
#include "game/common/physics/CollisionsHandler.h"
#include "game/common/physics/PhysicsHostkitEventHandler.h"
#include "game/common/physics/RigidbodyAxisDamping.h"
#include "game/common/physics/RigidbodyGravityMultiplier.h"
#include "game/common/physics/RigidbodyMassCenter.h"
#include "game/common/physics/TriggersHandler.h"
#include "game/common/pooling/PoolTemplateSpawner.h"
#include "game/common/pooling/PoolableParticles.h"
#include "game/common/pooling/PooledAssets.h"

namespace KV
{

void RegisterCommonTypes(TypeRegistry& types)
{
    // Add needs the full TypeRegistry, which the header only declares in advance.
    types.Add<AdaptiveCanvasScaler>();
    types.Add<HostkitEventTrigger>();

    // Not each pooling type has a header of its own name above; PoolableBehaviour, for one, comes
    // in through another include.
    types.Add<PoolableBehaviour>();
    types.Add<PoolableParticles>();
    types.Add<PoolTemplateSpawner>();
    types.Add<ScriptableTemplate>();
    types.Add<ScriptableResource>();

    // A new shared component needs a line here too: describing its class with Boost enters it in
    // no registry.
    types.Add<CollisionsHandler>();
    types.Add<TriggersHandler>();
    types.Add<PhysicsHostkitEventHandler>();
    types.Add<RigidbodyAxisDamping>();
    types.Add<RigidbodyGravityMultiplier>();
    types.Add<RigidbodyMassCenter>();
}

} // namespace KV
