/*
 * Enters the scene types in the registry it is given. Two go by a name other than that of their
 * class: TemplateFile as "Template" and SceneFile as "Scene".
 */
#include "engine/scene/SceneTypes.h"

#include "engine/data/TypeRegistry.h"
#include "engine/scene/AuthoredBindings.h"
#include "engine/scene/FlowGraphOwner.h"
#include "engine/scene/Layers.h"
#include "engine/scene/ResourceReferenceComponent.h"
#include "engine/scene/ScopeComponent.h"
#include "engine/scene/TemplateFile.h"
#include "engine/scene/Transform.h"

namespace Engine
{

void RegisterSceneTypes(TypeRegistry& types)
{
    types.Add<TemplateFile>("Template");
    types.Add<SceneFile>("Scene");
    types.Add<Layers>();
    types.Add<Transform>();
    types.Add<AuthoredBindings>();
    types.Add<ScopeComponent>();
    types.Add<EngineObjectResourceReferenceComponent>();
    // The only type here that brings a check along with its registration.
    types.Add<FlowGraph>().Check(&FlowGraph::FindFault);
    types.Add<FlowGraphOwner>();
}

} // namespace Engine
