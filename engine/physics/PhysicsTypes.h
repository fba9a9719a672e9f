#pragma once

namespace Engine
{

class TypeRegistry;

/// The components and assets of this room, for templates, scenes and files of their own.
void RegisterPhysicsTypes(TypeRegistry& types);

} // namespace Engine
