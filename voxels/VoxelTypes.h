#pragma once

namespace Engine
{
class Assets;
class TypeRegistry;
} // namespace Engine

namespace Cindrel
{

/// What authored files can name of this room.
void RegisterVoxelTypes(Engine::TypeRegistry& types);

/// Voxel models, from the .voxels files that the build makes of recipes.
void AddVoxelDecoders(Engine::Assets& assets);

} // namespace Cindrel
