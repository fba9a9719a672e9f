#pragma once

namespace Engine
{

class Assets;
class TypeRegistry;

/// The components of this room, for templates and scenes.
void RegisterUiTypes(TypeRegistry& types);

/// Sprites by their names, and the colours and text styles of the theme.
void AddUiNames(Assets& assets);

} // namespace Engine
