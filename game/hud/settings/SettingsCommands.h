/*
 * Gives the two screens a command type each, so that a caller can ask for them by type; the
 * opening itself is inherited.
 */
#pragma once

#include "game/hud/OpenScreenCommand.h"
#include "game/hud/settings/RestoreSuccessfulScreen.h"
#include "game/hud/settings/SettingsScreen.h"

namespace KV
{

class OpenSettingsCommand : public OpenScreenCommand<SettingsScreen>
{
    using OpenScreenCommand::OpenScreenCommand;
};

class ShowRestoreSuccessfulScreenCommand : public OpenScreenCommand<RestoreSuccessfulScreen>
{
    using OpenScreenCommand::OpenScreenCommand;
};

} // namespace KV
