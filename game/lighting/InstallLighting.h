#pragma once

#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"

namespace KV
{

void RegisterLightingTypes(Engine::TypeRegistry& types);

/// How pictures are made from now on. For whoever shows battles without the whole game, too.
void UseGamePipeline();

/// What serves the whole run: the pipeline, how far the camera sees, and the shaders that are compiled ahead.
void InstallLighting(Engine::Builder& root);

} // namespace KV
