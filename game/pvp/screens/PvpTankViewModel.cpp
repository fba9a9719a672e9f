/*
 * Shows whether a duel vehicle is under repair, with the time and price left, and lets the player
 * pay to end it.
 */
#include "game/pvp/screens/PvpTankViewModel.h"

#include "game/common/TimeText.h"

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
    RepairTimeText.Set(ToClock(left));
    RepairPrice.Set(duels.GetRepairPrice(VehicleId()));
}

void PvpTankViewModel::PayRepair()
{
    // Read before TryRepair, which may change the data: the subscription in OnEnabled would then
    // already have cleared IsRepairing.
    const bool wasRepairing = IsRepairing.Value();
    if (duels.TryRepair(VehicleId()) && wasRepairing) RepairCompleted.Raise();
    RefreshRepair();
}

} // namespace KV
