#pragma once

namespace Engine
{

class TypeRegistry;

/// The components of this room, for templates and scenes.
void RegisterUiTypes(TypeRegistry& types);

} // namespace Engine
