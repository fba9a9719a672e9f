#pragma once

namespace Engine
{

class Assets;
class TypeRegistry;

/// The assets and components of this room.
void RegisterAudioTypes(TypeRegistry& types);

/// Reads the sounds that the build has made.
void AddAudioDecoders(Assets& assets);

} // namespace Engine
