/*
 * Declares the function that adds the campaign's types to a registry.
 */
#pragma once

#include "engine/data/TypeRegistry.h"

namespace KV
{

void RegisterCampaignTypes(Engine::TypeRegistry& types);

} // namespace KV
