#pragma once

#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"

namespace KV
{

void RegisterEffectTypes(Engine::TypeRegistry& types);

/// Debris, which outlives levels. A level culls it by a LevelVoxelParticleCullingSystem and its
/// VoxelParticleKillHeight.
void InstallEffects(Engine::Builder& root);

} // namespace KV
