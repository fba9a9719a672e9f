#pragma once

namespace Engine
{
class TypeRegistry;
}

namespace KV
{

/// The components and assets that all subjects share.
void RegisterCommonTypes(Engine::TypeRegistry& types);

} // namespace KV
