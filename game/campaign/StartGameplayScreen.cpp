#include "game/campaign/StartGameplayScreen.h"

#include "game/core/commands/CommandsFactory.h"
#include "game/hud/OpenScreenCommand.h"
#include "game/hud/settings/SettingsScreen.h"

namespace KV
{

void StartGameplayScreenViewModel::OnEnabled()
{
    WhileEnabled(StartGameplay.Subscribe([this] {
        SetStartAllowed(false);
        preBattle->RequestStart();
    }));
    WhileEnabled(OpenSettings.Subscribe([this] { commands.Create<OpenScreenCommand<SettingsScreen>>()->Execute(); }));
}

} // namespace KV
