/*
 * Makes the audio component and assets known to the type registry, and registers the decoder for
 * sound files by their ending.
 */
#include "engine/audio/AudioTypes.h"

#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioMixer.h"
#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"

namespace Engine
{

void RegisterAudioTypes(TypeRegistry& types)
{
    types.Add<AudioListener>();
    types.Add<AudioMixer>();
    types.Add<SoundEvent>();
}

void AddAudioDecoders(Assets& assets)
{
    assets.AddCostlyDecoder<SoundEvent>(std::string(SoundEvent::Ending), &SoundEvent::FromFile);
}

} // namespace Engine
