#include "engine/physics/PhysicsTypes.h"

#include "engine/data/TypeRegistry.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/PhysicsSettings.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/SphereCollider.h"
#include "engine/render/Mesh.h"

namespace Engine
{

void RegisterPhysicsTypes(TypeRegistry& types)
{
    types.Add<PhysicsSettings>();
    types.Add<PhysicsMaterial>();
    types.Add<BoxCollider>();
    types.Add<SphereCollider>();
    types.Add<MeshCollider>();
    types.Add<RigidBody>();
}

} // namespace Engine
