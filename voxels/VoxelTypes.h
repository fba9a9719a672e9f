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

/// Lets assets be voxel models, from the .voxels files that the build makes of recipes.
void InstallVoxelModels(Engine::Assets& assets);

} // namespace Cindrel
