/*
 * Makes the components and assets of physics known to a type registry, and lets a LayerPair be
 * written as a plain array of two layers.
 */
#include "engine/physics/PhysicsTypes.h"

#include "engine/data/Json.h"
#include "engine/data/TypeRegistry.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/PhysicsSettings.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/SphereCollider.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Layers.h"

#include <boost/json/array.hpp>

namespace Engine
{

void LayerPair::Mark(Marks<LayerPair>& marks)
{
    marks.Short([](const JsonValue& from, LayerPair& to) {
        const auto* pair = from.if_array();
        // Anything but an array of exactly two is refused before the target is changed, so the
        // pair keeps its values.
        if (!pair || pair->size() != 2) return false;
        to = {Layers::Read(pair->at(0)), Layers::Read(pair->at(1))};
        return true;
    });
}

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
