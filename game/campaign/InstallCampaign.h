#pragma once

#include "engine/inject/Builder.h"

namespace KV
{

/// The player's way through the levels, from each start to the next one.
void InstallCampaign(Engine::Builder& builder);

} // namespace KV
