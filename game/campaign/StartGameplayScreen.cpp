#include "game/campaign/StartGameplayScreen.h"

#include "game/core/commands/CommandsFactory.h"
#include "game/hud/OpenScreenCommand.h"
#include "game/hud/settings/SettingsScreen.h"

namespace KV
{

void StartGameplayScreenViewModel::OnEnabled()
{
    WhileEnabled(StartGameplay.Subscribe([this] { Start(); }));
    WhileEnabled(OpenSettings.Subscribe([this] { commands.Create<OpenScreenCommand<SettingsScreen>>()->Execute(); }));
}

void StartGameplayScreenViewModel::Start()
{
    SetStartAllowed(false);
    starting = uiFrame.BlockInteraction();
    preBattle->RequestStart();
}

} // namespace KV
