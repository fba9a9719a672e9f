#pragma once

#include "game/battle/OpponentEntitySetup.h"

namespace KV
{

/// What a vehicle has besides, to be played by the program: weapon, hands, and somebody who uses them. The setup has to
/// be registered, too.
void InstallBot(Builder& vehicle, const OpponentEntitySetup& setup);

} // namespace KV
