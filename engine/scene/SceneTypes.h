#pragma once

namespace Engine
{

class TypeRegistry;

/// Templates, scenes, and the components of this room.
void RegisterSceneTypes(TypeRegistry& types);

} // namespace Engine
