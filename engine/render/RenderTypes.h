#pragma once

namespace Engine
{

class Assets;
class TypeRegistry;

/// The components and assets of this room, for templates, scenes and files of their own.
void RegisterRenderTypes(TypeRegistry& types);

/// Pictures from .png files, shaders from .shader files, and light for them from .glsl files. Adds the engine's own
/// shaders.
void AddRenderDecoders(Assets& assets);

} // namespace Engine
