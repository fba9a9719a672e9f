#include "game/pvp/screens/PvpScreen.h"

#include "game/core/commands/CommandsFactory.h"
#include "game/pvp/screens/FindPvpMatchCommand.h"

namespace KV
{

void PvpScreenViewModel::OnEnabled()
{
    WhileEnabled(FindOpponent.Subscribe([this] { commands.Create<FindPvpMatchCommand>()->Execute(); }));
    const auto& vehicles = settings.Vehicles();
    const auto& tank =
        *std::ranges::find(vehicles, duels.SelectedVehicleId(), [](const auto& each) { return each->Id(); });
    TankName.Set(tank->DisplayName);
    Trophies.Set(duels.Trophies());
    stage.SetPreview(tank->SharedConfig, HangarPreviewDirection::None);
}

} // namespace KV
