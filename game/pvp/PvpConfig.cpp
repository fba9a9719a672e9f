/*
 * Checks that the rules of duels can be played, finds the repair that belongs to a rank and sets
 * the limits for the values of the rules and rewards.
 */
#include "game/pvp/PvpConfig.h"

#include <algorithm>

namespace KV
{

bool PvpConfig::HasValidMaps() const
{
    // The test for an empty list is needed because all_of is true for one.
    return !Maps.empty() && std::ranges::all_of(Maps, &WeightedLevelConfig::IsValid);
}

const PvpRepairRank& PvpConfig::GetRepair(int rank) const
{
    // With three entries, rank 7 gives the third and rank 0 the first. The list must not be empty,
    // which GetFault makes sure of: clamp needs an upper bound that isn't below the lower one.
    return RepairRanks[static_cast<std::size_t>(std::clamp(rank, 1, static_cast<int>(RepairRanks.size())) - 1)];
}

std::string PvpConfig::GetFault() const
{
    if (!HasValidMaps()) return "Duels need maps, each with a level and a positive weight.";
    if (RepairRanks.empty()) return "Duels need times of repair.";
    return {};
}

void PvpConfig::Mark(Marks<PvpConfig>& marks)
{
    marks[&PvpConfig::TurnDurationSeconds].AtLeast(1);
    marks[&PvpConfig::TurnWarningSeconds].AtLeast(0);
    marks[&PvpConfig::SkippedTurnDurationSeconds].AtLeast(0);
    marks[&PvpConfig::MaxSkippedTurns].AtLeast(0);
    marks[&PvpConfig::AbsenceDefeatSeconds].AtLeast(0);
    marks[&PvpConfig::MaxRounds].AtLeast(1);
    marks[&PvpConfig::TargetWinRate].Range(0.05, 0.95);
    marks[&PvpConfig::EarlyTargetWinRate].Range(0.05, 0.95);
    marks[&PvpConfig::EarlyMatches].AtLeast(0);
    marks[&PvpConfig::DifficultyStepDown].Range(0.001, 1);
    marks[&PvpConfig::StartDifficulty].Range(0, 1);
    marks[&PvpConfig::Version].AtLeast(0);
    marks[&PvpConfig::ServerPort].AtLeast(1);
    marks[&PvpConfig::ServerKey].Secret();
    marks[&PvpConfig::ServerTimeoutSeconds].AtLeast(1);
    marks[&PvpConfig::LeagueTableRefreshMinutes].AtLeast(1);
}

void PvpRewardsConfig::Mark(Marks<PvpRewardsConfig>& marks)
{
    // LossTrophies gets no such limit, since its default is already negative.
    marks[&PvpRewardsConfig::WinTrophies].AtLeast(0);
    marks[&PvpRewardsConfig::WinExperience].AtLeast(0);
    marks[&PvpRewardsConfig::LossExperience].AtLeast(0);
}

} // namespace KV
