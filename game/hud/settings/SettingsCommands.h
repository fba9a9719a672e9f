#pragma once

#include "game/hud/OpenScreenCommand.h"
#include "game/hud/settings/RestoreSuccessfulScreen.h"
#include "game/hud/settings/SettingsScreen.h"

namespace KV
{

class OpenSettingsCommand : public OpenScreenCommand<SettingsScreen, SettingsScreenViewModel>
{
    using OpenScreenCommand::OpenScreenCommand;
};

class ShowRestoreSuccessfulScreenCommand
    : public OpenScreenCommand<RestoreSuccessfulScreen, RestoreSuccessfulScreenViewModel>
{
    using OpenScreenCommand::OpenScreenCommand;
};

} // namespace KV
