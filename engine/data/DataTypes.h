#pragma once

namespace Engine
{

class TypeRegistry;

/// The assets of this room: string tables and plain texts.
void RegisterDataTypes(TypeRegistry& types);

} // namespace Engine
