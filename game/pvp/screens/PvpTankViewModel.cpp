#include "game/pvp/screens/PvpTankViewModel.h"

#include <fmt/format.h>

namespace KV
{

void PvpTankViewModel::OnEnabled()
{
    TankCardViewModel::OnEnabled();
    WhileEnabled(data.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(Repair.Subscribe([this] { PayRepair(); }));
}

void PvpTankViewModel::Refresh()
{
    TankCardViewModel::Refresh();
    RefreshRepair();
}

void PvpTankViewModel::RefreshRepair()
{
    const TimeSpan left = data.GetRepairRemaining(VehicleId());
    IsRepairing.Set(left > TimeSpan::zero());
    IsReady.Set(!IsRepairing.Value());
    RepairTimeText.Set(FormatClock(left));
    RepairPrice.Set(duels.GetRepairPrice(VehicleId()));
}

std::string PvpTankViewModel::FormatClock(TimeSpan left)
{
    const std::int64_t seconds = std::chrono::ceil<std::chrono::seconds>(left).count();
    return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

void PvpTankViewModel::PayRepair()
{
    const bool wasRepairing = IsRepairing.Value();
    if (duels.TryRepair(VehicleId()) && wasRepairing) RepairCompleted.Raise();
    RefreshRepair();
}

} // namespace KV
