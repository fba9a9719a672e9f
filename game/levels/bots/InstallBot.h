#pragma once

#include "game/battle/OpponentEntitySetup.h"

namespace KV
{

/// Puts somebody into an armed vehicle who plays it by itself. He needs a BotVehicleInputController, and the setup.
void InstallBot(Builder& vehicle, const OpponentEntitySetup& setup);

} // namespace KV
