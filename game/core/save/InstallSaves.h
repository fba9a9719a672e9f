#pragma once

#include "engine/inject/Builder.h"
#include "game/core/save/migrations/Migration_1_1_1.h"

namespace KV
{

/// The player's progress: save files in the application's data folder, migrations, and the PersistenceManager.
///
/// The installation's setting "save-key" scrambles the main save; files on players' devices need the very same value.
/// It keeps the curious from editing numbers and nothing more. Only a temporary data folder can do without.
void InstallSaves(Engine::Builder& builder, Migration_1_1_1::FindProduct findProduct);

} // namespace KV
